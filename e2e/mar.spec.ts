import { expect, test, type Browser, type Page } from '@playwright/test';
import { Client } from '../server/test/client.ts';
import { desktop, expectAccessible, open, overview, phone, signIn } from './app.ts';

test.describe.configure({ timeout: 240_000 });

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/** Pages that were left stay in the document, out of sight. */
const rows = (page: Page) => page.locator('vrm-record-row:visible');

async function start(browser: Browser, who: string, path: string, viewport = desktop) {
  const page = await open(browser, { viewport });
  await signIn(page, who);
  await expect(overview(page)).toBeVisible({ timeout: 60_000 });
  await page.goto(path);
  return page;
}

/** The state that is asked for beside the one that a dose has. */
async function change(page: Page, of: ReturnType<typeof rows>, state: string) {
  await of.getByRole('button', { name: /Change state/ }).click();
  await page.locator('ion-popover').getByRole('button', { name: state }).click();
}

async function recordOf(baseURL: string, genericName: string) {
  const client = new Client(Number(new URL(baseURL).port));
  await client.signIn('admin');
  const [medication] = (await client.find('medications', { genericName, active: true })).data;
  const { residentId, batchId } = medication;
  const $eager = { mars: true, amounts: true };
  return {
    client,
    summary: `/residents/${residentId}/medications/mar/summary`,
    path: `/residents/${residentId}/medications/mar/${batchId}/tasks`,
    pass: `/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00+PM`,
    stored: (id: string) => client.get('medication-tasks', id, { $eager }),
  };
}

test('what is given in the pass stands in the record at once, and only some may correct who gave it', async ({
  browser,
  baseURL,
}) => {
  const { client, path, pass } = await recordOf(baseURL!, 'Donepezil');
  const manager = await start(browser, 'medications', path);
  const today = rows(manager).first();
  await expect(today).toContainText(/Scheduled|Missed/);
  await expectAccessible(manager);

  const caregiver = await start(browser, 'caregiver', pass, phone);
  await button(caregiver, 'Give Donepezil').click();
  await expect(today).toContainText('Given · Dana Whitlock');
  await expect(today).toContainText(/^\s*5\smg/);

  await today.getByRole('link').click();
  const given = manager.locator('vrm-record-entry', { hasText: 'Given By' });
  await expect(given).toContainText(/Dana Whitlock.* at \d+:\d\d [AP]M.*Amount Given.*5\smg/s);
  await expectAccessible(manager);

  await caregiver.goto(new URL(manager.url()).pathname);
  const seen = caregiver.locator('vrm-record-entry', { hasText: 'Given By' });
  await seen.getByRole('button').click();
  await expect(caregiver.getByText('Your role does not have permission to change this information')).toBeVisible();

  await given.getByRole('button').click();
  const form = manager.locator('ion-modal');
  await form.getByRole('combobox', { name: 'Employee' }).click();
  await manager.getByRole('option', { name: 'Alex Brandt' }).click();
  await button(manager, 'Save').click();
  await expect(seen).toContainText('Alex Brandt');
  client.socket.close();
});

test('an omitted dose that was given after all is recorded with its amount, and can be taken back', async ({
  browser,
  baseURL,
}) => {
  const { client, summary, stored } = await recordOf(baseURL!, 'Levothyroxine');
  const page = await start(browser, 'medications', summary, phone);
  await expectAccessible(page);
  const medication = rows(page).filter({ hasText: 'Levothyroxine' });
  await expect(medication).toContainText(/2\s*Omitted/);
  await medication.getByRole('link').click();

  const omitted = rows(page).filter({ hasText: 'Omitted · ' }).first();
  const id = /[^/]+$/.exec((await omitted.getByRole('link').getAttribute('href'))!)![0];
  const dose = rows(page).filter({ has: page.locator(`[href$="${id}"]`) });
  await change(page, dose, 'Given');
  const form = page.locator('ion-modal');
  await expect(form).toContainText('Amount To Give');
  await button(page, 'Submit').click();
  await expect(dose).toContainText('Given · Amara Okafor');
  const after = await stored(id);
  expect(after.currentState).toBe('pass');
  expect(after.amounts).toHaveLength(1);

  await change(page, dose, 'Scheduled');
  await button(page, 'Yes').click();
  await expect(dose).toContainText('Missed');
  expect(await stored(id)).toMatchObject({ currentState: 'created', mars: [], amounts: [] });
  client.socket.close();
});
