/*
 * Checks the form for as-needed doses from the caregiver's phone. The first test gives a dose, is
 * stopped at the next one, and then changes the resident while a measurement is attached to the
 * form. The second prepares a colleague's doses through the manager's client and records an
 * earlier dose, which raises a question instead of being blocked. Both compare the form with what
 * the server has stored, so the wording and the data have to agree.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import { choose, expectAccessible, fieldOf, fill, modalOf, open, phone, test } from './app.ts';

/**
 * Looks inside the question only, since the form behind it has buttons of its own.
 */
const answer = (page: Page, button: string) =>
  page.getByRole('alertdialog').getByRole('button', { name: button, exact: true }).click();

test('as-needed doses: one is given, the next comes too soon, and nothing goes to somebody else', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications/prn' });
  const form = modalOf(page, 'Give PRN');
  const submit = form.getByRole('button', { name: 'Submit' });
  // Opens the form and makes both choices. The names become patterns, so special characters in
  // them would have a meaning.
  const begin = async (resident: string, medication: string) => {
    await page.getByRole('button', { name: 'Give PRN' }).click();
    await choose(page, 'Resident', new RegExp(resident));
    await choose(page, 'PRN Medication', new RegExp(medication));
  };

  await begin('Harold Lindqvist', 'Acetaminophen');
  await expect(form.getByText('May be given now')).toBeVisible();
  await expectAccessible(page);
  await fill(page, { Quantity: '2', Reason: 'Sore knee' });
  await submit.click();
  await expect(form).toHaveCount(0);
  await expect(page.getByRole('listitem').filter({ hasText: 'Sore knee' }).last()).toBeVisible();

  await begin('Harold Lindqvist', 'Acetaminophen');
  // The dose given a moment ago counts at once: the interval is 6 hours, so the form explains
  // itself and cannot be submitted.
  await expect(form.getByRole('alert')).toContainText('It has not yet been 6 hours');
  await expect(submit).toBeDisabled();
  await form.getByRole('button', { name: /Last Given/ }).click();
  await expect(form.getByText('Amounts Given')).toBeVisible();
  await expectAccessible(page);

  // what was measured for one dose stays with it
  await choose(page, 'Resident', /Mae Okonkwo/);
  await choose(page, 'PRN Medication', /Atenolol/);
  // This medication needs a blood pressure first. Submit becomes available once the log is
  // recorded.
  await expect(submit).toBeDisabled();
  await form.getByRole('button', { name: 'Record Log' }).click();
  const log = modalOf(page, 'Record Blood Pressure');
  await fill(page, { Systolic: '170', Diastolic: '95', Pulse: '80' });
  await log.getByRole('button', { name: 'Record' }).click();
  await expect(log).toHaveCount(0);
  await expect(submit).toBeEnabled();
  await expectAccessible(page);

  // Counts logs by their systolic value. The test relies on no other log having 170.
  const logged = async () => (await manager.find('blood-pressure-logs', { systolic: 170 })).total;
  // The measurement is stored as soon as it is recorded, before the dose itself is submitted.
  expect(await logged()).toBe(1);
  await choose(page, 'Resident', /Harold Lindqvist/);
  // Keep has to undo the change of resident completely: medication and measurement stay, and the
  // form can still be submitted.
  await answer(page, 'Keep');
  await expect(fieldOf(page, 'PRN Medication')).toContainText('Atenolol');
  await expect(submit).toBeEnabled();
  await choose(page, 'Resident', /Harold Lindqvist/);
  await answer(page, 'Discard');
  await expect(fieldOf(page, 'PRN Medication')).not.toContainText('Atenolol');
  await expect(form.getByRole('heading', { name: 'Atenolol' })).toHaveCount(0);
  // Discard also deletes the stored log, so that no measurement is left behind for a dose that was
  // never given.
  expect(await logged()).toBe(0);
});

test('a dose that was given before is recorded after one question, however close it is to a colleague’s', async ({
  browser,
  manager,
}) => {
  const {
    data: [painkiller],
  } = await manager.find('medications', { genericName: 'Acetaminophen', isPrn: true });
  const { residentId, id: medicationId } = painkiller;
  // Two tablets of 500 mg make the 1,000 mg that the question quotes later.
  const amounts = [{ amountTypeId: 'qty', amount: '2', strength: '500' }];
  await manager.create('prns', { residentId, medicationId, reason: 'Fall', amounts });
  // A second medication with the same ingredient but 325 mg per tablet. The form has to point out
  // its last dose when the 500 mg one is chosen.
  const drug = { genericName: 'Acetaminophen', strength: '325', measurementId: 'mg', formId: 'tablet' };
  const other = { residentId, ...drug, dose: { value: '325' }, doseMeasurementId: 'mg', isPrn: true, schedules: [] };
  const { id } = await manager.create('medications', other);
  await manager.create('prns', {
    residentId,
    medicationId: id,
    reason: 'Fever',
    amounts: [{ amountTypeId: 'qty', amount: '1', strength: '325' }],
  });

  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications/prn' });
  // Installed before the form opens, so that its sense of time can be moved forward below.
  await page.clock.install();
  const form = modalOf(page, 'Give PRN');
  const submit = form.getByRole('button', { name: 'Submit' });
  await page.getByRole('button', { name: 'Give PRN' }).click();
  await choose(page, 'Resident', /Harold Lindqvist/);
  await choose(page, 'PRN Medication', /Acetaminophen 500/);
  await expect(submit).toBeDisabled();
  await expect(form.locator('vrm-same-drug')).toContainText(/Acetaminophen\s325\smg.*Last dose: 325\smg/);
  // An hour ago in the facility's time zone. Date and time come from the same value, so shortly
  // after midnight the date is yesterday's as well.
  const time = DateTime.now().setZone('America/Los_Angeles').minus({ hours: 1 });
  await fill(page, { 'Given Date': time.toISODate()! });
  // key by key, with the space before "PM"
  await fieldOf(page, 'Given Time').pressSequentially(time.toFormat('hh:mm a'));
  // What is typed as 02:05 PM has to arrive as 14:05.
  await expect(fieldOf(page, 'Given Time')).toHaveValue(time.toFormat('HH:mm'));
  await fill(page, { Quantity: '2', Reason: 'Sore knee' });
  // Two minutes pass for the page without the test waiting for them.
  await page.clock.fastForward(120_000);
  const question = page.getByRole('alertdialog');
  // after a pause, the form loads earlier doses again before it asks
  await submit.click();
  await expect(question).toContainText(/gave 1,000\smg of Acetaminophen at .* Doses must be at least 6 hours apart\./);
  await expect(question).toContainText("Record it only if it was already taken. Otherwise, don't give it now.");
  // A list of texts checks number and order too: there are exactly these two buttons.
  await expect(question.getByRole('button')).toHaveText(['Record', 'Go Back']);
  await expectAccessible(page);
  await answer(page, 'Go Back');
  await expect(form).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  // Going back stores nothing and leaves the form filled in, so it can be submitted again as it
  // is.
  expect((await manager.find('prns', { reason: 'Sore knee' })).total).toBe(0);
  await submit.click();
  await answer(page, 'Record');
  await expect(form).toHaveCount(0);
  expect((await manager.find('prns', { reason: 'Sore knee' })).total).toBe(1);
});
