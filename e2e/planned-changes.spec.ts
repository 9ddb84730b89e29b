/*
 * Checks how pages treat a medication whose dose changes on a later day. The tests start from the
 * same plan, made through the manager's client: a version in effect now and a second one, six days
 * ahead, in the same batch. They then act in the browser or patch through the client, and compare
 * what a page shows with the stored versions. The order of versions matters, since results are
 * compared by position.
 */
import { expect } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import { button, expectAccessible, open, phone, press, test } from './app.ts';

const DAY = 864e5;
/**
 * Negative days lie in the past: at(-3) is this time of day three days ago, at(6) is six days
 * ahead.
 */
const at = (days: number) => new Date(Date.now() + days * DAY).toISOString();
const daily = (value: string, dtstart: string) => ({
  frequencyTypeId: 'daily',
  dtstart,
  times: [{ time: '08:00' }],
  doseTypeId: 'value',
  doseMeasurementId: 'mg',
  dose: { value },
});

/** 5 mg today, 10 mg from next week, each as one tablet. */
async function plan(manager: Client) {
  // Takes the first match. An empty result would throw here, before anything is created.
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Harold' })).data;
  const [{ id: medicalProfessionalId }] = (await manager.find('medical-professionals')).data;
  const drug = { genericName: 'Ramipril', formId: 'tablet', measurementId: 'mg', strength: '5', routeId: 'oral' };
  const of = { residentId, medicalProfessionalId, ...drug, foodRequirementId: 'none', instructions: 'One tablet' };
  // Three days back, so that 5 mg is already in effect when a test begins.
  const today = await manager.create('medications', { ...of, schedules: [daily('5', at(-3))] });
  const change = { strength: '10', schedules: [daily('10', at(6))] };
  // With updateMedication the patch adds a version with its own id to the batch. The one of today
  // keeps its strength of 5.
  const later = await manager.patch('medications', today.id, change, { $actions: [{ updateMedication: true }] });
  // Reads the stored versions anew on every call, oldest first.
  const all = async () =>
    (await manager.find('medications', { batchId: today.batchId, $sort: { version: 1 } })).data as (typeof today)[];
  return { today, later, all, path: `/residents/${residentId}/medications` };
}

test("until a planned change begins, pages have today's strength, and a new package has the one that is read from it", async ({
  browser,
  manager,
}) => {
  const { today, path } = await plan(manager);
  const page = await open(browser, { as: 'admin', viewport: phone, path });
  await page.getByRole('link', { name: /Ramipril\s*5\smg/ }).click();
  await expect(page.getByText(/^5\smg daily at 8:00\sAM until/)).toBeVisible();
  await expect(page.getByText(/^from .*: 10\smg daily at 8:00\sAM$/)).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Inventory', exact: true }).click();
  await press(page, 'Add inventory item');
  // Two strengths are possible, 5 and 10, so the form must not fill one in. It is to be read from
  // the package.
  await expect(page.getByLabel('Unit Strength')).toHaveValue('');
  await expect(page.getByLabel('Quantity')).toBeVisible();

  // the tablets of both strengths can be left over
  await page.goto('/dashboard/medications/destructions');
  await press(page, 'Add destruction item');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await page.getByRole('combobox', { name: 'Resident' }).click();
  await page.getByRole('option', { name: /Harold/ }).click();
  await page.getByRole('combobox', { name: 'Medication' }).click();
  for (const strength of [5, 10])
    await expect(page.getByRole('option', { name: new RegExp(`Ramipril ${strength}\\smg`) })).toBeVisible();
  expect(today.version).toBe(1);
});

test('a correction reaches the version that was shown, and a new change asks before it replaces the planned one', async ({
  browser,
  manager,
}) => {
  const { today, later, all, path } = await plan(manager);
  const page = await open(browser, { as: 'admin', path: `${path}/${today.batchId}/info` });
  // Corrects one version through the form. If told is passed, a question with that text has to
  // appear after saving, and a second Save confirms it.
  const correct = async (choice: string | RegExp, instructions: string, told?: string) => {
    await press(page, 'Update');
    await page.getByRole('button', { name: choice }).click();
    await page.getByLabel('Instructions').fill(instructions);
    await press(page.locator('ion-modal'), 'Save');
    if (told) {
      await expect(page.getByRole('alertdialog')).toContainText(told);
      await press(page.getByRole('alertdialog'), 'Save');
    }
    await expect(page.getByRole('dialog')).toHaveCount(0);
  };
  await correct('Correcting a mistake', 'In the morning', 'is not corrected along with this');
  await correct(/^Correcting the change from/, 'Before breakfast');
  // Same ids and strengths as before: a correction changes a version in place and adds none. The
  // first correction left the planned version alone, so that one needed its own.
  expect((await all()).map(({ id, strength, instructions }) => [id, strength, instructions])).toEqual([
    [today.id, '5', 'In the morning'],
    [later.id, '10', 'Before breakfast'],
  ]);

  await press(page, 'Update');
  await press(page, 'Prescription Changed');
  // The form for a new change starts from the version in effect, 5 mg, and not from the planned 10
  // mg.
  await expect(page.getByLabel('Dose Amount').first()).toHaveValue('5');
  // The en-CA format gives year-month-day, as a date field expects. The fixed time zone keeps the
  // day independent of the machine that runs the test.
  const tomorrow = new Date(Date.now() + DAY).toLocaleDateString('en-CA', { timeZone: 'America/Los_Angeles' });
  await page.getByLabel('Start Date').first().fill(tomorrow);
  // The page behind the form has an "Update" button too, so the last one is taken.
  await button(page, 'Update').last().click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(
    /This is planned: Ramipril 10\smg, from .*: 10\smg daily.*replaces it: Ramipril 5\smg/,
  );
  await press(question, 'Keep Planned Change');
  // Keeping the planned change stores nothing, and the form stays open for the second try below.
  expect(await all()).toHaveLength(2);
  await button(page, 'Update').last().click();
  await press(question, 'Replace It');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByText(/10\smg/)).toHaveCount(0);
  // The replaced 10 mg version stays stored in second place although the page no longer shows it.
  // The new one follows as the third.
  expect((await all()).map(({ strength }) => strength)).toEqual(['5', '10', '5']);
});

test('an open list says what the office has changed in a dose, and "Give All" does so first', async ({
  browser,
  manager,
}) => {
  const { today } = await plan(manager);
  // Tomorrow lies before the planned change in six days, so the list opens with 5 mg.
  const tomorrow = DateTime.now().setZone('America/Los_Angeles').plus({ days: 1 }).startOf('day');
  const path = `/dashboard/medications/resident-tasks?residentId=${today.residentId}&date=${tomorrow.toISODate()}`;
  const page = await open(browser, { as: 'caregiver', viewport: phone, path });
  const dose = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'Ramipril' }) });
  await expect(dose).toContainText(/5\smg/);
  await expect(dose).not.toContainText('has changed');

  // Starts at tomorrow's midnight in Los Angeles, written in UTC, so that the dose at 08:00
  // already falls under 2.5 mg.
  const change = { schedules: [daily('2.5', tomorrow.toUTC().toISO()!)] };
  await manager.patch('medications', today.id, change, { $actions: [{ updateMedication: true }] });
  // The page was not reloaded: the open list has to learn of the change by itself and name both
  // the old and the new dose.
  await expect(dose).toContainText(/The dose has changed from 5\smg to 2\.5\smg since you opened this list\./);
  await expectAccessible(page);

  // The patch above added a version, so the newest is looked up first. Editing today.id would
  // correct the version that has just been superseded.
  const current = (await manager.find('medications', { batchId: today.batchId, $sort: { version: -1 } })).data[0];
  const instructions = 'NOT tomorrow: scan with contrast dye';
  await manager.patch('medications', current.id, { instructions }, { $actions: [{ editMedication: true }] });
  await expect(dose).toContainText('The instructions have changed since you opened this list.');
  await press(page, 'Prepare, give or omit all 8:00 AM doses');
  await page.getByRole('menuitem', { name: 'Give All' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(/Ramipril 5\smg: The dose has changed/);
  await expect(question).toContainText('NOT tomorrow');
  await press(question, 'Go Back');
  // Going back from the question must leave the dose as it was.
  await expect(dose).not.toContainText('Given');

  // A list opened anew starts from the current dose, so there is no longer a difference to report.
  await page.reload();
  await expect(dose).toContainText(/2\.5\smg/);
  await expect(dose).not.toContainText('has changed');
});
