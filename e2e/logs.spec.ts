import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { expectAccessible, fill, modalOf, open, phone, signIn, test, overview } from './app.ts';

/** The notebook of a resident whose behaviors are watched, and who has logs of most types. */
async function notebookOf(manager: Client) {
  const { residentId } = (await manager.find('behaviors')).data[0];
  return { residentId: residentId as string, url: `/residents/${residentId}/notebook` };
}

async function choose(page: Page, label: string, option: string, at = 0) {
  await page.getByRole('combobox', { name: label }).nth(at).click();
  await page.getByRole('option', { name: option }).first().click();
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

interface Type {
  page: string;
  service: string;
  answer: (page: Page) => Promise<unknown>;
  saved: object;
}
const TYPES: Record<string, Type> = {
  'Blood Pressure': {
    page: 'blood-pressure',
    service: 'blood-pressure-logs',
    answer: (page) => fill(page, { Systolic: '120', Diastolic: '80', Pulse: '70' }),
    saved: { systolic: 120, diastolic: 80, pulse: 70 },
  },
  'Blood Sugar': {
    page: 'blood-sugar',
    service: 'blood-sugar-logs',
    answer: (page) => fill(page, { Level: '95.5' }),
    saved: { level: 95.5 },
  },
  Oxygen: {
    page: 'oxygen',
    service: 'oxygen-logs',
    answer: (page) => fill(page, { Level: '89', Pulse: '70' }),
    saved: { level: 89, pulse: 70 },
  },
  Temperature: {
    page: 'temperature',
    service: 'temperature-logs',
    answer: (page) => fill(page, { Temperature: '98.6' }),
    saved: { temperature: 98.6, temperatureUnit: 'fahrenheit' },
  },
  Weight: {
    page: 'weight',
    service: 'weight-logs',
    answer: (page) => fill(page, { Weight: '150.5' }),
    saved: { weight: 150.5, weightUnitId: 'lbs' },
  },
  Water: {
    page: 'water',
    service: 'water-logs',
    answer: (page) => page.getByLabel('Refused Water').check(),
    saved: { refused: true, amount: 0 },
  },
  Food: {
    page: 'food',
    service: 'food-logs',
    answer: async (page) => {
      await choose(page, 'Meal Type', 'Lunch');
      await fill(page, { Amount: '75' });
    },
    saved: { refused: false, mealTypeId: 'lunch', amount: 75 },
  },
  Mood: { page: 'mood', service: 'mood-logs', answer: (page) => choose(page, 'Mood', 'Happy'), saved: { mood: 'happy' } },
  Shower: { page: 'shower', service: 'shower-logs', answer: (page) => press(page, 'No'), saved: { wasGiven: false } },
  'Bowel Movement': {
    page: 'bowel-movements',
    service: 'bm-logs',
    answer: async (page) => {
      await choose(page, 'Size', 'Small');
      await choose(page, 'Texture', 'Soft');
    },
    saved: { bmSizeId: 'sm', bmTextureId: 'soft' },
  },
  Position: {
    page: 'position',
    service: 'position-logs',
    answer: async (page) => {
      for (const [at, side] of ['Left', 'Right'].entries()) {
        await choose(page, 'Position', 'Lying', at);
        await choose(page, 'Side', side, at);
      }
    },
    saved: { fromPositionId: 'lie', fromSideId: 'left', toPositionId: 'lie', toSideId: 'right' },
  },
  Seizure: {
    page: 'seizure',
    service: 'seizure-logs',
    answer: async (page) => {
      await fill(page, { Minutes: '1', Seconds: '5' });
      await choose(page, 'Symptoms', 'Staring');
      await press(page, 'Done');
    },
    saved: { duration: '01:05' },
  },
  'Body Check': {
    page: 'body-checks',
    service: 'body-check-logs',
    answer: async (page) => {
      await press(page, 'Add Observation');
      await choose(page, 'Body Plane', 'Front Left');
      await choose(page, 'Body Part', 'Knee');
      await choose(page, 'Abnormality', 'Bruise');
      await choose(page, 'Severity', '1 - Minor');
      await fill(page, { Size: '0.5' });
      await page.getByLabel('Notes').first().fill('Yellow already');
    },
    saved: {},
  },
  Sleep: {
    page: 'sleep',
    service: 'sleep-logs',
    answer: (page) => press(page, 'Asleep'),
    saved: { sleepCheck: 'asleep', hoursAsleep: null },
  },
  Urine: {
    page: 'urine',
    service: 'urine-logs',
    answer: (page) => press(page, 'Did Not Urinate'),
    saved: { typeId: 'didNotUrinate', amount: null },
  },
  Behavior: {
    page: 'behaviors/logs',
    service: 'behavior-logs',
    answer: async (page) => {
      await choose(page, 'Behavior', 'Calling out');
      await fill(page, { Occurrences: '2' });
    },
    saved: { occurrences: 2 },
  },
};

for (const [name, { page: path, service, answer, saved }] of Object.entries(TYPES))
  test(`${name}: recorded, corrected and deleted on a phone, with late replies and double taps`, async ({
    browser,
    manager,
  }) => {
    const { residentId, url } = await notebookOf(manager);
    const page = await open(browser, { viewport: phone });
    await signIn(page, 'admin');
    await expect(overview(page)).toBeVisible();
    await page.goto(`${url}/${path}`);
    const logs = async () => (await manager.find(service, { residentId, notes: { $in: ['First', 'Second'] } })).data;
    await page.getByRole('button', { name: `Record ${name}` }).click();
    await page.request.post(`/test/delay?ms=1000&path=${service}`);

    const form = modalOf(page, `Record ${name}`);
    await answer(page);
    await form.getByLabel('Notes').last().fill('First');
    await form.getByRole('button', { name: 'Record' }).dblclick();
    await expect(form).toHaveCount(0);
    const [log, ...others] = await logs();
    expect(others).toEqual([]);
    expect(log).toMatchObject({ ...saved, notes: 'First', recordedBy: expect.any(String) });

    const row = page.locator('vrm-log-row', { hasText: 'First' });
    await row.getByRole('button', { name: /^More options for/ }).click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    const correction = modalOf(page, `Update ${name}`);
    await correction.getByLabel('Notes').last().fill('Second');
    await correction.getByRole('button', { name: 'Update' }).dblclick();
    await expect(correction).toHaveCount(0);
    const [corrected, ...more] = await logs();
    expect(more).toEqual([]);
    expect(corrected).toMatchObject({ ...saved, notes: 'Second', recordAt: log.recordAt, recordedBy: log.recordedBy });

    const changed = page.locator('vrm-log-row', { hasText: 'Second' });
    await changed.getByRole('button', { name: /^More options for/ }).click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await expect(changed).toHaveCount(0);
    expect(await logs()).toEqual([]);
    await expectAccessible(page);
  });
