/*
 * Covers the case in which the server carries out a change but its reply never arrives, so the
 * user has to try again. `losing` produces that situation around any tap, and the tests then
 * repeat the action and count what is stored: once, never twice. The picture goes through the same
 * steps by hand because it shows other messages. The last test deals with a phone whose clock is
 * wrong.
 */
import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import {
  button,
  fill,
  goOnline,
  goTo,
  modalOf,
  open,
  overview,
  phone,
  press,
  signIn,
  test,
  testSwitch,
} from './app.ts';

/** Taps something whose response never comes, although the server has carried it out. */
async function losing(page: Page, manager: Client, path: string, event: string, tap: () => Promise<unknown>) {
  await testSwitch(page, `delay?ms=60000&path=${path}`);
  await tap();
  await manager.hears(event);
  await page.context().setOffline(true);
  await testSwitch(page, 'cut');
  await expect(page.getByText('Your change may have been saved.')).toBeVisible();
  await goOnline(page);
  await testSwitch(page, 'delay?ms=0');
  await press(page.getByRole('alertdialog'), 'Ok');
  await manager.signIn('admin'); // the cut was for everybody
}

test('a new record whose response was lost is saved once, with what was typed afterwards', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { as: 'admin', viewport: phone });
  await expect(overview(page)).toBeVisible();
  await goTo(page, 'Residents');
  await page.getByRole('link', { name: 'Ines Calloway' }).click();
  await button(page, 'MEDICAL').click();
  await button(page, 'Add to Allergies').click();
  await fill(page, { Name: 'Walnuts' });
  await losing(page, manager, 'allergies', 'allergies created', () => press(page, 'Create'));

  // Changed between the two attempts, so the second is not a mere repetition: the record exists
  // already, with the older name.
  await fill(page, { Name: 'Walnuts and pecans' });
  await button(page, 'Create').click();
  await expect(page.getByText(/^This was already saved at .+, without your latest changes\.$/)).toBeVisible();
  await button(page, 'Ok').click();
  await button(page, 'Save').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Looks for both names. A second record, or one that kept the old name, would show up in the
  // list.
  const allergies = (await manager.find('allergies', { name: { $in: ['Walnuts', 'Walnuts and pecans'] } })).data;
  expect(allergies.map(({ name }: { name: string }) => name)).toEqual(['Walnuts and pecans']);
});

test('a prescription whose change was saved without a response is finished by the next attempt', async ({
  browser,
  manager,
}) => {
  const [{ residentId, batchId }] = (await manager.find('medications', { genericName: 'Lisinopril', active: true }))
    .data;
  // Counts all entries of the prescription, because a change adds one instead of replacing the old
  // one.
  const versions = async () => (await manager.find('medications', { batchId })).total;
  const before = await versions();
  const page = await open(browser, { as: 'admin', path: `/residents/${residentId}/medications/${batchId}/info` });
  await button(page, 'Update').click();
  await button(page, 'Prescription Changed').click();
  const form = modalOf(page, 'Update Medication');
  // 3 * 864e5 milliseconds are three days, and the slice keeps the date alone. A start in the past
  // is what brings up the extra questions below.
  const start = new Date(Date.now() - 3 * 864e5).toISOString().slice(0, 10);
  await fill(page, { Instructions: 'With a glass of water.' });
  await form.getByLabel('Start Date').first().fill(start);
  await button(page, 'Update').last().click();
  await press(page.getByRole('alertdialog', { name: 'Start in the Past' }), 'No');
  await page.getByRole('textbox', { name: 'Keyword' }).fill('CONFIRM');
  await losing(page, manager, 'medications', 'medications created', () => press(page, 'Yes'));

  // the user has confirmed it before
  await button(page, 'Update').last().click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // One more than before: the first attempt has added the new version, and the second must find it
  // rather than add another.
  expect(await versions()).toBe(before + 1);
});

test('what the first attempt has done does not stand in the way of the second', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'admin', path: '/staff' });
  await press(page, 'Add user');
  await fill(page, { 'Email Address': 'odessa@example.org', 'First Name': 'Odessa', 'Last Name': 'Marchbank' });
  await press(page, 'Create & Invite');
  await losing(page, manager, 'facility-users', 'facility-users created', () => press(page, 'Yes'));
  // Tried again with the same address, which by now belongs to the user created by the first
  // attempt. The form has to close as if it had succeeded, with a single user stored.
  await press(page, 'Create & Invite');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect((await manager.find('facility-users', { email: 'odessa@example.org' })).total).toBe(1);

  await page.goto('/dashboard/medications/destructions');
  await button(page, 'Witness').first().click();
  const form = modalOf(page, 'Witness Medication Destruction');
  await losing(page, manager, 'medication-destructions', 'medication-destructions patched', () =>
    press(form, 'Confirm Destruction'),
  );
  // The destruction is already witnessed on the server, so this attempt has nothing left to change
  // and still has to close the form.
  await press(form, 'Confirm Destruction');
  await expect(form).toHaveCount(0);
});

test('a picture whose response was lost is sent again without taking it anew', async ({ browser, manager }) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  const page = await open(browser, { as: 'admin', viewport: phone, path: `/residents/${id}` });
  await press(page, 'Change profile picture');
  // Waited for before the tap and awaited after it, since the chooser could otherwise open before
  // anybody listens.
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Add From Gallery');
  // A screenshot of the page serves as the picture, so real PNG data is there to be cropped.
  await (await chooser).setFiles({ name: 'harold.png', mimeType: 'image/png', buffer: await page.screenshot() });
  await testSwitch(page, 'delay?ms=60000&path=residents');
  await press(page, 'Crop');
  await manager.hears('residents patched');
  await expect(page.getByText('Uploading file...')).toBeVisible();
  await page.context().setOffline(true);
  await testSwitch(page, 'cut');
  await expect(page.getByText('The server has not confirmed the file.')).toBeVisible();
  await goOnline(page);
  await testSwitch(page, 'delay?ms=0');
  // No file is chosen again here: the page must still hold the cropped picture.
  await press(page, 'Send Again');
  await expect(page.getByText('Profile picture updated successfully')).toBeVisible();
});

test('the amount of a dose stays entered until the server has it, and the dose is given once', async ({
  browser,
  manager,
}) => {
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Achterberg' })).data;
  const path = `/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00%20PM`;
  const page = await open(browser, { as: 'caregiver', viewport: phone, path });
  await press(page, 'Give Sennosides');
  const form = modalOf(page, 'Enter Amount');
  await fill(page, { Quantity: '2' });
  // A refusal leaves nothing on the server, unlike a lost response. Both are tried on the same
  // form, and the amount has to survive the first.
  const refuse = (event: string) => testSwitch(page, `refuse?event=${encodeURIComponent(event)}`);
  await refuse('[Resident Medication Tasks Page] Give Medication');
  await press(form, 'Ok');
  await expect(page.getByText('Refused for a test')).toBeVisible();
  await press(page.getByRole('alertdialog'), 'Ok');
  await expect(form.getByLabel('Quantity')).toHaveValue('2');

  // An empty event ends the refusal, so that the next attempt is carried out and only its reply
  // gets lost.
  await refuse('');
  await losing(page, manager, 'medication-tasks', 'medication-tasks patched', () => press(form, 'Ok'));
  await expect(form).toHaveCount(0);
  await expect(page.getByRole('listitem').filter({ hasText: 'Sennosides' })).toContainText('Given');
  // The newest entry of this kind for the resident leads to the task. The entries and amounts of
  // that task are then counted, and a dose given twice would make more than one of either.
  const given = await manager.find('medication-mars', {
    residentId,
    state: 'pass',
    $sort: { createdAt: -1 },
    $limit: 1,
  });
  const [{ medicationTaskId }] = given.data;
  const entries = await manager.find('medication-mars', { medicationTaskId, state: 'pass' });
  const amounts = await manager.find('medication-task-amounts', { medicationTaskId });
  expect([entries.total, amounts.data.map(({ amount }: { amount: string }) => amount)]).toEqual([1, ['2']]);
});

test('on a phone that is eight days ahead, its user stays signed in, and a dose has its time', async ({
  browser,
  manager,
}) => {
  const page = await open(browser, { viewport: phone });
  // Installed before signing in, so the session begins on a phone whose clock is already 8 days
  // ahead. The test itself keeps the right time.
  await page.clock.install({ time: Date.now() + 8 * 24 * 3_600_000 });
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${residentId}&time=8:00%20PM`);
  await button(page, 'Prep Atorvastatin').click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Atorvastatin' })).toContainText('Prepared');
  const query = { residentId, state: 'pop', $sort: { createdAt: -1 } };
  const [{ performedAt }] = (await manager.find('medication-mars', query)).data;
  // Compared with the clock of the test: a time taken from the phone would be off by 8 days, far
  // more than the minute allowed.
  expect(Math.abs(Date.parse(performedAt) - Date.now())).toBeLessThan(60_000);
  // The day at the facility, worked out independently of the phone and of the zone in which the
  // test runs.
  const today = new Date().toLocaleDateString('en-US', {
    timeZone: 'America/Los_Angeles',
    month: 'short',
    day: 'numeric',
  });
  const pass = page.locator('vrm-resident-medication-tasks-page');
  await expect(pass).toContainText(today);
  // the phone corrects its clock
  await page.clock.setSystemTime(Date.now());
  // Lets the page's timers run through a minute, so whatever it checks regularly in that time sees
  // the corrected clock before the day is compared again.
  await page.clock.runFor(60_000);
  await expect(pass).toContainText(today);
  await expect(pass).not.toContainText('is over');
});
