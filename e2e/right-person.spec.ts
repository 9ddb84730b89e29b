/*
 * Drives the app in a browser and checks that what a user sees or records belongs to the right
 * resident, and that task lists hold still under the finger. The tests work from two sides: `page`
 * acts as the user, while `manager` reads and changes records on the server directly, to set up
 * data, to play a colleague, or to see what was really stored. Steps that change the page are
 * followed by an `expect` that waits for the new state, since the next step would otherwise meet
 * the old page. Where rows must not move, a position or count is taken first and compared after
 * the change.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import { button, fill, goOffline, goTo, keepTapping, open, phone, press, test, testSwitch } from './app.ts';

/**
 * `hasText` looks for a part of the text and ignores case, so a last name is enough to find the
 * list item.
 */
const row = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
const notes = (page: Page) => page.getByRole('textbox', { name: 'Notes' });

/**
 * Takes the first link that contains the name, then waits for the heading. Without that wait, the
 * caller's next click could still land on the page being left.
 */
async function openPerson(page: Page, name: string) {
  await page.getByRole('link', { name, exact: false }).first().click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
}

test('a note that was begun for one resident stands nowhere else, and is there again', async ({ browser, manager }) => {
  const page = await open(browser, { as: 'caregiver', path: '/dashboard/notebook/residents' });
  const openNotes = async (name: string) => {
    // Picks the row by last name: 'Harold Lindqvist' is split into two words and 'Lindqvist' is
    // searched for.
    await row(page, name.split(' ')[1]!).getByRole('link', { name: 'Shift Note' }).click();
    await expect(page.getByRole('heading', { name })).toBeVisible();
  };
  await openNotes('Harold Lindqvist');
  // This note is typed but not saved, so it has to survive as a draft while the notes of others
  // are opened.
  await notes(page).fill('Slept badly');
  await page.getByRole('link', { name: 'Back' }).click();
  await openNotes('Mae Okonkwo');
  await expect(notes(page)).toHaveValue('');
  await notes(page).fill('Ate well');
  await press(page, 'Save note');
  await expect(page.getByRole('list').getByText('Ate well')).toBeVisible();
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('link', { name: 'General' }).click();
  // The general notebook has no resident, and must show neither Harold's draft nor the text just
  // saved for Mae.
  await expect(notes(page)).toHaveValue('');
  await page.goBack();
  await openNotes('Harold Lindqvist');
  // Saving Mae's note must clear her draft alone; Harold's is still there after three changes of
  // page.
  await expect(notes(page)).toHaveValue('Slept badly');
  // The screen could show the right name and still store the wrong one, so the saved note is
  // traced on the server from its `residentId` to the first name.
  const [{ residentId }] = (await manager.find('shift-notes', { notes: 'Ate well' })).data;
  expect((await manager.get('residents', residentId)).firstName).toBe('Mae');
});

test('of two residents with one name, every page that names one says the room', async ({ browser, manager }) => {
  const [{ id, firstName, lastName }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  const other = await manager.create('residents', { firstName: 'Hal', lastName, statusId: 'active' });
  // From here on both residents have the same first and last name, and just the room can tell them
  // apart.
  await manager.patch('residents', other.id, { firstName });
  // only one of them has anything today
  const now = new Date().toISOString();
  const times = [{ time: '12:00' }];
  // One minute before the start of the day in Los Angeles, that is 23:59 of the day before, so
  // that today's 12:00 lies within the schedule.
  const dtstart = DateTime.now().setZone('America/Los_Angeles').startOf('day').minus({ minutes: 1 }).toISO();
  const schedules = [{ frequencyTypeId: 'daily', typeId: 'specific', interval: 1, times, dtstart }];
  const footCare = { residentId: id, name: 'Foot care', carePlanIssuerId: 'fac', schedules };
  // The two items differ in nothing but their instructions. The button labels checked at the end
  // must therefore carry the heel as well as the resident and the room.
  for (const instructions of ['Left heel', 'Right heel'])
    await manager.create('care-plan-items', { ...footCare, instructions });
  await manager.create('appointments', { residentId: id, title: 'Dialysis', startAt: now });
  const report = { summary: 'Dispute', occurredAt: now, status: 'new' };
  await manager.create('incident-reports', report, { $relations: { residents: [id] } });

  const page = await open(browser, { as: 'admin', viewport: { ...phone, height: 2000 } });
  // `[^]` matches line breaks too, so name and room may stand on separate lines, but at most 20
  // characters apart. In 'Harold Lindqvist, Room 104' there are two between them. `\s` also
  // accepts a non-breaking space.
  const said = /Harold Lindqvist[^]{1,20}Room\s104/;
  for (const path of [
    `/view-report?reportId=resident-facesheet&residentId=${id}`,
    '/dashboard/overview',
    '/dashboard/overview/open-incident-reports',
    '/documents/overview/residents',
    `/residents/${id}/facesheet`,
    `/residents/${id}/notebook/events`,
    `/residents/${id}/documents/tracking`,
  ]) {
    await page.goto(path);
    // The path is passed as the message, so that a failure tells which page left out the room.
    // `useInnerText` leaves out text that is not rendered.
    await expect(page.locator('body'), path).toContainText(said, { useInnerText: true });
  }
  await page.getByRole('button', { name: /^Notifications/ }).click();
  await expect(page.getByText(/care tasks for Harold Lindqvist, Room 104/)).toBeVisible();

  await page.goto('/dashboard/care');
  await page.getByRole('button', { name: /^12:00 PM/ }).click();
  for (const heel of ['Left', 'Right'])
    await expect(button(page, `Complete Foot care (${heel} heel), Harold Lindqvist, Room 104`)).toBeVisible();
});

test('a form that opens late opens only for whom it was asked', async ({ browser }) => {
  const page = await open(browser, { as: 'admin', path: '/residents/list' });
  await openPerson(page, 'Harold Lindqvist');
  await expect(button(page, 'Edit Basic Information')).toBeVisible();
  // the code of the form comes late
  let release!: () => void;
  // The promise runs its callback at once, so `release` is set before any request can wait for it.
  const released = new Promise<void>((resolve) => (release = resolve));
  // Registered after the person's page is up, so it holds back just the scripts that are requested
  // from now on, among them the one with the form.
  await page.route(/\.js$/, (route) => released.then(() => route.continue()));
  await press(page, 'Edit Basic Information');
  await expect(page.getByText('Loading...')).toBeVisible();
  // Harold's page is left while his form is still loading. The request to open it must end with
  // the page.
  await page.goBack();
  await expect(page.getByText('Loading...')).toBeHidden();
  await openPerson(page, 'Mae Okonkwo');
  // The held code arrives now, with Mae's page open. A form still waiting for Harold would appear
  // at this moment.
  release();
  await press(page, 'Edit Basic Information');
  // The locator must match a single modal, so a second one opened for Harold would fail here as
  // well.
  await expect(page.locator('ion-modal')).toContainText('Mae Okonkwo, Room');
});

test('finished care tasks stay in place until the user has stopped tapping', async ({ browser }) => {
  const page = await open(browser, { as: 'admin', path: '/dashboard/overview/missed-care-tasks', viewport: phone });
  await press(page, 'Expand all');
  const tasks = page.locator('vrm-care-task-row');
  await expect(tasks.first()).toBeVisible();
  // Taken before anything is finished; its length is the number of rows to compare with.
  const before = await tasks.allInnerTexts();
  const stopTapping = await keepTapping(page);
  await tasks
    .first()
    .getByRole('button', { name: /^Complete/ })
    .click();
  await expect(tasks.first()).toContainText('Completed');
  // Reads the count once, without retrying: the finished row has to be there at this moment, while
  // the tapping goes on.
  expect(await tasks.count()).toBe(before.length);
  await stopTapping();
  // This one retries, because the row goes some time after the last tap. Exactly one may be
  // missing, the completed one.
  await expect(tasks).toHaveCount(before.length - 1);
});

test('no row moves while a round of checks becomes due and is ticked off, nor when the finished ones go', async ({
  browser,
  manager,
}) => {
  // Sets the hour instead of adding twelve, which would give 11:00 or 13:00 on a day when the
  // clocks change.
  const noon = DateTime.now().setZone('America/Los_Angeles').startOf('day').set({ hour: 12 });
  const schedules = [{ frequencyTypeId: 'daily', typeId: 'specific', interval: 1, times: [{ time: '12:00' }] }];
  const [{ id: residentId }] = (await manager.find('residents', { lastName: 'Lindqvist' })).data;
  // Thirty checks, numbered 10 to 39. With two digits each, no label is part of another, as 'Check
  // 1' would be of 'Check 10'.
  for (let at = 10; at < 40; at++)
    await manager.create('care-plan-items', {
      residentId,
      name: `Check ${at}`,
      carePlanIssuerId: 'fac',
      // "Missed" has to find its place beside a long name, too
      logDependency: at === 23 ? 'bm' : null,
      schedules: schedules.map((one) => ({ ...one, dtstart: noon.startOf('day').minus({ minutes: 1 }).toISO() })),
    });
  const page = await open(browser, { as: 'admin', viewport: phone });
  await testSwitch(page, 'clock?of=browser');
  // The browser's clock starts at 11:58:30, before the page is loaded, so the round is not yet due
  // when the list is first drawn.
  await page.clock.install({ time: noon.minus({ seconds: 90 }).toJSDate() });
  await page.goto('/dashboard/care');
  await press(page, 'Hide Completed');
  await page.getByRole('button', { name: /^12:00 PM/ }).click();
  const check = (at: number) => page.locator('vrm-care-task-row', { hasText: `Check ${at}` });
  // Distance from the top of the viewport, so both scrolling and a change in height above the row
  // show up in it. A row that is not drawn has no box, and the call fails.
  const topOf = async (at: number) => Math.round((await check(at).boundingBox())!.y);

  await check(14).scrollIntoViewIfNeeded();
  // Check 24 is measured because it comes after Check 23, the one with a log dependency: if
  // "Missed" made that row taller, 24 would be pushed down.
  const [due, afterLog] = [await topOf(14), await topOf(24)];
  // 150 seconds from 11:58:30 lead to 12:01:00, past the due time.
  await page.clock.fastForward(150_000);
  await expect(check(14)).toContainText('Missed');
  expect([await topOf(14), await topOf(24)]).toEqual([due, afterLog]);

  // Keeps the finished rows in place while the next twelve are ticked off, so that their removal
  // can be looked at separately.
  const stopTapping = await keepTapping(page);
  for (let at = 10; at < 22; at++) await press(page, `Complete Check ${at}, Harold Lindqvist, Room 104`);
  await expect(check(21)).toContainText('Completed');
  await expect(check(22)).toBeInViewport();
  // Check 22 is the first one left open. Its place is noted while the twelve finished rows above
  // it are still there.
  const next = await topOf(22);
  await stopTapping();
  await expect(check(21)).toHaveCount(0);
  // Polled, as the scroll position may be corrected shortly after the rows go. Both tops are
  // rounded, so a difference of one pixel is allowed.
  await expect.poll(async () => Math.abs((await topOf(22)) - next)).toBeLessThan(2);

  // whoever does something else meanwhile comes back to the same row, also if a colleague has done some above it
  await check(35).scrollIntoViewIfNeeded();
  let left = 0;
  // rows that are drawn on the way still move it
  const isStill = async () => left === (left = await topOf(35));
  // Two measurements 250 ms apart must agree. `left` then holds the resting position, which is
  // needed again after the return.
  await expect.poll(isStill, { intervals: [250] }).toBe(true);
  await page.getByRole('link', { name: 'Meds' }).click();
  // The list must be gone before the tasks are changed, or the change would be seen by the open
  // page and not on coming back.
  await expect(check(35)).toHaveCount(0);
  const above = { name: { $in: ['Check 22', 'Check 23'] } };
  for (const { id } of (await manager.find('care-plan-items', above)).data) {
    // An item can have tasks on several days; the time, written in UTC, picks the one of today's
    // noon.
    const [task] = (await manager.find('care-tasks', { carePlanItemId: id, scheduledFor: noon.toUTC().toISO() })).data;
    await manager.patch('care-tasks', task.id, { currentState: 'completed' });
  }
  await page.getByRole('link', { name: 'Care', exact: true }).click();
  await expect(check(35)).toBeInViewport();
  await expect(check(23)).toHaveCount(0);
  // Two rows above have disappeared in the meantime, so restoring the old scroll offset alone
  // would show Check 35 two rows higher.
  await expect.poll(async () => Math.abs((await topOf(35)) - left)).toBeLessThan(2);
});

test('tasks that colleagues finished while the connection was lost stay in place, too, and say so', async ({
  browser,
  manager,
}) => {
  const omission = { currentState: 'omit', omission: { reasonId: 'refused', notes: '' } };
  // Whatever was scheduled up to now. The limit has to exceed the number of open tasks, because a
  // task that is not fetched stays unfinished and the list would never become empty.
  const due = { scheduledFor: { $lt: new Date().toISOString() }, $limit: 200 };
  // nobody can omit what is on hold
  const doses = { ...due, $joinRelation: { medication: true }, 'medication.statusId': { $ne: 'hold' } };
  const lists = [
    {
      path: 'missed-care-tasks',
      row: 'vrm-care-task-row',
      service: 'care-tasks',
      says: /^Undo completion/,
      open: { ...due, currentState: 'scheduled' },
      change: { currentState: 'completed' },
    },
    {
      path: 'missed-medications',
      row: 'vrm-record-row',
      service: 'medication-tasks',
      says: /^Omitted/,
      open: { ...doses, currentState: { $in: ['created', 'pop'] } },
      change: omission,
    },
  ];
  // `open` and `change` stay inside `rest`, since a variable called `open` would hide the imported
  // function that is used in this loop.
  for (const { path, row, service, says, ...rest } of lists) {
    // high enough for all rows: in the evening there are more, and those outside of the window are drawn later
    const viewport = { ...phone, height: 4000 };
    const page = await open(browser, { as: 'admin', path: `/dashboard/overview/${path}`, viewport });
    await press(page, 'Expand all');
    const tasks = page.locator(row);
    // The first line of each row stands for the row, as the lines below it may change when the
    // task is finished.
    const order = async () => (await tasks.allInnerTexts()).map((text) => text.trim().split('\n')[0]);
    await expect(tasks.first()).toBeVisible();
    const listed = await order();
    await goOffline(page);
    // `manager` does not use the page's connection, so these changes go through while the page is
    // offline and knows nothing of them.
    for (const { id } of (await manager.find(service, rest.open)).data) await manager.patch(service, id, rest.change);
    // Tapping begins before the connection returns; otherwise the rows could go as soon as the
    // changes arrive.
    const stopTapping = await keepTapping(page);
    await page.context().setOffline(false);
    const seen = new Set<number>();
    // Notes the number of rows about every 50 ms until each row says it is finished. If five rows
    // dropped to four for a moment, `seen` would hold 5 and 4, and the comparison below would fail
    // even if the row came back.
    await expect(async () => {
      seen.add(await tasks.count());
      expect(await tasks.getByRole('button', { name: says }).count()).toBe(listed.length);
    }).toPass({ intervals: [50] });
    expect(await order()).toEqual(listed);
    expect([...seen]).toEqual([listed.length]);
    await stopTapping();
    await expect(tasks).toHaveCount(0);
  }
});

test('every form of a facesheet says whose it is, also where it covers the page', async ({ browser }) => {
  const page = await open(browser, { as: 'admin', path: '/residents/list', viewport: phone });
  await openPerson(page, 'Harold Lindqvist');
  const form = page.locator('ion-modal');
  const seen: string[] = [];
  // Expects an open form, notes its title and closes it. Waiting until it is gone keeps the next
  // click from hitting the old form, and the next check from reading its header.
  const check = async () => {
    const head = form.locator('ion-header');
    await expect(head).toContainText('Harold Lindqvist, Room 104');
    await expect(head.locator('img')).toBeVisible();
    seen.push(await head.getByRole('heading').innerText());
    await press(page, 'Close');
    await expect(form).toHaveCount(0);
  };
  for (const choice of ['Edit Resident Facility Info', 'Move To Different Facility']) {
    await press(page, 'More options for Facility Information');
    await page.getByRole('menuitem', { name: choice }).click();
    await check();
  }
  for (const part of ['GENERAL', 'MEDICAL', 'CONTACTS']) {
    await press(page, part);
    const buttons = page.locator('vrm-info-card .card-head > .icon-button');
    // Waits for the switch of tab, as the buttons of the previous one would otherwise be counted.
    await expect(button(page, part)).toHaveAttribute('aria-pressed', 'true');
    // `count()` does not wait. Without a first button the loop would end at once, having checked
    // nothing.
    await expect(buttons.first()).toBeVisible();
    // the cards come one after the other
    for (let at = 0; at < (await buttons.count()); at++) {
      await buttons.nth(at).click();
      await check();
    }
  }
  // Guards against loops that found too little: the menu gives two forms, so at least nine must
  // have come from the cards.
  expect(seen.length).toBeGreaterThan(10);
});

test('a late reply pulls nobody away from the next resident, and a record that is not here says so', async ({
  browser,
  manager,
}) => {
  const [medication] = (await manager.find('medications', { genericName: 'Gabapentin', active: true })).data;
  const { id: medicationId, batchId: medicationBatchId, residentId } = medication;
  const item = { medicationId, medicationBatchId, amountTypeId: 'qty', amount: '30' };
  const { id } = await manager.create('medication-inventory-items', item);
  const path = `/residents/${residentId}/medications/${medicationBatchId}/inventory-items/${id}`;
  const page = await open(browser, { as: 'admin', path });
  await press(page, 'Inventory item menu');
  // Set after the page has loaded, so that it is the deletion whose reply comes three seconds
  // late.
  await testSwitch(page, 'delay?ms=3000&path=medication-inventory-items');
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await press(page, 'Yes');
  // The user moves on while the reply is still outstanding, and has a form open for Mae by the
  // time it comes.
  await goTo(page, 'Residents');
  await openPerson(page, 'Mae Okonkwo');
  await press(page, 'Edit Basic Information');
  await expect.poll(() => manager.find('medication-inventory-items', { id }).then(({ total }) => total)).toBe(0);
  await testSwitch(page, 'delay?ms=0');
  // That nothing happens cannot be waited for, so the page gets half a second in which a late
  // reply could still close the form or lead away.
  await page.waitForTimeout(500);
  await expect(page.locator('ion-modal')).toContainText('Mae Okonkwo, Room');

  for (const tab of ['medications', 'documents/tracking', 'documents/packets']) {
    // A fresh random id belongs to no resident.
    await page.goto(`/residents/${crypto.randomUUID()}/${tab}`);
    await expect(page.getByText('This resident was deleted or belongs to another facility')).toBeVisible();
    // An empty list would read as if the resident existed and had nothing. This is checked after
    // the message is visible, since a count of zero is also true of a page still loading.
    await expect(page.getByText(/^No .* Medications|has no document/)).toHaveCount(0);
    await expect(button(page, 'Try Again')).toHaveCount(0);
  }
  // as from an alert of another facility
  await page.goto(`/dashboard/medications/resident-tasks?residentId=${crypto.randomUUID()}`);
  await expect(page.getByText('This resident was deleted or belongs to another facility')).toBeVisible();
  await expect(page.getByText('There are no medication tasks')).toHaveCount(0);
  await page.goto(`/staff/${crypto.randomUUID()}/documents/tracking`);
  await expect(page.getByText('This person was deleted or belongs to another facility')).toBeVisible();
});

test('care tasks open at the first hour with open ones, and later where they were left', async ({
  browser,
  manager,
}) => {
  // shortly before midnight, all may be done
  const midnight = DateTime.now().setZone('America/Los_Angeles').endOf('day').toISO();
  const query = { scheduledFor: { $lt: midnight }, $sort: { scheduledFor: -1 }, $limit: 3 };
  // Sets the last three tasks of the day back to open, so that there is an hour to scroll to at
  // whatever time the test runs.
  for (const { id, currentState } of (await manager.find('care-tasks', query)).data)
    if (currentState !== 'scheduled') await manager.patch('care-tasks', id, { currentState: 'scheduled' });
  const page = await open(browser, { as: 'admin', path: '/dashboard/care', viewport: { width: 390, height: 500 } });
  const hour = page.locator('vrm-expander[to-do]');
  await expect(hour.first()).toBeInViewport();
  const last = hour.last();
  await last.getByRole('button').first().click();
  await last.locator('vrm-care-task-row').first().scrollIntoViewIfNeeded();
  // Measured again after the return; the hour must be back within less than 5 pixels of where it
  // was left.
  const top = () => last.evaluate((element) => Math.round(element.getBoundingClientRect().top));
  const before = await top();
  await page.getByRole('link', { name: 'Meds' }).click();
  await expect(hour).toHaveCount(0);
  await page.getByRole('link', { name: 'Care', exact: true }).click();
  await expect(last.locator('vrm-care-task-row').first()).toBeInViewport();
  expect(Math.abs((await top()) - before)).toBeLessThan(5);

  const day = DateTime.now().setZone('America/Los_Angeles');
  const today = { scheduledFor: { $gte: day.startOf('day').toISO(), $lt: midnight }, $limit: 200 };
  // Now all tasks of today are open, so the first hour with open ones is the first of the list and
  // the page should stay at its top.
  for (const { id, currentState } of (await manager.find('care-tasks', today)).data)
    if (currentState !== 'scheduled') await manager.patch('care-tasks', id, { currentState: 'scheduled' });
  await page.reload();
  await expect(hour.first()).toBeInViewport();
  await expect(button(page, 'Filter')).toBeInViewport(); // there is nothing above it to scroll past
});

test('whoever records for a resident who has moved out in the meantime is told so, and may', async ({
  browser,
  manager,
}) => {
  const [{ id }] = (await manager.find('residents', { lastName: 'Nakagawa' })).data;
  const page = await open(browser, { as: 'admin', path: `/residents/${id}/facesheet`, viewport: phone });
  await press(page, 'MEDICAL');
  await press(page, 'Add to Allergies');
  await fill(page, { Name: 'Walnuts' });
  const [{ id: toFacilityId }] = (await manager.find('facilities', { name: 'Alder Cottage' })).data;
  const moveResident = { toFacilityId, movedAt: new Date().toISOString(), copyLogsSinceMove: false };
  // The resident moves out while the form is open and filled in, so the form was begun under
  // conditions that no longer hold.
  await manager.patch('residents', id, {}, { $actions: [{ moveResident }] });

  const question = page.getByRole('alertdialog');
  await press(page, 'Create');
  await expect(question).toContainText('Arthur Nakagawa has moved out since you opened this form.');
  await press(question, 'Go Back');
  await expect(question).toHaveCount(0);
  // Going back must store nothing. The form keeps what was typed, as the second "Create" relies on
  // it.
  expect((await manager.find('allergies', { name: 'Walnuts' })).total).toBe(0);
  await press(page, 'Create');
  await press(question, 'Save');
  // The question has the role `alertdialog`, which `dialog` does not match, so this waits for the
  // form itself to close.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // An array has to match in length, too: there is exactly one such allergy, stored for the
  // resident who moved out.
  expect((await manager.find('allergies', { name: 'Walnuts' })).data).toMatchObject([{ residentId: id }]);
});
