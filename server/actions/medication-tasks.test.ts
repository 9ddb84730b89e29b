/*
 * Sends medication requests to a running server as signed-in clients, and compares the answers
 * with what is stored afterwards. `dose` prescribes a medication and returns its first task,
 * `step` moves that task to another state, and `recordOf` condenses the stored outcome to one
 * string. The tests share one server, one resident and one set of roles, and run in the order
 * written. What one of them takes away or switches on stays so for the next ones, unless it is put
 * back: the Caregiver role loses its right to undo halfway, so admin or Amara takes steps back
 * after that.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { DateTime } from 'luxon';
import type { Client } from '../test/client.ts';
import { threePeople } from '../test/three-people.ts';

/**
 * A fixed zone keeps the start of the day and the clock times in the schedules independent of the
 * machine that runs the tests.
 */
const now = () => DateTime.now().setZone('America/Los_Angeles');

/**
 * Awaited at the top level, so the tests below are registered once the server, its clients and the
 * resident exist. `people` holds the user ids that records are compared with.
 */
const { server, admin, dana, amara, residentId, people } = await threePeople();
after(() => server.stop());

/** A medication with doses that are due now. */
async function dose(more: object = {}) {
  // Starts at midnight today and is due at the current minute, so a task of today can be given at
  // once. Seconds are dropped from the time: at 14:05:40 the dose is due at 14:05.
  const schedule = {
    dtstart: now().startOf('day').toISO(),
    frequencyTypeId: 'daily',
    doseTypeId: 'value',
    dose: { value: '20' },
    times: [{ time: now().toFormat('HH:mm') }],
  };
  // `more` is spread last when the medication is created, so a test can replace any of these
  // defaults, including the strength or the whole list of schedules.
  const fields = { residentId, genericName: 'Example', strength: '10', measurementId: 'mg', schedules: [schedule] };
  const medication = await admin.create('medications', { ...fields, ...more });
  // The tasks of a medication exist as soon as its creation is answered, so nothing has to be
  // waited for here.
  const [task] = (await admin.find('medication-tasks', { medicationId: medication.id, $limit: 1 })).data;
  return { medication, id: task.id as string };
}
/**
 * Two units of strength 10 make the 20 that `dose` prescribes, so this amount needs neither a note
 * nor a permission. Tests that want a deviation change the `amount`.
 */
const amounts = [{ id: null, amountTypeId: 'qty', amount: '2', strength: '10' }];
/**
 * The same 20 mg for as-needed medications, which have no schedule to carry the dose. It has to
 * stay in line with `amounts`.
 */
const twentyMilligrams = { strength: '10', measurementId: 'mg', dose: { value: '20' } };
const pressure = { systolic: 120, diastolic: 80, pulse: 70 };
/**
 * The empty `amounts` mean that no drug is set aside. Tests about destruction put amounts in their
 * place.
 */
const omission = { reasonId: 'refused', notes: 'Asleep', amounts: [] };
/**
 * Returns the pending request, so it can be awaited for its result or handed to `assert.rejects`.
 */
const step = (client: Client, id: string, currentState: string, more: object = {}) =>
  client.patch('medication-tasks', id, { currentState, ...more });

/**
 * Gives state, entries and number of amounts, as in "pass, pop pass, 1". An omission shows its
 * reason instead of its state, and a dose without entries leaves the middle part empty: "created,
 * , 0". Admin reads it, so the result doesn't depend on the rights of the client under test.
 */
async function recordOf(id: string) {
  const $eager = { mars: { omittedMedication: true }, amounts: true };
  const task = await admin.get('medication-tasks', id, { $eager });
  const entries = task.mars.map((mar: any) => mar.omittedMedication?.reasonId ?? mar.state).join(' ');
  return [task.currentState, entries, task.amounts.length].join(', ');
}

// The requested state isn't always the stored one: "omit" becomes "popOmitted" after a preparation
// and "passOmitted" after a dose that was given, and stays "omit" if nothing came before.
test('every step of a dose, forward and back, updates the administration record', async () => {
  const { id } = await dose();
  // Each row starts from the state that the row above has left, so rows can't be moved or removed
  // alone. A "pass" from "created" writes the missing "pop" entry as well, and a repeated "pass"
  // without amounts adds nothing.
  const steps: [currentState: string, more: object, then: string][] = [
    ['pop', { amounts }, 'pop, pop, 1'],
    ['pass', {}, 'pass, pop pass, 1'],
    ['pass', {}, 'pass, pop pass, 1'],
    ['pop', {}, 'pop, pop, 1'],
    ['omit', { omission }, 'popOmitted, pop refused, 1'],
    ['pop', {}, 'pop, pop, 1'],
    ['created', { amounts: [], amountNotes: null }, 'created, , 0'],
    ['pass', { amounts, amountNotes: 'Two' }, 'pass, pop pass, 1'],
    ['omit', { omission }, 'passOmitted, pop pass refused, 1'],
    ['pass', {}, 'pass, pop pass, 1'],
    ['created', {}, 'created, , 0'],
    ['omit', { omission }, 'omit, refused, 0'],
    ['pass', { amounts }, 'pass, pop pass, 1'],
    ['created', {}, 'created, , 0'],
  ];
  for (const [index, [state, more, then]] of steps.entries()) {
    await step(dana, id, state, more);
    // The number in the message is the row of the table, since several rows expect the same
    // record.
    assert.equal(await recordOf(id), then, `step ${index + 1}, ${state}`);
  }
  // The note "Two" came with the eighth step. The later return to "created" sends no
  // `amountNotes`, and clears it all the same.
  assert.equal((await admin.get('medication-tasks', id)).amountNotes, null);
  // Counts the events that reached another client than the one making the changes. Entries removed
  // by step: one each in 4, 6, 7, 10 and 13, and two each in 11 and 14, which makes 9. Amounts go
  // in steps 7, 11 and 14, and omissions in 6, 10 and 13.
  const removed = (path: string) => amara.events(`${path} removed`).length;
  assert.deepEqual(
    [removed('medication-mars'), removed('medication-task-amounts'), removed('omitted-medications')],
    [9, 3, 3],
  );
});

// Here the clients don't say which state they saw, so the server has to tell a late tap from the
// request itself and from who sends it.
test('a late tap shows what a colleague did, and changes nothing', async () => {
  const { id } = await dose();
  // Compares the record before and after the refusal, so a request that fails after a partial
  // write is noticed, too.
  const refused = async (client: Client, state: string, more: object, message: RegExp) => {
    const before = await recordOf(id);
    await assert.rejects(step(client, id, state, more), { code: 409, message });
    assert.equal(await recordOf(id), before);
  };
  await step(dana, id, 'pop', { amounts });
  await refused(amara, 'pop', { amounts }, /^Dana Whitlock prepared Example at \d+:\d\d [AP]M\.$/);
  await step(dana, id, 'pass');
  await refused(amara, 'pass', {}, /Dana Whitlock gave/);
  // Dana gave the dose herself, but amounts in a second "pass" would be another dose. Without
  // them, the same repetition is accepted, as the third step of the first test shows.
  await refused(dana, 'pass', { amounts }, /Dana Whitlock gave/);
  await refused(amara, 'pop', { amounts }, /Dana Whitlock gave/);
  // Clearing the amounts belongs to undoing a preparation. On a dose that was given meanwhile this
  // is refused, whereas a plain "created" takes it back.
  await refused(amara, 'created', { amounts: [], amountNotes: null }, /Dana Whitlock gave/);
  await step(amara, id, 'omit', { omission });
  await refused(dana, 'omit', { omission }, /Amara Okafor omitted/);

  const one = await dose();
  const two = await dose();
  await step(dana, two.id, 'pass', { amounts });
  // `two` has been given by Dana already, `one` is still open. The list fails because of the
  // second entry, and the first must not remain given. Sent alone afterwards, it goes through.
  const both = [one, two].map((task) => ({ id: task.id, currentState: 'pass', amounts }));
  await assert.rejects(amara.patch('medication-tasks', null, both), { code: 409 });
  assert.equal(await recordOf(one.id), 'created, , 0', 'all of them or none');
  await amara.patch('medication-tasks', null, [both[0]]);
  assert.equal(await recordOf(one.id), 'pass, pop pass, 1');
});

test('a change of a dose that is not as its user saw it is refused, forward and back, alone or in a list', async () => {
  const { id } = await dose();
  // `$seen` maps the id of a task to the state and the `updatedAt` that the user had on the
  // screen.
  const changed = (client: Client, currentState: string, more: object, seen: object) =>
    client.patch('medication-tasks', id, { currentState, ...more }, { $seen: { [id]: seen } });
  const refused = async (client: Client, state: string, more: object, seen: object, message: RegExp) => {
    const before = await recordOf(id);
    // The error is caught as a value so that its `data` can be compared. If the change were
    // accepted, `error` would be the task, which has no code 409, and the next assertion would
    // fail. `outdated` tells the client which task to load again.
    const error = await changed(client, state, more, seen).catch((reason) => reason);
    assert.deepEqual([error.code, error.data?.outdated?.[0].id], [409, id], error.message);
    assert.match(error.message, message);
    assert.equal(await recordOf(id), before);
  };
  // A task that nobody has touched has no `updatedAt`, so null is a valid thing to have seen.
  const open = { currentState: 'created', updatedAt: null };
  // The answer carries the new `updatedAt`, which the next request has to present as seen.
  const { updatedAt } = await changed(dana, 'pop', { amounts }, open);
  const prepared = { currentState: 'pop', updatedAt };
  // Every call repeats the request id and the state seen before the dose was given. After the
  // first one, `prepared` is therefore outdated, and the request id has to identify the
  // repetition.
  const give = (more = {}) =>
    dana.patch(
      'medication-tasks',
      id,
      { currentState: 'pass', ...more },
      { $seen: { [id]: prepared }, $extras: { requestId: 'give' } },
    );
  const given = await give();
  assert.deepEqual(await give(), given, 'again, because the response was lost');
  // The repetition is accepted with another note and stores it, whereas amounts in the same
  // position are refused, since they could mean a second dose.
  assert.equal((await give({ amountNotes: 'With water' })).amountNotes, 'With water', 'the user has typed on');
  await assert.rejects(give({ amounts }), { code: 409 }, 'another amount is not given on top');
  await refused(admin, 'created', {}, prepared, /^Dana Whitlock gave Example at \d+:\d\d [AP]M\.$/);
  await refused(amara, 'omit', { omission }, open, /^Dana Whitlock gave/);

  // The dose is taken back and prepared anew with three units. Its state is "pop" again, as Dana
  // saw it, and just `updatedAt` differs. A comparison of the states alone would let her give an
  // amount she has never seen.
  await step(admin, id, 'created');
  await step(admin, id, 'pop', { amounts: [{ ...amounts[0], amount: '3' }], amountNotes: 'Three' });
  await refused(dana, 'pass', {}, prepared, /prepared Example/);
  const other = await dose();
  // `other` is as it was seen, the second task is not. One outdated entry is enough to leave both
  // unchanged.
  const list = [other.id, id].map((one) => ({ id: one, currentState: 'pass', amounts }));
  await assert.rejects(dana.patch('medication-tasks', null, list, { $seen: { [other.id]: open, [id]: open } }), {
    code: 409,
  });
  assert.equal(await recordOf(other.id), 'created, , 0');
});

test('doses are refused because of their medication, their time or missing permissions', async () => {
  const held = await dose({ statusId: 'hold' });
  // Five minutes ago is a dose that has happened, so it can be recorded after a question. The same
  // request with the present time, or without any, counts as giving now and is refused. A
  // preparation is refused with the earlier time as well.
  const earlier = { amounts, performedAt: now().minus({ minutes: 5 }).toISO() };
  for (const [state, more] of [
    ['pop', earlier],
    ['pass', { amounts }],
    ['pass', { amounts, performedAt: now().toISO() }],
  ] as const)
    await assert.rejects(step(dana, held.id, state, more), { code: 409, message: /^On hold: Example\.$/ });
  // by mistake, it was given all the same
  await assert.rejects(step(dana, held.id, 'pass', earlier), ({ data }) =>
    data.reasons.some((reason: string) => /^On hold: Example\. Was it given all the same, at /.test(reason)),
  );
  // A hold stops a dose from being prepared or given, but not from being recorded as omitted.
  await step(dana, held.id, 'omit', { omission });
  const omitted = await dose();
  await step(dana, omitted.id, 'omit', { omission });
  // The omission was recorded from "created", so no amounts are stored that a bare "pass" could
  // fall back on.
  await assert.rejects(step(dana, omitted.id, 'pass'), { code: 400 }, 'it was never prepared: how much is it?');

  const { id } = await dose();
  // An omission needs its details, "popOmitted" is a state the server derives and doesn't accept
  // from a client, and "given" isn't a state at all.
  for (const [state, more] of [
    ['omit', {}],
    ['popOmitted', {}],
    ['given', { amounts }],
  ] as const)
    await assert.rejects(step(dana, id, state, more), { code: 400 }, state);
  await assert.rejects(dana.patch('medication-tasks', id, { scheduledFor: now().toISO() }), { code: 403 });
  // The setting is addressed by its code in the query, with null as the id. `which` is "given" or
  // "prep", and the two are limited separately.
  const restrict = (which: string, jsonValue: object) =>
    admin.patch('facility-settings', null, { jsonValue }, { code: `general.medication.${which}TimeRestrictions` });
  // More than two days ahead is far outside the window of 60 minutes on either side that is set
  // next.
  const later = (await admin.find('medication-tasks', { scheduledFor: { $gt: now().plus({ days: 2 }).toISO() } }))
    .data[0].id;
  const hour = { enabled: true, minutesBefore: 60, minutesAfter: 60 };
  await restrict('given', hour);
  await assert.rejects(step(dana, later, 'pass', { amounts }), {
    code: 409,
    message: /^Lisinopril of \d+:\d\d [AP]M can be given from/,
  });
  const one = { amounts: [{ ...amounts[0], amount: '1' }] };
  // Works although the dose can't be given yet, because up to here just giving is limited, not
  // preparing.
  await step(dana, later, 'pop', one);
  await step(dana, later, 'created');
  await restrict('prep', { ...hour, startOfDay: true });
  await assert.rejects(step(dana, later, 'pop', { amounts }), { code: 409 });
  // This dose is due about now, so it lies within both windows and can be prepared while they are
  // in force.
  await step(dana, id, 'pop', { amounts });
  // The limits are still on, and admin gives the dose days early. They don't bind everybody.
  await step(admin, later, 'pass', one);
  // The settings belong to the whole facility and would otherwise limit the doses of the tests
  // that follow.
  for (const which of ['given', 'prep']) await restrict(which, { ...hour, enabled: false });

  await assert.rejects(step(dana, id, 'pass', { performedBy: people.amara }), { code: 403 });
  // Converted to UTC because the stored time is compared as text below, and the same moment with
  // another offset would differ.
  const performedAt = now().minus({ minutes: 5 }).toUTC().toISO();
  // Recording a dose in the name of somebody else takes a right that Dana lacks and Amara has. The
  // entry then names Dana, not the one who sent it.
  await step(amara, id, 'pass', { performedBy: people.dana, performedAt });
  const [mar] = (await admin.find('medication-mars', { medicationTaskId: id, state: 'pass' })).data;
  assert.deepEqual([mar.performedBy, mar.performedAt], [people.dana, performedAt]);
  const [role] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // Not put back at the end. From here on Dana can't undo, and later tests let admin or Amara do
  // so.
  await admin.remove('role-permissions', null, { roleId: role.id, permissionId: 'medication.tasks.delete' });
  await assert.rejects(step(dana, id, 'created'), { code: 403 });
  // Giving an omitted dose is a step back as well, so it needs the right to delete even though it
  // ends in "pass".
  await assert.rejects(step(dana, omitted.id, 'pass', { amounts }), { code: 403 }, 'that deletes why it was omitted');
  await assert.rejects(dana.patch('medication-mars', mar.id, { performedBy: people.dana }), { code: 403 });
});

test('nothing is given before it was prepared: an earlier time counts for both, and a colleague is named first', async () => {
  const { id } = await dose();
  const entries = async () => {
    // Sorted by name, "pass" comes before "pop", whatever the order in which they were written.
    const { data } = await admin.find('medication-mars', { medicationTaskId: id, $sort: { state: 1 } });
    return data.map(({ state, performedAt, editedBy }: any) => [state, performedAt, editedBy]);
  };
  // Minutes before now, each further back than the last: 5 for the first entry, 20 for Dana's
  // correction, 30 for Amara's.
  const [first, corrected, earliest] = [5, 20, 30].map((minutes) => now().minus({ minutes }).toUTC().toISO()!);
  await dana.sure('patch', 'medication-tasks', id, { currentState: 'pass', amounts, performedAt: first });
  await step(admin, id, 'pop');
  // The preparation stands at 5 minutes ago and would now follow the dose, so it moves to 20
  // minutes ago with it. It was Dana's own, so no editor is noted.
  await dana.sure('patch', 'medication-tasks', id, { currentState: 'pass', performedAt: corrected });
  assert.deepEqual(await entries(), [
    ['pass', corrected, null],
    ['pop', corrected, null],
  ]);
  // Taking the dose back to prepared keeps Dana's entry at 20 minutes ago. Amara's 30 minutes
  // would move the entry of a colleague, so she is asked first, and is noted as its editor once
  // she confirms.
  await step(amara, id, 'pop');
  await assert.rejects(step(amara, id, 'pass', { performedAt: earliest }), ({ data }) =>
    data.reasons.some((reason: string) => /^Dana Whitlock prepared Example at .*\. You entered .*\.$/.test(reason)),
  );
  await amara.sure('patch', 'medication-tasks', id, { currentState: 'pass', performedAt: earliest });
  assert.deepEqual(await entries(), [
    ['pass', earliest, null],
    ['pop', earliest, people.amara],
  ]);
});

test('whoever may only undo does that, and nothing else', async () => {
  const { id } = await dose();
  await step(amara, id, 'pop', { amounts });
  // A role with a single permission, so that whatever succeeds below is due to that one alone.
  const undoes = await admin.create('roles', { name: 'Undoes' });
  await admin.create('role-permissions', { roleId: undoes.id, permissionId: 'medication.tasks.delete' });
  // Remembered before they are replaced, because `setRoles` sets the complete list and Dana needs
  // her own roles again in later tests.
  const { data: roles } = await admin.find('facility-user-roles', { facilityUserId: people.dana });
  const setRoles = (roleIds: string[]) =>
    admin.patch('facility-users', people.dana, {}, { $actions: [{ updateRoles: { roleIds } }] });
  await setRoles([undoes.id]);
  // Sent together rather than one after the other, which is fine since none may change the task.
  // The dose is prepared, so each asks for more than a step back: giving, omitting or rewriting.
  const calls = [
    step(dana, id, 'pass'),
    step(dana, id, 'omit', { omission: { reasonId: 'refused' } }),
    step(dana, id, 'pop', { amountNotes: 'Less' }),
    dana.patch('medication-tasks', id, { amountNotes: 'Less' }),
  ];
  for (const call of calls) await assert.rejects(call, ({ code }) => code === 403 || code === 400);
  await step(amara, id, 'pass');
  // The dose was given after she last saw it. The refusal is the same conflict as for others, but
  // tells her that she may not view the reason instead of naming the colleague.
  const late = step(dana, id, 'created', { amounts: [] });
  await assert.rejects(late, { code: 409, message: /permission to view why/ }, 'who gave what is not for her');
  // "pop" is an undo here, because the dose had been given. Three lines further on, the same state
  // follows "created", which makes it a preparation, and that is forbidden to her.
  await step(dana, id, 'pop');
  await assert.rejects(step(dana, id, 'created', { amounts }), { code: 400 });
  await step(dana, id, 'created');
  await assert.rejects(step(dana, id, 'pop', { amounts }), { code: 403 });
  assert.equal((await admin.get('medication-tasks', id)).currentState, 'created');
  await setRoles(roles.map(({ roleId }: any) => roleId));
});

test("a prepared dose can't be given after its prescription changed or ended", async () => {
  const { id, medication } = await dose();
  // With `updateMedication`, the change yields a new version with an id of its own, which is why
  // later calls use `next.id`.
  const change = (medicationId: string, changes: object) =>
    admin.patch('medications', medicationId, changes, { $actions: [{ updateMedication: true }] });
  await step(dana, id, 'pop', { amounts });
  const [old] = (await admin.find('medication-schedules', { medicationId: medication.id })).data;
  // The dose stays at 20, so the amount in the cup would still be right. The new version alone
  // makes the preparation invalid.
  const next = await change(medication.id, { schedules: [{ id: old.id, dose: { value: '20' } }] });
  await assert.rejects(step(dana, id, 'pass'), { code: 409, message: /^Example has changed since/ });

  await step(admin, id, 'created', { amounts: [], amountNotes: null });
  // Once undone, the open task belongs to the new version and its schedule, and can be prepared
  // again from there.
  const anew = await admin.get('medication-tasks', id, { $eager: { schedule: true } });
  assert.deepEqual([anew.medicationId, anew.schedule.dose], [next.id, { value: '20' }]);
  await step(dana, id, 'pop', { amounts });
  await change(next.id, { statusId: 'dc', discontinuedAt: now().startOf('day').toISO() });
  await assert.rejects(step(dana, id, 'pass'), { code: 409, message: /^Discontinued: Example/ });
  // A discontinued prescription rules out giving, but the prepared dose can still be closed with
  // an omission.
  await step(dana, id, 'omit', { omission: { ...omission, reasonId: 'discontinued' } });
});

test('drugs of an omitted dose wait for destruction, with the current names', async () => {
  const { id, medication } = await dose({ measurementId: 'mgml', strength: '100/5' });
  const bottle = { medicationId: medication.id, rxNumber: '77', amountMeasurementId: 'ml', strength: '100/5' };
  const item = await admin.create('medication-inventory-items', bottle);
  const medicationInventoryItemId = item.id;
  const spilled = { ...amounts[0], strength: '100/5', medicationInventoryItemId };
  // `shouldDestroy` is what puts the amounts on the waiting list. In the other tests an omission
  // leaves nothing there.
  const contaminated = { reasonId: 'contaminated', notes: 'Spilled', amounts: [spilled], shouldDestroy: true };
  await step(amara, id, 'pop', { amounts: [spilled], amountNotes: 'By the doctor' });
  await step(dana, id, 'omit', { omission: contaminated });
  const [waiting] = (await admin.find('medication-destruction-items', { medicationInventoryItemId })).data;
  // The waiting item translates what it takes over: the reason "contaminated" becomes
  // "contamination", the strength "100/5" reads "100 mg/5 mL", and the unit is that of the bottle.
  const { status, reason, amount, residentDetails, medicationDetails } = waiting;
  assert.deepEqual([status, reason, amount], ['ready-for-destruction', 'contamination', '2']);
  assert.deepEqual([residentDetails.name, medicationDetails.rxNumber], ['Ines Calloway', '77']);
  assert.deepEqual([waiting.strength, waiting.measurementId], ['100 mg/5 mL', 'ml']);
  const omitted = await admin.find('omitted-medications', { medicationTaskId: id, $eager: { amounts: true } });
  assert.equal(omitted.data[0].amounts[0].medicationInventoryItemId, medicationInventoryItemId);
});

test('undoing a dose that is no longer planned removes it, also if the response was lost', async () => {
  const { medication, id } = await dose();
  await step(dana, id, 'pass', { amounts });
  // Discontinued from the start of today, which includes the dose that was just given. It remains
  // as a record until it is undone, and then nothing calls for the task any more.
  const discontinuedAt = now().startOf('day').toISO();
  const $actions = [{ updateMedication: true }];
  await admin.patch('medications', medication.id, { statusId: 'dc', discontinuedAt }, { $actions });
  const undo = () =>
    admin.patch('medication-tasks', id, { currentState: 'created' }, { $extras: { requestId: 'undo' } });
  const undone = await undo();
  await assert.rejects(admin.get('medication-tasks', id), { code: 404 });
  // The task is gone by now, so the second request can't be carried out again. It gets the answer
  // of the first one through its request id.
  assert.deepEqual(await undo(), undone);
});

test('undoing an omission removes its drugs from destruction, unless they are on a record', async () => {
  const { id, medication } = await dose();
  const { id: medicationId } = medication;
  // Seven tablets that have nothing to do with the dose. They have to survive each undo, which
  // would show if items were removed by medication alone.
  await admin.create('medication-destruction-items', [{ medicationId, amountTypeId: 'qty', amount: '7' }]);
  const setAside = { omission: { ...omission, amounts, shouldDestroy: true } };
  const waiting = async () => {
    const { data } = await admin.find('medication-destruction-items', { medicationId, $sort: { createdAt: 1 } });
    return data.map(({ amount, status }: any) => `${amount} ${status}`);
  };
  await step(admin, id, 'omit', setAside);
  assert.deepEqual(await waiting(), ['7 ready-for-destruction', '2 ready-for-destruction']);
  await step(admin, id, 'created');
  assert.deepEqual(await waiting(), ['7 ready-for-destruction']);

  await step(admin, id, 'omit', setAside);
  // Unlike a plain undo, this sends amounts: the two tablets set aside stay there, and two others
  // are given.
  await step(admin, id, 'pass', { amounts });
  assert.deepEqual(await waiting(), ['7 ready-for-destruction', '2 ready-for-destruction'], 'another tablet was given');

  // Adds a second pair, so 7, 2 and 2 are waiting. All three go on a destruction record, and the
  // following "pass" without amounts, which would otherwise take the last pair back, leaves them
  // alone.
  await step(admin, id, 'omit', setAside);
  const items = (await admin.find('medication-destruction-items', { medicationId })).data.map((item: any) => item.id);
  await admin.create('medication-destructions', { items, status: 'ready-for-destruction' });
  await step(admin, id, 'pass');
  assert.equal((await waiting()).length, 3);
});

test('an as-needed dose is refused if it is too much now, and recorded after a question if it was given before', async () => {
  // The rules that the cases below run into: at least 4 hours between doses, and at most 2000 mg
  // within 24 hours, which is four tablets of 500 mg.
  const limits = { isPrn: true, doseIntervalHours: 4, maxDose: '2000', maxDosePeriodHours: 24, schedules: [] };
  const dosing = { doseTypeId: 'range', dose: { min: '500', max: '2000' } };
  const drug = { strength: '500', measurementId: 'mg', doseMeasurementId: 'mg', formId: 'tablet', ...dosing };
  const medication = await admin.create('medications', { residentId, genericName: 'Example', ...drug, ...limits });
  const ago = (hours: number) => now().minus({ hours }).toISO();
  // Null leaves `givenAt` out, as for a dose given right now, while 0 sends the present time.
  // Negative hours lie in the future.
  const bodyOf = (hoursAgo: number | null, amount: string, reason = 'Pain') => ({
    residentId,
    medicationId: medication.id,
    reason,
    ...(hoursAgo !== null && { givenAt: ago(hoursAgo) }),
    amounts: [{ amountTypeId: 'qty', amount, strength: '500' }],
  });
  /** What its giver reads, and whether they can confirm it. */
  const give = (client: Client, body: object, query: object = {}) =>
    client.create('prns', body, query).then(
      () => ['given'],
      ({ message, data }) => [message, data.reasons ? 'asks' : 'refuses', data.reasons],
    );
  // The `\s` between number and unit also matches a no-break space, which a plain space in the
  // pattern would not.
  const tooClose = /^Dana Whitlock gave 1,000\smg of Example at .*\. Doses must be at least 4 hours apart\.$/;
  const tooMuch = /^The maximum dose allowed in 24 hours is 2,000\smg\./;
  const early = /^You entered .*\. The prescription of Example began at /;
  assert.deepEqual(await give(dana, bodyOf(null, '2')), ['given']);
  // Dana has just given 1000 mg. One tablet five hours ago keeps the interval and makes 1500 mg,
  // so just the start of the prescription is in question. Four tablets three hours ago break the
  // interval and make 3000 mg, which adds two more reasons. Their order is checked, too.
  const cases: [body: object, answer: string, ...reasons: RegExp[]][] = [
    [bodyOf(null, '1'), 'refuses', tooClose],
    [bodyOf(0, '1'), 'refuses', tooClose], // somebody who enters the present time gives it now
    [bodyOf(-5, '1'), 'refuses', /^Time can't be in the future$/],
    [bodyOf(5, '1', ''), 'refuses', /^Enter a reason$/],
    [bodyOf(5, '1'), 'asks', early],
    [bodyOf(3, '4'), 'asks', tooClose, tooMuch, early],
  ];
  for (const [body, wanted, ...told] of cases) {
    // A refusal has no list of reasons, so its message stands in for one and both kinds of answer
    // are compared in the same way.
    const [message, answer, reasons = [message]] = await give(amara, body);
    assert.equal(answer, wanted, message);
    assert.equal(reasons.length, told.length, message);
    told.forEach((one, at) => assert.match(reasons[at], one));
  }

  // what was confirmed is recorded once, however often its request arrives
  const late = bodyOf(3, '4');
  // The reasons are sent back word for word as the confirmation. Without the first of them the
  // question comes again, so each one has to be confirmed.
  const [, , $confirmed] = await give(amara, late);
  assert.equal((await give(amara, late, { $confirmed: $confirmed.slice(1) }))[1], 'asks');
  const extras = { requestId: 'late dose' };
  const sent = (query: object) => amara.call('create', 'prns', late, { ...query, $extras: extras });
  const { id } = await sent({ $confirmed });
  // The repetition carries no confirmation and is still answered with the first record, so it is
  // recognized before any question is asked.
  assert.equal((await sent({})).id, id);

  // a correction says what was given, too
  const more = { amounts: [{ ...amounts[0], amount: '3', strength: '500' }] };
  // The newest is Dana's dose of now. Three tablets make it 1500 mg, and with the 2000 mg recorded
  // for three hours ago the total is 3500 mg.
  const [latest] = (await admin.find('prns', { medicationId: medication.id, $sort: { givenAt: -1 } })).data;
  // `reasons` is an array, which `test` turns into text. With a single reason that is the reason
  // itself, so the pattern from start to end also rules out a second one in other words.
  await assert.rejects(dana.patch('prns', latest.id, more), ({ data }) =>
    /^The maximum dose .* gave 2,000\smg of Example at .*\.$/.test(data.reasons),
  );
  await dana.sure('patch', 'prns', latest.id, more);
});

test('whoever gives a dose that a colleague has recorded since their form was opened is asked, and reads who it was', async () => {
  const fields = { residentId, genericName: 'Example', ...twentyMilligrams, isPrn: true, schedules: [] };
  const { id: medicationId } = await admin.create('medications', fields);
  const prn = { residentId, medicationId, reason: 'Pain', amounts };
  // Taken before both of Dana's doses, so they count as recorded while Amara had her form open.
  const $openedAt = new Date().toISOString();
  await dana.create('prns', prn, { $openedAt });
  await dana.create('prns', prn, { $openedAt }); // she knows her own
  await assert.rejects(amara.create('prns', prn, { $openedAt }), ({ data }) =>
    /^Dana Whitlock gave 20\smg of Example at .* after you had opened the form\.$/.test(data.reasons),
  );
  // one of another day can't be the same
  const late = { ...prn, givenAt: now().minus({ days: 2 }).toISO() };
  // She is still asked, since two days ago is before the prescription began, but the reason must
  // not be the open form.
  await assert.rejects(amara.create('prns', late, { $openedAt }), ({ data }) => !/had opened/.test(data.reasons));
  // A form opened after Dana's doses could already show them, so nothing is asked.
  await amara.create('prns', prn, { $openedAt: new Date().toISOString() });
});

test('a routine dose is dated before its prescription only after a question', async () => {
  const { id } = await dose();
  // A schedule doesn't protect against a mistyped year by itself: this date lies before the
  // prescription and has to be confirmed.
  const lastYear = { amounts, performedAt: now().minus({ years: 1 }).toISO() };
  await assert.rejects(step(dana, id, 'pass', lastYear), ({ data }) => /^You entered /.test(data.reasons));
  await dana.sure('patch', 'medication-tasks', id, { currentState: 'pass', ...lastYear });
});

test('an as-needed dose belongs to its resident, keeps its interval, and has a log and a response', async () => {
  const asNeeded = { isPrn: true, doseIntervalHours: 4, schedules: [] };
  const fields = { residentId, genericName: 'Example', ...twentyMilligrams, ...asNeeded };
  const { id: medicationId, batchId } = await admin.create('medications', fields);
  const [other] = (await admin.find('residents', { firstName: 'Harold' })).data;
  const log = await dana.create('blood-pressure-logs', { residentId, ...pressure });
  // A reading of somebody else, to make sure that a dose can't be linked to it.
  const foreign = await dana.create('blood-pressure-logs', { residentId: other.id, ...pressure });
  const prn = { residentId, medicationId, reason: 'Pain', amounts };
  const link = (logId: string) => ({
    $actions: [{ linkLog: { logType: 'bp', logId } }],
    $eager: { bloodPressureLog: true },
  });
  await assert.rejects(dana.create('prns', { ...prn, residentId: other.id }), { code: 400 });
  await assert.rejects(dana.create('prns', prn, link(foreign.id)), { code: 400 });
  const given = await dana.create('prns', prn, link(log.id));
  // `checkReading` finds the dose through the linked as-needed record and, as nothing replaces the
  // reading, refuses for everybody, admin included.
  await assert.rejects(admin.remove('blood-pressure-logs', log.id), { code: 409, message: /but not deleted/ });
  assert.deepEqual([given.medicationBatchId, given.givenBy, given.response], [batchId, people.dana, null]);
  assert.equal(given.bloodPressureLog.id, log.id);

  const version = await admin.patch(
    'medications',
    medicationId,
    { ...asNeeded },
    { $actions: [{ updateMedication: true }] },
  );
  // The new version has an id of its own but continues the prescription, so the interval counts
  // from the dose given under the old id.
  const soon = { ...prn, medicationId: version.id };
  await assert.rejects(dana.create('prns', soon), { code: 409, message: /4 hours/ });
  // One minute more than the interval, so the next dose is allowed as soon as the first is dated
  // back.
  const earlier = { givenAt: now().minus({ hours: 4, minutes: 1 }).toISO() };
  await dana.sure('patch', 'prns', given.id, earlier);
  await dana.create('prns', soon);

  // A response of "worse" has to be explained, so it is refused without notes. Who answered and
  // when is filled in by the server.
  await assert.rejects(dana.patch('prns', given.id, { response: 'worse' }), { code: 400 });
  const answered = await dana.patch('prns', given.id, { response: 'worse', responseNotes: 'Rash' });
  assert.deepEqual([answered.responseBy, !!answered.responseAt], [people.dana, true]);
  // Notes, time and author describe the response and would be left without meaning, so they are
  // cleared along with it.
  const cleared = await dana.patch('prns', given.id, { response: null });
  assert.deepEqual([cleared.responseNotes, cleared.responseAt, cleared.responseBy], [null, null, null]);
});

test('an as-needed dose follows what is prescribed when it is given, not what a form still shows', async () => {
  const asNeeded = { isPrn: true, ...twentyMilligrams, schedules: [] };
  const prescribe = (who = residentId) =>
    admin.create('medications', { residentId: who, genericName: 'Example', ...asNeeded });
  // Uses `sure`, which confirms questions. What is still rejected below is therefore a real
  // refusal and not a question that nobody answered.
  const give = (medication: any, more: object = {}) =>
    dana.sure('create', 'prns', {
      residentId: medication.residentId,
      medicationId: medication.id,
      reason: 'Pain',
      amounts: [{ ...amounts[0], id: undefined }],
      ...more,
    });
  const change = (id: string, data: object) =>
    admin.patch('medications', id, data, { $actions: [{ updateMedication: true }] });
  const at = now().toISO();
  // Two hours before the changes take effect, so the prescription was still as the form shows it.
  const before = { givenAt: now().minus({ hours: 2 }).toISO() };
  const changes: [data: object, message: RegExp][] = [
    [{ statusId: 'dc', discontinuedAt: at }, /^Discontinued: Example\.$/],
    [{ statusId: 'hold', heldAt: at }, /^On hold: Example\.$/],
    [{ strength: '5', schedules: [] }, /^Example has changed in the meantime/],
  ];
  // A new medication for each change, because the first change would already decide the outcome of
  // the next. The form keeps the old id in both attempts: giving now is refused, while the earlier
  // dose is recorded.
  for (const [data, message] of changes) {
    const medication = await prescribe();
    await change(medication.id, data);
    await assert.rejects(give(medication), { code: 409, message });
    await give(medication, before);
  }

  // what was given by mistake during a hold is a fact
  const held = await prescribe();
  // The hold begins three hours ago and the dose was given two hours ago, so it falls into the
  // hold, unlike the earlier doses in the loop.
  await change(held.id, { statusId: 'hold', heldAt: now().minus({ hours: 3 }).toISO() });
  const mistake = { residentId, medicationId: held.id, reason: 'Pain', amounts: [{ ...amounts[0], id: undefined }] };
  // Sent without `sure` to see the question itself before it is confirmed.
  await assert.rejects(dana.create('prns', { ...mistake, ...before }), ({ data }) =>
    /^On hold: Example\. Was it given all the same, at /.test(data.reasons),
  );
  await give(held, before);

  const { id: leaving } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  const medication = await prescribe(leaving);
  // Planned before the resident leaves, to cover routine doses as well as those given as needed.
  const { id } = await dose({ residentId: leaving });
  await admin.patch('residents', leaving, { statusId: 'discharged', dischargedAt: at });
  await assert.rejects(give(medication), { code: 409, message: /^Ada Moss has moved out\. / });
  await assert.rejects(step(dana, id, 'pass', { amounts }), { code: 409, message: /^Ada Moss has moved out\. / });
  await give(medication, before);
  await dana.sure('patch', 'medication-tasks', id, { currentState: 'pass', amounts, performedAt: before.givenAt });
});

test("no dose comes from another medication's package, or from one that is empty or destroyed", async () => {
  const [own, other] = [await dose(), await dose()];
  const fill = { amount: '30', amountTypeId: 'qty', strength: '10' };
  // Creates a new package on each call, so two calls for one medication don't share their stock.
  const packageOf = async ({ medication }: typeof own) =>
    (await admin.create('medication-inventory-items', { medicationId: medication.id, ...fill })).id;
  const from = async (one: typeof own) => ({
    amounts: [{ ...amounts[0], medicationInventoryItemId: await packageOf(one) }],
  });
  await assert.rejects(step(dana, own.id, 'pop', await from(other)), { code: 400, message: /another medication/ });
  const used = await from(own);
  await step(dana, own.id, 'pop', used);

  const [{ medicationInventoryItemId }] = used.amounts as [{ medicationInventoryItemId: string }];
  // The package held 30 and two are in the cup, so 28 are left to destroy.
  const gone = { medicationId: own.medication.id, medicationInventoryItemId, amountTypeId: 'qty', amount: '28' };
  const { id: item } = await admin.create('medication-destruction-items', { ...gone, emptyOnDestroy: true });
  const { id } = await admin.create('medication-destructions', { items: [item], status: 'ready-for-destruction' });
  // With this step the package counts as empty, even though the witness is still outstanding.
  await admin.patch('medication-destructions', id, { status: 'waiting-for-witness', method: 'Pouch' });
  // Filtered by "created" to get another task than the first one, which is prepared already.
  const [next] = (await admin.find('medication-tasks', { medicationId: own.medication.id, currentState: 'created' }))
    .data;
  for (const state of ['pop', 'pass'])
    await assert.rejects(step(dana, next.id, state, used), { code: 409, message: /^Package #1 is empty/ });
  await step(dana, own.id, 'pass'); // it was in the cup already

  // nor does one that turns out to be of another medication keep its package
  const asNeeded = () =>
    admin.create('medications', { residentId, genericName: 'Example', ...twentyMilligrams, isPrn: true });
  const [meant, taken] = [await asNeeded(), await asNeeded()];
  // `from` reads just the medication. The id is there to satisfy its type.
  const given = { residentId, medicationId: taken.id, reason: 'Pain', ...(await from({ medication: taken, id: '' })) };
  const prn = await admin.create('prns', given);
  const correct = (more: object) => admin.patch('prns', prn.id, { medicationId: meant.id, ...more });
  // Changing the medication alone would leave the amount pointing to the package of `taken`. Both
  // have to change in one request.
  await assert.rejects(correct({}), { code: 400, message: /another medication/ });
  await correct(await from({ medication: meant, id: '' }));
});

test('a counted narcotic is given from a package', async () => {
  const { id, medication } = await dose({ isNarcotic: true });
  const needed = { code: 409, message: 'Example needs an inventory item.' };
  // The text is compared as a whole, so the refusal can't come from another rule with the same
  // code.
  await assert.rejects(step(dana, id, 'pass', { amounts }), needed);
  const bottle = { medicationId: medication.id, amount: '30', amountTypeId: 'qty', strength: '10' };
  const { id: medicationInventoryItemId } = await admin.create('medication-inventory-items', bottle);
  const taken = { amounts: [{ ...amounts[0], medicationInventoryItemId }] };
  await step(dana, id, 'pass', taken);
  await step(admin, id, 'created');
  // whoever marks it as empty may only enter the day
  const emptiedOn = (days: number) =>
    admin.patch('medication-inventory-items', medicationInventoryItemId, {
      emptyOn: now().plus({ days }).startOf('day').toUTC().toISO(),
    });
  // In luxon, a plain number added to a time is milliseconds, so this is one millisecond after
  // midnight.
  const late = { currentState: 'pass', ...taken, performedAt: now().startOf('day').plus(1).toUTC().toISO() };
  await emptiedOn(-1);
  await assert.rejects(dana.sure('patch', 'medication-tasks', id, late), { message: /^Package #1 is empty/ });
  // The package is marked as empty at midnight, a millisecond before the dose. It's still
  // accepted, because the day counts and not the moment. With yesterday as the day, even `sure`
  // doesn't get it through.
  await emptiedOn(0);
  await dana.sure('patch', 'medication-tasks', id, late);
});

test('a dose that depends on a log is given as the newest one says, whatever a phone still shows', async () => {
  const when = (operator: string, action: object) => ({
    conditions: [{ field: 'systolic', operator, value: 100 }],
    action,
  });
  // A systolic value of 92 holds the dose, and 120 asks for 20 mg, which is two tablets.
  const rules = [
    when('<', { type: 'hold', doseTypeId: null, dose: null }),
    when('>=', { type: 'give', doseTypeId: 'value', dose: { value: '20' } }),
  ];
  const schedule = { dtstart: now().startOf('day').toISO(), frequencyTypeId: 'daily', doseTypeId: 'log' };
  const times = [{ time: now().toFormat('HH:mm') }];
  const { id } = await dose({
    formId: 'tablet',
    doseMeasurementId: 'mg',
    schedules: [{ ...schedule, doseMeasurementId: 'mg', dose: { type: 'bp', rules }, times }],
  });
  // The amount is passed in so that one tablet can stand for a phone that shows outdated
  // instructions.
  const give = (amount: string, more: object = {}) =>
    step(dana, id, 'pass', { amounts: [{ ...amounts[0], amount }], ...more });
  await assert.rejects(give('2'), { code: 409, message: /^The blood pressure for Example is missing/ });
  // Linked to the task, which can have one such reading: the second attempt below is refused and
  // names who took the first.
  const measured = { residentId, medicationTaskId: id, ...pressure, systolic: 92 };
  const { id: other } = await admin.create('residents', { firstName: 'Ada', lastName: 'Moss' });
  await assert.rejects(amara.create('blood-pressure-logs', { ...measured, residentId: other }), {
    message: 'This dose belongs to another resident.',
  });
  const log = await amara.create('blood-pressure-logs', measured);
  await assert.rejects(dana.create('blood-pressure-logs', { ...measured, systolic: 180 }), {
    code: 409,
    message: /^Amara \w+ already recorded the blood pressure for this dose at \d+:\d\d [AP]M\.$/,
  });
  await assert.rejects(give('2'), { code: 409, message: 'Hold Example. Blood Pressure Log: Systolic < 100.' });
  // but a dose that was given before is a fact
  const before = { currentState: 'pass', amounts, performedAt: now().minus({ minutes: 2 }).toISO() };
  await assert.rejects(dana.patch('medication-tasks', id, before), ({ data }) => /^Hold Example/.test(data.reasons));
  await dana.sure('patch', 'medication-tasks', id, before);
  // Without this, the reading would explain a given dose and Amara couldn't change what follows
  // from it. Undoing removes the entries that `doseBy` looks for.
  await step(admin, id, 'created');
  await amara.patch('blood-pressure-logs', log.id, { systolic: 120 });
  // One tablet is 10 mg, but the corrected reading asks for 20 mg. Two tablets fit, so the next
  // call succeeds.
  await assert.rejects(give('1'), { code: 409, message: /was changed/ });
  await give('2');
});

test('a reading is corrected without a change of the dose that was given or omitted by it', async () => {
  const rule = (operator: string, value: number, dose: string | null) => ({
    conditions: [{ field: 'level', operator, value }],
    action: { type: dose ? 'give' : 'hold', doseTypeId: dose && 'value', dose: dose && { value: dose } },
  });
  // A level of 280 meets the last two rules and has to give 20 mg, so the order matters: with the
  // last one first, the result would be 10 mg.
  const rules = [rule('<', 100, null), rule('>', 250, '20'), rule('>=', 100, '10')];
  const byLevel = { doseTypeId: 'log', doseMeasurementId: 'mg', dose: { type: 'bs', rules } };
  const tablet = { formId: 'tablet', doseMeasurementId: 'mg' };
  // Creates the reading before the dose is recorded, because the dose depends on it. `stored`
  // loads the dose anew on each call, so it can be compared before and after the corrections.
  const scheduled = async (level: number, record: object) => {
    const times = [{ time: now().toFormat('HH:mm') }];
    const schedule = { dtstart: now().startOf('day').toISO(), frequencyTypeId: 'daily', ...byLevel, times };
    const { id } = await dose({ ...tablet, schedules: [schedule] });
    const log = await dana.create('blood-sugar-logs', { residentId, medicationTaskId: id, level, notes: '' });
    await dana.patch('medication-tasks', id, record);
    return { log, stored: () => admin.get('medication-tasks', id, { $eager: { mars: true, amounts: true } }), id };
  };
  const asNeeded = async () => {
    const fields = { residentId, genericName: 'Example', ...twentyMilligrams, ...tablet, ...byLevel, isPrn: true };
    const { id: medicationId } = await admin.create('medications', fields);
    const log = await dana.create('blood-sugar-logs', { residentId, level: 280, notes: '' });
    // An as-needed dose has no task to link the reading to, so the link is made while the dose is
    // created. This covers the second way in which `doseBy` finds a dose.
    const $actions = [{ linkLog: { logType: 'bs', logId: log.id } }];
    const { id } = await dana.create('prns', { residentId, medicationId, reason: 'High', amounts }, { $actions });
    return { log, stored: () => admin.get('prns', id, { $eager: { amounts: true } }), id };
  };
  const doses = {
    gave: await scheduled(280, { currentState: 'pass', amounts }),
    omitted: await scheduled(80, { currentState: 'omit', omission }),
    'gave as needed': await asNeeded(),
  };

  for (const [did, { log, stored }] of Object.entries(doses)) {
    const before = await stored();
    const change = (client: Client, changes: object) => client.patch('blood-sugar-logs', log.id, changes);
    // `same` leads to the same result as the recorded level, `other` doesn't. From 80 to 82 the
    // dose stays on hold, and from 280 to 290 it stays at 20 mg, while 180 means 10 mg in each
    // case.
    const [same, other] = did === 'omitted' ? [82, 180] : [290, 180];
    const refused = (advice: string) => ({
      code: 409,
      message: `Dana Whitlock ${did.split(' ')[0]} a dose by this reading. ${advice}`,
    });
    for (const client of [admin, amara])
      await assert.rejects(client.remove('blood-sugar-logs', log.id), refused('It can be corrected, but not deleted.'));
    // everybody else
    const theirs = refused('Only they can correct it. You can add a note.');
    // A note isn't enough for Amara, because `checkReading` asks who gave or omitted the dose
    // before it looks at the note.
    await assert.rejects(change(amara, { level: other, notes: 'Mistyped' }), theirs);
    // Here nothing follows differently from the reading, so the check ends before it asks who is
    // correcting it.
    assert.equal((await change(amara, { notes: 'Before lunch' })).editedBy, people.amara);
    assert.equal((await change(amara, { level: same })).editedBy, people.amara);
    // who gave or omitted the dose
    await change(dana, { level: log.level });
    const note = { code: 400, message: 'Add a note that says why the reading was wrong.' };
    // The reading already says "Before lunch". Sending nothing, an empty note or the same words
    // with a space at the end adds no explanation, since notes are trimmed before they are
    // compared.
    for (const more of [{}, { notes: '' }, { notes: 'Before lunch ' }])
      await assert.rejects(change(dana, { level: other, ...more }), note);
    assert.equal((await change(dana, { level: other, notes: 'Mistyped' })).level, other);
    assert.deepEqual(await stored(), before, did);
  }

  // the time of the dose can still be corrected, and its reading is free again once it is undone
  const givenAt = now().minus({ minutes: 10 }).toUTC().toISO();
  // The reading now says 180, which would mean 10 mg, but 20 mg were given. Correcting the time
  // must not measure the old dose by the new reading.
  const prn = await dana.sure('patch', 'prns', doses['gave as needed'].id, { givenAt });
  assert.equal(prn.givenAt, givenAt);
  await step(admin, doses.gave.id, 'created');
  await amara.remove('blood-sugar-logs', doses.gave.log.id);

  // somebody else corrects it for a colleague who has left
  const { log } = await scheduled(280, { currentState: 'pass', amounts });
  // Once Dana has left, she can't correct it herself. Then the permission to override who recorded
  // something is enough, but the note is still required.
  await admin.patch('facility-users', people.dana!, { employmentStatus: 'quit' });
  assert.equal((await admin.patch('blood-sugar-logs', log.id, { level: 180, notes: 'Mistyped' })).level, 180);
  await admin.patch('facility-users', people.dana!, { employmentStatus: 'active' });
  // Signs her in again after her time as a former employee, because the last test needs her
  // client.
  await dana.signIn('caregiver');
});

test('another amount than the prescribed one takes a note and the permission to override', async () => {
  const { id } = await dose();
  // One tablet is 10 mg, half of what is prescribed.
  const half = { amounts: [{ ...amounts[0], amount: '1' }] };
  const noted = { ...half, amountNotes: 'Half, the doctor called' };
  const spatOut = await dose();
  // Dana still has the permission here, so her note is sufficient. The same request is among the
  // refused ones after the permission is removed.
  await step(dana, spatOut.id, 'pass', noted);
  assert.equal(await recordOf(spatOut.id), 'pass, pop pass, 1');
  const [role] = (await admin.find('roles', { name: 'Caregiver' })).data;
  const override = { roleId: role.id, permissionId: 'medication.tasks.overrideAmounts' };
  const [right] = (await admin.find('role-permissions', override)).data;
  await admin.remove('role-permissions', right.id);
  // Nine cases, each tried as "pop" and as "pass". Dana has a note or not, but no permission.
  // Amara has the permission, yet fails without a note, and with amounts of zero, below zero or
  // nothing even with one.
  for (const [client, more] of [
    [dana, half],
    [dana, noted],
    [amara, half],
    [dana, { amounts: [] }],
    [dana, {}],
    [dana, { amounts: [{ id: null, amountTypeId: 'qty', amount: '9' }] }],
    ...['0', '-5', ''].map((amount) => [amara, { ...noted, amounts: [{ ...amounts[0], amount }] }] as const),
  ] as const)
    for (const state of ['pop', 'pass']) await assert.rejects(step(client, id, state, more), { code: 400 });
  await step(amara, id, 'pop', noted);
  // Dana may not deviate herself, but she sends no amounts and gives what Amara has prepared and
  // explained.
  await step(dana, id, 'pass');
  // what was given can't be rewritten without taking the dose back
  for (const change of [noted, { amountNotes: '' }, { amounts: [] }])
    await assert.rejects(admin.patch('medication-tasks', id, change), { code: 400 });
  const [{ id: amountId }] = (await admin.find('medication-task-amounts', { medicationTaskId: id })).data;
  // The amounts can't be changed directly either, not even by admin, which would get around the
  // checks on the task.
  await assert.rejects(admin.patch('medication-task-amounts', amountId, { amount: '2' }), { code: 403 });

  // a correction of the prescription: what is in the cup is no longer right
  const prepared = await dose();
  await step(dana, prepared.id, 'pop', { amounts });
  const [schedule] = (await admin.find('medication-schedules', { medicationId: prepared.medication.id })).data;
  const schedules = [{ id: schedule.id, dose: { value: '10' } }];
  // `editMedication` corrects the prescription instead of replacing it by a new version. The cup
  // holds 20 mg and 10 mg are now prescribed, so it has to be prepared again.
  await admin.patch('medications', prepared.medication.id, { schedules }, { $actions: [{ editMedication: true }] });
  await assert.rejects(step(dana, prepared.id, 'pass'), { code: 409, message: /^Example has changed since/ });
});
