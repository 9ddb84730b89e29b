/*
 * Takes one evening dose through the rules that a blood pressure reading sets for it, as a
 * caregiver on a phone. measure enters a reading through the form, recorded asks the server what
 * became of the dose, and correct changes the reading in the notebook and returns to the list of
 * doses. The steps form one chain: each starts from the reading and the state that the one before
 * has left, so none can be moved or dropped alone. The resident is taken from the address of the
 * page.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import { button, expectAccessible, fieldOf, fill, modalOf, open, phone, test } from './app.ts';

/**
 * The list item spans the whole dose, so its state, reading and amount can be checked in one
 * place, apart from those of other drugs.
 */
const dose = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name }) });
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();

/**
 * The three values come in the order systolic, diastolic, pulse. Waiting until the form is gone
 * lets the caller look at the dose right away.
 */
async function measure(page: Page, [systolic, diastolic, pulse]: [string, string, string]) {
  await button(page, 'Log Metoprolol').click();
  const form = modalOf(page, 'Record Blood Pressure');
  await expect(form).toBeVisible();
  await fill(page, { Systolic: systolic, Diastolic: diastolic, Pulse: pulse });
  await form.getByRole('button', { name: 'Record', exact: true }).click();
  await expect(form).toHaveCount(0);
}

/** What the server holds of the dose: how it stands, how much was given, and the logs that were recorded for it. */
async function recorded(page: Page, manager: Client) {
  // Needs a page whose address carries residentId, and at least one reading tied to a dose, since
  // logs[0] decides which dose is fetched.
  const residentId = new URL(page.url()).searchParams.get('residentId');
  // Readings that belong to no dose are left out.
  const { data: logs } = await manager.find('blood-pressure-logs', { residentId, medicationTaskId: { $ne: null } });
  const { data: tasks } = await manager.find('medication-tasks', {
    id: logs[0].medicationTaskId,
    $eager: { amounts: true },
  });
  return {
    logs: logs.map(({ systolic }: { systolic: number }) => systolic),
    currentState: tasks[0].currentState,
    amounts: tasks[0].amounts.map(({ amount }: { amount: string }) => amount),
  };
}

test('a dose that depends on blood pressure follows its rules, also when the log is recorded anew', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'caregiver', viewport: phone, path: '/dashboard/medications' });
  await page.getByRole('button', { name: '8:00 PM' }).click();
  await page.getByRole('link', { name: 'Beatrix Solano' }).click();

  const metoprolol = dose(page, 'Metoprolol');
  await expect(metoprolol).toContainText('Record log for dose');
  // Before there is a reading, the dose can be neither prepared nor given.
  await expect(button(page, 'Prep Metoprolol')).toHaveCount(0);
  await expect(button(page, 'Give Metoprolol')).toBeDisabled();

  await measure(page, ['92', '58', '70']);
  await expect(metoprolol).toContainText('HOLD');
  await expect(metoprolol).toContainText(/Sys:\s*92\s*Dia:\s*58\s*Pulse:\s*70/);
  await expect(button(page, 'Give Metoprolol')).toBeDisabled();
  await expectAccessible(page);

  await button(page, 'Omit Metoprolol').click();
  const omission = modalOf(page, 'Reason for Omission');
  await expect(omission.getByRole('combobox', { name: 'Reason' })).toContainText('Withheld');
  // The reading of 92 is below the limit of 100, so the reason and the note are already filled in
  // when the form opens.
  await expect(fieldOf(page, 'Notes')).toHaveValue('Blood Pressure Log: Systolic < 100');
  await omission.getByRole('combobox', { name: 'Reason' }).click();
  await expect(page.getByRole('option')).toHaveText(['Missed', 'Withheld']);
  // Escape is meant for the list of reasons. The form stays open and is cancelled on its own,
  // which leaves the dose on hold and not omitted.
  await page.keyboard.press('Escape');
  await omission.getByRole('button', { name: 'Cancel' }).click();
  await expect(omission).toHaveCount(0);

  // measured once more after a rest
  await button(page, 'Log Metoprolol').click();
  // "No" keeps the old reading and the hold. "Yes" drops it, and the dose asks for a reading as it
  // did at the start.
  await answer(page, 'No');
  await expect(metoprolol).toContainText('HOLD');
  await button(page, 'Log Metoprolol').click();
  await answer(page, 'Yes');
  await expect(metoprolol).toContainText('Record log for dose');
  await measure(page, ['121', '79', '72']);
  await expect(metoprolol).toContainText('25 mg');

  // Correcting changes the reading in place: 112 takes the place of 121. That is why recorded
  // finds [112] alone, with neither 92 nor 121 beside it.
  await metoprolol.getByRole('button', { name: 'Correct log' }).click();
  await fill(page, { Systolic: '112' });
  await modalOf(page, 'Update Blood Pressure').getByRole('button', { name: 'Update' }).click();
  await expect(metoprolol).toContainText(/Sys:\s*112/);

  await button(page, 'Give Metoprolol').click();
  await expect(metoprolol).toContainText('Given');
  await expect(metoprolol).toContainText('25 mg');
  await expect(button(page, 'Log Metoprolol')).toBeDisabled();
  expect(await recorded(page, manager)).toEqual({ logs: [112], currentState: 'pass', amounts: ['25 mg'] });

  // a reading that no longer explains the dose needs a note
  const pass = page.url();
  // Finds the reading by its old systolic value and replaces it. The first "Update" is refused
  // until a note is given, and the focus must then be in that field. The new value has to show up
  // in the notebook before the way back, or the dose could be checked against the old one.
  const correct = async ([before, systolic]: [string, string], notes: string) => {
    await page.goto(`/residents/${new URL(pass).searchParams.get('residentId')}/notebook/blood-pressure`);
    const reading = (value: string) => page.getByRole('button', { name: new RegExp(`^Blood Pressure: .*${value}`) });
    await reading(before).click();
    const update = modalOf(page, 'Update Blood Pressure');
    await fill(page, { Systolic: systolic });
    await button(update, 'Update').click();
    const message = page.getByRole('alertdialog', { name: 'Not Saved' });
    await expect(message).toContainText('Add a note that says why the reading was wrong.');
    await button(message, 'Ok').click();
    await expect(fieldOf(update, 'Notes')).toBeFocused();
    await fill(page, { Notes: notes });
    await button(update, 'Update').click();
    await expect(reading(systolic)).toBeVisible();
    await page.goto(pass);
  };
  await correct(['112', '92'], 'Mistyped');
  // The dose is already given, so this tap offers to take it back. After "Yes" it is on hold and
  // not due, because the reading is now 92.
  await button(page, 'Give Metoprolol').click();
  // a wrong tap takes it back, but a swallowed tablet can always be recorded
  await expect(page.getByRole('alertdialog')).toContainText('To record it as given again, choose "Mark Given"');
  await answer(page, 'Yes');
  await expect(metoprolol).toContainText('HOLD');
  await button(page, 'More options for Metoprolol').click();
  await page.getByRole('menuitem', { name: 'Mark Given' }).click();
  const giving = modalOf(page, 'Mark Given');
  // Two minutes ago, so that the time of giving does not lie in the future.
  const time = DateTime.now().setZone('America/Los_Angeles').minus({ minutes: 2 });
  await fill(giving, { Quantity: '1', Date: time.toISODate()!, Time: time.toFormat('HH:mm') });
  await expectAccessible(page);
  await button(giving, 'Submit').click();
  await expect(page.getByRole('alertdialog')).toContainText('Record it only if it was already taken.');
  // Even on hold the dose can be recorded, but only after this confirmation.
  await answer(page, 'Record');
  await expect(metoprolol).toContainText('Given');
  // Changing 92 back to 112 needs a note as well, as the dose was recorded against a reading that
  // said to hold it.
  await correct(['92', '112'], 'It was right');

  // without a preparation to go back to
  await button(page, 'Give Metoprolol').click();
  await answer(page, 'Yes');
  // With 112 nothing holds the dose back, so it returns to being due. The reading survives the
  // undoing and need not be taken again.
  await expect(metoprolol).toContainText(/due 8:00 PM/i);
  await expect(metoprolol).toContainText(/Sys:\s*112/);
});
