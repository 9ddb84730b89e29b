/*
 * Each test opens one or more pages as a given user and works through forms, while the client
 * `manager` prepares records and reads back what the server has stored. Slow lines and refusals
 * are switched on with requests under /test, and a refusal lasts until a request without an event
 * lifts it. Many checks wait for a page to change without a reload, often on the device of a
 * colleague. Where something must be absent, a test often waits first for something that must be
 * present, since a blank page would pass too.
 */
import { expect, type Browser, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import {
  dayIn,
  desktop,
  emailsTo,
  expectAccessible,
  fill,
  goOffline,
  goOnline,
  modalOf,
  open,
  phone,
  press,
  test,
} from './app.ts';

const start = (browser: Browser, url: string, { who = 'admin', viewport = phone } = {}) =>
  open(browser, { as: who, viewport, path: url });

/**
 * Options are matched by part of their name unless a pattern is given, and the first match is
 * taken. The list is closed with "Done" only after several options; a single choice needs no such
 * step.
 */
async function choose(page: Page, label: string, ...options: (string | RegExp)[]) {
  await page.getByRole('combobox', { name: label }).click();
  for (const name of options) await page.getByRole('option', { name }).first().click();
  if (options.length > 1) await press(page, 'Done');
}

/**
 * Waiting for the dialog keeps the next `fill` from looking for fields that are not there yet. The
 * result is a locator, which searches anew at each use, so it also finds a dialog with the same
 * title that is opened later.
 */
async function add(page: Page, kind: string) {
  await press(page, 'Add event');
  await page.getByRole('menuitem', { name: kind }).click();
  const title = kind === 'Incident Report' ? kind : `New ${kind}`;
  await expect(modalOf(page, title)).toBeVisible();
  return modalOf(page, title);
}

const rowOf = (page: Page, text: string) => page.locator('vrm-event-row', { hasText: text });

/** Two residents who live here, with the page of the events of each. */
async function twoResidents(manager: Client) {
  // Sorting by first name makes the choice repeatable. With fewer than two active residents the
  // second place is undefined, which the callers rule out with "!".
  const { data } = await manager.find('residents', { statusId: 'active', $sort: { firstName: 1 }, $limit: 2 });
  return data.map(({ id, firstName, lastName }: Record<string, string>) => ({
    id: id!,
    name: `${firstName} ${lastName}`,
    url: `/residents/${id}/notebook/events`,
  })) as { id: string; name: string; url: string }[];
}

/**
 * The keys are the labels of the fields, as `fill` needs them. "Dispute" is also the text by which
 * the tests find the row afterwards.
 */
const REPORT = {
  'Short Summary': 'Dispute',
  'Describe Event or Incident': 'A push',
  'Person(s) Who Observed the Incident': 'Cook',
};

test('notes written in a row over a slow line are saved once and in order, also after a refusal', async ({
  browser,
  manager,
}) => {
  const url = '/dashboard/notebook/general';
  const page = await start(browser, url, { who: 'caregiver' });
  const colleague = await start(browser, url, { who: 'medications' });
  const create = encodeURIComponent('[Dashboard General Notes Page] Create Shift Note');
  const field = page.getByRole('textbox', { name: 'Notes' });
  // Two seconds for each request leave time to write all three notes before the first one has been
  // answered.
  await page.request.post('/test/delay?ms=2000&path=shift-notes');
  for (const text of ['First', 'Second', 'Third']) {
    await field.fill(text);
    await press(page, 'Save note');
  }
  // the first one is on its way
  await page.request.post(`/test/refuse?event=${create}`);
  // This text is not submitted. It has to survive the failure and the new attempt, which the check
  // of the field near the end confirms.
  await field.fill('Half a sen');
  await press(page, 'Ok');
  await expect(page.getByRole('alert')).toContainText('Not saved');
  await page.request.post('/test/refuse');
  // The double click must not send the waiting notes twice; the total of three further down would
  // then be higher.
  await page.getByRole('button', { name: 'Try Again' }).dblclick();
  const notes = colleague.locator('vrm-shift-notes-list article p');
  // The newest note is on top, so the oldest of the three is at index 2. The colleague has not
  // reloaded, so the notes must arrive by themselves.
  await expect(notes.nth(2)).toHaveText('First');
  await expect.poll(async () => (await notes.allTextContents()).slice(0, 3)).toEqual(['Third', 'Second', 'First']);
  await expect(field).toHaveValue('Half a sen');
  // The list shows only what is drawn. Counting on the server also catches a note that was stored
  // twice.
  const query = { residentId: null, notes: { $in: ['First', 'Second', 'Third'] } };
  expect((await manager.find('shift-notes', query)).total).toBe(3);
  await expectAccessible(page);
});

test('a note from a corridor without a connection keeps its time, and the same words later are another note', async ({
  browser,
  manager,
}) => {
  const page = await start(browser, '/dashboard/notebook/general', { who: 'caregiver' });
  const field = page.getByRole('textbox', { name: 'Notes' });
  const saved = async () => (await manager.find('shift-notes', { notes: 'Checked, asleep' })).data;
  // The page has to be loaded before the connection is cut, or there would be no field to type in.
  await expect(field).toBeVisible();
  await goOffline(page);
  await field.fill('Checked, asleep');
  await press(page, 'Save note');
  await press(page, 'Ok');
  await expect(field).toHaveValue('Checked, asleep');
  // The moment is taken before the connection returns. A note stamped at the second, successful
  // attempt would be later than this and fail the comparison below. Both are ISO times in UTC, so
  // comparing them as text gives their order in time.
  const back = new Date().toISOString();
  await goOnline(page);
  await press(page, 'Save note');
  await expect.poll(async () => (await saved()).length).toBe(1);
  expect((await saved())[0].recordAt < back).toBe(true);

  // The field empties once the note is saved. Typing before that could lose the new words when it
  // is cleared.
  await expect(field).toHaveValue('');
  await field.fill('Checked, asleep');
  await press(page, 'Save note');
  // Equal words alone do not make a repeat: the attempt after the failure gave one note, while
  // this one is a second note.
  await expect.poll(async () => (await saved()).length).toBe(2);
});

test('a note that was begun keeps its time while the user is elsewhere, and a reload asks first', async ({
  browser,
  manager,
}) => {
  const page = await start(browser, '/dashboard/notebook/general', { viewport: desktop });
  const field = page.getByRole('textbox', { name: 'Notes' });
  await field.fill('Fire drill');
  await press(page, 'Date, time and author');
  await fill(page, { Date: '2024-05-06', Time: '14:30' });
  await choose(page, 'Recorded By', 'Dana Whitlock');
  // The link leaves the page without a reload, so the field disappears while the draft has to live
  // on outside of it.
  await page.getByRole('link', { name: 'Overview' }).first().click();
  await expect(field).toHaveCount(0);

  // Listening starts before the reload, otherwise the dialog could appear unnoticed. The reload
  // itself is not awaited, because it cannot finish while the question is open.
  const asked = page.waitForEvent('dialog');
  void page.evaluate(() => location.reload());
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  // Dismissing means staying, so the draft is still in memory when the test goes back.
  await question.dismiss();
  await page.goBack();
  await expect(field).toHaveValue('Fire drill');
  await press(page, 'Save note');
  const saved = async () => (await manager.find('shift-notes', { notes: 'Fire drill' })).data[0];
  // 14:30 in Los Angeles is 21:30 in UTC, as summer time in May is seven hours behind. Until the
  // note exists `saved` gives undefined, and the poll tries again.
  await expect.poll(saved).toMatchObject({ recordAt: '2024-05-06T21:30:00.000Z' });
  const { recordedBy } = await saved();
  expect(await manager.get('facility-users', recordedBy)).toMatchObject({ firstName: 'Dana' });
});

test('events of all kinds are listed right after saving, at the time of the facility', async ({ browser, manager }) => {
  const [resident] = await twoResidents(manager);
  const page = await start(browser, resident!.url);
  const appointment = await add(page, 'Appointment');
  // A day 400 days ahead keeps the appointment "Upcoming" whenever the test runs.
  const day = DateTime.fromISO(dayIn(400));
  await fill(page, { Title: 'Night owl tour', 'Start Date': day.toISODate()!, 'End Time': '09:00' });
  // The end of 09:00 now lies before the start of 23:30. The form moves it to 23:59, the last
  // minute of that day, and not into the next one.
  await fill(page, { 'Start Time': '23:30' });
  await expect(appointment.getByLabel('End Time')).toHaveValue('23:59');
  await expectAccessible(page);
  // If the double click created two appointments, two rows would match, and the check of the text
  // below fails when it finds more than one.
  await appointment.getByRole('button', { name: 'Create' }).dblclick();
  await expect(rowOf(page, 'Night owl tour')).toContainText(day.toFormat("EEE, MMM d, y 'at 11:30 PM to 11:59 PM'"));
  await expect(rowOf(page, 'Night owl tour')).toContainText('Upcoming');

  const event = await add(page, 'Medical Event');
  await fill(page, { Title: 'Nosebleed' });
  await event.getByRole('button', { name: 'Create' }).dblclick();
  const report = await add(page, 'Incident Report');
  await choose(page, 'Type of Incident', 'Theft', 'Fire');
  await fill(page, REPORT);
  await expectAccessible(page);
  await report.getByRole('button', { name: 'Save' }).dblclick();
  const { data } = await manager.find('medical-events', { name: 'Nosebleed' });
  expect(data).toHaveLength(1);
  const timeZone = 'America/Los_Angeles';
  // The stored time is turned into the time of the facility, whatever zone the test machine is in:
  // 21:30 UTC on a day in May becomes 2:30 PM. Some versions of the runtime put a narrow no-break
  // space before PM, so white space is replaced by a plain space before comparing.
  const time = new Date(data[0].occurredAt).toLocaleTimeString('en-US', { timeZone, timeStyle: 'short' });
  await expect(rowOf(page, 'Nosebleed')).toContainText(time.replace(/\s/g, ' '));
  await expect(rowOf(page, 'Dispute')).toContainText('Theft');
  await expectAccessible(page);

  await rowOf(page, 'Dispute')
    .getByRole('button', { name: /^More options/ })
    .click();
  await page.getByRole('menuitem', { name: 'View PDF Report' }).click();
  // A canvas in the dialog shows that the PDF was really drawn, not just that the dialog opened.
  await expect(page.locator('ion-modal canvas').first()).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).last().click();
  await rowOf(page, 'Nosebleed')
    .getByRole('button', { name: /^More options/ })
    .click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await press(page, 'Yes');
  await expect(rowOf(page, 'Nosebleed')).toHaveCount(0);
});

test('a tap beside the menu of "+" closes it, and opens no event that lies there', async ({ browser, manager }) => {
  const [resident] = await twoResidents(manager);
  const page = await start(browser, resident!.url);
  // The position is measured before the menu opens, while the row can still be reached.
  const event = (await page.locator('vrm-event-row').first().getByRole('button').first().boundingBox())!;
  await press(page, 'Add event');
  await expect(page.getByRole('menu')).toBeVisible();
  // The mouse clicks at bare coordinates, 9 pixels inside the button. A click through the locator
  // would wait until nothing covers the row, so it could not test what lies underneath.
  await page.mouse.click(event.x + 9, event.y + 9);
  await expect(page.getByRole('menu')).toHaveCount(0);
  await add(page, 'Incident Report');
  // Had the tap gone through to the row, the dialog of that event would be open as well, and the
  // count would be two.
  await expect(page.locator('ion-modal')).toHaveCount(1);
});

test('a report keeps a resident who has left since, whoever corrects it', async ({ browser, manager }) => {
  const [left, stays] = await twoResidents(manager);
  const report = { summary: 'Dispute', description: 'A push', witnesses: 'Cook', incidentTypes: ['other'] };
  // Both are linked while they still live here; the discharge comes only after the report exists.
  const $relations = { residents: [left!.id, stays!.id] };
  const { id } = await manager.create('incident-reports', report, { $relations });
  await manager.patch('residents', left!.id, { statusId: 'discharged', dischargedAt: new Date().toISOString() });
  // The report is corrected first from the page of the one who stays, then from the page of the
  // one who left. The second round therefore starts from the summary that the first one saved.
  for (const [{ url }, summary] of [
    [stays!, 'Quarrel'],
    [left!, 'Argument'],
  ] as const) {
    const page = await start(browser, url, { viewport: desktop });
    // The letter is a loose filter for the row, and the pattern picks the summary itself:
    // "Dispute" in the first round, "Quarrel" in the second.
    await rowOf(page, 'A')
      .getByText(/^(Dispute|Quarrel)$/)
      .click();
    const form = modalOf(page, 'Incident Report');
    await expect(form.getByRole('combobox', { name: 'Clients/Residents Involved' })).toContainText(left!.name);
    await fill(page, { 'Short Summary': summary });
    await form.getByRole('button', { name: 'Save' }).click();
    await expect(rowOf(page, summary)).toContainText(left!.name);
    await expect(rowOf(page, summary)).toContainText(stays!.name);
  }
  // Saving twice must neither drop the link to the discharged resident nor add one again.
  expect((await manager.find('incident-report-residents', { incidentReportId: id })).total).toBe(2);
});

test('who changes an approved report sees that it has to be approved again', async ({ browser, manager }) => {
  const [resident] = await twoResidents(manager);
  const [approver] = (await manager.find('facility-users', { jobTitle: 'Medication manager' })).data;
  const written = { summary: 'Dispute', description: 'A push', witnesses: 'Cook', incidentTypes: ['other'] };
  // The report starts out approved and complete, with an explanation that belongs to the type
  // "other". Each of these values has to be undone by the change below.
  const report = { ...written, incidentTypeOther: 'Pushed', approvedBy: approver.id, status: 'complete' };
  const query = { $relations: { residents: [resident!.id] }, $actions: [{ submitToLicensing: true }] };
  const { id } = await manager.create('incident-reports', report, query);
  const page = await start(browser, resident!.url);
  await rowOf(page, 'Dispute').getByText('Dispute').click();
  const form = modalOf(page, 'Incident Report');
  const note = form.getByText('It is open again and has to be approved');
  await fill(page, { 'Short Summary': 'Quarrel' });
  // The new summary alone does not bring up the note; it appears after the types have changed.
  await expect(note).toHaveCount(0);
  // "Other" was selected already, so choosing it takes it away, and its explanation goes with it.
  // The pattern is anchored because plain text would match any option that contains the word.
  await choose(page, 'Type of Incident', 'Theft', /^Other$/);
  await expect(form.getByLabel('Other (Explain)')).toHaveCount(0);
  await expect(note).toContainText(`${approver.firstName} ${approver.lastName}`);
  await press(page, 'Save');
  await expect(rowOf(page, 'Quarrel')).toContainText('changed since');
  // An explanation that is empty counts the same as one that is null.
  const { approvedBy, approvedAt, incidentTypeOther, status } = await manager.get('incident-reports', id);
  expect([approvedBy, approvedAt, incidentTypeOther || null, status]).toEqual([null, null, null, 'investigating']);
});

test('a report goes to the agency once, and only if there is an address', async ({ browser, manager }) => {
  const [resident] = await twoResidents(manager);
  const page = await start(browser, resident!.url);
  const code = 'general.communication.incidentReportSubmissionEmail';
  const [setting] = (await manager.find('facility-settings', { code })).data;
  const form = await add(page, 'Incident Report');
  await choose(page, 'Type of Incident', 'Theft', 'Fire');
  await fill(page, REPORT);
  await form.getByLabel(/will send to incidents@example.org/).check();

  // The first attempt is refused, to show that the form stays filled in and that the failed
  // attempt sends no mail.
  await page.request.post(`/test/refuse?event=${encodeURIComponent('[Incident Report Modal] Create Incident Report')}`);
  await press(page, 'Save & Submit');
  await press(page, 'Ok');
  await expect(form.getByLabel('Short Summary')).toHaveValue('Dispute');
  await page.request.post('/test/refuse');
  await form.getByRole('button', { name: 'Save & Submit' }).dblclick();
  await expect(page.getByText('This incident report was sent to incidents@example.org.')).toBeVisible();
  await press(page, 'Done');
  await expect(rowOf(page, 'Dispute')).toContainText('Submitted on');
  // One refused attempt and a double click still come to a single message.
  expect(await emailsTo(page, 'incidents@example.org')).toHaveLength(1);

  // The address is emptied only after the report went out. The old submission must still be shown,
  // while the choice to send is gone.
  await manager.patch('facility-settings', setting.id, { jsonValue: { value: '' } });
  await rowOf(page, 'Dispute').getByText('Dispute').click();
  await expect(form).toContainText('Submitted on');
  await expect(form).toContainText('The submission email for incident reports has not been set up');
  await expect(form.getByLabel(/will send to/)).toHaveCount(0);
  // The exact name matters, since "Save & Submit" contains "Save" as well.
  await expect(form.getByRole('button', { name: 'Save', exact: true })).toBeVisible();
});

test('only those who may view incident reports see them', async ({ browser, manager }) => {
  // Starting from an existing link gives a resident whose page surely has a report to hide.
  const [link] = (await manager.find('incident-report-residents', { $eager: { incidentReport: true } })).data;
  const [role] = (await manager.find('roles', { name: 'Medication manager' })).data;
  const url = `/residents/${link.residentId}/notebook/events`;
  const page = await start(browser, url, { who: 'medications' });
  const report = page.locator('vrm-event-row', { hasText: 'Incident Report' });
  await expect(report).not.toHaveCount(0);
  // With null in place of an id, the query decides which permission is removed from the role.
  await manager.remove('role-permissions', null, { roleId: role.id, permissionId: 'document.incidentReports.view' });
  await page.reload();
  // Another kind of event has to appear first. It shows that the page has loaded and that the
  // missing permission hides reports alone.
  await expect(page.locator('vrm-event-row', { hasText: 'Accident' })).not.toHaveCount(0);
  await expect(report).toHaveCount(0);
});

test('types of logs that are switched off leave the card of the resident at once, for everybody', async ({
  browser,
  manager,
}) => {
  const [resident] = await twoResidents(manager);
  const url = '/dashboard/notebook/residents';
  const [page, colleague] = [await start(browser, url), await start(browser, url, { who: 'caregiver' })];
  const offered = (device: Page) =>
    device.getByRole('navigation', { name: `Logs of ${resident!.name}` }).getByRole('link');
  const types = ['Mood', 'Food', 'Weight'];
  // The resident starts without types of logs, so only the link for shift notes remains. The
  // colleague's page confirms this before anything is switched on.
  for (const { id } of (await manager.find('resident-log-types', { residentId: resident!.id })).data)
    await manager.remove('resident-log-types', id);
  await expect(offered(colleague)).toHaveText(['Shift Note']);
  await expectAccessible(page);

  await press(page, `More options for ${resident!.name}`);
  await page.getByRole('menuitem', { name: 'Manage Log Visibility' }).click();
  // With half a second for each request, the next switches are tapped while earlier changes are
  // still under way.
  await page.request.post('/test/delay?ms=500&path=resident-log-types');
  const modal = modalOf(page, 'Manage Log Visibility');
  for (const name of types) await modal.getByRole('switch', { name }).click();
  // Food is tapped a second time and must end switched off, whichever answer comes last. Mood and
  // Weight are tapped once and stay on.
  await modal.getByRole('switch', { name: 'Food' }).click();
  await press(page, 'Finish');
  for (const device of [page, colleague]) await expect(offered(device)).toHaveText(['Mood', 'Shift Note', 'Weight']);

  await press(page, `More options for ${resident!.name}`);
  await page.getByRole('menuitem', { name: 'Record Mood' }).click();
  await expect(modalOf(page, 'Record Mood')).toBeVisible();
});

test('a resident who comes back has their types of logs at once', async ({ browser, manager }) => {
  const [resident] = await twoResidents(manager);
  await manager.patch('residents', resident!.id, { statusId: 'discharged', dischargedAt: new Date().toISOString() });
  const page = await start(browser, '/dashboard/notebook/residents');
  // Cards of other residents must be there first, so that the missing card is not just a page
  // still loading.
  await expect(page.getByRole('navigation', { name: /^Logs of/ })).not.toHaveCount(0);
  const logs = page.getByRole('navigation', { name: `Logs of ${resident!.name}` });
  await expect(logs).toHaveCount(0);
  // Only the status is changed, and the page stays open: the types of logs have to return with the
  // card.
  await manager.patch('residents', resident!.id, { statusId: 'active' });
  await expect(logs.getByRole('link', { name: 'Mood' })).toBeVisible();
});

test('a summary that fails says why, and can be asked for again', async ({ browser, manager }) => {
  // The newest note that belongs to a resident leads to a page with something to summarize.
  const [note] = (await manager.find('shift-notes', { residentId: { $ne: null }, $sort: { recordAt: -1 } })).data;
  const page = await start(browser, `/residents/${note.residentId}/notebook/notes`);
  await page.request.post(`/test/refuse?event=${encodeURIComponent('[Notes Summary Modal] Ask')}`);
  await press(page, 'Summarize');
  await expect(page.getByRole('alert')).toContainText('The notes could not be summarized');
  await page.request.post('/test/refuse');
  await press(page, 'Ask Again');
  // On the demo server this answer is the successful outcome: the request got through this time,
  // and the error has given way to a reply.
  await expect(page.getByText('Summaries are not available on this demo server.').last()).toBeVisible();
  await expectAccessible(page);
});
