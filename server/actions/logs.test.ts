/*
 * Runs the rules for resident logs end to end: one server is started for all tests, and an admin
 * and a caregiver send requests to it and collect the events it emits. The tests share that
 * server, its database and the list of active residents, and nothing is reset in between, so
 * records and granted permissions carry over from one test to the next. Each test therefore finds
 * its own records again by batch, start time or id. Most follow one pattern: create, change or
 * provoke a refusal, then read back the result.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { startServer, type Client, type Server } from '../test/client.ts';

let server: Server;
let admin: Client;
let caregiver: Client;
let residents: string[];
before(async () => {
  server = await startServer();
  [admin, caregiver] = (await server.signedIn('admin', 'caregiver')) as [Client, Client];
  // The tests take residents from the front of this list, and the first one needs three of them.
  residents = (await admin.find('residents', { statusId: 'active' })).data.map(({ id }: any) => id);
});
after(() => server.stop());

test('activities of one afternoon are recorded and changed together', async () => {
  const [a, b, c] = residents as [string, string, string];
  const [yoga, singing, cards] = (await admin.find('activities')).data.map(({ id }: any) => id);
  const batchId = crypto.randomUUID();
  const times = { startAt: '2026-01-05T14:00:00-08:00', endAt: '2026-01-05T15:00:00-08:00' };
  const form = {
    ...times,
    notes: '',
    recordAt: times.endAt,
    recordedBy: (await admin.signIn('admin')).facilityUser.id,
  };
  // Both logs carry the same batch id, which is what later lets one request change them as a unit.
  const logs = [yoga, singing].map((activityId) => ({ ...form, activityId, batchId }));
  // The action runs for each created log: two logs with two residents give the four activity
  // residents counted below.
  await admin.create('activity-logs', logs, { $actions: [{ createActivityResidents: { residentIds: [a, b] } }] });
  // Events arrive separately from the response, so the caregiver has to hear one before counting
  // them.
  await caregiver.hears('activity-residents created');
  assert.deepEqual([caregiver.events('activity-logs').length, caregiver.events('activity-residents').length], [2, 4]);

  // Reads the batch back in order of creation, one row per log: activity, notes, author and number
  // of participants. The sort keeps the expected rows in a fixed order.
  const afternoon = async () => {
    const $eager = { activityResidents: true };
    const { data } = await admin.find('activity-logs', { batchId, $eager, $sort: { createdAt: 1 } });
    return data.map((log: any) => [log.activityId, log.notes, log.recordedBy, log.activityResidents.length]);
  };
  // Patches without an id, so the batch decides which logs are meant. The action is handled by
  // changeBatch instead of an ordinary patch, and `none` fills in the lists that a call leaves
  // out.
  const change = (client: Client, changes: object, more: object) => {
    const none = {
      addedActivities: [],
      removedActivities: [],
      addedActivityResidents: [],
      removedActivityResidents: [],
    };
    const payload = { ...none, existingActivities: [], existingActivitiesResidents: [], originalForm: form, ...more };
    return client.patch('activity-logs', null, changes, {
      batchId,
      $actions: [{ handleLogChanges: { batchId, ...payload } }],
    });
  };
  const swap = { addedActivities: [cards], removedActivities: [yoga] };
  // The batch had a and b. Adding c and removing a and b leaves c alone, hence the 1 at the end of
  // each expected row.
  const people = { addedActivityResidents: [c], removedActivityResidents: [a, b] };
  const answer = await change(admin, { notes: 'Loud' }, { ...swap, ...people });
  // The answer holds the kept log (singing) and the new one (cards). The removed log of yoga is
  // not part of it.
  assert.equal(answer.length, 2);
  const now = [
    [singing, 'Loud', form.recordedBy, 1],
    [cards, 'Loud', form.recordedBy, 1],
  ];
  assert.deepEqual(await afternoon(), now);
  assert.equal((await caregiver.hears('activity-logs removed')).activityId, yoga);

  // changeBatch patches the first log with the permissions of whoever asks, and these logs were
  // recorded by the admin. Nothing takes this permission back, so it still holds in the tests
  // below.
  await admin.create('role-permissions', {
    roleId: (await admin.find('roles', { name: 'Caregiver' })).data[0].id,
    permissionId: 'notebook.logs.update',
  });
  // No field is sent here. The new log copies notes, times and author from the first log of the
  // batch, so it says 'Loud' and names the admin although the caregiver adds it.
  await change(caregiver, {}, { addedActivities: [yoga] });
  assert.deepEqual(
    await afternoon(),
    [...now, [yoga, 'Loud', form.recordedBy, 1]],
    'still recorded by the same person',
  );
  // The permission to change logs does not extend to putting down somebody else as their author.
  const mine = { recordedBy: (await admin.find('facility-users', { firstName: 'Alex' })).data[0].id };
  await assert.rejects(change(caregiver, mine, {}), { code: 403 });
});

test('an activity without a batch is changed alone, and one without its activity keeps the name', async () => {
  const [residentId] = residents;
  const { data: activities } = await admin.find('activities');
  const times = { startAt: '2026-01-06T14:00:00-08:00', endAt: '2026-01-06T15:00:00-08:00' };
  // Leaves out the batch id, so each of these logs stands alone. The answer to a list is a list,
  // of which the single log is taken.
  const record = async ({ id }: any) => {
    const $actions = [{ createActivityResidents: { residentIds: [residentId] } }];
    return (await admin.create('activity-logs', [{ ...times, activityId: id }], { $actions }))[0];
  };
  // The two are awaited one after the other, so their order by creation time is certain.
  const [one, other] = [await record(activities[0]), await record(activities[1])];
  const none = { addedActivities: [], removedActivities: [], addedActivityResidents: [], removedActivityResidents: [] };
  const change = (id: string | null, changes: object, more: object = {}) =>
    admin.patch('activity-logs', id, changes, {
      $actions: [{ handleLogChanges: { batchId: null, ...none, ...more } }],
    });

  // With neither an id nor a batch, the change would reach every log that has no batch, so it is
  // refused.
  await assert.rejects(change(null, { notes: 'Everywhere' }), { code: 400 });
  // The start stays at 14:00, so an end at 13:00 would lie before it.
  await assert.rejects(change(one.id, { endAt: '2026-01-06T13:00:00-08:00' }), { code: 400 });
  // The log gets a fresh batch id on this occasion, shared with the log of the added activity.
  await change(one.id, { notes: 'Here' }, { addedActivities: [activities[2].id] });
  // All three logs have the same start, so this also finds the second one, whose empty notes show
  // that it was left alone.
  const { data } = await admin.find('activity-logs', { startAt: one.startAt, $sort: { createdAt: 1 } });
  assert.deepEqual(
    data.map((log: any) => [log.activityId, log.notes]),
    [
      [activities[0].id, 'Here'],
      [activities[1].id, null],
      [activities[2].id, 'Here'],
    ],
  );
  // Removing an activity first writes its name into its logs, which then show it as their other
  // value.
  await admin.remove('activities', activities[1].id);
  assert.equal((await admin.get('activity-logs', other.id)).otherValue, activities[1].name);
});

test('responses and events of a log include what its card shows', async () => {
  const [residentId] = residents;
  const [behavior] = (await admin.find('behaviors')).data;
  const log = await caregiver.create('behavior-logs', { residentId, behaviorId: behavior.id, occurrences: 1 });
  // Neither time nor author was sent: the server fills in both. The behavior is nested in the
  // response, while the event below comes without it.
  assert.deepEqual([log.behavior.name, !!log.recordAt, !!log.recordedBy], [behavior.name, true, true]);
  assert.equal((await admin.hears('behavior-logs created')).behavior, undefined);

  const seen = { bodyPlaneId: 'front-left', bodyAbnormalityId: 'bruise', severityLevelId: 2 };
  const observations = [{ ...seen, bodyPartId: 'knee' }];
  const check = await admin.create('body-check-logs', { residentId, observations });
  // Forgets the events so far, so the list below holds what the patch alone causes.
  admin.heard.length = 0;
  // Another body part makes it another observation: the new one is created and the old one
  // removed. The event of the log itself comes last, so once it is heard the list is complete.
  await admin.patch('body-check-logs', check.id, { observations: [{ ...seen, bodyPartId: 'heel' }] });
  await admin.hears('body-check-logs patched');
  assert.deepEqual(
    admin.heard.map(({ event }) => event),
    ['body-check-observations created', 'body-check-observations removed', 'body-check-logs patched'],
  );
});

test('a log says what its form lets somebody say', async () => {
  const [residentId] = residents;
  const pressure = { systolic: 120, diastolic: 80, pulse: 70 };
  const meal = { mealTypeId: 'lunch', refused: false, amount: 50 };
  // Each entry has to be refused by itself. For blood pressure these are numbers out of range, a
  // number sent as text, a fraction, null and a value left out. 'toString' is a name that every
  // plain object inherits, so a careless lookup of moods would find it. Notes made of spaces count
  // as empty.
  const bad: Record<string, object[]> = {
    'blood-pressure-logs': [
      {},
      ...[9, 401, -120, '120', 120.5, null].map((systolic) => ({ ...pressure, systolic })),
      { ...pressure, pulse: undefined },
    ],
    'blood-sugar-logs': [{}, { level: -1 }, { level: 3001 }],
    'temperature-logs': [{ temperature: 37 }],
    'food-logs': [
      { ...meal, mealTypeId: 'feast' },
      { ...meal, amount: 501 },
      { ...meal, refused: true, notes: '' },
    ],
    'mood-logs': [{}, { mood: 'toString' }],
    'shift-notes': [{}, { notes: '  ' }],
  };
  // The message names the path and the log, as one loop covers all cases.
  for (const [path, logs] of Object.entries(bad))
    for (const log of logs)
      await assert.rejects(caregiver.create(path, { residentId, ...log }), { code: 400 }, path + JSON.stringify(log));
  const log = await caregiver.create('blood-pressure-logs', { residentId, ...pressure });
  // A required number cannot be emptied later either, which would get round the check on creation.
  await assert.rejects(admin.patch('blood-pressure-logs', log.id, { pulse: null }), { code: 400 });
  // The refused meal from above is accepted once notes say why.
  await caregiver.create('food-logs', { residentId, ...meal, refused: true, amount: 0, notes: 'Not hungry' });
});

test('whoever changes what a colleague has written is named below it', async () => {
  const [residentId] = residents;
  const { id: editor } = (await admin.signIn('admin')).facilityUser;
  // Sends an editor along on creation, which the server has to ignore: the answer has null there.
  const slept = { residentId, notes: 'Slept well all night', editedBy: editor };
  const { id, recordedBy: author, editedBy } = await caregiver.create('shift-notes', slept);
  // Correcting one's own note names no editor.
  const corrected = await caregiver.patch('shift-notes', id, { notes: 'Slept well' });
  assert.deepEqual([editedBy, corrected.editedBy], [null, null]);
  const edited = await admin.patch('shift-notes', id, { notes: 'Fell twice' });
  assert.deepEqual([edited.recordedBy, edited.editedBy], [author, editor]);
  // Whoever edited a note cannot erase that trace.
  await assert.rejects(admin.patch('shift-notes', id, { editedBy: null }), { code: 403 });

  const seen = { bodyPlaneId: 'front-left', bodyAbnormalityId: 'bruise', severityLevelId: 2, bodyPartId: 'knee' };
  const check = await caregiver.create('body-check-logs', { residentId, observations: [{ ...seen, size: 'small' }] });
  // Just the size of a nested observation differs. That counts as changing the log, so its editor
  // is named too.
  const observations = [{ ...seen, size: 'large' }];
  assert.equal((await admin.patch('body-check-logs', check.id, { observations })).editedBy, editor);
});

test('an activity completes only the care task of somebody who takes part', async () => {
  const [owner, other] = residents as [string, string];
  // Daily from yesterday on, at one minute past midnight, so that there is already a care task to
  // find.
  const schedule = { frequencyTypeId: 'daily', typeId: 'allday', interval: 1, times: [{ time: '00:01' }] };
  const schedules = [{ ...schedule, dtstart: DateTime.now().minus({ days: 1 }).toISO() }];
  const item = { residentId: owner, name: 'Company', logDependency: 'activity', schedules };
  const { id: carePlanItemId } = await admin.create('care-plan-items', item);
  const [{ id: careTaskId }] = (await admin.find('care-tasks', { carePlanItemId })).data;
  const activityIds = (await admin.find('activities', { $limit: 2 })).data.map(({ id }: any) => id);
  const at = new Date().toISOString();
  // Logs of one batch count as one for a care task. Without the shared id, the second log would
  // lose its link to the task, because the first already has it.
  const batchId = crypto.randomUUID();
  const record = (residentIds: string[]) => {
    const logs = activityIds.map((activityId: string) => ({ activityId, careTaskId, batchId, startAt: at, endAt: at }));
    return admin.create('activity-logs', logs, { $actions: [{ createActivityResidents: { residentIds } }] });
  };
  // The owner of the task is not among the participants. The refusal leaves no logs behind, as the
  // batch has exactly two at the end.
  await assert.rejects(record([other]), { code: 400 });
  await record([owner, other]);
  await admin.patch('care-tasks', careTaskId, { currentState: 'completed' });

  const none = { addedActivities: [], removedActivities: [], addedActivityResidents: [] };
  // Taking out the owner leaves the other resident in the batch. The logs lose their link to the
  // task, and the completed task, which depends on such a log, is open again.
  const handleLogChanges = { batchId, ...none, removedActivityResidents: [owner] };
  await admin.patch('activity-logs', null, {}, { batchId, $actions: [{ handleLogChanges }] });
  assert.equal((await admin.get('care-tasks', careTaskId)).currentState, 'scheduled');
  const { data } = await admin.find('activity-logs', { batchId });
  assert.deepEqual(
    data.map((log: any) => log.careTaskId),
    [null, null],
  );
});

test('a hidden type of log is shown again once a dose follows from it', async () => {
  const { id: residentId } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  // Tells whether the type was hidden already, and hides it if not. Asking therefore changes the
  // state: a second call in a row returns true.
  const hidden = async (logTypeId: string) => {
    const [shown] = (await admin.find('resident-log-types', { residentId, logTypeId })).data;
    if (shown) await admin.remove('resident-log-types', shown.id);
    return !shown;
  };
  for (const type of ['bs', 'oxygen']) await hidden(type);
  // A log without a link to a dose or care task does not bring its type back.
  const { id: logId } = await caregiver.create('blood-sugar-logs', { residentId, level: 52 });
  assert.equal(await hidden('bs'), true, 'by itself');
  const tablet = { residentId, genericName: 'Glucose', strength: '10', measurementId: 'mg', dose: { value: '10' } };
  const { id: medicationId } = await admin.create('medications', { ...tablet, isPrn: true });
  const amounts = [{ id: null, amountTypeId: 'qty', amount: '1', strength: '10' }];
  const prn = { residentId, medicationId, reason: 'Shaking', amounts };
  await caregiver.create('prns', prn, { $actions: [{ linkLog: { logType: 'bs', logId } }] });
  // Linking the log to the dose has brought back its own type, and oxygen, which has nothing to do
  // with it, stays hidden.
  assert.deepEqual([await hidden('bs'), await hidden('oxygen')], [false, true]);
});

test('the scale of a behavior stays once a log has a rating', async () => {
  const [residentId] = residents;
  const behavior = { residentId, name: 'Pacing', requiredSeverityRatingScale: 5 };
  const { id } = await admin.create('behaviors', behavior);
  // Without any rating the scale is still free to change, here from 5 to 4.
  await admin.patch('behaviors', id, { requiredSeverityRatingScale: 4 });
  await caregiver.create('behavior-logs', { residentId, behaviorId: id, occurrences: 1, severityRating: 2 });
  await assert.rejects(admin.patch('behaviors', id, { requiredSeverityRatingScale: 10 }), { code: 409 });
  // The rating locks the scale alone. Other fields of the behavior can still be changed.
  await admin.patch('behaviors', id, { description: 'At night' });
});

test('records keep the name of what was done, unless it is confirmed that they are right with the new one', async () => {
  const [residentId] = residents;
  const { id: behaviorId } = await admin.create('behaviors', { residentId, name: 'Pacing' });
  const { id: activityId } = await admin.create('activities', { name: 'Bingo', type: 'activity' });
  const { id: symptomId } = await admin.create('symptoms', { name: 'Staring', seizure: true });
  const { id: dietId } = await admin.create('diets', { name: 'Liquids only' });
  const schedule = { frequencyTypeId: 'daily', typeId: 'allday', interval: 1, times: [{ time: '00:01' }] };
  const schedules = [{ ...schedule, dtstart: DateTime.now().minus({ days: 1 }).toISO() }];
  const { id: carePlanItemId } = await admin.create('care-plan-items', { residentId, name: 'Walk', schedules });
  const [task] = (await admin.find('care-tasks', { carePlanItemId })).data;
  const $actions = [{ createActivityResidents: { residentIds: [residentId] } }];
  const at = new Date().toISOString();
  // Each row has a path, an id, the word used in the question, and a function that makes the first
  // record. It is a function so that the record comes after the first rename.
  for (const [path, id, kind, record] of [
    [
      'care-plan-items',
      carePlanItemId,
      'care task',
      () => admin.patch('care-tasks', task.id, { currentState: 'completed' }),
    ],
    [
      'behaviors',
      behaviorId,
      'behavior',
      () => admin.create('behavior-logs', { residentId, behaviorId, occurrences: 1 }),
    ],
    [
      'activities',
      activityId,
      'activity',
      () => admin.create('activity-logs', [{ activityId, startAt: at }], { $actions }),
    ],
    [
      'symptoms',
      symptomId,
      'symptom',
      () => admin.create('seizure-logs', { residentId, duration: 60, symptoms: [{ symptomId }] }),
    ],
    ['diets', dietId, 'diet', () => admin.create('resident-diets', { residentId, dietId })],
  ] as const) {
    // Nothing refers to the name yet, so this goes through without a question.
    await admin.patch(path, id, { name: 'Not recorded yet' });
    await record();
    const rename = [path, id, { name: 'With two people' }] as const;
    // The count is 1 because the loop has made exactly one record of it.
    const reasons = [`1 record of this ${kind} would say so, too. Is it right for that one?`];
    await assert.rejects(admin.patch(...rename), ({ data }) => {
      assert.deepEqual(data.reasons, reasons);
      return /^If not, .*, and create a new one\.$/.test(data.advice);
    });
    // The same change passes once it is sent as confirmed.
    assert.equal((await admin.sure('patch', ...rename)).name, 'With two people');
  }
});
