/*
 * Checks what staff see when the unit of a prescription or the strength of a package changes after
 * doses have been scheduled. Each test seeds its records through `manager`, opens the medications
 * dashboard at phone size and follows the 8 PM list to the card of one drug. The card shows the
 * dose and, in brackets, how many units of which strength make it up. The first test changes the
 * prescription before the page opens, the second changes the package while the card is on the
 * screen. Both end by reading a stored record.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import { open, phone, press, test } from './app.ts';

/**
 * Without a fixed zone, luxon would take that of the machine, and a day could begin on another
 * date there.
 */
const zone = 'America/Los_Angeles';
/**
 * Builds a daily schedule with one dose at 20:00 that starts at midnight in `zone`, `days` away
 * from today: -3 is three days ago. The zone has to be set before `startOf`, and the days added
 * before `toUTC`, so that the start stays at local midnight across a clock change.
 */
const evening = (value: string, doseMeasurementId: string, days: number) => ({
  frequencyTypeId: 'daily',
  dtstart: DateTime.now().setZone(zone).startOf('day').plus({ days }).toUTC().toISO(),
  times: [{ time: '20:00' }],
  doseTypeId: 'value',
  doseMeasurementId,
  dose: { value },
});
const dose = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name }) });

// The package stays in mg while the prescription moves to mcg. 0.05 mg times 1000 is 50 mcg, so
// one patch covers the dose; dividing the bare numbers, 50 by 0.05, would ask for 1000.
test('a patch of 0.05 mg that was bought before is one patch of 50 mcg', async ({ browser, manager }) => {
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Harold' })).data;
  const [{ id: medicalProfessionalId }] = (await manager.find('medical-professionals')).data;
  const drug = { genericName: 'Clonidine', formId: 'patch', strength: '0.05', measurementId: 'mg' };
  const how = { routeId: 'transdermal', foodRequirementId: 'none', instructions: 'Every evening' };
  const schedules = [evening('0.05', 'mg', -3)];
  const first = await manager.create('medications', {
    residentId,
    medicalProfessionalId,
    ...drug,
    ...how,
    schedules,
  });
  const box = { amountTypeId: 'qty', amount: '30', amountMeasurementId: 'unit', strength: '0.05', refills: 1 };
  const of = { medicationId: first.id, medicalProfessionalId, isOTC: true, isCurrent: true };
  const item = await manager.create('medication-inventory-items', { ...of, ...box });
  const query = { medicationId: first.id, $sort: { scheduledFor: 1 } };
  // Ascending order puts the oldest task first. Its schedule began three days ago, so it is
  // already due and can be recorded as given at its planned time.
  const [{ id: taskId, scheduledFor: performedAt }] = (await manager.find('medication-tasks', query)).data;
  const amounts = [{ medicationInventoryItemId: item.id, amountTypeId: 'qty', amount: '1', strength: '0.05' }];
  await manager.patch('medication-tasks', taskId, { currentState: 'pass', amounts, performedAt });
  const change = { strength: '50', measurementId: 'mcg', schedules: [evening('50', 'mcg', 0)] };
  await manager.patch('medications', first.id, change, { $actions: [{ updateMedication: true }] });

  const page = await open(browser, { as: 'admin', viewport: phone, path: '/dashboard/medications' });
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Harold Lindqvist' }).click();
  // `\s` also accepts a non-breaking space between number and unit.
  await expect(dose(page, 'Clonidine')).toContainText(/50\smcg\s*\(1 x 0\.05\smg\)/);
  await press(page, 'Give Clonidine');
  await expect(dose(page, 'Clonidine')).toContainText('Given');

  const path = `/residents/${residentId}/medications`;
  await page.goto(`${path}/mar/${first.batchId}/tasks/${taskId}`);
  // The dose given before the change still speaks of the old strength. The anchors keep out longer
  // texts that merely contain it.
  await expect(page.getByText(/^\(0\.05\smg\)$/).first()).toBeVisible();

  // an edited package belongs to the version of today
  await page.goto(`${path}/${first.batchId}/inventory-items/${item.id}`);
  await press(page, 'Edit');
  await expect(page.getByLabel('Unit Strength')).toHaveValue('0.05 mg');
  await page.getByLabel('Refills').fill('2');
  await press(page.locator('ion-modal'), 'Update');
  // The record is read once below, without retries, so the modal has to be gone first.
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(page.getByRole('heading', { name: /Clonidine\s*0\.05\smg/ })).toBeVisible();
  const { medicationId, strength, refills } = await manager.get('medication-inventory-items', item.id);
  // The package has left the first version of the medication, its strength now carries the unit,
  // and the refills went from 1 to 2.
  expect([medicationId === first.id, strength, refills]).toEqual([false, '0.05 mg', 2]);
});

test('two tablets that were prepared are not given once their package turns out to be stronger', async ({
  browser,
  manager,
}) => {
  const [{ id: residentId }] = (await manager.find('residents', { firstName: 'Harold' })).data;
  const drug = { genericName: 'Carvedilol', formId: 'tablet', strength: '5', measurementId: 'mg', routeId: 'oral' };
  const medication = await manager.create('medications', { residentId, ...drug, schedules: [evening('5', 'mg', 0)] });
  const box = { amountTypeId: 'qty', amount: '30', strength: '2.5', isOTC: true, isCurrent: true };
  const item = await manager.create('medication-inventory-items', { medicationId: medication.id, ...box });
  const [task] = (await manager.find('medication-tasks', { medicationId: medication.id, $sort: { scheduledFor: 1 } }))
    .data;

  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications' });
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Harold Lindqvist' }).click();
  const card = dose(page, 'Carvedilol');
  await press(page, 'Prep Carvedilol');
  await expect(card).toContainText('Prepared');
  await expect(card).toContainText(/5\smg\s*\(2 x 2\.5\smg\)/);
  // Two tablets of 2.5 mg made up 5 mg. At 5 mg each, the same two hold 10 mg, twice the dose, and
  // the open card has to show this without a reload.
  await manager.patch('medication-inventory-items', item.id, { strength: '5' });
  await expect(card).toContainText(/10\smg\s*\(2 x 5\smg\)/);
  await expect(card).toContainText(/The dose is now 5\smg\. Undo the preparation and prepare it again\./);
  await expect(page.getByRole('button', { name: 'Give Carvedilol' })).toBeDisabled();

  // On a prepared dose this button undoes the preparation and asks first. The second press
  // prepares anew, now with 5 / 5 = 1 tablet.
  await press(page, 'Prep Carvedilol');
  await press(page.getByRole('alertdialog'), 'Yes');
  await press(page, 'Prep Carvedilol');
  await press(page, 'Give Carvedilol');
  await expect(card).toContainText(/5\smg\s*\(1 x 5\smg\)/);
  await expect(card).toContainText('Given');
  expect((await manager.get('medication-tasks', task.id)).currentState).toBe('pass');
});
