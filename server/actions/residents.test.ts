/*
 * Checks, against one running server, what happens to the records around a resident whose stay
 * ends, resumes or goes on in another facility. A stay is ended or moved by a patch of the
 * resident, mostly with an action in the query, and the tests then count or read what is left here
 * and what arrived there. The clients and the database are shared by the tests, so each makes a
 * resident of its own. Last names have to stay distinct among those who are moved, because the
 * receiving side looks them up by name. Dates are counted from today, which keeps the expected
 * numbers the same from day to day.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { startServer, type Client, type Server } from '../test/client.ts';
import { printedAt } from '../test/pdf-text.ts';

let server: Server;
let admin: Client;
let caregiver: Client;
/**
 * The second session of admin. It is switched to facility B, where it sees what a move has
 * brought.
 */
let elsewhere: Client;
before(async () => {
  server = await startServer();
  // The clients come in the order of the names. Signing in admin twice gives two sessions, so
  // switching the facility of one leaves the other where it is.
  [admin, caregiver, elsewhere] = (await server.signedIn('admin', 'caregiver', 'admin')) as [Client, Client, Client];
  await elsewhere.changeTo(ids.B);
});
after(() => server.stop());

/**
 * Midnight in Los Angeles, taken once as the tests load. All the relative days below start from
 * it.
 */
const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
/**
 * The hour is set after the days are added, so on(-6, 18) is 18:00 local time six days ago, also
 * across a change of the clocks.
 */
const on = (days: number, hour = 0) => today.plus({ days }).set({ hour }).toISO()!;
/**
 * A limit of 0 asks for the count without the records.
 */
const total = async (path: string, query: object) => (await admin.find(path, { ...query, $limit: 0 })).total;

/** A resident with records of every type, from ten days ago to tomorrow. */
async function someone(lastName: string) {
  const person = { firstName: 'Ada', lastName, ssn: '000000042', birthDate: '1941-08-03T00:00:00.000Z' };
  const { id: residentId } = await admin.sure('create', 'residents', person);
  const create = (path: string, fields: object) => admin.create(path, { residentId, ...fields });
  // A log from the last three days, so that it lies after the last day in the first test, four
  // days ago.
  const [activityLog] = (await admin.find('activity-logs', { startAt: { $gt: on(-3) } })).data;
  // Unlike the creations by a client, put stores a record directly on the server and returns at
  // once.
  server.put('activityResidents', { activityLogId: activityLog.id, residentId });
  // Every third day from ten days ago: days -10, -7, -4, -1, 2, 5, 8, 11 and 14 make the nine care
  // tasks that are counted later.
  const schedule = { frequencyTypeId: 'daily', interval: 3, dtstart: on(-10), times: [{ time: '08:00' }] };
  await create('care-plan-items', { name: 'Walk', schedules: [schedule] });
  // Logs and doses fall on days -8 and -1, appointments two days later on -6 and 1. A last day of
  // -4 therefore splits each pair.
  for (const days of [-8, -1]) {
    await create('mood-logs', { mood: 'happy', recordAt: on(days, 9) });
    await create('appointments', { title: 'Dentist', startAt: on(days + 2, 9) });
    const task = server.put('medicationTasks', { residentId, scheduledFor: on(days, 9), currentState: 'pass' });
    server.put('medicationMars', { residentId, medicationTaskId: task.id, state: 'pass' });
  }
  return residentId;
}
/**
 * The numbers that left returns stand in this order.
 */
const kinds = ['mood-logs', 'appointments', 'medication-tasks', 'medication-mars', 'care-tasks', 'activity-residents'];
const left = (residentId: string) => Promise.all(kinds.map((path) => total(path, { residentId })));

test('deactivating a resident removes records after the last day', async () => {
  const residentId = await someone('Lind');
  assert.equal(await total('resident-log-types', { residentId }), 18, 'everything can be recorded of someone new');
  // Two of each kind from the loop, nine care tasks from the schedule and one activity.
  assert.deepEqual(await left(residentId), [2, 2, 2, 2, 9, 1]);
  const leave = (deactivatedAt: unknown) =>
    admin.patch(
      'residents',
      residentId,
      { statusId: 'deceased' },
      { $actions: [{ deactivateResident: { deactivatedAt } }] },
    );
  // An empty date has to stop the whole patch, not just its action: the status in the next check
  // is still active.
  await assert.rejects(leave(''), { className: 'bad-request' });
  assert.equal((await admin.get('residents', residentId)).statusId, 'active');
  // Emptied right before the change, so that the events checked below can't stem from the setup.
  caregiver.heard.length = 0;
  await leave(on(-4));
  // Midnight of day -4 is the limit. The records of days -8 and -6 stay, as do the care tasks of
  // -10 and -7; the one of day -4 is due at 08:00 and goes.
  assert.deepEqual(await left(residentId), [1, 1, 1, 1, 2, 0]);
  assert.equal((await caregiver.hears('medication-tasks batchUpdate')).deletedTaskIds.length, 1);
  // Nine tasks less the two that stay.
  assert.equal((await caregiver.hears('care-tasks batchUpdate')).deletedTaskIds.length, 7);
  // The care plan item itself is no longer active, so it plans nothing new.
  assert.equal(await total('care-plan-items', { residentId, isActive: true }), 0);
});

test('who has left keeps what was done for them, and no room', async () => {
  const room = await admin.create('rooms', { identifier: '301' });
  const person = { firstName: 'Ida', lastName: 'Lund', birthDate: '1941-08-03T00:00:00.000Z', roomId: room.id };
  const { id: residentId } = await admin.sure('create', 'residents', person);
  const schedules = [{ frequencyTypeId: 'daily', dtstart: on(-6), times: [{ time: '08:00' }] }];
  // Its tasks depend on a mood log, which is why the loop below creates a log for a task before
  // completing it.
  await admin.create('care-plan-items', { residentId, name: 'Mood', logDependency: 'mood', schedules });
  const tasks = async () => (await admin.find('care-tasks', { residentId, $sort: { scheduledFor: 1 } })).data;
  // the second was done ahead, and the reading of the first was written down a day later
  for (const [index, { id }] of (await tasks()).slice(0, 2).entries()) {
    // The first task, due on day -6, gets a reading dated noon of day -5; the second, due on day
    // -5, gets one dated noon of day -6.
    await admin.create('mood-logs', { residentId, mood: 'happy', careTaskId: id, recordAt: on(index ? -6 : -5, 12) });
    // Both count as done at 10:00 on day -6, although the second is due at 08:00 the day after.
    await admin.patch('care-tasks', id, { currentState: 'completed', completedAt: on(-6, 10) });
  }
  // A room that somebody lives in can't be removed. The same call succeeds further down, once the
  // discharge has freed it.
  await assert.rejects(admin.remove('rooms', room.id), { code: 409 });

  // Eight hours after both tasks were completed. The time of completion decides: the second task
  // stays although it was due after the discharge.
  const dischargedAt = on(-6, 18);
  const $actions = [{ deactivateResident: { deactivatedAt: dischargedAt } }];
  await admin.patch('residents', residentId, { statusId: 'discharged', dischargedAt }, { $actions });
  assert.deepEqual(
    (await tasks()).map(({ currentState }: any) => currentState),
    ['completed', 'completed'],
  );
  // Of the two readings one is dated before the discharge and one after it, and one is left.
  assert.equal(await total('mood-logs', { residentId }), 1);
  await admin.remove('rooms', room.id);
  assert.equal((await admin.get('residents', residentId)).roomId, null);
});

// The times are minutes before now. First stay: mood log at 95, discharge at 91, notes at 90 and
// 85. Second stay: a dose at 45, death at 42, then notes, a dose and a mood log that are dated
// later.
test('a return from the hospital, the last night and the next morning: nothing that was written is lost', async () => {
  const { id: residentId } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  const minutesAgo = (minutes: number) => DateTime.now().minus({ minutes }).toUTC().toISO()!;
  // Without recordAt the note gets no time from the test.
  const note = (client: Client, notes: string, recordAt?: string) =>
    client.create('shift-notes', { residentId, notes, recordAt });
  const leave = (statusId: string, field: string, at: string) =>
    admin.patch(
      'residents',
      residentId,
      { statusId, [field]: at },
      { $actions: [{ deactivateResident: { deactivatedAt: at } }] },
    );
  // Four minutes before the discharge, so this log outlasts both ends of the stay.
  await caregiver.create('mood-logs', { residentId, mood: 'happy', recordAt: minutesAgo(95) });
  await note(caregiver, 'Fell, 911 called', minutesAgo(90));
  await note(caregiver, 'Taken to St. Brannoc', minutesAgo(85));
  // Entered last but dated before both notes of the caregiver, which have to survive it all the
  // same.
  await leave('discharged', 'dischargedAt', minutesAgo(91));
  // A note can still be added about somebody who has been discharged.
  await note(admin, 'Daughter informed');
  await admin.patch('residents', residentId, { statusId: 'active', dischargedAt: null });
  // A reading below 100 means no dose. The rule after it has no conditions and covers the rest, so
  // the 180 used below calls for 10 mg, one tablet.
  const hold = { conditions: [{ field: 'level', operator: '<', value: 100 }], action: { type: 'hold' } };
  const give = { conditions: [], action: { type: 'give', doseTypeId: 'value', dose: { value: '10' } } };
  const bySugar = { doseTypeId: 'log', doseMeasurementId: 'mg', dose: { type: 'bs', rules: [hold, give] } };
  const tablet = { residentId, genericName: 'Example', formId: 'tablet', strength: '10', measurementId: 'mg' };
  // Both times lie ahead, so the two doses are still open when they are recorded early.
  const times = [5, 50].map((minutes) => ({
    time: DateTime.now().setZone(today.zone).plus({ minutes }).toFormat('HH:mm'),
  }));
  const schedule = { frequencyTypeId: 'daily', dtstart: on(0), times, ...bySugar };
  const medication = await admin.create('medications', { ...tablet, doseMeasurementId: 'mg', schedules: [schedule] });
  // Sorted by time and cut to two: the dose due in 5 minutes comes first, then the one due in 50.
  const inOrder = { medicationId: medication.id, $sort: { scheduledFor: 1 }, $limit: 2 };
  const [early, late] = (await admin.find('medication-tasks', inOrder)).data;

  // one dose is given before the resident is found, and one is recorded after it by mistake
  const amounts = [{ id: null, amountTypeId: 'qty', amount: '1', strength: '10' }];
  // The reading is created first, since the rules of the dose choose by its level. The id of the
  // reading is returned to tell later which one was kept.
  const measured = async (task: any, recordAt: string, performedAt: string) => {
    const log = { residentId, medicationTaskId: task.id, level: 180, recordAt };
    const { id } = await caregiver.create('blood-sugar-logs', log);
    await caregiver.sure('patch', 'medication-tasks', task.id, { currentState: 'pass', amounts, performedAt });
    return id;
  };
  // Given at 45, before the death at 42, but its reading is dated 40. The reading has to stay with
  // the dose it belongs to.
  const kept = await measured(early, minutesAgo(40), minutesAgo(45));
  // Reading and dose are both dated 20, after the death, so both have to go.
  await measured(late, minutesAgo(20), minutesAgo(20));
  await caregiver.create('mood-logs', { residentId, mood: 'happy', recordAt: minutesAgo(10) });
  await note(caregiver, 'Not breathing, 911 called', minutesAgo(35));
  await note(caregiver, 'Pronounced dead, son informed');

  // Backdated past two notes, a dose and a mood log that are already entered.
  await leave('deceased', 'deceasedAt', minutesAgo(42));
  await note(admin, 'The coroner has called');
  const { data: notes } = await admin.find('shift-notes', { residentId });
  // All six notes are left, whichever end of stay they follow. They are sorted because the order
  // they come in is not under test.
  assert.deepEqual(notes.map((one: any) => one.notes).sort(), [
    'Daughter informed',
    'Fell, 911 called',
    'Not breathing, 911 called',
    'Pronounced dead, son informed',
    'Taken to St. Brannoc',
    'The coroner has called',
  ]);
  const { data: readings } = await admin.find('blood-sugar-logs', { residentId });
  assert.deepEqual(
    readings.map(({ id }: any) => id),
    [kept],
  );
  // The dose given at 45 is the one that still counts as given.
  assert.equal(await total('medication-mars', { residentId, state: 'pass' }), 1);
  assert.equal(await total('mood-logs', { residentId }), 1, 'from before the fall');
  // the report about it names her
  const report = { description: 'Found at 3:10 AM', incidentTypes: ['other'], witnesses: 'Dana' };
  // An incident report can name somebody who has died, while the mood log at the end of the test
  // is refused.
  const { id } = await admin.create('incident-reports', report, { $relations: { residents: [residentId] } });
  assert.equal(await total('incident-report-residents', { incidentReportId: id, residentId }), 1);
  await assert.rejects(caregiver.create('mood-logs', { residentId, mood: 'happy' }), { code: 409 });
});

test('what colleagues record while somebody confirms a discharge is not deleted unasked', async () => {
  const { id: residentId } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  const tablet = { residentId, genericName: 'Albuterol', strength: '10', measurementId: 'mg', dose: { value: '10' } };
  const { id: medicationId } = await admin.create('medications', { ...tablet, isPrn: true });
  const dischargedAt = DateTime.now().minus({ minutes: 5 }).toUTC().toISO()!;
  // Dated after the discharge but entered before the form was opened, so the question below must
  // not mention it.
  await caregiver.create('mood-logs', { residentId, mood: 'happy' }); // was counted before the question
  // A few milliseconds apart, so that the log's time can't equal the moment of opening.
  await wait(5);
  // Stands for the moment the form was opened. What is entered from here on is news to the person
  // confirming.
  const $openedAt = new Date().toISOString();
  const amounts = [{ id: null, amountTypeId: 'qty', amount: '1', strength: '10' }];
  // This dose, the oxygen log and the shift note are all entered after the opening. Only the first
  // two would be deleted, so only they are named.
  await caregiver.create('prns', { residentId, medicationId, reason: 'Short of breath', amounts });
  await caregiver.create('oxygen-logs', { residentId, level: 88, pulse: 90 });
  await caregiver.create('shift-notes', { residentId, notes: 'Ambulance called' });

  const query = { $openedAt, $actions: [{ deactivateResident: { deactivatedAt: dischargedAt } }] };
  // As a constant tuple it can be spread into patch and into sure, so both send exactly the same
  // request.
  const discharge = ['residents', residentId, { statusId: 'discharged', dischargedAt }, query] as const;
  await assert.rejects(admin.patch(...discharge), ({ data: { reasons, advice } }) => {
    // Anchored at both ends: a sentence about the mood log or the shift note between these two
    // would break the match.
    assert.match(
      reasons.join(),
      /^Dana Whitlock gave Albuterol at [^.]+\. Dana Whitlock recorded a log \(Oxygen\) at [^.]+\. This was .*\?$/,
    );
    // The function has to return exactly true for assert.rejects to accept the error, hence the
    // conversion to a boolean.
    return !!advice.length;
  });
  // The refused request has deleted nothing, not even the log that was known before.
  assert.deepEqual([await total('prns', { residentId }), await total('mood-logs', { residentId })], [1, 1]);
  // The same request goes through once it is confirmed. The dose is then deleted and the shift
  // note stays.
  await admin.sure('patch', ...discharge);
  assert.deepEqual([await total('prns', { residentId }), await total('shift-notes', { residentId })], [0, 1]);
});

test('who comes back from the hospital is due for medications at once, and keeps what was given before', async () => {
  const residentId = await someone('Berg');
  const now = DateTime.now().setZone(today.zone);
  // One time just past and one just ahead, so that the discharge falls between them.
  const times = [now.minus({ minutes: 1 }), now.plus({ minutes: 1 })].map((time) => ({ time: time.toFormat('HH:mm') }));
  const schedule = { frequencyTypeId: 'daily', dtstart: on(0), times, doseTypeId: 'value', dose: { value: '5' } };
  const medication = await admin.create('medications', {
    residentId,
    genericName: 'Example',
    measurementId: 'mg',
    schedules: [schedule],
  });
  const tasks = async () => (await admin.find('medication-tasks', { medicationId: medication.id })).data;
  // The time is turned into UTC text first, because the two are compared as text.
  const early = (await tasks()).find(({ scheduledFor }: any) => scheduledFor > now.toUTC().toISO()!);
  const amounts = [{ id: null, amountTypeId: 'total', amount: '5' }];
  // Given before it is due, and before the discharge that follows.
  await admin.patch('medication-tasks', early.id, { currentState: 'pass', amounts });
  const dischargedAt = new Date().toISOString();
  const $actions = [{ deactivateResident: { deactivatedAt: dischargedAt } }];
  await admin.patch('residents', residentId, { statusId: 'discharged', dischargedAt }, { $actions });
  // Due after the discharge but given before it, so it must not be cleared away with the open
  // doses.
  assert.ok(
    (await tasks()).some(({ id }: any) => id === early.id),
    'it was given before',
  );
  // Counted after the discharge, so the difference below is what the return alone adds.
  const before = (await tasks()).length;
  await admin.patch('residents', residentId, { statusId: 'active', dischargedAt: null });
  // Two times a day for 14 days make 28.
  assert.equal((await tasks()).length, before + 28);
});

test('whoever left later than was entered at first has the doses until then, to be recorded', async () => {
  const { id: residentId } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  const schedules = [{ frequencyTypeId: 'daily', dtstart: on(-4), times: [{ time: '08:00' }, { time: '20:00' }] }];
  const drug = { genericName: 'Example', strength: '5', measurementId: 'mg' };
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug, schedules });
  // Discharges the resident again with another date and returns how many doses remain.
  const left = async (dischargedAt: string) => {
    const $actions = [{ deactivateResident: { deactivatedAt: dischargedAt } }];
    await admin.patch('residents', residentId, { statusId: 'discharged', dischargedAt }, { $actions });
    return total('medication-tasks', { medicationId });
  };
  // The awaits in the list run one after the other. Until noon of day -3 there are two doses on
  // day -4 and one on day -3, so 3; noon of day -2 adds two more, so 5. Going back to the first
  // date gives 3 again, so a correction works both ways.
  assert.deepEqual([await left(on(-3, 12)), await left(on(-2, 12)), await left(on(-3, 12))], [3, 5, 3]);
});

test('a death that is taken back leaves no gap in the doses', async () => {
  const { id: residentId } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  const schedules = [{ frequencyTypeId: 'daily', dtstart: on(-4), times: [{ time: '08:00' }, { time: '20:00' }] }];
  const drug = { genericName: 'Example', strength: '5', measurementId: 'mg' };
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug, schedules });
  // The full plan before the death, to be compared once it has been taken back.
  const planned = await total('medication-tasks', { medicationId });
  const deceasedAt = on(-2, 12);
  const $actions = [{ deactivateResident: { deactivatedAt: deceasedAt } }];
  await admin.patch('residents', residentId, { statusId: 'deceased', deceasedAt }, { $actions });
  // Doses at 08:00 and 20:00 on days -4 and -3 and the morning one of day -2.
  assert.equal(await total('medication-tasks', { medicationId }), 5);
  await admin.patch('residents', residentId, { statusId: 'active', deceasedAt: null });
  // The doses of the days in between are there again too, not just those from now on.
  assert.equal(await total('medication-tasks', { medicationId }), planned);
  // colleagues who enter both ends at the same moment leave one
  const ends = [
    { statusId: 'discharged', dischargedAt: on(-1) },
    { statusId: 'deceased', deceasedAt },
  ];
  // Sent together on purpose. Which of the two wins is left open; the check is that one date is
  // set and not both.
  await Promise.all(ends.map((end) => admin.patch('residents', residentId, end)));
  const resident = await admin.get('residents', residentId);
  assert.equal([resident.dischargedAt, resident.deceasedAt].filter(Boolean).length, 1);
});

test('moving a resident copies everything that the next facility needs', async () => {
  const residentId = await someone('Berg');
  const create = (path: string, fields: object) => admin.create(path, { residentId, ...fields });
  const [doctor] = (await admin.find('medical-professionals', { lastName: 'Marsh' })).data;
  const [pharmacy] = (await admin.find('pharmacies', { name: 'Elm Street Pharmacy' })).data;
  // The smallest picture that can be recognized when it is read back in the other facility.
  const svg = `data:image/svg+xml;base64,${btoa('<svg/>')}`;
  const $actions = [{ uploadProfilePicture: { imageUrl: svg } }];
  await admin.patch('residents', residentId, { preferredPharmacyId: pharmacy.id }, { $actions });
  await create('resident-medical-professionals', { medicalProfessionalId: doctor.id, isPrimary: true });
  await create('resident-contacts', { firstName: 'Kim', phones: [{ number: '2135550171' }] });
  await create('allergies', { name: 'Latex' });
  // Two diets with one name. Having both is allowed, as they are told apart by id.
  const [soft, softToo] = [
    await admin.create('diets', { name: 'Soft' }),
    await admin.create('diets', { name: 'Soft' }),
  ];
  const onDiet = await create('resident-diets', { dietId: soft.id, notes: 'No nuts' });
  await create('resident-diets', { dietId: softToo.id, notes: 'No seeds' });
  const twice = { code: 409, message: 'This resident already has this diet: Soft. Edit it instead.' };
  // The same diet a second time is refused on creation, and in the next line also when an existing
  // entry is changed to it.
  await assert.rejects(create('resident-diets', { dietId: soft.id, notes: 'No skin' }), twice);
  await assert.rejects(admin.patch('resident-diets', onDiet.id, { dietId: softToo.id }), twice);
  await create('appointments', { title: 'Dentist', startAt: on(-3) });
  const [unused] = (await admin.find('resident-log-types', { residentId, logTypeId: 'seizure' })).data;
  // A log type that was taken away here must not turn up again with the move.
  await admin.remove('resident-log-types', unused.id);
  const batchId = crypto.randomUUID();
  const patch = { brandName: 'Patch', batchId, active: true, statusId: 'active', medicalProfessionalId: doctor.id };
  // Days -10, -7, -4 and -1. After a move on day -2 the next dose is the one of day -1.
  const every3 = {
    frequencyTypeId: 'interval',
    dayInterval: 3,
    isActive: true,
    dtstart: on(-10),
    times: [{ time: '08:00' }],
  };
  const medication = await create('medications', { ...patch, schedules: [every3] });
  // Ties packages, amounts and destroyed items to the same medication and batch.
  const of = { medicationId: medication.id, medicationBatchId: medication.batchId };
  const box = { amountTypeId: 'qty', amount: '30', fillDate: on(-9) };
  // Thirty at first. One is taken and one dropped below, so 28 should arrive.
  const item = await admin.create('medication-inventory-items', { ...of, ...box });
  const usedUp = await admin.create('medication-inventory-items', { ...of, ...box, amount: '2' });
  // 200 mL. Two doses by quantity of 5 mL each and one of 60 mL are taken below: 200 - 10 - 60 =
  // 130.
  const bottle = { ...of, amountTypeId: 'total', amount: '200', amountMeasurementId: 'ml', strength: '100 mg/5 mL' };
  const syrup = await admin.create('medication-inventory-items', bottle);
  const task = server.put('medicationTasks', { ...of, residentId, scheduledFor: on(-9, 8), currentState: 'created' });
  const take = (medicationInventoryItemId: string, amount: string, more = {}) =>
    server.put('medicationTaskAmounts', {
      medicationTaskId: task.id,
      medicationInventoryItemId,
      amountTypeId: 'qty',
      amount,
      ...more,
    });
  take(item.id, '1');
  // Takes both pieces of the package of two, which is then empty and stays behind.
  take(usedUp.id, '2');
  take(syrup.id, '2', { strength: '100 mg/5 mL' });
  take(syrup.id, '60', { amountTypeId: 'total', strength: '100 mg/5 mL' });
  // One dropped piece. With emptyOnDestroy false it reduces the package and doesn't use it up.
  const dropped = {
    ...of,
    medicationInventoryItemId: item.id,
    amountTypeId: 'qty',
    amount: '1',
    emptyOnDestroy: false,
  };
  server.put('medicationDestructionItems', dropped);
  const expired = await admin.create('medication-inventory-items', { ...of, ...box, amount: '7' });
  // Here all seven wait to be destroyed, so this package stays with the old facility.
  const whole = { medicationInventoryItemId: expired.id, amount: '7', emptyOnDestroy: true };
  server.put('medicationDestructionItems', { ...dropped, ...whole });

  const move = (toFacilityId: string, movedAt: string, client = admin) =>
    client.patch(
      'residents',
      residentId,
      {},
      { $actions: [{ moveResident: { toFacilityId, movedAt, copyLogsSinceMove: false } }] },
    );
  // The three refusals: to the facility where the resident already lives, on a day still to come,
  // and to an id that is the organization and not a facility.
  await assert.rejects(move(ids.A, on(-2)), { className: 'bad-request' });
  await assert.rejects(move(ids.B, on(1)), { className: 'bad-request' });
  await assert.rejects(move(ids.organization, on(-2)), { code: 403 });
  const here = await move(ids.B, on(-2));
  // The answer is the record that stays here, discharged on the day of the move. The one in the
  // other facility has an id of its own.
  assert.deepEqual(
    [here.id, here.statusId, here.dischargedAt],
    [residentId, 'discharged', DateTime.fromISO(on(-2)).toUTC().toISO()],
  );
  // The same move once more, as from a second click, must not make another record there.
  await assert.rejects(move(ids.B, on(-2)), { className: 'conflict' });
  // who still has the form open is told, and can add a reading from before
  const weight = { residentId, weight: 150, recordAt: on(-1) };
  // Dated after the move on day -2. The same reading dated day -3 is accepted in the next line.
  await assert.rejects(caregiver.create('weight-logs', weight), { code: 409, message: /^\w+ Berg has moved out\. / });
  await caregiver.create('weight-logs', { ...weight, recordAt: on(-3) });

  const contacts = { residentMedicalProfessionals: { medicalProfessional: true }, contacts: { phones: true } };
  const records = {
    allergies: true,
    residentDiets: true,
    appointments: true,
    residentLogTypes: true,
    preferredPharmacy: true,
  };
  const $eager = { ...contacts, ...records, medications: { schedules: true, inventoryItems: true } };
  const [there] = (await elsewhere.find('residents', { lastName: 'Berg', $eager })).data;
  assert.deepEqual([there.ssn, there.statusId, there.roomId], ['000000042', 'active', null]);
  assert.equal(there.birthDate, '1941-08-03T00:00:00.000Z');
  // The day of the move as a plain date, written as midnight UTC whatever the zone of either
  // facility.
  assert.equal(there.admissionDate, `${today.minus({ days: 2 }).toISODate()}T00:00:00.000Z`);
  assert.equal(there.preferredPharmacy.name, 'Elm Street Pharmacy');
  // The doctor is linked to the entry that facility already had, so there is still one and not
  // two.
  assert.equal((await elsewhere.find('medical-professionals', { lastName: 'Marsh' })).total, 1, 'known there already');
  assert.equal(there.residentMedicalProfessionals[0].medicalProfessional.lastName, 'Marsh');
  assert.equal(there.contacts[0].phones[0].number, '2135550171');
  // Of the appointments on days -6, -3 and 1 only tomorrow's goes along.
  const own = { allergies: there.allergies.length, appointments: there.appointments.length };
  assert.deepEqual(own, { allergies: 1, appointments: 1 }, 'past ones stay with the facility that wrote them');
  assert.equal(there.residentDiets.length, 2, 'one diet there, but each has its notes');
  assert.ok(there.residentLogTypes.length > 1);
  assert.ok(!there.residentLogTypes.some(({ logTypeId }: { logTypeId: string }) => logTypeId === 'seizure'));
  // Read through the other facility's own session: the picture has to be reachable from there as
  // well.
  const { url } = await elsewhere.get('files', there.imageFileId, { $actions: [{ getUrl: true }] });
  assert.equal(await (await fetch(url)).text(), '<svg/>');

  const [moved] = there.medications;
  const left = moved.inventoryItems.map((one: { amount: string }) => one.amount);
  assert.deepEqual(
    [moved.brandName, left],
    ['Patch', ['28', '130']],
    'two spoons of 5 mL, 60 mL, and no package that is empty or waits to be destroyed',
  );
  // What is left in the old facility and not yet empty: the expired package with its one entry for
  // destruction.
  const { data: stillHere } = await admin.find('medication-inventory-items', {
    'medication.residentId': residentId,
    emptyOn: null,
    $eager: { medicationDestructionItems: true },
  });
  assert.deepEqual(
    stillHere.map((one: any) => one.medicationDestructionItems.length),
    [1],
    'only what waits to be destroyed',
  );
  // ten days ago, and then every third day: the first after the move is yesterday
  const zone = 'America/Chicago';
  const start = DateTime.fromISO(moved.schedules[0].dtstart, { zone }).toISODate();
  assert.equal(start, today.minus({ days: 1 }).toISODate());
  // Care tasks of the walk that someone sets up. Of its nine days the six from day -1 on belong
  // here: -1, 2, 5, 8, 11 and 14.
  const { data: tasks } = await elsewhere.find('care-tasks', { residentId: there.id, $sort: { scheduledFor: 1 } });
  const first = DateTime.fromISO(tasks[0].scheduledFor, { zone });
  // Eight o'clock stays eight o'clock on the clock of the new facility, although the zone is
  // another.
  assert.deepEqual([first.toISODate(), first.hour, tasks.length], [start, 8, 6]);
  assert.equal((await elsewhere.hears('residents created')).id, there.id);
  // The caregiver is connected to the old facility and must not hear of the record made in the new
  // one.
  assert.deepEqual(
    caregiver.events('residents created').filter(({ payload }) => payload.id === there.id),
    [],
  );
});

test('what needs ordering when somebody moves is ordered there, as much as was dispensed', async () => {
  const residentId = await someone('Imre');
  const [pharmacy] = (await admin.find('pharmacies', { orderingMethod: 'fax' })).data;
  const drug = { residentId, strength: '5', measurementId: 'mg', formId: 'tablet', pharmacyId: pharmacy.id };
  // Gives a medication with a package of 120, of which 25 are set down for destruction, so 95 are
  // left. The returned ids have the shape of an order item.
  const prescribe = async (genericName: string, needsOrdering: boolean) => {
    const medication = await admin.create('medications', { ...drug, genericName });
    const of = { medicationId: medication.id, amountTypeId: 'qty', strength: '5', pharmacyId: pharmacy.id };
    const item = await admin.create('medication-inventory-items', { ...of, amount: '120' });
    // Set after the package is there, so the medication needs ordering although it has stock.
    if (needsOrdering) await admin.patch('medications', medication.id, { needsOrdering });
    const amount = { medicationInventoryItemId: item.id, amountTypeId: 'qty', amount: '25' };
    server.put('medicationDestructionItems', { ...amount, medicationId: medication.id, emptyOnDestroy: false });
    return { medicationId: medication.id, medicationBatchId: medication.batchId, pharmacyId: pharmacy.id, residentId };
  };
  const ordered = await prescribe('Ordered', true);
  await prescribe('Flagged', true);
  const settled = await prescribe('Settled', false);
  // Of the two that need ordering only this one is on an open order; the other is merely flagged.
  await admin.create('medication-orders', {}, { $medicationOrderItems: [ordered] });
  const fill = { medicationId: settled.medicationId, rxNumber: '7001', fillDate: today.toISO(), amount: '30' };
  // The same fill twice, to have two packages alike.
  for (const amountTypeId of ['qty', 'qty'])
    await admin.sure('create', 'medication-inventory-items', { ...fill, amountTypeId });
  // Two branches with one name. Only the address can tell which of them is meant.
  for (const address1 of ['1 Elsewhere Road', pharmacy.address1])
    await elsewhere.create('pharmacies', { name: pharmacy.name, address1 });
  const moveResident = { toFacilityId: ids.B, copyLogsSinceMove: false };
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident }] });

  const $eager = { inventoryItems: true, pharmacy: true };
  const query = { 'resident.lastName': 'Imre', $eager, $sort: { genericName: 1 } };
  const { data } = await elsewhere.find('medications', query);
  // The one on the open order needs ordering again there, just like the flagged one.
  assert.deepEqual(
    data.map((one: any) => [one.genericName, one.needsOrdering, one.inventoryItems[0].amount]),
    [
      ['Flagged', true, '95'],
      ['Ordered', true, '95'],
      ['Settled', false, '95'],
    ],
    'an order that is still open is delivered to the old facility',
  );
  const items = data.map(({ id, batchId }: any) => ({ medicationId: id, medicationBatchId: batchId }));
  const [{ fileId }] = await elsewhere.create('medication-orders', {}, { $medicationOrderItems: items });
  const paper = await printedAt((await elsewhere.get('files', fileId, { $actions: [{ signFile: true }] })).url);
  // All three are on the order, and a quantity is expected for two. It is the 120 once dispensed,
  // not the 95 that are left.
  assert.deepEqual(paper.match(/Quantity: \d+/g), ['Quantity: 120', 'Quantity: 120']);
  assert.equal(data[0].pharmacy.address1, pharmacy.address1, 'the same branch');

  const [item] = data[0].inventoryItems;
  const corrected = await elsewhere.patch('medication-inventory-items', item.id, { amount: '90' });
  // The dispensed amount came along with the move. Correcting the stock by hand clears it.
  assert.deepEqual([item.dispensedAmount, corrected.dispensedAmount], ['120', null]);
});

test('what is left of the day goes on after a move, and what was done is not due again', async () => {
  const residentId = await someone('Ortega');
  // Every day from day -2, so that today is a regular day in each of these plans.
  const of = { frequencyTypeId: 'daily', interval: 1, dtstart: on(-2) };
  // Two tasks just after midnight. One is completed below and the other stays open.
  const twice = { ...of, typeId: 'allday', times: [{ time: '00:01' }, { time: '00:02' }] };
  const evening = { ...of, typeId: 'specific', times: [{ time: '23:59' }] };
  const create = (name: string, schedule: object) =>
    admin.create('care-plan-items', { residentId, name, schedules: [schedule] });
  const turns = { ...of, typeId: 'specific', times: [{ time: '00:00' }, { time: '23:58' }] };
  const items = [await create('Company', twice), await create('Bath', evening), await create('Turn', turns)];
  // The tasks between two midnights of the given day. The caller can pass a day in another zone.
  const ofToday = (client: Client, query: object, day = today) => {
    const scheduledFor = { $gte: day.toISO(), $lt: day.plus({ days: 1 }).toISO() };
    return client.find('care-tasks', { ...query, scheduledFor, $sort: { scheduledFor: 1 } });
  };
  for (const { id } of items) {
    // Sorted by time, so this is the first task of today: 00:01 for Company, 23:59 for Bath and
    // 00:00 for Turn.
    const [task] = (await ofToday(admin, { carePlanItemId: id })).data;
    await caregiver.patch('care-tasks', task.id, { currentState: 'completed' });
  }
  // at another time from tomorrow on, and then from today
  const walk = await create('Walk', { ...of, typeId: 'specific', times: [{ time: '00:30' }] });
  const [done] = (await ofToday(admin, { carePlanItemId: walk.id })).data;
  await caregiver.patch('care-tasks', done.id, { currentState: 'completed' });
  // First a schedule that starts tomorrow at 23:57, then the same one pulled forward to today. The
  // walk already done today must not become due a second time by this.
  for (const changes of [{ dtstart: on(1), times: [{ time: '23:57' }] }, { dtstart: on(0) }]) {
    const query = { carePlanItemId: walk.id, $sort: { dtstart: 1 } };
    const schedules = (await admin.find('care-plan-item-schedules', query)).data;
    Object.assign(schedules.at(-1), changes);
    await admin.patch('care-plan-items', walk.id, { schedules });
  }
  const moveResident = { toFacilityId: ids.B, movedAt: new Date().toISOString(), copyLogsSinceMove: false };
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident }] });

  const query = { 'resident.lastName': 'Ortega', $eager: { carePlanItem: true } };
  // The same calendar day in the zone of the other facility: local midnight there, not the same
  // instant.
  const { data } = await ofToday(elsewhere, query, today.setZone('America/Chicago', { keepLocalTime: true }));
  const said = data.map((task: any) => `${task.carePlanItem.name} ${task.currentState} ${task.completedBy}`);
  // In order of time. What was done arrives as completed, without the name of who did it, and what
  // was open is still to be done. The walk appears once.
  assert.deepEqual(said, [
    'Turn completed null',
    'Company completed null',
    'Company scheduled null',
    'Walk completed null',
    'Turn scheduled null',
    'Bath completed null',
  ]);
  // Nothing of today may stay open in the old facility, or it would be due in both.
  assert.equal((await ofToday(admin, { residentId, currentState: 'scheduled' })).total, 0);
});

test('of two doses at one hour, the one that was given before a move is not due again, and the other is', async () => {
  const residentId = await someone('Warren');
  const of = { frequencyTypeId: 'daily', dtstart: on(-2), times: [{ time: '23:59' }], doseTypeId: 'value' };
  // Two schedules that differ in the dose alone, so time and medication can't tell their tasks
  // apart.
  const schedules = ['5', '2.5'].map((value) => ({ ...of, doseMeasurementId: 'mg', dose: { value } }));
  const drug = { genericName: 'Example', strength: '2.5', measurementId: 'mg', formId: 'tablet' };
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug, schedules });
  const scheduledFor = { $gte: today.toISO(), $lt: today.plus({ days: 1 }).toISO() };
  const $eager = { medicationSchedule: true };
  const { data } = await admin.find('medication-tasks', { medicationId, scheduledFor, $eager });
  const given = data.find((task: any) => task.medicationSchedule.dose.value === '5');
  // Two tablets of 2.5 mg make the 5 mg of this dose.
  const amounts = [{ amountTypeId: 'qty', amount: '2', strength: '2.5' }];
  await admin.patch('medication-tasks', given.id, { currentState: 'pass', amounts });
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident: { toFacilityId: ids.B } }] });
  const there = { 'resident.lastName': 'Warren', $eager, $sort: { scheduledFor: 1 }, $limit: 3 };
  const doses = (await elsewhere.find('medication-tasks', there)).data.map((task: any) => task.medicationSchedule.dose);
  // Today only the dose of 2.5 mg is still due there.
  assert.deepEqual(doses[0], { value: '2.5' });
  // The day after brings both again. They share the hour, so they are compared as sets, without an
  // order.
  assert.deepEqual(new Set(doses.slice(1).map(({ value }: any) => value)), new Set(['5', '2.5']));
});

test('what was given or done for the last time before a move is not due once more', async () => {
  const residentId = await someone('Yates');
  const until = on(2);
  // Due at 23:59 on day -1 and next on day 2, but the schedule ends at the start of day 2. The
  // time on day -1 was therefore the last.
  const everyThirdDay = { frequencyTypeId: 'daily', dtstart: on(-1), until, times: [{ time: '23:59' }] };
  const dose = { doseTypeId: 'value', doseMeasurementId: 'mg', dose: { value: '5' } };
  const drug = { genericName: 'Example', strength: '5', measurementId: 'mg', formId: 'tablet' };
  // The medication writes every third day as an interval of days, the care plan item below as
  // daily with an interval of 3. Both forms are tested.
  const schedules = [{ ...everyThirdDay, frequencyTypeId: 'interval', dayInterval: 3, ...dose }];
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug, schedules });
  await admin.create('care-plan-items', {
    residentId,
    name: 'Bandage',
    schedules: [{ ...everyThirdDay, interval: 3, typeId: 'specific' }],
  });
  const ahead = { scheduledFor: { $gte: on(0) } };
  // Nothing is due here before the move either, so a dose found there would have been added by it.
  assert.equal(await total('medication-tasks', { medicationId, ...ahead }), 0);
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident: { toFacilityId: ids.B } }] });
  const there = { 'resident.lastName': 'Yates', ...ahead };
  assert.equal((await elsewhere.find('medication-tasks', there)).total, 0);
  // Asked for by name, because the walk that someone sets up does have tasks ahead.
  assert.equal((await elsewhere.find('care-tasks', { ...there, 'carePlanItem.name': 'Bandage' })).total, 0);
});

test('as-needed doses from before a move keep their distance to those in the next facility', async () => {
  const residentId = await someone('Quill');
  const ago = (hours: number) => DateTime.now().minus({ hours }).toISO();
  // At least 4 hours between doses, and at most 2000 mg in 24 hours.
  const limits = { isPrn: true, doseIntervalHours: 4, maxDose: '2000', maxDosePeriodHours: 24, schedules: [] };
  const dosing = { doseTypeId: 'range', dose: { min: '500', max: '2000' }, doseMeasurementId: 'mg' };
  const drug = { genericName: 'Example', strength: '500', measurementId: 'mg', formId: 'tablet', ...dosing };
  const prescribed = await admin.create('medications', { residentId, ...drug, ...limits });
  // The amount is in tablets of 500 mg.
  const give = (client: Client, { id, residentId }: any, amount: string, more = {}) => {
    const amounts = [{ amountTypeId: 'qty', amount, strength: '500' }];
    return client.sure('create', 'prns', { residentId, medicationId: id, reason: 'Pain', amounts, ...more });
  };
  // Three tablets, 1500 mg, three hours ago.
  const before = await give(admin, prescribed, '3', { givenAt: ago(3) });
  const moveResident = { toFacilityId: ids.B, movedAt: ago(0.1), copyLogsSinceMove: false };
  await admin.patch('residents', residentId, {}, { $actions: [{ moveResident }] });

  const query = { 'resident.lastName': 'Quill', $eager: { batchPrns: true } };
  const [there] = (await elsewhere.find('medications', query)).data;
  // The receiving facility sees neither the earlier doses nor where they come from, yet the limits
  // below count them.
  assert.deepEqual([there.batchPrns, there.movedFrom], [[], undefined], 'its history stays');
  // The last dose was three hours ago, one less than required.
  await assert.rejects(give(elsewhere, there, '1'), { code: 409, message: /at least 4 hours apart/ });
  const $actions = [{ updateMedication: true }];
  const version = await elsewhere.patch(
    'medications',
    there.id,
    { ...limits, instructions: 'With food' },
    { $actions },
  );
  // a mistake can still be corrected where it was made
  await admin.sure('patch', 'prns', before.id, { givenAt: ago(5) });
  // 1500 mg and two tablets make 2500, over the 2000. A single tablet in the next line makes
  // exactly 2000, which is allowed.
  await assert.rejects(give(elsewhere, version, '2'), { code: 409, message: /^The maximum dose allowed in 24 hours/ });
  await give(elsewhere, version, '1');

  // nobody else says what was given before, by the field or with the batch from there
  const { residentId: neighbor } = (await elsewhere.find('medications', { residentId: { $ne: there.residentId } }))
    .data[0];
  const another = { residentId: neighbor, genericName: 'Example' };
  // The field can't be sent by a client, and the batch of another facility is treated as not
  // found.
  await assert.rejects(elsewhere.create('medications', { ...another, givenElsewhere: [] }), { code: 403 });
  await assert.rejects(elsewhere.create('medications', { ...another, batchId: prescribed.batchId }), { code: 404 });

  // nobody else gets to know them
  const stranger = await admin.create('medications', { ...drug, ...limits, residentId: await someone('Pell') });
  const follow = { movedFrom: prescribed.batchId, givenElsewhere: [{ givenAt: ago(1) }] };
  // Goes through without an error, but the two fields have no effect, as the check below shows.
  await admin.patch('medications', stranger.id, follow, { $actions: [{ editMedication: true }] });
  // Changing the dose passes it on to the records that follow it, and the stranger's must not be
  // among them.
  await admin.patch('prns', before.id, { reason: 'Headache' });
  assert.equal((await admin.get('medications', stranger.id)).givenElsewhere, null);

  // back again, without a move from there
  const back = { statusId: 'active', dischargedAt: null };
  // The resident still lives in the other facility, so the return needs a confirmation.
  await assert.rejects(admin.patch('residents', residentId, back), {
    code: 409,
    message: /^Ada Quill still lives at /,
  });
  await admin.sure('patch', 'residents', residentId, back);
  // The earlier dose here is five hours old by now. What stands in the way is the one just given
  // in the other facility, which has to count here too.
  await assert.rejects(give(admin, prescribed, '1'), { code: 409, message: /at least 4 hours apart/ });
  // moved once more, each of the records there learns of a dose that is entered late
  const again = [residentId, {}, { $actions: [{ moveResident: { toFacilityId: ids.B } }] }] as const;
  // A record with this name is already active there, so a second one is made only after the
  // question is confirmed.
  await assert.rejects(admin.patch('residents', ...again), {
    code: 409,
    message: /lives at .*\. Is this somebody else/,
  });
  await admin.sure('patch', 'residents', ...again);
  // Thirty hours ago, but entered after the second move.
  const late = await give(admin, prescribed, '1', { givenAt: ago(30) });
  const { data } = await elsewhere.find('medications', { 'resident.lastName': 'Quill', active: true });
  const knows = ({ givenElsewhere }: any) => givenElsewhere.some((dose: any) => dose.givenAt === late.givenAt);
  // One medication for each of the two records there, and both know of the late dose.
  assert.deepEqual(data.map(knows), [true, true]);
  // back with a record of their own
  await elsewhere.patch('residents', data[1].residentId, {}, { $actions: [{ moveResident: { toFacilityId: ids.A } }] });
  await assert.rejects(admin.patch('residents', residentId, back), {
    code: 409,
    message: /lives here\. Is this somebody/,
  });
});
