/*
 * Tests how the schedules of care plan items turn into care tasks, and what becomes of those tasks
 * when schedules, states, logs or the time zone change. Most tests create an item with plan(),
 * change it as admin or complete tasks as caregiver, and read the result with tasksOf() as short
 * texts relative to today. Times close to midnight, such as 00:00 and 23:59, give each day a task
 * that has passed and one that is ahead at almost any hour. The tests share one server in their
 * order here, and the one about time zones leaves its facility in New York.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import { removeTasks } from '../records/task-batches.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

let server: Server;
let admin: Client;
let caregiver: Client;
let residentId: string;
before(async () => {
  server = await startServer();
  [admin, caregiver] = (await server.signedIn('admin', 'caregiver')) as [Client, Client];
  residentId = (await admin.find('residents', { firstName: 'Beatrix' })).data[0].id;
});
after(() => server.stop());

/**
 * Read once at the start, in the time zone that the facility has at first. A run must not pass
 * midnight there, or all expected days are off by one.
 */
const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
/**
 * Adds calendar days, so the result is midnight also across a change to or from summer time.
 */
const day = (days: number) => today.plus({ days }).toISO()!;
const daily = { frequencyTypeId: 'daily', typeId: 'specific', interval: 1, until: null };
const at = (...times: string[]) => ({ times: times.map((time) => ({ time })) });

/** The tasks of an item as "-1 08:00 scheduled", the first ones of them. */
async function tasksOf(carePlanItemId: string, until = day(2)) {
  const query = { carePlanItemId, scheduledFor: { $lt: until }, $sort: { scheduledFor: 1 } };
  return (await admin.find('care-tasks', query)).data.map(({ scheduledFor, currentState }: any) => {
    const time = DateTime.fromISO(scheduledFor, { zone: today.zone });
    // Both sides are midnights in the same zone, so the difference is a whole number, also when a
    // day has 23 hours.
    return `${time.startOf('day').diff(today, 'days').days} ${time.toFormat('HH:mm')} ${currentState}`;
  });
}
const plan = (...schedules: object[]) => admin.create('care-plan-items', { residentId, name: 'Walk', schedules });

test('a care plan creates tasks, and its changes keep completed ones', async () => {
  const item = await plan({ ...daily, dtstart: day(-2), ...at('08:00', '20:00') });
  // Two times a day, for two past days, today and 14 days ahead, make 34 tasks.
  assert.equal((await caregiver.hears('care-tasks batchUpdate')).createdTasks.length, 2 * (2 + 1 + 14));
  // The caregiver has heard nothing else so far, so this test must stay the first one that changes
  // data.
  assert.deepEqual(
    caregiver.heard.map(({ event }) => event),
    ['care-plan-item-schedules created', 'care-plan-items created', 'care-tasks batchUpdate'],
  );
  const { data: tasks } = await admin.find('care-tasks', { carePlanItemId: item.id, $sort: { scheduledFor: 1 } });
  await caregiver.patch('care-tasks', tasks[0].id, { currentState: 'completed' });

  const [{ id }] = (await admin.find('care-plan-item-schedules', { carePlanItemId: item.id })).data;
  // $was holds the schedules that the form had read. By comparing them with the sent ones, the
  // server can tell what this user has changed from what a colleague did.
  const save = (was: object[], schedules: object[], more = {}) =>
    admin.patch('care-plan-items', item.id, { schedules }, { $was: { schedules: was }, ...more });
  let seen: object = { id, ...daily, dtstart: day(-2), ...at('08:00', '20:00') };
  // Acts like a form that stays open: what it has saved is what it has seen the next time. Without
  // an intent, undefined is passed and save() falls back to its empty default.
  const change = async (changes: object, intent?: string) => {
    await save([seen], [{ ...seen, ...changes }], intent && { $scheduleChanges: { [id]: intent } });
    seen = { ...seen, ...changes };
  };
  // The start moves from two days ago to yesterday. With keep, both tasks before the new start
  // stay, the open one too, and the tasks from yesterday on get the new times.
  await change({ dtstart: day(-1), ...at('00:00', '23:58') }, 'keep');
  const since = ['-1 00:00 scheduled', '-1 23:58 scheduled', '0 00:00 scheduled', '0 23:58 scheduled'];
  const next = ['1 00:00 scheduled', '1 23:58 scheduled'];
  assert.deepEqual(await tasksOf(item.id), ['-2 08:00 completed', '-2 20:00 scheduled', ...since, ...next]);
  // With delete, the open task from before the start goes, and the completed one stays. As the
  // start is the same, passed tasks keep 00:00 and 23:58, and only those ahead move to 00:01 and
  // 23:59.
  await change({ dtstart: day(-1), ...at('00:01', '23:59') }, 'delete');
  const later = ['0 23:59 scheduled', '1 00:01 scheduled', '1 23:59 scheduled'];
  const now = ['-2 08:00 completed', ...since.slice(0, 3), ...later];
  assert.deepEqual(await tasksOf(item.id), now, 'the same start: the past was planned otherwise');
  await change({});
  assert.deepEqual(await tasksOf(item.id), now);
  // The end is exclusive, so even the task of today at 00:00 goes, although it had passed.
  await change({ until: day(0) });
  assert.deepEqual(await tasksOf(item.id, day(20)), now.slice(0, 3), 'ended this midnight');

  // the form of a colleague knows nothing of the first schedule
  const added = { ...daily, dtstart: day(1), ...at('07:00') };
  // With an empty $was, the missing first schedule does not count as removed, and its three tasks
  // stay beside the new one.
  await save([], [added]);
  assert.deepEqual(await tasksOf(item.id), [...now.slice(0, 3), '1 07:00 scheduled']);

  await caregiver.find('rooms'); // behind all earlier events
  caregiver.heard.length = 0;
  // Here $was names the schedule and the sent list lacks it, which does mean removal. Its
  // completed task goes as well.
  await save([seen], []);
  assert.deepEqual(await tasksOf(item.id), ['1 07:00 scheduled'], 'a removed schedule takes all its tasks along');
  const { createdTasks, deletedTaskIds } = await caregiver.hears('care-tasks batchUpdate');
  // No task is created and three are deleted, all told to clients in one event instead of one for
  // each task.
  assert.deepEqual([createdTasks.length, deletedTaskIds.length, caregiver.events('care-tasks').length], [0, 3, 1]);
  await change({});
  assert.deepEqual(
    await tasksOf(item.id),
    ['1 07:00 scheduled'],
    'a colleague who has not changed it leaves it removed',
  );
});

test('a schedule starts with the tasks that are still ahead, unless it started earlier', async () => {
  const times = at('00:00', '23:59');
  const ofToday = async (schedule: object) => tasksOf((await plan({ ...daily, ...times, ...schedule })).id, day(1));
  // 00:00 of today has passed, so a schedule that starts today skips it. One that starts yesterday
  // gets all four tasks, passed ones included.
  assert.deepEqual(await ofToday({ dtstart: day(0) }), ['0 23:59 scheduled']);
  assert.deepEqual((await ofToday({ dtstart: day(-1) })).length, 4);
  // One second after midnight is a start within the day: 00:01 is planned although it has passed,
  // and 00:00 lies before the start.
  const since = today.plus({ seconds: 1 }).toISO();
  const withMissed = await ofToday({ dtstart: since, ...at('00:00', '00:01', '23:59') });
  assert.deepEqual(withMissed, ['0 00:01 scheduled', '0 23:59 scheduled'], 'those of today that its user wants');
  // A task for the whole day is not missed when its time has passed, so both are planned.
  const allDay = { typeId: 'allday', ...at('00:01', '00:02') };
  assert.deepEqual((await ofToday({ dtstart: day(0), ...allDay })).length, 2, 'all day long');
});

test('of fewer all-day tasks, those that were done today count first', async () => {
  const allDay = (...times: string[]) => ({ ...daily, typeId: 'allday', dtstart: day(0), ...at(...times) });
  const { id } = await plan(allDay('00:01', '00:02'));
  const { data } = await admin.find('care-tasks', { carePlanItemId: id, $sort: { scheduledFor: 1 } });
  // The second of the two tasks of today is done, while the changed schedule below keeps only the
  // first time.
  await caregiver.patch('care-tasks', data[1].id, { currentState: 'completed' });
  await admin.patch('care-plan-items', id, {
    schedules: [{ ...allDay('00:01'), id: data[0].carePlanItemScheduleId }],
  });
  // The completed task fills the one place of today, so no open one is left beside it. Tomorrow
  // has the remaining time.
  assert.deepEqual(await tasksOf(id), ['0 00:02 completed', '1 00:01 scheduled']);
});

for (const [intent, between] of [
  ['keep', ['0 23:59 scheduled', '1 23:59 scheduled', '2 23:59 scheduled']],
  ['delete', []],
] as const)
  test(`until a new schedule starts, the old one applies: ${intent}`, async () => {
    const item = await plan({ ...daily, dtstart: day(0), ...at('23:59') });
    const [{ id }] = (await admin.find('care-plan-item-schedules', { carePlanItemId: item.id })).data;
    // Only the start and the times are sent. The tasks still come daily, as the stored schedule
    // keeps its other fields.
    const changes = { schedules: [{ id, dtstart: day(3), ...at('08:00') }] };
    // The new start is three days ahead. With keep, the old 23:59 fills the days 0 to 2, and with
    // delete they stay empty.
    await admin.patch('care-plan-items', item.id, changes, { $scheduleChanges: { [id]: intent } });
    assert.deepEqual(await tasksOf(item.id, day(5)), [...between, '3 08:00 scheduled', '4 08:00 scheduled']);
  });

test('a schedule becomes one task of the whole day, or none, while a colleague changes its times', async () => {
  const cases = [
    { typeId: 'specific', was: ['08:00'], others: ['08:00', '21:00'], mine: ['00:01'], becomes: 'allday' },
    { typeId: 'allday', was: ['00:01'], others: ['00:01', '00:02'], mine: ['09:00'], becomes: 'specific' },
  ];
  for (const { typeId, was, others, mine, becomes } of cases) {
    const { id } = await plan({ ...daily, typeId, dtstart: day(0), ...at(...was) });
    const read = async () => (await admin.find('care-plan-item-schedules', { carePlanItemId: id })).data[0];
    const { id: scheduleId } = await read();
    // Both saves below send the same $was, so the second one comes from a form that has not seen
    // the first.
    const save = (schedule: object) =>
      admin.patch(
        'care-plan-items',
        id,
        { schedules: [{ id: scheduleId, ...schedule }] },
        { $was: { schedules: [{ id: scheduleId, typeId, ...at(...was) }] } },
      );
    await save({ typeId, ...at(...others) });
    // Times of one type mean nothing for the other, so they must not be merged: the time that the
    // colleague added is dropped, and exactly those sent with the new type are stored.
    await save({ typeId: becomes, ...at(...mine) });
    const { typeId: stored, times } = await read();
    assert.deepEqual([stored, times.map(({ time }: { time: string }) => time)], [becomes, mine]);
  }
});

test('a schedule needs a start, times of day and an interval', async () => {
  // Sixty different times, 00:00 to 00:59, which are too many for tasks of the whole day.
  const minutes = Array.from({ length: 60 }, (_, index) => `00:${String(index).padStart(2, '0')}`);
  const mistakes = [
    at('noon'),
    { dtstart: null },
    { interval: 0 },
    { interval: 1.5 },
    { typeId: 'allday', ...at(...minutes) },
  ];
  // The mistake is spread last and so replaces one good value of a schedule that would otherwise
  // be accepted.
  for (const wrong of mistakes)
    await assert.rejects(plan({ ...daily, dtstart: day(0), ...at('08:00'), ...wrong }), { className: 'bad-request' });
});

test('a discontinued item keeps its past tasks and loses future ones', async () => {
  const item = await plan({ ...daily, dtstart: day(-1), ...at('00:00', '23:59') });
  // Three of the tasks have passed and stay, open as they are. The one of today at 23:59 and all
  // later ones go.
  await admin.patch('care-plan-items', item.id, { isActive: false });
  assert.deepEqual(await tasksOf(item.id), ['-1 00:00 scheduled', '-1 23:59 scheduled', '0 00:00 scheduled']);
  await admin.patch('care-plan-items', item.id, { isActive: true });
  // Active again, the item has its full plan: two tasks for yesterday, today and 14 days ahead, 32
  // in all, with none doubled.
  assert.equal((await tasksOf(item.id, day(20))).length, 2 * (1 + 1 + 14));
});

test('a new state records who and when, and clears the details of the old one', async () => {
  const [{ id }] = (await caregiver.find('care-tasks', { currentState: 'scheduled' })).data;
  const { facilityUser } = await caregiver.signIn('caregiver');
  const omission = { careTaskOmittedReasonId: 'ref', omittedNotes: 'Tired' };
  const past = '2026-01-05T08:00:00.000Z';
  // The states follow each other on one task, so each row also shows what it clears: completing
  // drops the notes of the omission, and reopening drops who and when.
  const states: [changes: object, by: string | null, omittedNotes: string | null][] = [
    [{ currentState: 'omitted', ...omission }, facilityUser.id, 'Tired'],
    [{ currentState: 'completed', completedAt: past }, facilityUser.id, null],
    [{ currentState: 'scheduled' }, null, null],
  ];
  for (const [changes, by, notes] of states) {
    const task = await caregiver.patch('care-tasks', id, changes);
    // A time that the client sends must be kept. Otherwise the task is compared with itself, as
    // the server chose the time.
    const at = 'completedAt' in changes ? past : task.completedAt;
    assert.deepEqual([task.completedBy, !!task.completedAt, task.omittedNotes], [by, !!by, notes]);
    assert.equal(task.completedAt, at);
  }
  const other = (await admin.signIn('admin')).facilityUser.id;
  // Nobody can complete a task in the name of someone else.
  await assert.rejects(caregiver.patch('care-tasks', id, { currentState: 'completed', completedBy: other }), {
    code: 403,
  });
  await assert.rejects(caregiver.patch('care-tasks', id, { currentState: 'done' }), { className: 'bad-request' });
});

test('of two who complete a task, the first stays in the record, and the second reads who it was', async () => {
  const [{ id }] = (await caregiver.find('care-tasks', { currentState: 'scheduled' })).data;
  const completed = { currentState: 'completed' };
  // Tells the server which state the user had on the screen. When the stored one differs by now,
  // the answer is a conflict that carries the current record.
  const $seen = { [id]: { currentState: 'scheduled' } };
  const first = await caregiver.patch('care-tasks', id, completed, { $seen });
  await assert.rejects(admin.patch('care-tasks', id, completed, { $seen }), (error: any) => {
    assert.match(error.message, /^Dana Whitlock completed .+ at \d+:\d\d [AP]M\.$/);
    return error.code === 409 && error.data.outdated[0].completedBy === first.completedBy;
  });
  // also without saying what was seen
  const { completedBy, completedAt } = await admin.patch('care-tasks', id, completed);
  assert.deepEqual({ completedBy, completedAt }, { completedBy: first.completedBy, completedAt: first.completedAt });
  const corrected = '2026-01-05T08:00:00.000Z';
  // A time that is sent explicitly does replace the first one, so a wrong time can be corrected.
  assert.equal((await admin.patch('care-tasks', id, { ...completed, completedAt: corrected })).completedAt, corrected);
});

test('open tasks keep their time of day in another time zone', async () => {
  const item = await plan({ ...daily, dtstart: day(0), ...at('12:00') });
  // Reads zone at the time of the call, so the same function gives the hours in the old and in the
  // new time zone. The set leaves one number if all tasks have the same hour.
  const noon = async () => {
    const { data } = await admin.find('care-tasks', { carePlanItemId: item.id, scheduledFor: { $gt: day(1) } });
    return [...new Set(data.map((task: any) => DateTime.fromISO(task.scheduledFor, { zone }).hour))];
  };
  let zone = 'America/Los_Angeles';
  const before = await noon();
  zone = 'America/New_York';
  const setting = { code: 'general.location.timezone' };
  // Even an admin may not change the time zone, so the server does it itself in the call below.
  await assert.rejects(admin.patch('facility-settings', null, { jsonValue: { value: zone } }, setting), { code: 403 });
  server.work(serverIn(ids.organization, ids.A), {}, (call) =>
    call.patchAll('facilitySettings', setting, { jsonValue: { value: zone } }),
  );
  // Noon in New York is three hours earlier than in Los Angeles. The hour can only stay 12 if the
  // tasks ahead were moved.
  assert.deepEqual([before, await noon()], [[12], [12]]);
});

test('the server plans tasks again after some days off', async () => {
  // A file of its own, because the data must outlast the first server.
  const DATABASE = join(mkdtempSync(join(tmpdir(), 'data-')), 'server.sqlite');
  // Counts the tasks, removes those after the ninth day, and counts again. The remaining ones are
  // like those of a server that has been off for some days and planned none meanwhile.
  const count = (one: Server) =>
    one.work(serverIn(ids.organization, ids.A), {}, (call) => {
      const tasks = call.count('careTasks');
      removeTasks(call, 'careTasks', { scheduledFor: { $gt: day(9) } });
      return [tasks, call.count('careTasks')] as const;
    });
  const first = await startServer({ DATABASE });
  const [all, some] = count(first);
  await first.stop();
  const second = await startServer({ DATABASE });
  assert.ok(some < all);
  // The first number is from before the removal, so it shows what the start of the second server
  // has filled up.
  assert.equal(count(second)[0], all);
  await second.stop();
  rmSync(dirname(DATABASE), { recursive: true });
});

test('a care task and its log stay with their resident', async () => {
  const item = await plan({ ...daily, dtstart: day(0), ...at('08:00') });
  const [task] = (await admin.find('care-tasks', { carePlanItemId: item.id, $limit: 1 })).data;
  const other = (await admin.find('residents', { firstName: 'Harold' })).data[0].id;
  await assert.rejects(caregiver.patch('care-tasks', task.id, { residentId: other }), { code: 403 });
  const log = { careTaskId: task.id, systolic: 120, diastolic: 80, pulse: 70 };
  await assert.rejects(caregiver.create('blood-pressure-logs', { ...log, residentId: other }), {
    message: 'This care task belongs to another resident.',
  });
  // The same log is accepted with the right resident, so only the resident was wrong above.
  await caregiver.create('blood-pressure-logs', { ...log, residentId });
});

test('a care task keeps its first log, and is open again without it', async () => {
  const item = await plan({ ...daily, dtstart: day(0), ...at('08:00') });
  // The tasks of this item depend on a log of an activity, which is what ties their state to the
  // logs below.
  await admin.patch('care-plan-items', item.id, { logDependency: 'activity' });
  const [{ id: careTaskId }] = (await admin.find('care-tasks', { carePlanItemId: item.id, $limit: 1 })).data;
  // Creates all logs in one call with one batchId, as one entry of several activities.
  const record = (by: Client, batchId: string, ...activityIds: string[]) =>
    by.create(
      'activity-logs',
      activityIds.map((activityId) => ({ activityId, batchId, careTaskId })),
    );
  const activityIds = (await admin.find('activities')).data.map(({ id }: { id: string }) => id);
  const [first, second] = await record(caregiver, crypto.randomUUID(), activityIds[0], activityIds[1]);
  // A second batch for the same task comes too late: its log is stored, but without the task. Both
  // logs of the first batch keep it.
  const [late] = await record(admin, crypto.randomUUID(), activityIds[0]);
  assert.deepEqual(
    [first, second, late].map((log) => log.careTaskId),
    [careTaskId, careTaskId, null],
  );

  await caregiver.patch('care-tasks', careTaskId, { currentState: 'completed' });
  const state = async () => (await admin.get('care-tasks', careTaskId)).currentState;
  // The late log has no task, and after the first one is removed, its sibling still holds the
  // task. Only when that goes too is the task open again.
  await admin.remove('activity-logs', late.id);
  await admin.remove('activity-logs', first.id);
  assert.equal(await state(), 'completed');
  await admin.remove('activity-logs', second.id);
  assert.equal(await state(), 'scheduled');
});
