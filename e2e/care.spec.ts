/*
 * Runs the care task screens in real browser pages and compares what they show with what the
 * server has stored. Most tests prepare care plan items through the `manager` client, often with
 * `plan`, then act in a page from `start` and read the tasks back with `tasksOf`. The same client
 * also plays the colleague who changes something while a page or form is open, so the order of
 * steps around an open form is the point of several tests. Days and times are reckoned in the
 * facility's zone, not in that of the machine.
 */
import { expect, type Page } from '@playwright/test';
import { DateTime } from 'luxon';
import type { Client } from '../server/test/client.ts';
import {
  choose,
  desktop,
  expectAccessible,
  fill,
  goOffline,
  modalOf,
  open,
  PASSWORD,
  phone,
  press,
  test,
  testSwitch,
  topOf,
} from './app.ts';

const zone = 'America/Los_Angeles';
/**
 * Midnight in the facility's zone, worked out anew at every call. Other days are derived by adding
 * days rather than hours, which keeps the time of day when the clocks change.
 */
const today = () => DateTime.now().setZone(zone).startOf('day');
/**
 * `hasText` finds any part of the text and ignores case, so within one test no task name should
 * contain another; an assertion for a single row would then meet two and fail.
 */
const row = (page: Page, name: string) => page.locator('vrm-care-task-row', { hasText: name });

const start = (browser: Parameters<typeof open>[0], who: string, path: string, viewport = phone) =>
  open(browser, { as: who, viewport, path });

/** Schedules that start now have no task for this morning. */
const lastNight = () => today().minus({ minutes: 1 }).toISO();

/** Tasks of today at 8:00 AM for a resident: a name and the log that it needs. */
async function plan(manager: Client, firstName: string, items: Record<string, string | null>) {
  // The first match is taken, so the first name has to be unique among the residents that the
  // client can see.
  const { id: residentId } = (await manager.find('residents', { firstName })).data[0];
  // The rule repeats daily at 08:00. With a start at 23:59 of the day before, its first task is
  // the one of this morning, and no older one exists that would count as missed.
  const schedule = { frequencyTypeId: 'daily', typeId: 'specific', times: [{ time: '08:00' }], interval: 1 };
  for (const [name, logDependency] of Object.entries(items))
    await manager.create('care-plan-items', {
      residentId,
      name,
      logDependency,
      carePlanIssuerId: 'fac',
      schedules: [{ ...schedule, dtstart: lastNight() }],
    });
  // Callers need the id for addresses of pages and for checking whose log was written.
  return residentId as string;
}

/**
 * Finds the item by its name, then its tasks with the earliest first, so that `[0]` is the oldest
 * one. If several items share the name, the tasks of just one of them come back. The blood
 * pressure log is loaded along with the task; no more than 100 tasks are asked for.
 */
async function tasksOf(manager: Client, name: string): Promise<any[]> {
  const $eager = { bloodPressureLog: true };
  const [item] = (await manager.find('care-plan-items', { name })).data;
  const query = { carePlanItemId: item.id, $sort: { scheduledFor: 1 }, $limit: 100, $eager };
  return (await manager.find('care-tasks', query)).data;
}

test('with slow replies and double taps, a morning is recorded once, in the own name', async ({ browser, manager }) => {
  const harold = await plan(manager, 'Harold', { 'Clean the glasses': null, 'Pressure, sitting': 'bp' });
  const mae = await plan(manager, 'Mae', { 'Pressure, lying': 'bp', 'Wash her hair': null, 'Open the window': null });
  const page = await start(browser, 'caregiver', '/dashboard/care');
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  await expectAccessible(page);
  // Two seconds without a reply keep the first request open while the second click of a double tap
  // arrives. With quick replies the button could already be gone, and the test would not reach
  // that case.
  await testSwitch(page, 'delay?ms=2000');
  for (const name of ['Clean the glasses', 'Open the window'])
    await page.getByRole('button', { name: `Complete ${name}` }).dblclick();
  // These two tasks belong to different residents but are recorded from the same list, one after
  // the other. The forms get different systolic values so that a reading filed under the wrong
  // resident or task shows up below.
  for (const [name, systolic] of Object.entries({ 'Pressure, sitting': '131', 'Pressure, lying': '112' })) {
    await page.getByRole('button', { name: `Complete ${name}` }).dblclick();
    const form = modalOf(page, 'Record Blood Pressure');
    await fill(page, { Systolic: systolic, Diastolic: '80', Pulse: '70' });
    await form.getByRole('button', { name: 'Record' }).dblclick();
    await expect(form).toHaveCount(0);
  }
  await row(page, 'Wash her hair').getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: 'Omit Care Task' }).click();
  const form = modalOf(page, 'Omit Care Task');
  await choose(page, 'Reason', 'Refused');
  await form.getByLabel('Notes').fill('Not today, she said');
  await expectAccessible(page);
  await form.getByRole('button', { name: 'Omit' }).dblclick();
  await expect(form).toHaveCount(0);
  await expect(row(page, 'Wash her hair')).toContainText('Omitted, refused');
  await expect(row(page, 'Pressure, sitting')).toContainText(/Completed, Sys:\s131/);
  // Waits until nothing is marked as busy. Reading the stored tasks earlier could find requests
  // that are still on their way.
  await expect(page.locator('[aria-busy]')).toHaveCount(0);
  await testSwitch(page, 'delay?ms=0');

  const { data: staff } = await manager.find('facility-users', { firstName: 'Dana' });
  // Gathers the logs of all five tasks in the order of the names. The comparison at the end
  // expects exactly two entries, so a second log from a double tap fails it, as does a log on a
  // task that needs none.
  const readings: unknown[] = [];
  for (const name of [
    'Clean the glasses',
    'Open the window',
    'Pressure, sitting',
    'Pressure, lying',
    'Wash her hair',
  ]) {
    const [task] = await tasksOf(manager, name);
    // An omitted task also gets `completedBy` and `completedAt`; its state alone tells it from a
    // completed one.
    const currentState = name === 'Wash her hair' ? 'omitted' : 'completed';
    expect(task).toMatchObject({ currentState, completedBy: staff[0].id });
    expect(Date.parse(task.completedAt)).toBeLessThanOrEqual(Date.now());
    const { data: logs } = await manager.find('blood-pressure-logs', { careTaskId: task.id });
    readings.push(...logs.map((log: any) => [name, log.residentId, log.systolic]));
  }
  expect(readings).toEqual([
    ['Pressure, sitting', harold, 131],
    ['Pressure, lying', mae, 112],
  ]);
});

test('a device that was offline shows what another one completed, and a late change says who was faster', async ({
  browser,
  manager,
}) => {
  await plan(manager, 'Eleanor', { 'Water the fern': null, 'Fold the blanket': null });
  const one = await start(browser, 'caregiver', '/dashboard/care');
  const other = await start(browser, 'medications', '/dashboard/care', desktop);
  for (const page of [one, other]) await page.getByRole('button', { name: /^8:00 AM/ }).click();
  await expect(row(one, 'Water the fern')).toBeVisible();
  // Both pages must have the list open before this, since the test is about a list that was loaded
  // and then missed a change.
  await goOffline(one);
  await other.getByRole('button', { name: 'Complete Water the fern' }).click();
  await expect(row(other, 'Water the fern')).toContainText('Completed');
  // Shows that the page really was cut off. Without this check, the one after the reconnection
  // would also pass if the change had arrived at once.
  await expect(row(one, 'Water the fern')).not.toContainText('Completed');
  // There is no reload after this: the open page has to catch up by itself.
  await one.context().setOffline(false);
  await expect(row(one, 'Water the fern')).toContainText('Completed');

  // The form opens while the task is still undone, and the other page completes the task before it
  // is sent. In the reverse order the row would already show the completion, and no conflict would
  // arise.
  await row(one, 'Fold the blanket').getByRole('button', { name: 'More options' }).click();
  await one.getByRole('menuitem', { name: 'Omit Care Task' }).click();
  await choose(one, 'Reason', 'Other');
  await modalOf(one, 'Omit Care Task').getByLabel('Notes').fill('No blanket');
  await other.getByRole('button', { name: 'Complete Fold the blanket' }).click();
  await expect(row(other, 'Fold the blanket')).toContainText('Completed');
  await modalOf(one, 'Omit Care Task').getByRole('button', { name: 'Omit' }).click();
  await expect(one.getByText(/completed Fold the blanket at \d+:\d\d [AP]M/)).toBeVisible();
  // The late omission must not overwrite the completion, whatever the page says.
  expect((await tasksOf(manager, 'Fold the blanket'))[0].currentState).toBe('completed');
});

test('a completed task is taken back after a question, and its log is offered again', async ({ browser, manager }) => {
  await plan(manager, 'Beatrix', { 'Pressure at rest': 'bp' });
  const page = await start(browser, 'caregiver', '/dashboard/care');
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  await page.getByRole('button', { name: 'Complete Pressure at rest' }).click();
  await fill(page, { Systolic: '120', Diastolic: '80', Pulse: '70' });
  await press(page, 'Record');
  const task = row(page, 'Pressure at rest');
  await expect(task).toContainText('Completed');
  const undo = page.getByRole('button', { name: 'Undo completion of Pressure at rest' });
  // The first question is answered with No, and the same button is then used again, which works
  // only if the task is still completed.
  await undo.click();
  await press(page, 'No');
  await undo.click();
  await press(page, 'Yes');
  const question = page.getByRole('alertdialog', { name: 'Delete Log?' });
  await expect(question).toContainText('Blood Pressure: Sys: 120 Dia: 80 Pulse: 70 was recorded for this task.');
  // Keeping the log undoes the completion alone. The reading of 120 stays with the task, which is
  // why the next attempt opens the form with its card and not an empty form for a reading.
  await press(page, 'Keep');
  await expect(task).not.toContainText('Completed');

  await page.getByRole('button', { name: 'Complete Pressure at rest' }).click();
  const form = modalOf(page, 'Complete Care Task');
  await expect(form.locator('vrm-log-card')).toContainText('120');
  await expectAccessible(page);
  await form.getByRole('button', { name: 'Remove Blood Pressure log' }).click();
  await press(page, 'Yes');
  await expect(form).toContainText('You must record a Blood Pressure Log before you can complete this task.');
  await expect(form.getByRole('button', { name: 'Complete' })).toBeDisabled();
  await press(page, 'Record Log');
  await fill(page, { Systolic: '125', Diastolic: '80', Pulse: '70' });
  await press(page, 'Record');
  await expect(form.locator('vrm-log-card')).toContainText('125');
  // Leaving the form asks about the log that was recorded in it. After Keep, the task is still
  // open but has its reading of 125, and the form offers it again.
  await form.getByRole('button', { name: 'Cancel' }).click();
  await press(page, 'Keep');
  await expect(form).toHaveCount(0);
  await page.getByRole('button', { name: 'Complete Pressure at rest' }).click();
  await expect(form.locator('vrm-log-card')).toContainText('125');
  await form.getByRole('button', { name: 'Complete' }).click();
  await expect(task).toContainText(/Completed, Sys:\s125/);
  const [saved] = await tasksOf(manager, 'Pressure at rest');
  expect([saved.currentState, saved.bloodPressureLog.systolic]).toEqual(['completed', 125]);
  // Counts the logs that are tied to this task. One is expected after the steps above: the reading
  // of 120 was removed in the form, and canceling the form with Keep must neither drop nor repeat
  // the one of 125.
  const logs = async () => (await manager.find('blood-pressure-logs', { careTaskId: saved.id })).total;
  expect(await logs()).toBe(1);

  // it was somebody else's
  await undo.click();
  await press(page, 'Yes');
  await press(page, 'Delete');
  await expect(task).not.toContainText('Completed');
  // Polled because the row can change before the deletion of the log has reached the server.
  await expect.poll(logs).toBe(0);
});

test('a reading is kept when a colleague was faster or the task is gone, and a task shows its own logs only', async ({
  browser,
  manager,
}) => {
  const residentId = await plan(manager, 'Harold', {
    'Sitting pressure': 'bp',
    'Lying pressure': 'bp',
    Afternoon: 'activity',
  });
  const page = await start(browser, 'caregiver', '/dashboard/care');
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  // Fills in the form but leaves it open, so that the caller can change the task on the server
  // before `answer` sends the reading.
  const begin = async (name: string, systolic: string) => {
    await page.getByRole('button', { name: `Complete ${name}` }).click();
    await fill(page, { Systolic: systolic, Diastolic: '80', Pulse: '70' });
  };
  // Sends the form that `begin` left open. The message has to name the reason and also say that
  // the reading was not lost.
  const answer = async (text: string) => {
    await press(page, 'Record');
    await expect(page.getByText(`This care task was ${text} in the meantime. Your log was saved.`)).toBeVisible();
    await press(page, 'Ok');
  };

  // The values 331 and 312 are unlike the other readings here, so they can be found again later by
  // value once they no longer belong to a task.
  await begin('Sitting pressure', '331');
  const [sitting] = await tasksOf(manager, 'Sitting pressure');
  const theirs = { residentId, careTaskId: sitting.id, systolic: 120, diastolic: 80, pulse: 70 };
  const { id: logId } = await manager.create('blood-pressure-logs', theirs);
  // The colleague's log is created first and the completion follows, both while the form is open.
  // The row must then show their 120 and not the 331 that was typed here.
  await manager.patch('care-tasks', sitting.id, { currentState: 'completed' });
  await answer('completed by Robin Vega');
  await expect(row(page, 'Sitting pressure')).toContainText(/Completed, Sys:\s120/);

  await begin('Lying pressure', '312');
  const [{ carePlanItemId }] = await tasksOf(manager, 'Lying pressure');
  // An empty list of schedules takes away the open task for which the form is being filled in.
  await manager.patch('care-plan-items', carePlanItemId, { schedules: [] });
  await answer('taken off the care plan');
  const { data: own } = await manager.find('blood-pressure-logs', { residentId, systolic: { $in: [331, 312] } });
  // Two entries mean that both readings were saved, and null means that neither hangs on a task.
  // Otherwise the 331 would stand beside the colleague's 120 as a second log of the same task.
  expect(own.map(({ careTaskId }: any) => careTaskId)).toEqual([null, null]);

  // Deleting the log that completed the task opens the task again, and the page learns of it
  // without a reload.
  await manager.remove('blood-pressure-logs', logId);
  await expect(row(page, 'Sitting pressure')).not.toContainText('Completed');

  const [afternoon] = await tasksOf(manager, 'Afternoon');
  const activities = (await manager.find('activities', { $limit: 2 })).data;
  // Two activity logs share one task and one batch, and the row has to name both activities.
  const shared = { careTaskId: afternoon.id, batchId: crypto.randomUUID() };
  const logs = activities.map(({ id: activityId }: any) => ({ ...shared, activityId }));
  await manager.create('activity-logs', logs);
  await manager.patch('care-tasks', afternoon.id, { currentState: 'completed' });
  await page.reload();
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  for (const { name } of activities) await expect(row(page, 'Afternoon')).toContainText(name);
});

test('a care plan changes its future only: schedules of colleagues and completed tasks stay', async ({
  browser,
  manager,
}) => {
  const residentId = await plan(manager, 'Mae', { 'Walk in the yard': null });
  const [first] = await tasksOf(manager, 'Walk in the yard');
  // Today's walk is completed before the plan is edited. The checks below expect it unchanged
  // after each step.
  await manager.patch('care-tasks', first.id, { currentState: 'completed' });
  const url = `/residents/${residentId}/careplan/${first.carePlanItemId}/info`;
  const page = await start(browser, 'admin', url, desktop);
  await expectAccessible(page);
  await press(page, 'More options for this care task');
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = modalOf(page, 'Edit Care Task');
  await expect(form.getByLabel(/^\s*Time/)).toHaveValue('08:00');
  const evening = { frequencyTypeId: 'daily', typeId: 'specific', times: [{ time: '19:00' }], interval: 1 };
  const added = [{ ...evening, dtstart: lastNight() }];
  // Another client adds a schedule while the edit form is open. `$was` says that the patch starts
  // from an empty list, so the 19:00 schedule is an addition and does not replace the one at
  // 08:00. The open form must take it in as its second schedule.
  await manager.patch('care-plan-items', first.carePlanItemId, { schedules: added }, { $was: { schedules: [] } });
  await expect(form.getByRole('group', { name: 'Schedule 2' })).toBeVisible();

  // Only the first schedule is changed here. Saving it must not write back an old list that lacks
  // the colleague's 19:00.
  await form
    .getByLabel(/^\s*Time/)
    .first()
    .fill('23:59');
  await testSwitch(page, 'delay?ms=1500&path=care-plan-items');
  await form.getByRole('button', { name: 'Save' }).click();
  const question = modalOf(page, 'Schedule Changes');
  await expect(question).toContainText('The 1 schedule you are modifying needs additional information.');
  await expect(question).toContainText('Daily, 11:59 PM');
  await expectAccessible(page);
  await question.getByText('Delete them').click();
  await press(page, 'Submit');
  await expect(form).toHaveCount(0);
  await testSwitch(page, 'delay?ms=0');
  // Writes the tasks of today and tomorrow as day, time and state. The day is the distance from
  // today's midnight with the fraction cut off: tomorrow at 23:59 is about 1.99 days away and
  // becomes 1. Later days are left out, as the rule has no end.
  const timesOf = async () =>
    (await tasksOf(manager, 'Walk in the yard'))
      .map((task) => ({ ...task, at: DateTime.fromISO(task.scheduledFor, { zone }) }))
      .filter(({ at }) => at < today().plus({ days: 2 }))
      .map(({ at, currentState }) => `${at.diff(today(), 'days').days | 0} ${at.toFormat('HH:mm')} ${currentState}`);
  // the walk of today was done before its time changed
  const open = ['0 19:00 scheduled', '1 19:00 scheduled', '1 23:59 scheduled'];
  // There is no 23:59 for today, since today's walk is already done; the new time begins tomorrow.
  // In this test `open` is the list of expected tasks and hides the imported function of that
  // name.
  expect(await timesOf()).toEqual(['0 08:00 completed', ...open]);
  await expect(page.getByRole('heading', { name: 'Schedules' })).toBeVisible();

  // a schedule goes only with the user's word
  await press(page, 'More options for this care task');
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await form.getByRole('button', { name: /Remove Schedule 2|Delete Schedule 2/ }).click();
  await expect(page.getByRole('alertdialog')).toContainText('You are about to remove a schedule');
  await press(page, 'Delete Schedule');
  await expect(form.getByRole('group', { name: 'Schedule 2' })).toHaveCount(0);
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  // Removing the 19:00 schedule takes its tasks of both days and leaves the tasks of the other one
  // alone.
  expect(await timesOf()).toEqual(['0 08:00 completed', '1 23:59 scheduled']);

  await press(page, 'More options for this care task');
  await page.getByRole('menuitem', { name: 'Discontinue' }).click();
  await press(page, 'Yes');
  await expect(page.getByText(`Discontinued ${today().toFormat('DD')}`)).toBeVisible();
  // Discontinuing removes what is still scheduled but keeps the completed walk. Activating below
  // brings back the 23:59 of tomorrow from the schedule that the item kept.
  expect(await timesOf()).toEqual(['0 08:00 completed']);
  await press(page, 'More options for this care task');
  await page.getByRole('menuitem', { name: 'Activate' }).click();
  await expect(page.getByText('Active', { exact: true })).toBeVisible();
  expect(await timesOf()).toEqual(['0 08:00 completed', '1 23:59 scheduled']);
});

test('a planned schedule is put off without a question, and the current one goes on until then', async ({
  browser,
  manager,
}) => {
  const residentId = await plan(manager, 'Mae', { 'Walk in the yard': null });
  const [{ carePlanItemId: id }] = await tasksOf(manager, 'Walk in the yard');
  const stored = (await manager.find('care-plan-item-schedules', { carePlanItemId: id })).data;
  // Copies the current schedule with a start in three days and a time of 17:00. Since `$was` holds
  // the stored list, the server can tell what is being changed; 08:00 goes on until the new one
  // starts.
  const later = { ...stored[0], dtstart: today().plus({ days: 3 }).toISO(), times: [{ time: '17:00' }] };
  await manager.patch('care-plan-items', id, { schedules: [later] }, { $was: { schedules: stored } });

  const page = await start(browser, 'admin', `/residents/${residentId}/careplan/${id}/info`);
  await press(page, 'More options for this care task');
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = modalOf(page, 'Edit Care Task');
  await form
    .getByLabel('Start Date')
    .last()
    .fill(today().plus({ days: 5 }).toISODate()!);
  await form.getByRole('button', { name: 'Save' }).click();
  // The modal closes right after saving, so no question about the changed schedule came up.
  await expect(page.locator('ion-modal')).toHaveCount(0);
  const times = (await tasksOf(manager, 'Walk in the yard')).map(({ scheduledFor }) => DateTime.fromISO(scheduledFor));
  const ahead = times.map((time) => time.setZone(zone)).filter((time) => time > today().plus({ days: 1 }));
  // The filter begins after tomorrow's midnight. With the start moved from day 3 to day 5, days 1
  // to 4 are at 8 and days 5 and 6 at 17. If the current schedule still ended at the old start,
  // days 3 and 4 would be missing and the list would begin with 8, 8, 17.
  expect(ahead.slice(0, 6).map(({ hour }) => hour)).toEqual([8, 8, 8, 8, 17, 17]);
});

test('the care plan says what has ended and what begins later, and an open list what has changed', async ({
  browser,
  manager,
}) => {
  const residentId = await plan(manager, 'Mae', { 'Turn to the left': null });
  const schedule = { frequencyTypeId: 'daily', typeId: 'specific', times: [{ time: '08:00' }], interval: 1 };
  const on = (days: number) => today().plus({ days });
  // `until` is the last day that still counts, so it is stretched to the end of that day; null
  // leaves the schedule without an end.
  const create = (name: string, dtstart: DateTime, until: DateTime | null) => {
    const schedules = [{ ...schedule, dtstart: dtstart.toISO(), until: until && until.endOf('day').toISO() }];
    return manager.create('care-plan-items', { residentId, name, carePlanIssuerId: 'fac', schedules });
  };
  await create('To the garden, one person', on(-9), on(-2));
  await create('To the garden, two people', on(2), null);
  const page = await start(browser, 'caregiver', `/residents/${residentId}/careplan`);
  const item = (name: string) => page.getByRole('listitem').filter({ hasText: name });
  await expect(item('one person')).toContainText(`Ended ${on(-2).toFormat('DD')}`);
  await expect(item('two people')).toContainText(`Starts ${on(2).toFormat('DD')}`);
  // An item that is simply running carries no label, so the labels stand out where something
  // differs.
  await expect(item('Turn to the left')).not.toContainText(/Active|Starts|Ended/);
  await expectAccessible(page);
  const { id: stopped } = await create('Leg wraps', on(-9), null);
  await manager.patch('care-plan-items', stopped, { isActive: false });
  await page.getByRole('button', { name: 'Filter' }).click();
  await page.getByRole('radio', { name: 'Discontinued' }).check();
  // The opened filter has a button of the same name as the one that opened it, hence the last one.
  await page.getByRole('button', { name: 'Filter' }).last().click();
  await expect(item('Leg wraps')).toContainText(`Discontinued ${on(0).toFormat('DD')}`);

  await page.goto('/dashboard/care');
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  const task = row(page, 'Turn to the left');
  await expect(task).toBeVisible();
  const [{ carePlanItemId: id }] = await tasksOf(manager, 'Turn to the left');
  const change = (instructions: string) => manager.patch('care-plan-items', id, { instructions });
  // The list is already open when the instructions change. The row must show the new text and say
  // that it is new, since the caregiver may have read the old one.
  await change('NEVER on the left side: hip operated');
  await expect(task).toContainText('The instructions have changed since you opened this list. NEVER on the left side');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'More options for Turn to the left' }).click();
  await page.getByRole('menuitem', { name: 'Omit' }).click();
  const form = modalOf(page, 'Omit Care Task');
  await expect(form).toContainText('NEVER on the left side');
  // This form was opened after the change and has had the new text from the start. It warns only
  // about what changes from now on, as the next patch shows.
  await expect(form).not.toContainText('have changed');
  await change('Only with two people');
  await expect(form).toContainText('The instructions have changed since you opened this form.');
});

test('whoever is called away from a new care task is asked about the one that has passed meanwhile', async ({
  browser,
  manager,
}) => {
  const { id } = (await manager.find('residents', { firstName: 'Tomás' })).data[0];
  const page = await start(browser, 'admin', '/residents/list');
  await testSwitch(page, 'clock?of=browser');
  // The test begins at 8:21 in the facility's zone. A new schedule proposes 08:00, which has
  // passed, so the start date is tomorrow; with 08:30, still nine minutes ahead, it becomes today.
  await page.clock.install({ time: today().set({ hour: 8, minute: 21 }).toJSDate() });
  await page.goto(`/residents/${id}/careplan`);
  await page.getByTestId('add-care-plan-button').click();
  const form = modalOf(page, 'New Care Task');
  await form.getByLabel('Name of Care Task').fill('Compression bandage');
  await press(page, 'Add Schedule');
  const [now, next] = [0, 1].map((days) => today().plus({ days }));
  await expect(form.getByLabel('Start Date')).toHaveValue(next!.toISODate()!);
  await form.getByLabel(/^\s*Time/).fill('08:30');
  await expect(form.getByLabel('Start Date')).toHaveValue(now!.toISODate()!);
  // Twelve minutes take the clock from 8:21 to 8:33, past the 08:30 that was still ahead when it
  // was entered.
  await page.clock.fastForward(12 * 60_000);
  await form.getByRole('button', { name: 'Create' }).click();
  const question = page.getByRole('alertdialog', { name: 'Start in the Past' });
  await expect(question).toContainText(`Begin with the next task, ${next!.toFormat('MMM d')}`);
  await press(page, 'No');
  await expect(form).toHaveCount(0);
  const [{ carePlanItemId }] = await tasksOf(manager, 'Compression bandage');
  const [{ dtstart }] = (await manager.find('care-plan-item-schedules', { carePlanItemId })).data;
  // No keeps the start that was entered: the schedule begins today at 8:30, although that moment
  // is over, and not tomorrow.
  expect(dtstart).toBe(now!.set({ hour: 8, minute: 30 }).toUTC().toISO());
});

// Tokyo is ahead of the facility and Honolulu behind it, so a date taken from the device can be
// wrong in either direction.
for (const timezoneId of ['Asia/Tokyo', 'Pacific/Honolulu'])
  test.describe(`on a device in ${timezoneId}`, () => {
    test.use({ timezoneId });

    test("a new care task follows the facility's days, and an open dashboard stays on its own past midnight", async ({
      browser,
      manager,
    }) => {
      const { id } = (await manager.find('residents', { firstName: 'Tomás' })).data[0];
      const page = await start(browser, 'admin', `/residents/${id}/careplan`);
      await expect(page.locator('.column').getByTestId('add-care-plan-button')).toHaveCount(0); // it floats above
      await page.getByTestId('add-care-plan-button').click();
      const form = modalOf(page, 'New Care Task');
      await form.getByLabel('Name of Care Task').fill('Lay out his clothes');
      await form.getByRole('button', { name: 'Create' }).click();
      // An item without a schedule gets no tasks, so the form asks before it creates one.
      await expect(page.getByRole('alertdialog')).toContainText('it will never be due');
      await press(page, 'Enter Schedules');
      await press(page, 'Add Schedule');
      const [first, last] = [0, 1].map((days) => today().plus({ days }));
      await form.getByLabel(/^\s*Time/).fill('23:59');
      await expect(form.getByLabel('Start Date')).toHaveValue(first!.toISODate()!);
      await form.getByLabel('End Date').fill(last!.toISODate()!);
      await expectAccessible(page);
      await form.getByRole('button', { name: 'Create' }).dblclick();
      await expect(form).toHaveCount(0);
      // The locator has to match a single link, so a second item from the double click fails here.
      // The check of the tasks below would not notice it, as `tasksOf` reads one item.
      await expect(page.getByRole('link', { name: 'Lay out his clothes' })).toBeVisible();
      const due = (await tasksOf(manager, 'Lay out his clothes')).map(({ scheduledFor }) => scheduledFor);
      // The end date counts as a full day: 23:59 of today and of tomorrow are both due, and
      // nothing after that.
      expect(due).toEqual([first!, last!].map((day) => day.set({ hour: 23, minute: 59 }).toUTC().toISO()));

      await testSwitch(page, 'clock?of=browser');
      // Sets the clock to 23:58:30 of the first day. The task of the second day at 23:59 is then
      // 24 hours and 30 seconds away, which the question below gives as 24 hours.
      await page.clock.install({ time: last!.minus({ seconds: 90 }).toJSDate() });
      const lastHour = page.getByRole('button', { name: /^11:\d\d PM/ });
      await page.goto(`/dashboard/care?date=${last!.toISODate()}`);
      await lastHour.click();
      await page.getByRole('button', { name: 'Complete Lay out his clothes' }).click();
      const question = page.getByRole('alertdialog', { name: 'Due on a Later Day' });
      await expect(question).toContainText(/This care task is due in 24 hours, on .+, at 11:59 PM\. Complete it now\?/);
      await press(page, 'No');

      await page.goto('/dashboard/care');
      const day = page.locator('vrm-date-filter-header');
      await expect(day).toContainText(first!.toFormat('EEE, MMM d'));
      await expect(lastHour).toBeVisible(); // a leap in time would end the request
      const before = await topOf(lastHour);
      // Two minutes lead from 23:58:30 to 00:00:30 of the next day. The notice must appear without
      // moving the list, or a tap could land on another task.
      await page.clock.fastForward(120_000);
      await expect(page.getByText(/is over\. These are the care tasks of that day\./)).toBeVisible();
      expect(await topOf(lastHour)).toBe(before);
      await expect(day).toContainText(first!.toFormat('EEE, MMM d'));
      await expectAccessible(page);
      await lastHour.click();
      // The page still shows the first day, and its 23:59 task is now overdue. After the change to
      // today, the row of the same name is the task of the coming evening.
      await expect(row(page, 'Lay out his clothes')).toContainText('Missed');
      await press(page, 'Show today');
      await expect(day).toContainText(last!.toFormat('EEE, MMM d'));
      await expect(row(page, 'Lay out his clothes')).not.toContainText('Missed');
    });
  });

test('the record of an item shows what was done; a missed task is completed there with its details', async ({
  browser,
  manager,
}) => {
  const item = (await manager.find('care-plan-items', { name: 'Mouth care' })).data[0];
  const yesterday = today().minus({ days: 1 });
  const $gte = yesterday.toUTC().toISO();
  // The range takes in yesterday's midnight and leaves out today's, so first tasks of today are
  // not touched.
  const { data } = await manager.find('care-tasks', {
    carePlanItemId: item.id,
    scheduledFor: { $gte, $lt: today().toUTC().toISO() },
  });
  // Puts yesterday's tasks back to scheduled, whatever state they had; as their day is over, they
  // are shown as missed.
  for (const { id } of data) await manager.patch('care-tasks', id, { currentState: 'scheduled' });
  const page = await start(browser, 'caregiver', `/residents/${item.residentId}/careplan/${item.id}/car`);
  const missed = page.locator('vrm-care-task-row', { hasText: 'Missed' });
  await expect(missed.first()).toContainText('All Day, Task 3');
  await expectAccessible(page);
  await missed.first().getByRole('link').click();
  await expect(page.getByText('Missed Care Task')).toBeVisible();
  await expectAccessible(page);
  await press(page, 'Missed. Change state');
  await press(page, 'Completed');
  const form = modalOf(page, 'Complete Care Task');
  // all-day tasks are due in the first minutes of their day
  await expect(form.getByLabel('Date')).toHaveValue(yesterday.toISODate()!);
  await form.getByRole('button', { name: 'Complete' }).click();
  await expect(form).toHaveCount(0);
  await expect(page.getByRole('heading', { name: 'Completed By' })).toBeVisible();
  await expect(page.getByText('Missed Care Task')).toHaveCount(0);
  await page.getByRole('link', { name: 'Back' }).click();
  const day = yesterday.toFormat('EEE, MMM d');
  await expect(row(page, day).first()).toContainText('Completed, Dana Whitlock');
});

test('a facility without a choice of groups has hours with their residents', async ({ browser, manager }) => {
  const { facilityList, facilityUser } = await manager.signIn('admin');
  const facilityId = facilityList.find(({ id }: { id: string }) => id !== facilityUser.facilityId).id;
  // The client signs in with another account to switch the flag, then returns as the administrator
  // and changes to that facility. The residents and tasks below are those of the facility where
  // the client is at that moment, so these steps must come first.
  await manager.create('authentication', {
    strategy: 'local',
    email: 'support@operator.example.org',
    password: PASSWORD,
  });
  const flags = [{ id: 'group-by-care-task-list', enabled: false }];
  await manager.create('verimo-admin', {}, { $actions: [{ adminUpdateFeatureFlags: { facilityId, flags } }] });
  await manager.signIn('admin');
  await manager.changeTo(facilityId);
  const [{ firstName }] = (await manager.find('residents', { statusId: 'active' })).data;
  const residentId = await plan(manager, firstName, { 'Sort the buttons': null, 'Feed the birds': null });

  const page = await start(browser, 'admin', '/dashboard/care', desktop);
  // where the same account was last
  await expect(page.getByRole('button', { name: /^Change facility, now/ })).toContainText('Alder Cottage');
  await page.getByRole('button', { name: /^8:00 AM/ }).click();
  await expect(page.getByRole('group', { name: 'Group By' })).toHaveCount(0);
  await expectAccessible(page);
  await press(page, 'Hide Completed');
  await page.getByRole('button', { name: 'Complete Sort the buttons' }).click();
  await expect(row(page, 'Sort the buttons')).toHaveCount(0);
  // The other task has to remain, or an empty list would pass for one that hides completed tasks.
  await expect(row(page, 'Feed the birds')).toBeVisible();
  const { data } = await manager.find('care-tasks', {
    residentId,
    currentState: 'completed',
    completedAt: { $gte: today().toUTC().toISO() },
  });
  expect(data.length).toBeGreaterThan(0);
});

test('the form for care tasks cuts no name, and another time starts empty', async ({ browser, manager }) => {
  const { id } = (await manager.find('residents', { firstName: 'Tomás' })).data[0];
  const page = await start(browser, 'admin', `/residents/${id}/careplan`);
  await page.getByTestId('add-care-plan-button').click();
  const form = modalOf(page, 'New Care Task');
  const name = form.getByLabel('Name of Care Task');
  await name.focus();
  // The text has 57 characters and goes in at once, as if pasted. A field that cut it at 50 would
  // end after "before he" without a word; this one has to keep the whole name and report the
  // limit.
  await page.keyboard.insertText('Help him with his compression stockings before he gets up');
  await press(page, 'Add Schedule');
  await press(page, 'Add Time');
  await form.getByRole('button', { name: 'Create' }).click();
  await press(page, 'Ok');
  await expect(name).toHaveAccessibleDescription('Maximum length is 50');
  const times = form.locator('input[type=time]');
  await expect(times.first()).toHaveValue('08:00');
  // The first time is proposed as 08:00, but an added one has to be chosen by the user and is
  // reported as required while it is empty.
  await expect(times.last()).toHaveValue('');
  await expect(times.last()).toHaveAccessibleDescription('Required');
});

test('a missed reading that is recorded today starts with the day on which it was due', async ({
  browser,
  manager,
}) => {
  const { id: residentId } = (await manager.find('residents', { firstName: 'Tomás' })).data[0];
  const due = today().minus({ days: 1 }).set({ hour: 9 });
  const schedule = { frequencyTypeId: 'daily', typeId: 'specific', times: [{ time: '09:00' }], interval: 1 };
  // The schedule starts and ends within yesterday, so it yields a single task, the one at 09:00.
  const schedules = [{ ...schedule, dtstart: due.startOf('day').toISO(), until: due.endOf('day').toISO() }];
  const item = { residentId, name: 'Standing pressure', logDependency: 'bp', carePlanIssuerId: 'fac', schedules };
  await manager.create('care-plan-items', item);
  const page = await start(browser, 'caregiver', '/dashboard/overview/missed-care-tasks');
  await page.getByRole('button', { name: /Tomás Iturralde/ }).click();
  await row(page, 'Standing pressure').getByRole('button').first().click();
  const form = modalOf(page, 'Record Blood Pressure');
  // The form proposes the moment at which the task was due, not the present one, so a late entry
  // lands on the right day.
  await expect(form.getByLabel('Date')).toHaveValue(due.toISODate()!);
  await expect(form.getByLabel('Time')).toHaveValue('09:00');
  // The two pressures are swapped on purpose: 175 is not lower than 90, and the form must refuse
  // it. The correction fills in just these two fields, so the pulse has to survive the refusal.
  await fill(page, { Systolic: '90', Diastolic: '175', Pulse: '70' });
  await form.getByRole('button', { name: 'Record' }).click();
  await press(page, 'Ok');
  await expect(form.getByLabel('Diastolic')).toHaveAccessibleDescription('Must be lower than the systolic value');
  await fill(page, { Systolic: '175', Diastolic: '90' });
  await form.getByRole('button', { name: 'Record' }).click();
  await expect(form).toHaveCount(0);
  const [task] = await tasksOf(manager, 'Standing pressure');
  expect(task.bloodPressureLog.recordAt).toBe(due.toUTC().toISO());
});
