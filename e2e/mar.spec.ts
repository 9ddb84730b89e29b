/*
 * Drives the medication record in the browser while the manager client reads and writes the same
 * data on the server. urlsOf turns the name of a drug into the addresses a test opens, start signs
 * a role in at one of them, and rows and change then work on the doses in sight. The first test
 * keeps two signed-in pages open side by side, so that what is done on one has to reach the other
 * without a reload. The second brings a past dose into a known state through the server, then
 * compares page and stored data as that state changes.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { button, desktop, expectAccessible, modalOf, open, phone, test } from './app.ts';

/** Pages that were left stay in the document, out of sight. */
const rows = (page: Page) => page.locator('vrm-record-row:visible');

const start = (browser: Browser, who: string, path: string, viewport = desktop) =>
  open(browser, { as: who, viewport, path });

/** Asks for another state, beside the one that a dose has. */
async function change(page: Page, dose: ReturnType<typeof rows>, state: string) {
  // Ionic presents overlays outside the element that opened them, so the button is searched in the
  // dose but the popover from the page.
  await dose.getByRole('button', { name: /Change state/ }).click();
  await page.locator('ion-popover').getByRole('button', { name: state }).click();
}

async function urlsOf(manager: Client, genericName: string) {
  // Takes the first active prescription of that name; if there is none, the destructuring of
  // undefined throws here.
  const { residentId, batchId } = (await manager.find('medications', { genericName, active: true })).data[0];
  return {
    batchId,
    summary: `/residents/${residentId}/medications/mar/summary`,
    record: `/residents/${residentId}/medications/mar/${batchId}/tasks`,
    pass: `/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00+PM`,
  };
}

test('what is given in the pass stands in the record at once; who gave it, only some may correct', async ({
  browser,
  manager,
}) => {
  const { record, pass } = await urlsOf(manager, 'Donepezil');
  const office = await start(browser, 'medications', record);
  const today = rows(office).first();
  // Which of the two is shown depends on the hour of the run, and either will do as a start.
  await expect(today).toContainText(/Scheduled|Missed/);
  await expectAccessible(office);

  const caregiver = await start(browser, 'caregiver', pass, phone);
  await button(caregiver, 'Give Donepezil').click();
  await expect(today).toContainText(/Given(\sat\s.+)?\s·\sDana\sWhitlock/);
  await expect(today).toContainText(/^\s*5\smg/);

  const givenBy = (page: Page) => page.locator('vrm-record-entry', { hasText: 'Given By' });
  await today.getByRole('link').click();
  // The s flag lets the dots cross line breaks between name, time and amount.
  await expect(givenBy(office)).toContainText(/Dana Whitlock.* at \d+:\d\d [AP]M.*Amount Given.*5\smg/s);
  await expectAccessible(office);

  // Only the path is taken over, without its query, and resolves against the base URL of the
  // caregiver's context.
  await caregiver.goto(new URL(office.url()).pathname);
  await givenBy(caregiver).getByRole('button').click();
  await expect(caregiver.getByText('Your role does not have permission to change this information')).toBeVisible();

  await givenBy(office).getByRole('button').click();
  const form = modalOf(office, 'Change MAR Creator');
  await form.getByRole('combobox', { name: 'Employee' }).click();
  await office.getByRole('option', { name: 'Alex Brandt' }).click();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(givenBy(caregiver)).toContainText('Alex Brandt');
});

test('an omitted dose that was given after all is recorded with its amount, and can be taken back', async ({
  browser,
  manager,
}) => {
  const { batchId, summary } = await urlsOf(manager, 'Levothyroxine');
  // 86,400,000 ms are one day. With the descending sort below, this picks the latest dose that is
  // more than 24 hours old, so it counts as missed once it is open again.
  const past = { medicationBatchId: batchId, scheduledFor: { $lt: new Date(Date.now() - 86_400_000).toISOString() } };
  const [{ id }] = (await manager.find('medication-tasks', { ...past, $sort: { scheduledFor: -1 }, $limit: 1 })).data;
  // Whatever state the dose was in, it goes back to created first, so the omission starts from the
  // same point in each run.
  await manager.patch('medication-tasks', id, { currentState: 'created' });
  await manager.patch('medication-tasks', id, { currentState: 'omit', omission: { reasonId: 'refused', notes: '' } });
  const stored = () => manager.get('medication-tasks', id, { $eager: { mars: true, amounts: true } });

  const page = await start(browser, 'medications', summary, phone);
  const levothyroxine = rows(page).filter({ hasText: 'Levothyroxine' });
  // The leading [1-9] refuses "0 Omitted" but accepts "1 Omitted" or "20 Omitted".
  await expect(levothyroxine).toContainText(/[1-9]\d*\s*Omitted/);
  await expectAccessible(page);
  await button(page, 'Filter').click();
  await page.getByRole('combobox', { name: 'Preset' }).click();
  await page.getByRole('option', { name: 'Past 60 Days' }).click();
  await page.getByRole('checkbox', { name: 'Discontinued' }).check();
  // The box was ticked just to give RESET something to clear. The 60 days are expected in the
  // address although RESET came after they were chosen.
  await button(page, 'RESET').click();
  await expect(page.getByRole('checkbox', { name: 'Discontinued' })).not.toBeChecked();
  await button(page, 'FILTER').click();
  await expect(page).toHaveURL(/past60Days/);

  await levothyroxine.getByRole('link').click();
  // The id in the link identifies the row, because its text changes with the state.
  const dose = rows(page).filter({ has: page.locator(`[href*="${id}"]`) });
  for (const text of ['Omitted · Robin Vega', 'Refused']) await expect(dose).toContainText(text);
  await change(page, dose, 'Given');
  await expect(page.getByRole('alertdialog')).toContainText('This omitted medication task will be undone');
  await button(page, 'Yes').click();
  await expect(modalOf(page, 'Mark Given')).toContainText('Amount To Give');
  await button(page, 'Submit').click();
  await expect(dose).toContainText('Given · Amara Okafor');
  expect(await stored()).toMatchObject({ currentState: 'pass', amounts: [{ amount: '1', strength: '50 mcg' }] });

  await change(page, dose, 'Scheduled');
  await button(page, 'Yes').click();
  await expect(dose).toContainText('Missed');
  // toMatchObject compares the length of arrays, so the empty lists demand that the entry and the
  // amount of the undone dose are gone.
  expect(await stored()).toMatchObject({ currentState: 'created', mars: [], amounts: [] });

  // what was chosen holds all the way back
  await dose.getByRole('link').click();
  await expect(page.getByText('Missed Medication Task')).toBeVisible();
  // The order is that of the way back, from the dose to its list and then to the summary.
  for (const address of [/\/tasks\?/, /\/summary\?/]) {
    await page.getByRole('link', { name: 'Back' }).click();
    await expect(page).toHaveURL(address);
    await expect(page.locator('vrm-record-filter-bar:visible')).toContainText('Past 60 Days');
  }
});
