/*
 * Checks, through requests to a running server, what becomes of the doses of a medication when its
 * prescription is created, corrected, replaced, held, resumed or ended. The tests share one
 * server, one resident and two signed-in clients, but prescribe their own medications and look
 * doses up by batch, so that they don't meet each other's. Times are counted from the present day.
 * Where time has to pass, a test mocks the date, runs the timed work of the server directly, and
 * resets the clock before it goes on with real time.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

// not a static import, because it uses files of the app: see app-files.ts
const { default: medications } = await import('./medications.ts');

/**
 * Schedules, mocked moments and expected times are all reckoned in this zone, so they agree only
 * while the facility uses it too. The test that moves the facility to other zones therefore
 * returns to this one as its last step.
 */
const zone = 'America/Los_Angeles';
/**
 * Read anew at each call, so it follows a mocked clock as well: with the date set to day 2, this
 * is the start of day 2.
 */
const today = () => DateTime.now().setZone(zone).startOf('day');
/**
 * Adds calendar days before it sets the time, so a change between summer and winter time in
 * between doesn't shift the hour. The result carries the offset of the zone, and its first ten
 * characters are thus the local date.
 */
const at = (days: number, time = '00:00') => {
  const [hour, minute] = time.split(':').map(Number);
  return today().plus({ days }).set({ hour, minute }).toISO()!;
};

let server: Server;
let admin: Client;
let other: Client;
let residentId: string;
// The clients come in the order of the names given to `signedIn`. Two are needed because several
// tests depend on who made a change, or on what a colleague hears of it.
before(async () => {
  server = await startServer();
  [admin, other] = (await server.signedIn('admin', 'medications')) as [Client, Client];
  residentId = (await admin.find('residents', { firstName: 'Ines' })).data[0].id;
});
after(() => server.stop());

/**
 * Daily doses of 10 mg from `dtstart` on, at each of the given times. The start is a moment, not
 * just a day: a start at 21:00 with the times 08:00 and 21:00 begins with the evening dose. Tests
 * spread the result to replace a single field, such as the dose.
 */
const schedule = (dtstart: string, ...times: string[]) => ({
  dtstart,
  frequencyTypeId: 'daily',
  doseTypeId: 'value',
  doseMeasurementId: 'mg',
  dose: { value: '10' },
  times: times.map((time) => ({ time })),
});
/**
 * Returns the request without awaiting it, so that a test can also expect it to be refused.
 * Without arguments, the medication has no schedules.
 */
const prescribe = (...schedules: object[]) =>
  admin.create('medications', { residentId, genericName: 'Example', formId: 'tablet', schedules });
/**
 * Finds the doses of all versions, whichever version is passed, because versions share their
 * batch. Tests pick doses by position and so rely on the order by time. `query` comes last and can
 * narrow the search or replace these defaults.
 */
const tasksOf = async ({ batchId }: any, query = {}): Promise<any[]> =>
  (
    await admin.find('medication-tasks', {
      medicationBatchId: batchId,
      $limit: 1000,
      $sort: { scheduledFor: 1 },
      ...query,
    })
  ).data;
/**
 * The wall-clock time in the zone of the tests, at fixed positions: the first ten characters are
 * the date, the last five the time.
 */
const local = (task: any) => DateTime.fromISO(task.scheduledFor, { zone }).toFormat('yyyy-MM-dd HH:mm');
const change = (action: string, id: string, data: object, query = {}) =>
  admin.patch('medications', id, data, { $actions: [{ [action]: true }], ...query });
/** The same for what the server asks about first. */
const confirmed = (action: string, id: string, data: object) =>
  admin.sure('patch', 'medications', id, data, { $actions: [{ [action]: true }] });
/**
 * Asks what kind of change this would be, without making it. Several questions in a row are
 * therefore all answered for the same stored state.
 */
const preflight = async (action: string, id: string, data: object) =>
  (await admin.patch('medications', id, data, { $actions: [{ [action]: { preflight: true } }] })).editType;
/**
 * Goes from `created` to `pass` in one step. An amount has to come with that, because the dose was
 * not prepared before, and the server enters both `pop` and `pass` in the administration record.
 * The amount fits the 10 mg of `schedule`.
 */
const give = ({ id }: any) => admin.patch('medication-tasks', id, { currentState: 'pass', amounts: [amount('10')] });
/** The timed work of a minute. */
const tick = () => server.work(serverIn(ids.organization, ids.A), {}, medications.everyMinute);
const amount = (total: string) => ({ id: null, amountTypeId: 'total', amount: total, strength: '10' });

// A start 300 days ago makes the span longer than either summer or winter time lasts, so it
// contains a clock change on whatever day the test runs.
test('a prescription creates tasks two weeks ahead, at the same time of day in summer and winter', async () => {
  const medication = await prescribe(schedule(at(-300, '08:00'), '08:00', '20:30'));
  const { version, active, statusId, trackInventory, needsOrdering } = medication;
  assert.deepEqual([version, active, statusId, trackInventory, needsOrdering], [1, true, 'active', true, false]);
  const tasks = await tasksOf(medication);
  // 300 past days, today and 14 days ahead make 315. Index 0 is day -300, index 300 is today and
  // index 314 is day 14. With two doses a day, that gives the 630 tasks expected below.
  const expected = Array.from({ length: 315 }, (_, day) =>
    today()
      .plus({ days: day - 300 })
      .toISODate(),
  );
  assert.deepEqual(
    tasks.map(local),
    expected.flatMap((day) => [`${day} 08:00`, `${day} 20:30`]),
  );
  const { createdTasks, patchedTasks, deletedTaskIds } = await other.hears('medication-tasks batchUpdate');
  assert.deepEqual([createdTasks.length, patchedTasks, deletedTaskIds], [630, [], []]);
  // The other client hears of all 630 doses in a single event, after the schedule and the
  // medication they refer to.
  assert.deepEqual(
    other.heard.slice(-3).map(({ event }) => event),
    ['medication-schedules created', 'medications created', 'medication-tasks batchUpdate'],
  );
});

test('a dose that nobody could give is refused', async () => {
  const rule = (type: string, dose: unknown) => ({ conditions: [], action: { type, doseTypeId: null, dose } });
  const log = (...rules: object[]) => ({ type: 'bp', rules });
  // Amounts have to be strings, so the number 5 is refused although the string would do. One zero
  // is enough to spoil a list or a range, even inside a rule of a log. A rule that holds the
  // medication has no dose at all, and that is valid.
  for (const [dose, isValid] of [
    [{ foo: 1 }, false],
    [{ value: '-5' }, false],
    [{ value: 5 }, false],
    [{ value: '0' }, false],
    [['5', '0.0'], false],
    [log(rule('give', { min: '0', max: '5' })), false],
    [log(rule('give', ['5', '10']), rule('hold', null)), true],
  ] as const) {
    const medication = prescribe({ ...schedule(at(0), '08:00'), dose });
    // The request is already under way here, and exactly one of the two branches takes its result.
    // The dose is the message, because it tells which row of the table failed.
    await (isValid ? medication : assert.rejects(medication, { code: 400 }, JSON.stringify(dose)));
  }
  const inTablets = { residentId, genericName: 'Example', formId: 'tablet', doseMeasurementId: 'unit' };
  const asNeeded = { ...inTablets, isPrn: true, dose: { value: '1' }, maxDose: '3000' };
  // `\s` also matches a no-break space between a number and its unit.
  await assert.rejects(admin.create('medications', asNeeded), { code: 400, message: /3,000\sTablets, .* 1\sTablet$/ });
});

test('corrections by two people never add up to a dose that neither has prescribed', async () => {
  const rule = (id: string, value: string, dose: string) => ({
    id,
    conditions: [{ field: 'systolic', operator: '<', value }],
    action: { type: 'give', doseTypeId: 'value', dose: { value: dose } },
  });
  const log = (...rules: object[]) => ({ type: 'bp', rules });
  const [a, b] = [rule('a', '100', '10'), rule('b', '200', '25')];
  // Each row has the stored dose, then two corrections that both start from it. Merged field by
  // field, the first row would give 0.5 to 3, and the second a dose of 5 below 90, which nobody
  // entered. In the third row, one person changes rule b and the other replaces rule a by c. These
  // are separate rules, so both corrections stand.
  for (const [was, first, second, expected] of [
    [{ min: '1', max: '2' }, { min: '0.5', max: '2' }, { min: '1', max: '3' }, 'refused'],
    [log(a, b), log(rule('a', '100', '5'), b), log(rule('a', '90', '10'), b), 'refused'],
    [
      log(a, b),
      log(a, rule('b', '200', '12')),
      log(rule('c', '90', '20'), b),
      log(rule('c', '90', '20'), rule('b', '200', '12')),
    ],
  ] as const) {
    const medication = await prescribe({ ...schedule(at(1), '08:00'), dose: was });
    const [{ id }] = (await admin.find('medication-schedules', { medicationId: medication.id })).data;
    const correct = (client: Client, dose: object) => {
      // Tells the server what the form showed when it was opened. Both clients send the same
      // original dose, so the second correction is recognizably based on a state that the first
      // one has changed since.
      const $was = { schedules: [{ id, dose: was }] };
      const query = { $actions: [{ editMedication: true }], $was };
      return client.patch('medications', medication.id, { schedules: [{ id, dose }] }, query);
    };
    await correct(other, first);
    if (expected === 'refused') await assert.rejects(correct(admin, second), { code: 409 });
    else await correct(admin, second);
    assert.deepEqual((await admin.get('medication-schedules', id)).dose, expected === 'refused' ? first : expected);
  }
});

test('a change whose response was lost makes one version, and adds its schedules once', async () => {
  const first = await prescribe(schedule(at(1), '08:00'));
  const twice = async (action: string, id: string, data: object) => {
    // Both requests carry the same id, which is what marks the second as a repetition and not as
    // another change.
    const send = () => change(action, id, data, { $extras: { requestId: `${action} ${id}` } });
    // The elements are awaited one after the other, so the second request leaves after the first
    // was answered. This is a retry, not two requests at the same time.
    const [saved, again] = [await send(), await send()];
    assert.equal(saved.id, again.id);
    return again;
  };
  const second = await twice('updateMedication', first.id, { schedules: [schedule(at(1), '09:00')] });
  assert.equal((await admin.find('medications', { batchId: first.batchId })).total, 2);
  const [{ id }] = (await admin.find('medication-schedules', { medicationId: second.id })).data;
  // An entry with nothing but an id keeps that schedule as it is, and one without an id is added.
  // If the repetition counted, there would be three schedules instead of two.
  await twice('editMedication', second.id, { schedules: [{ id }, schedule(at(1), '21:00')] });
  assert.equal((await admin.find('medication-schedules', { medicationId: second.id })).total, 2);
});

test('a new version replaces open doses from its start, and keeps recorded ones', async () => {
  const first = await prescribe(schedule(at(-3), '08:00'), schedule(at(-3), '20:00'));
  // The doses are sorted, so the second is that of 20:00 on day -3.
  const [, given] = await tasksOf(first);
  await give(given);
  const item = await admin.create('medication-inventory-items', { medicationId: first.id, isCurrent: true });
  const stored = (await admin.find('medication-schedules', { medicationId: first.id })).data;
  // The schedule of 08:00 keeps its id and its start, that of 20:00 is dropped, and 14:00 begins a
  // day later. The first four doses are thus 08:00 on day -3, the given one at 20:00, then 08:00
  // and 14:00 on day -2.
  const changes = {
    strength: '20',
    instructions: 'Twice as strong',
    schedules: [{ id: stored[0].id, dtstart: at(-3) }, schedule(at(-2), '14:00')],
  };
  assert.equal(await preflight('updateMedication', first.id, changes), 'DELETE_MAR_ENTRIES');
  assert.equal(await preflight('updateMedication', first.id, { heldAt: at(1) }), 'CLEAN');
  assert.equal((await admin.get('medications', first.id)).active, true, 'a question changes nothing');

  // Waits for the last event of the preparations before the list is emptied. Otherwise a late one
  // could arrive afterwards, and be taken for an effect of the update.
  await other.hears('medication-inventory-items created');
  other.heard.length = 0;
  const second = await change('updateMedication', first.id, changes);
  assert.deepEqual([second.version, second.parentId, second.batchId], [2, first.id, first.batchId]);
  const { createdTasks } = await other.hears('medication-tasks batchUpdate');
  assert.ok(other.events('medications created').length, 'tasks come after the medication that they are for');
  assert.equal(createdTasks[0].medicationId, second.id);
  assert.deepEqual([second.strength, second.genericName], ['20', 'Example']);
  const versions = (await admin.find('medications', { batchId: first.batchId })).data;
  assert.deepEqual(
    versions.map((one: any) => one.active),
    [false, true],
  );
  const tasks = await tasksOf(first);
  assert.deepEqual(
    tasks.slice(0, 4).map((task) => [local(task).slice(-5), task.medicationId === first.id, task.currentState]),
    [
      ['08:00', false, 'created'],
      ['20:00', true, 'pass'],
      ['08:00', false, 'created'],
      ['14:00', false, 'created'],
    ],
  );
  assert.equal(tasks.filter((task) => task.medicationId === first.id).length, 1);
  // The item was created for the first version, but is found through the second, because stock
  // belongs to the batch.
  const $eager = { batchInventoryItems: true };
  assert.equal((await admin.get('medications', second.id, { $eager })).batchInventoryItems[0].id, item.id);
  await assert.rejects(change('updateMedication', first.id, changes), { code: 409 }, 'it is not the latest any more');
  const beside = { residentId, genericName: 'Example', batchId: first.batchId, schedules: changes.schedules.slice(1) };
  await assert.rejects(admin.create('medications', beside), { code: 400 }, 'its doses would be due twice');

  // the dose that was given stays the only one at its time
  const again = schedule(at(-3), '20:00');
  // The new schedule covers the very moment at which the first version's dose was given, so a
  // careless plan would put a second dose there.
  const third = await change('updateMedication', second.id, { schedules: [again] });
  assert.equal((await tasksOf(third)).filter((task) => task.scheduledFor === given.scheduledFor).length, 1);
});

test('a dose whose time has changed is given once, whatever had been recorded of it', async () => {
  const amounts = [amount('10')];
  // Prescribes 08:00 and 20:00 from tomorrow on, brings tomorrow's evening dose into `state`, and
  // then replaces the schedule by one with other evening times. What it returns reads the doses of
  // that day, or changes the state of the old evening dose.
  const change8To9 = async (state: 'created' | 'pop' | 'pass', times = ['21:00'], start = '00:00') => {
    const first = await prescribe(schedule(at(1), '08:00', '20:00'));
    const [, evening] = await tasksOf(first);
    if (state !== 'created') await admin.patch('medication-tasks', evening.id, { currentState: state, amounts });
    await confirmed('updateMedication', first.id, { schedules: [schedule(at(1, start), '08:00', ...times)] });
    // Compares strings: any time on day 1 sorts before the bare date of day 2, and "08:00" on day
    // 2 sorts after it because it is longer. So just the doses of tomorrow remain.
    const doses = async () =>
      (await tasksOf(first))
        .filter((one) => local(one) < at(2).slice(0, 10))
        .map((one) => `${local(one).slice(11)} ${one.currentState}`);
    // Sends no amounts, so the server tells the direction by the present state. From `pop`, `pass`
    // is a step forward and is checked against the prescription. From `pass`, `pop` takes the
    // later step back, and `created` takes back everything.
    const back = (currentState: string) => admin.patch('medication-tasks', evening.id, { currentState });
    return { doses, back, evening };
  };
  assert.deepEqual(await (await change8To9('created')).doses(), ['08:00 created', '21:00 created']);
  // the new schedule begins with the moved dose itself
  assert.deepEqual(await (await change8To9('created', ['21:00'], '21:00')).doses(), ['08:00 created', '21:00 created']);

  const prepared = await change8To9('pop');
  assert.deepEqual(await prepared.doses(), ['08:00 created', '20:00 pop', '21:00 created']);
  await assert.rejects(prepared.back('pass'), { code: 409, message: /no longer due at 8:00 PM, but at 9:00 PM/ });
  await prepared.back('created');
  assert.deepEqual(await prepared.doses(), ['08:00 created', '21:00 created']);

  // Without an evening time, no other dose is due in place of the old one. The refusal then ends
  // after the old time instead of naming a new one.
  const dropped = await change8To9('pop', []);
  await assert.rejects(dropped.back('pass'), { code: 409, message: /no longer due at 8:00 PM\. Undo/ });
  await dropped.back('created');
  assert.deepEqual(await dropped.doses(), ['08:00 created']);

  const given = await change8To9('pass');
  assert.deepEqual(await given.doses(), ['08:00 created', '20:00 pass'], 'it counts for the new time');
  // Only a given dose counts for the new time. Once it is merely prepared again, the undo plans
  // the later doses anew, and 21:00 is due beside it.
  await given.back('pop');
  assert.deepEqual(await given.doses(), ['08:00 created', '20:00 pop', '21:00 created']);
  await given.back('created');
  assert.deepEqual(await given.doses(), ['08:00 created', '21:00 created']);
});

test('the old version applies until a later start, also beyond two weeks', async (context) => {
  const first = await prescribe(schedule(at(0), '23:59'));
  await change('updateMedication', first.id, { schedules: [schedule(at(20), '08:00')] });
  // Two weeks from today end before day 20, where the new version starts. Seen from day 10 they
  // reach day 24, so the daily work has to plan across the change of versions.
  context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(10)) });
  server.work(serverIn(ids.organization, ids.A), {}, medications.everyDay);
  context.mock.timers.reset();
  // The old version has one dose a day on days 0 to 19, at indexes 0 to 19. Index 20 is the first
  // dose of the new one.
  const around = (await tasksOf(first)).map(local).slice(19, 21);
  assert.deepEqual(around, [`${at(19).slice(0, 10)} 23:59`, `${at(20).slice(0, 10)} 08:00`]);
});

test('days after a start was mistyped, its correction leaves no missed doses, and today stays given', async (context) => {
  const medication = await prescribe(schedule(at(-1000), '00:00'));
  // Asks for today's dose by its time. Days -1000 to -1 come first with a thousand doses, which is
  // as many as `tasksOf` returns, so today's would be the first one left out.
  await give((await tasksOf(medication, { scheduledFor: at(0) }))[0]);
  const [{ id }] = (await admin.find('medication-schedules', { medicationId: medication.id })).data;
  // Has to be calculated before the clock is moved. With the date on day 4, `at(-4)` would mean
  // today.
  const dtstart = at(-4);
  context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(4)) });
  server.work(serverIn(ids.organization, ids.A), {}, (call) => call.patch('medicationSchedules', id, { dtstart }));
  context.mock.timers.reset();
  const [first, ...others] = await tasksOf(medication);
  assert.equal(local(first), `${at(-4).slice(0, 10)} 00:00`);
  assert.deepEqual(others.filter(({ currentState }) => currentState === 'pass').map(local), [
    `${at(0).slice(0, 10)} 00:00`,
  ]);
});

test('until a planned change begins, corrections and changes are for the version that a form showed', async () => {
  const first = await prescribe(schedule(at(-3), '08:00'));
  const { batchId } = first;
  const planned = await change('updateMedication', first.id, { strength: '20', schedules: [schedule(at(6), '09:00')] });
  const versions = async () => {
    const { data } = await admin.find('medications', { batchId, $sort: { version: 1 } });
    return data.map((one: any) => [one.version, one.active, one.instructions, one.strength]);
  };
  const corrected = { strength: '10', instructions: 'In the morning' };
  // Version 2 is to change the strength on day 6, and this correction touches the strength too, so
  // the server asks first. The later corrections of instructions alone go through unasked.
  await assert.rejects(change('editMedication', first.id, corrected), { message: /^The change that is planned from / });
  await confirmed('editMedication', first.id, corrected);
  await change('editMedication', planned.id, { instructions: 'Before breakfast' });
  await change('editMedication', first.id, { instructions: 'At noon' });
  await change('editMedication', first.id, { instructions: 'In the morning' });
  // Each correction stays in the version it was made for: the instructions of version 1 change
  // twice, and those of version 2 remain. Version 2 is already the active one, although it has yet
  // to begin.
  assert.deepEqual(await versions(), [
    [1, false, 'In the morning', '10'],
    [2, true, 'Before breakfast', '20'],
  ]);
  assert.deepEqual(
    [...new Set((await tasksOf(first, { scheduledFor: { $gte: at(5) } })).map((one) => local(one).slice(11)))],
    ['08:00', '09:00'],
  );

  // Starts on day 1, before the planned version would on day 6, and takes its place. It is based
  // on the version that the form showed, so it has the strength 10 of the first and not the 20 of
  // the planned one.
  const third = await change('updateMedication', first.id, { schedules: [schedule(at(1), '07:00')] });
  assert.deepEqual(
    [third.version, third.parentId, third.strength, third.instructions],
    [3, first.id, '10', 'In the morning'],
  );
  const after = await tasksOf(first, { scheduledFor: { $gte: at(1) } });
  assert.deepEqual([...new Set(after.map((one) => one.medicationId))], [third.id]);
  await assert.rejects(change('editMedication', planned.id, { strength: '30' }), { code: 409 }, 'it will never begin');
  await confirmed('editMedication', first.id, { strength: '5' });
});

test('a correction reports which doses it affects, and affects no others', async () => {
  const medication = await prescribe(schedule(at(-1), '08:00'), schedule(at(-1), '20:00'));
  const [morning, evening] = (await admin.find('medication-schedules', { medicationId: medication.id })).data;
  const [task] = await tasksOf(medication);
  await give(task);
  const keep = [{ id: morning.id }, { id: evening.id }];
  const noon = { times: [{ time: '12:00' }] };
  const dose = { dose: { value: '5' } };
  // These are just questions, so each row is compared with the same prescription, in which only
  // the 08:00 dose of day -1 was given. Changes to the evening schedule are clean. For the morning
  // schedule, another time or start is clean as well, but another dose is not, and leaving the
  // schedule out would delete it together with its record.
  const cases: [string, object[]][] = [
    ['CLEAN', keep],
    ['CLEAN', [keep[0]!, { ...keep[1], ...noon }]],
    ['CLEAN', [{ ...keep[0], dtstart: morning.dtstart, times: morning.times }]],
    ['CLEAN', [{ ...keep[0], dtstart: at(-30), times: [...noon.times, ...morning.times] }, keep[1]!]],
    ['DOSE_CHANGE', [{ ...keep[0], ...dose }, keep[1]!]],
    ['CLEAN', [{ ...keep[0], dtstart: at(0) }, keep[1]!]],
    ['CLEAN', [{ ...keep[0], ...noon }, keep[1]!]],
    ['DOSE_CHANGE', [{ ...keep[0], ...dose, ...noon }, keep[1]!]],
    ['DELETE_SCHEDULES', [keep[1]!]],
  ];
  for (const [editType, schedules] of cases)
    assert.equal(await preflight('editMedication', medication.id, { schedules }), editType, JSON.stringify(schedules));

  const edit = (schedules: object[], query = {}) => change('editMedication', medication.id, { schedules }, query);
  const edited = await edit([keep[0]!, { ...keep[1], ...noon }]);
  assert.deepEqual([edited.id, edited.version], [medication.id, 1]);
  const states = async () =>
    (await tasksOf(medication)).slice(0, 3).map((one) => `${local(one).slice(-5)} ${one.currentState}`);
  assert.deepEqual(await states(), ['08:00 pass', '12:00 created', '08:00 created']);
  // Starting one day earlier adds the 08:00 dose of day -2, which is the one past dose that the
  // question counts.
  const earlier = [{ ...keep[0], dtstart: at(-2) }, keep[1]!];
  const asked =
    '1 dose of past days would count as missed. If the prescription has changed, go back, and choose "Prescription Changed".';
  await assert.rejects(edit(earlier), { message: asked });
  // The confirmation repeats the exact text of the question, so it applies to this question and to
  // no other.
  await edit(earlier, { $confirmed: [asked] });
  assert.deepEqual(await states(), ['08:00 created', '08:00 pass', '12:00 created'], 'a given dose is not due again');
  await edit([{ ...keep[0], dtstart: at(-1) }, keep[1]!]);
  // The given dose moves with its schedule from 08:00 to 09:00, and its record stays. Leaving the
  // schedule out, as the next edit does, removes the dose and its entries.
  await edit([{ ...keep[0], times: [{ time: '09:00' }] }, keep[1]!]);
  assert.deepEqual(await states(), ['09:00 pass', '12:00 created', '09:00 created']);
  await edit([keep[1]!]);
  assert.deepEqual(await states(), ['12:00 created', '12:00 created', '12:00 created']);
  assert.equal((await admin.find('medication-mars', { medicationBatchId: medication.batchId })).total, 0);
});

test('a time that is added before a dose that was given today is asked about', async () => {
  // 23:59 and 00:00 are the outermost times of a day. The added dose is thus earlier than the
  // given one and already past, at whatever hour the test runs.
  const medication = await prescribe(schedule(at(0), '23:59'));
  await give((await tasksOf(medication))[0]);
  const [{ id }] = (await admin.find('medication-schedules', { medicationId: medication.id })).data;
  const schedules = [{ id, times: [{ time: '00:00' }, { time: '23:59' }] }];
  await assert.rejects(change('editMedication', medication.id, { schedules }), {
    message: 'A later dose was given today. That of 12:00 AM would still be due.',
  });
});

test('whoever enters a schedule anew is told that the dose of today would be due again', async () => {
  const medication = await prescribe(schedule(at(0), '00:00'));
  await give((await tasksOf(medication))[0]);
  // The schedule has the same start and time, but no id. It therefore counts as a new one, and the
  // stored one as removed along with the dose given today.
  await assert.rejects(change('editMedication', medication.id, { schedules: [schedule(at(0), '00:00')] }), {
    message: /^Robin Vega gave Example at .* Its record would be deleted, and it would be due again at 12:00 AM\.$/,
  });
});

// Two steps follow each other: 10 mg until yesterday, 20 mg from today on. The correction moves
// the border by one day, so today falls into the first step. Today's recorded dose has to pass to
// that schedule and take over its time, instead of staying beside a new one.
test('a dose that another schedule names since a correction is not due again', async () => {
  const firstStep = (time: string) => schedule(at(-2, time), time);
  for (const [time, state, editType] of [
    ['00:00', 'pass', 'DOSE_CHANGE'],
    ['00:00', 'pop', 'DOSE_CHANGE'],
    ['00:01', 'pass', 'CLEAN'],
  ] as const) {
    const steps = [
      { ...firstStep(time), until: at(-1, '23:59') },
      { ...schedule(at(0), '00:00'), dose: { value: '20' } },
    ];
    const medication = await prescribe(...steps);
    const [task] = await tasksOf(medication, { scheduledFor: at(0) });
    await admin.patch('medication-tasks', task.id, { currentState: state, amounts: [amount('20')] });
    const { data } = await admin.find('medication-schedules', { medicationId: medication.id, $sort: { dtstart: 1 } });
    const schedules = [
      { id: data[0].id, until: at(0, '23:59') },
      { id: data[1].id, dtstart: at(1) },
    ];
    assert.equal(await preflight('editMedication', medication.id, { schedules }), editType);
    await confirmed('editMedication', medication.id, { schedules });
    const ofToday = await tasksOf(medication, { scheduledFor: { $gte: at(0), $lt: at(1) } });
    assert.deepEqual(
      ofToday.map((one) => [local(one).slice(-5), one.currentState, one.medicationScheduleId]),
      [[time, state, data[0].id]],
    );
    // 20 mg were prepared, but the schedule that applies now says 10. Going from `pop` to `pass`
    // is a step forward, so the prescription is checked again and the prepared dose is refused.
    if (state === 'pop')
      await assert.rejects(admin.patch('medication-tasks', task.id, { currentState: 'pass' }), {
        message: /Prepare it again/,
      });
  }
});

test('a medication is held, resumed automatically, discontinued, and removed with all its records', async (context) => {
  const medication = await prescribe(schedule(at(-1), '08:00'));
  const { id, batchId } = medication;
  const ahead = async () =>
    (await tasksOf(medication, { scheduledFor: { $gte: at(1) }, currentState: 'created' })).length;
  await change('updateMedication', id, { statusId: 'hold', heldAt: at(0), changeReason: 'Nausea' });
  assert.equal(await ahead(), 14, 'held doses are shown as on hold');
  // A hold that starts tomorrow has not begun, so the status goes back to active. Moved to today
  // again, it is on hold.
  for (const [days, status] of [
    [1, 'active'],
    [0, 'hold'],
  ] as const) {
    const corrected = { statusId: 'hold', heldAt: at(days), changeReason: 'Nausea' };
    assert.equal((await change('updateMedication', id, corrected)).statusId, status, 'its start is corrected');
  }
  const resume = { statusId: 'active', changeReason: null, holdTill: null };
  const waiting = await change('updateMedication', id, resume, { $activateAt: at(2, '10:00') });
  assert.deepEqual([waiting.statusId, waiting.changeReason], ['hold', 'Nausea']);
  // The resumption is planned for 10:00 on day 2, so the work of the present minute must not apply
  // it yet.
  tick();
  assert.equal((await admin.get('medications', id)).statusId, 'hold');
  context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(2, '10:01')) });
  tick();
  const { statusId, heldAt, holdTill, changeReason } = await admin.get('medications', id);
  assert.deepEqual([statusId, heldAt, holdTill, changeReason], ['active', null, null, null]);
  // The clock still stands on day 2 here, so `today()` is that day, and the last dose is two weeks
  // after it, on day 16 of real time.
  assert.equal(local((await tasksOf(medication)).at(-1)), `${today().plus({ days: 14 }).toISODate()} 08:00`);
  context.mock.timers.reset();
  const held = await admin.find('omitted-medications', { medicationId: id });
  // The hold covers 08:00 on days 0, 1 and 2, because it ends at 10:00 on the last of them.
  assert.deepEqual(
    held.data.map(({ reasonId, notes }: any) => `${reasonId}: ${notes}`),
    Array(3).fill('held: Nausea'),
    'the doses of the hold stay held',
  );
  const late = change(
    'updateMedication',
    id,
    { statusId: 'hold', changeReason: 'Pain' },
    { $was: { heldBy: waiting.heldBy } },
  );
  // `heldBy` in `$was` refers to the hold that the form showed. That hold is over, so the request
  // can't correct it, and must not be taken for a new one either.
  await assert.rejects(late, { message: /was resumed in the meantime/ }, 'a correction begins no other hold');

  await change('updateMedication', id, { statusId: 'dc', discontinuedAt: at(0), changeReason: 'No longer needed' });
  assert.equal(await ahead(), 0);
  const end = { statusId: 'dc', discontinuedAt: at(5), changeReason: 'Cured' };
  await assert.rejects(change('updateMedication', id, end), { code: 409 }, 'a colleague has ended it');
  // Names the end that the form showed, which makes the request a correction of that end. The same
  // change without it was refused just above.
  const correct = async (discontinuedAt: string, $was: string) => {
    const corrected = await change(
      'updateMedication',
      id,
      { ...end, discontinuedAt },
      { $was: { discontinuedAt: $was } },
    );
    return [corrected.statusId, corrected.changeReason, await ahead()];
  };
  // With an end on day 5, only days 3 and 4 are open: those of days 1 and 2 were recorded as
  // omitted during the hold. For the same reason, 12 of the 14 days ahead are open after the
  // medication is started anew.
  assert.deepEqual(await correct(at(5), at(0)), ['active', 'Cured', 2]);
  assert.deepEqual(await correct(at(0), at(5)), ['dc', 'Cured', 0]);
  await assert.rejects(change('updateMedication', id, resume), { code: 409 });
  const unaware = { schedules: [schedule(at(0), '08:00')] };
  await assert.rejects(change('updateMedication', id, unaware), { code: 409 }, 'nobody would get a dose of it');
  const anew = { ...resume, ...unaware, discontinuedAt: null };
  await change('updateMedication', id, anew);
  assert.equal(await ahead(), 12);

  const [first] = await tasksOf(medication, { scheduledFor: { $gte: at(0) }, currentState: 'created' });
  await give(first);
  const item = await admin.create('medication-inventory-items', { medicationId: id });
  await admin.create('medication-inventory-item-counts', { medicationInventoryItemId: item.id, countedQuantity: 3 });
  // Removes by query instead of by id, so all versions of the batch go at once.
  await admin.remove('medications', null, { batchId });
  await admin.hears('medication-inventory-item-counts removed');
  for (const path of ['medication-tasks', 'medication-mars', 'medication-inventory-items'])
    assert.equal((await admin.find(path, { medicationBatchId: batchId })).total, 0, path);
  assert.equal((await admin.find('medication-task-amounts', { medicationTaskId: first.id })).total, 0);
});

test('a hold keeps its doses, its reason and who began it, also if the medication ends in it', async (context) => {
  // The doses are at midnight from day -3 on, and so is the start of the hold. An end at midnight
  // of day 0 leaves out the dose of that moment: days -3 to -1 make 3. An end on day 1 adds that
  // of today. Resuming now gives 4 too, because today's midnight has already passed.
  const ends = [
    { changes: { statusId: 'dc', discontinuedAt: at(0), changeReason: 'Not tolerated' }, doses: 3 },
    { changes: { statusId: 'dc', discontinuedAt: at(1), changeReason: 'Not tolerated' }, doses: 4 },
    { changes: { statusId: 'active', changeReason: null, holdTill: null }, doses: 4 },
  ];
  for (const { changes, doses } of ends) {
    const medication = await prescribe(schedule(at(-3), '00:00'));
    const { id } = medication;
    const hold = { statusId: 'hold', heldAt: at(-3), changeReason: 'Nausea' };
    const held = await other.patch('medications', id, hold, { $actions: [{ updateMedication: true }] });
    // Another user sets a flag in between. That changes `updatedBy`, but `changedBy` still has to
    // name who began the hold. The two users must differ for this to prove anything, which is
    // checked below.
    const flagged = await admin.patch('medications', id, { needsOrdering: true });
    assert.deepEqual(
      [flagged.changedBy, flagged.changedAt],
      [held.updatedBy, held.changedAt],
      'who flags it changes nothing',
    );
    assert.notEqual(flagged.updatedBy, held.updatedBy);
    const ended = await change('updateMedication', id, changes);
    assert.equal(ended.changedBy, flagged.updatedBy);
    context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(1, '00:01')) });
    tick();
    context.mock.timers.reset();
    const { data } = await admin.find('medication-mars', { medicationId: id, $eager: { omittedMedication: true } });
    // The omissions are entered under whoever began the hold and with its reason, not with the
    // person or the reason that ended it.
    assert.deepEqual(
      data.map((one: any) => [one.state, one.performedBy, one.omittedMedication.notes]),
      Array(doses).fill(['omit', held.heldBy, 'Nausea']),
    );
    assert.equal(held.heldBy, held.updatedBy);
  }
});

test('a tablet that begins tonight is still due after the time zone has been corrected', async () => {
  const medication = await prescribe(schedule(at(1, '20:00'), '20:00'));
  const setting = { code: 'general.location.timezone' };
  // Moves the whole facility to another zone, and reads the first dose on the wall clock of that
  // zone.
  const first = async (value: string) => {
    server.work(serverIn(ids.organization, ids.A), {}, (call) =>
      call.patchAll('facilitySettings', setting, { jsonValue: { value } }),
    );
    return DateTime.fromISO((await tasksOf(medication))[0].scheduledFor, { zone: value }).toFormat('yyyy-MM-dd HH:mm');
  };
  const evening = `${at(1).slice(0, 10)} 20:00`;
  // 20:00 in New York is three hours before 20:00 in Los Angeles. If the start remained the same
  // moment, the first dose would lie before it and drop out. The calls run in this order, and the
  // last one restores the zone for the tests that follow.
  assert.deepEqual(
    [await first('Pacific/Honolulu'), await first('America/New_York'), await first(zone)],
    Array(3).fill(evening),
  );
});

test('a planned hold or end counts from its own time', async (context) => {
  const medication = await prescribe(schedule(at(0), '08:00'));
  const { id } = medication;
  // Inside this test, `today` is a dose and hides the function of that name; `at` still uses the
  // function. `later` is the dose of day 3, the first one within the planned hold.
  const [today, , , later] = await tasksOf(medication);
  const planned = await change('updateMedication', id, { statusId: 'hold', heldAt: at(3), changeReason: 'Surgery' });
  assert.deepEqual([planned.statusId, planned.changeReason], ['active', 'Surgery']);
  // Would end the hold at the very moment it starts, which leaves nothing of it.
  const resume = change('updateMedication', id, { statusId: 'active', changeReason: null }, { $activateAt: at(3) });
  await assert.rejects(resume, { message: 'The hold has to end after it starts' }, 'it would never begin');
  await give(today);
  await assert.rejects(give(later), { code: 409, message: /^On hold/ });

  await change('updateMedication', id, { statusId: 'dc', discontinuedAt: at(5), changeReason: 'Cured' });
  // Days 0 to 4. The end is at midnight of day 5, before that day's dose at 08:00.
  assert.equal((await tasksOf(medication)).length, 5);
  const statusOn = async (day: number) => {
    context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(day, '00:01')) });
    tick();
    context.mock.timers.reset();
    return (await admin.get('medications', id)).statusId;
  };
  // The timed work saves the status it arrives at, so the days have to be visited in ascending
  // order.
  assert.deepEqual([await statusOn(2), await statusOn(3), await statusOn(5)], ['active', 'hold', 'dc']);
});

test('a medication ends when planned, whether a hold ends before or after that', async (context) => {
  // Follows status and reason over four days, for a hold from today until `holdTill` and an end on
  // `discontinuedAt`. The reason is that of the end from the first day on, because planning the
  // end replaces the one of the hold.
  const statuses = async (holdTill: number, discontinuedAt: number) => {
    const { id } = await prescribe(schedule(at(0), '08:00'));
    const hold = { statusId: 'hold', heldAt: at(0), holdTill: at(holdTill), changeReason: 'Nausea' };
    await change('updateMedication', id, hold);
    await change('updateMedication', id, { statusId: 'dc', discontinuedAt: at(discontinuedAt), changeReason: 'Cured' });
    const found = [];
    for (const day of [0, 1, 2, 3]) {
      context.mock.timers.enable({ apis: ['Date'], now: Date.parse(at(day, '00:01')) });
      tick();
      context.mock.timers.reset();
      const { statusId, changeReason } = await admin.get('medications', id);
      found.push(`${statusId}: ${changeReason}`);
    }
    return found;
  };
  const { id } = await prescribe(schedule(at(0), '08:00'));
  await change('updateMedication', id, { statusId: 'hold', heldAt: at(2), holdTill: at(3), changeReason: 'Surgery' });
  const ended = await change('updateMedication', id, { statusId: 'dc', discontinuedAt: at(0), changeReason: 'Cured' });
  // Moving the end from today to day 9 brings the medication back, and the hold planned for days 2
  // to 3 must still have its own end then.
  const corrected = { statusId: 'dc', discontinuedAt: at(9), changeReason: 'Cured' };
  const $was = { discontinuedAt: ended.discontinuedAt };
  const { statusId, holdTill } = await change('updateMedication', id, corrected, { $was });
  assert.deepEqual([statusId, Date.parse(holdTill)], ['active', Date.parse(at(3))], 'a planned hold still ends');
  assert.deepEqual(await statuses(1, 2), ['hold: Cured', 'active: Cured', 'dc: Cured', 'dc: Cured']);
  // The hold would end on day 2, after the medication itself has ended on day 1. That must not
  // make it active again.
  assert.deepEqual(await statuses(2, 1), ['hold: Cured', 'dc: Cured', 'dc: Cured', 'dc: Cured']);
});

test('each version has its own picture of the script', async () => {
  const imageUrl = `data:application/pdf;base64,${btoa('%PDF-1.4')}`;
  const first = await admin.create(
    'medications',
    { residentId, genericName: 'Example' },
    {
      $actions: [{ uploadPrescriptionPicture: { imageUrl } }],
    },
  );
  const fileId = first.scriptImageFileId;
  // Creates the new version and copies the picture for it in the same request, so the two versions
  // refer to different files.
  const $actions = [{ updateMedication: true }, { duplicateFile: { fileId, medicationId: first.id } }];
  const second = await admin.patch('medications', first.id, { isPrn: true, schedules: [] }, { $actions });
  assert.ok(second.scriptImageFileId && second.scriptImageFileId !== fileId);
  const remove = (id: string) =>
    admin.patch('medications', second.id, { scriptImageFileId: null }, { $actions: [{ removeFile: { fileId: id } }] });
  // The request is for the second version, but names the file of the first. A file is found only
  // through the version it belongs to.
  await assert.rejects(remove(fileId), { code: 404 }, 'the other version keeps its own');
  assert.equal((await remove(second.scriptImageFileId)).scriptImageFileId, null);
  assert.ok(await admin.get('files', fileId));
});

test('an imported schedule without a readable start is corrected like any other', async () => {
  const medication = await prescribe();
  const { id: medicationId } = medication;
  // Stored directly, without a client's request. Its start is not an ISO date, so no doses can be
  // planned from it, and the medication has none until the correction gives it a start.
  const { id } = server.put('medicationSchedules', { ...schedule('3/5/2026', '08:00'), medicationId });
  assert.deepEqual(await tasksOf(medication), []);
  // Sends the id together with all fields, so the stored schedule gets the new start instead of a
  // second one being added.
  await change('editMedication', medicationId, { schedules: [{ id, ...schedule(at(1), '08:00') }] });
  assert.equal(local((await tasksOf(medication))[0]), `${today().plus({ days: 1 }).toISODate()} 08:00`);
});
