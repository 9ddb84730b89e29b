/*
 * Runs search queries against a real server and checks what comes back. The hook before the tests
 * starts one server, signs in one admin client and looks up one resident; the tests then share all
 * three, so records made by one test are still there for the next. Requests go through find, total
 * and create, which wrap that client, while server.put stores a record straight away where a test
 * needs a state of its own. Totals that are compared with a fixed number depend on the demo
 * records and on what earlier tests have added, so a new record can change them.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { startServer, type Client, type Server } from './client.ts';
import { eager, forms } from './nested-forms.ts';

let server: Server;
let client: Client;
let resident: any;
before(async () => {
  server = await startServer();
  [client] = (await server.signedIn('admin')) as [Client];
  // Looked up once, so its fields are those from the start. The tests take its id and ask the
  // server again for anything else.
  [resident] = (await client.find('residents', { firstName: 'Harold' })).data;
});
after(() => server.stop());
const find = (path: string, query: object) => client.find(path, query);
/**
 * $limit: 0 comes after the spread and so replaces a limit in the query. The answer is then a page
 * with its total and an empty data list, which spares loading the records.
 */
const total = async (path: string, query: object) => (await find(path, { ...query, $limit: 0 })).total;
const create = (path: string, data: object) => client.create(path, data);

// A relation without a record has to come back as null or an empty list, so undefined is what
// shows that a name was dropped. A path without records passes the inner loops unchecked, but its
// query still has to succeed.
test('every relation that a page nests is returned', async () => {
  for (const [path, asked] of Object.entries(forms))
    for (const form of asked) {
      const $eager = eager(form);
      // A rejected query becomes a failure that names the path and the form, since the server's
      // message alone would not tell which of the many forms was asked.
      const { data } = await find(path, { $eager }).catch((error) => assert.fail(`${path} ${form}: ${error.message}`));
      for (const record of data)
        for (const name of Object.keys($eager)) assert.notEqual(record[name], undefined, `${path} ${name}`);
    }
  // The form is picked by its position in the list, so moving the entries of forms.residents
  // changes what is nested here and breaks the checks below.
  const harold = await client.get('residents', resident.id, { $eager: eager(forms.residents![3]!) });
  assert.equal(harold.room.identifier, '104');
  assert.equal(harold.preferredPharmacy.name, 'Harbor Lane Pharmacy');
  assert.equal(harold.contacts[0].phones[0].type, 'mobile');
  assert.equal(harold.residentGroups.length, 2);
  assert.equal(harold.residentMedicalProfessionals[0].medicalProfessional.phones.length, 2);
});

test('a task nests its log, its inventory by batch, and null for excluded records', async () => {
  const batchId = crypto.randomUUID();
  const of = { residentId: resident.id };
  // Two medications share a batch, the second following the first through parentId. The inventory
  // below hangs on the first one, while the task is for the second, so it can be found through the
  // batch alone.
  const old = await create('medications', { ...of, brandName: 'One', batchId });
  const now = await create('medications', { ...of, brandName: 'Two', batchId, parentId: old.id });
  // One package is still in use and one was emptied in 2019. Just the first may appear in
  // batchInventoryItems, hence the length of 1 below.
  for (const emptyOn of [null, '2019-01-01T00:00:00Z'])
    await create('medication-inventory-items', { medicationId: old.id, medicationBatchId: batchId, emptyOn });
  // server.put takes the name of the collection, medicationTasks, and not the path
  // medication-tasks, and returns the stored record without a promise.
  const task = server.put('medicationTasks', {
    ...of,
    medicationId: now.id,
    scheduledFor: '2019-11-01T08:00:00-08:00',
    amounts: [{ id: null, amount: '2', amountTypeId: 'qty' }],
  });
  await create('mood-logs', { ...of, medicationTaskId: task.id, mood: 'happy' });

  const nested = await client.get('medication-tasks', task.id, { $eager: eager(forms['medication-tasks']![1]!) });
  // The strict comparison tells null from undefined: a log that doesn't exist has to be present as
  // null. The amount stays the text it was sent as.
  assert.deepEqual([nested.moodLog.mood, nested.foodLog, nested.amounts[0].amount], ['happy', null, '2']);
  assert.equal(nested.medication.batchInventoryItems.length, 1);
  const plan = await create('care-plan-items', { ...of, name: 'Walk', isActive: false });
  const careTask = server.put('careTasks', { ...of, carePlanItemId: plan.id });
  // The task does refer to a care plan item, but that one has isActive: false. The filter in the
  // form therefore has to turn the relation into null instead of leaving out the task.
  const $eager = eager('carePlanItem:m(active)');
  assert.equal((await client.get('care-tasks', careTask.id, { $eager })).carePlanItem, null);

  // Times are returned in UTC with milliseconds: 08:00 at -08:00 is 16:00Z.
  assert.equal(task.scheduledFor, '2019-11-01T16:00:00.000Z');
  // In UTC the day runs from 08:00 on November 1 to 07:59:59.999 on November 2, and the task at
  // 16:00Z lies within it. A second task on this day would break the total of 1.
  const day = { $gte: '2019-11-01T00:00:00.000-08:00', $lte: '2019-11-01T23:59:59.999-08:00' };
  assert.equal(await total('medication-tasks', { scheduledFor: day }), 1, 'bounds with an offset');
  // A colon leads from one relation to the next and the dot to the column, so this asks for the
  // status of the resident of the task's medication. $joinRelation names the same path.
  const where = { 'medication:resident.statusId': 'active', $joinRelation: { medication: { resident: true } } };
  assert.deepEqual(await find('medication-tasks', { ...where, scheduledFor: day, $limit: 0 }), {
    total: 1,
    limit: 0,
    skip: 0,
    data: [],
  });
});

test('conditions on related records return each record once', async () => {
  // The condition holds for both values, so a resident with several professionals matches through
  // several joined rows. The total and the number of different ids must both be 11, which catches
  // duplicates in the count as well as in the page.
  const shared = { 'residentMedicalProfessionals.isPrimary': { $in: [true, false] } };
  const page = await find('residents', { ...shared, $joinRelation: 'residentMedicalProfessionals' });
  assert.equal(page.total, 11);
  assert.equal(new Set(page.data.map((one: any) => one.id)).size, 11);

  // Without $joinRelation a resident who has no room is kept, so the 4 are three without a room
  // and one in room 104. Naming the relation in $joinRelation demands that a room exists, which
  // leaves 1.
  const either = { $or: [{ roomId: null }, { 'room.identifier': '104' }] };
  assert.equal(await total('residents', either), 4, 'who has no room is not lost by asking for one');
  assert.equal(await total('residents', { ...either, $joinRelation: { room: true } }), 1);

  const contacts = async (query: object) => (await client.get('residents', resident.id, query)).contacts;
  // $modifyEager narrows the nested contacts, not the residents: the resident is still found, with
  // one contact.
  const primary = { $eager: { contacts: true }, $modifyEager: { contacts: { isPrimary: true } } };
  assert.equal((await contacts(primary)).length, 1);
  const $eager = JSON.stringify({ contacts: { phones: true } });
  // The conditions apply to records two levels down, so both contacts stay and just their phones
  // are filtered away. $eager may be sent as JSON text, and a condition on pets, which $eager
  // doesn't nest, doesn't make the call fail.
  const odd = { $eager, $modifyEager: { 'contacts:phones.type': 'fax', 'contacts:pets.name': 'Rex' } };
  assert.deepEqual(
    (await contacts(odd)).map((one: any) => one.phones),
    [[], []],
  );
});

test('a count without a witness is no discrepancy', async () => {
  const packages: string[] = [];
  // Three packages are counted as 5, with the witness missing, agreeing or saying 7. In SQL a
  // comparison with null is neither true nor false, and $not doesn't change that, so the count
  // without a witness drops out and the total is 1.
  for (const witnessedQuantity of [null, 5, 7]) {
    const { id: medicationInventoryItemId } = server.put('medicationInventoryItems', {});
    packages.push(medicationInventoryItemId);
    const count = { medicationInventoryItemId, countedQuantity: 5, witnessedQuantity };
    server.put('medicationInventoryItemCounts', count);
  }
  const discrepancies = {
    medicationInventoryItemId: { $in: packages },
    $allowRefs: true,
    $not: { expectedQuantity: 'ref(witnessedQuantity)' },
    resolvedQuantity: { $null: true },
    'medicationInventoryItem.emptyOn': { $eq: null },
    $joinRelation: { medicationInventoryItem: true },
  };
  assert.equal(await total('medication-inventory-item-counts', discrepancies), 1);
});

test('the dashboard gets all its counts', async () => {
  const $gte = '2019-11-01T00:00:00-08:00';
  const $lte = '2019-11-30T23:59:59-08:00';
  const ofActive = { 'medication:resident.statusId': 'active', $joinRelation: { medication: { resident: true } } };
  const toOrder = { active: true, needsOrdering: true, statusId: { $ne: 'dc' }, 'resident.statusId': 'active' };
  // Pairs of a path and its query. They are checked for being accepted and for giving a whole
  // number as total, not for its value, so the demo records may change without breaking them.
  const counts: [string, object][] = [
    ['medications', { ...toOrder, $joinRelation: { resident: true } }],
    ['medication-tasks', { $and: [{ currentState: { $in: ['created', 'pop'] } }, { scheduledFor: { $gte, $lte } }] }],
    ['medication-tasks', { $modify: { residentGroup: ['any'] } }],
    ['prns', { response: { $null: true } }],
    [
      'care-tasks',
      { $and: [{ currentState: 'scheduled' }, { scheduledFor: { $lt: $lte } }, { scheduledFor: { $gte } }] },
    ],
    ['incident-reports', { status: { $ne: 'complete' } }],
    ['medication-inventory-items', { ...ofActive, expireDate: { $lte }, emptyOn: { $eq: null } }],
  ];
  for (const [path, query] of counts) assert.ok(Number.isInteger(await total(path, query)), path);

  const group = (await find('resident-groups', { name: 'Garden table' })).data[0].id;
  assert.equal(await total('residents', { $modify: { residentGroup: [group] } }), 4);
  const [{ id: residentId }] = (await find('residents', { firstName: 'Beatrix' })).data;
  // Two logs with a movement are followed by one whose size is no. The last movement is thus the
  // one of the 5th, although the log of the 7th is later.
  for (const [day, bmSizeId] of Object.entries({ '01': 'md', '05': 'md', '07': 'no' }))
    await create('bm-logs', { residentId, recordAt: `2026-11-${day}T10:00:00-08:00`, bmSizeId, bmTextureId: 'none' });
  const late = (cutOff: string) =>
    find('bm-logs', { residentId, $modify: { maxRecordedAt: [cutOff] }, $eager: { resident: true } });
  // The last movement, on the 5th, is after the cut-off of the 4th, so there is nothing to report.
  // With the cut-off on the 9th that same log is returned; 10:00 at -08:00 is 18:00Z.
  assert.equal((await late('2026-11-04T00:00:00Z')).total, 0);
  const [{ recordAt, resident: whose }] = (await late('2026-11-09T00:00:00Z')).data;
  assert.deepEqual([recordAt, whose.firstName], ['2026-11-05T18:00:00.000Z', 'Beatrix']);

  // a new resident has no movement to count from
  const { id: newId } = await create('residents', { firstName: 'Wanda', lastName: 'New' });
  // None of these logs has a movement, and they are saved out of order. The wait then counts from
  // the earliest, the 5th, which is before the cut-off of the 6th. Counting from the latest, the
  // 7th, would return nothing.
  for (const day of ['07', '05', '06'])
    await create('bm-logs', {
      residentId: newId,
      recordAt: `2026-11-${day}T10:00:00-08:00`,
      bmSizeId: 'no',
      bmTextureId: 'none',
    });
  const waiting = await find('bm-logs', { residentId: newId, $modify: { maxRecordedAt: ['2026-11-06T00:00:00Z'] } });
  assert.deepEqual([waiting.total, waiting.data[0].recordAt], [1, '2026-11-05T18:00:00.000Z']);

  // nor has somebody who came without a log, unless the facility doesn't record theirs
  const moved = { admissionDate: '2026-11-01T08:00:00Z', firstName: 'Nora', lastName: 'Silent' };
  const { id: silentId } = await create('residents', moved);
  // Gives the first names of those without a log, looking at the two new residents alone. The one
  // admitted on November 1 is not yet there at the cut-off of October 30, but is reported for
  // November 4. The other has logs and is in neither list.
  const never = async (cutOff: string) => {
    const query = { id: { $in: [silentId, newId] }, $modify: { withoutBmLog: [cutOff] } };
    return (await find('residents', query)).data.map(({ firstName }: { firstName: string }) => firstName);
  };
  assert.deepEqual([await never('2026-10-30T00:00:00Z'), await never('2026-11-04T00:00:00Z')], [[], ['Nora']]);
  // A new resident already has a record for the log type bm, as the test finds one without
  // creating it. Once it is removed, both modifiers, withoutBmLog and maxRecordedAt, have to pass
  // over the resident.
  for (const id of [silentId, newId]) {
    const [type] = (await find('resident-log-types', { residentId: id, logTypeId: 'bm' })).data;
    await client.remove('resident-log-types', type.id);
  }
  assert.deepEqual(await never('2026-11-04T00:00:00Z'), []);
  const ofNew = { residentId: newId, $modify: { maxRecordedAt: ['2026-11-06T00:00:00Z'] } };
  assert.equal((await find('bm-logs', ofNew)).total, 0);

  for (const [status, dueAt] of Object.entries({ new: '2020-01-01T00:00:00Z', complete: '2020-01-01T00:00:00Z' }))
    await create('documents', { name: 'Counted', status, dueAt });
  // lists leave out who has left
  const { id: leftId } = await create('residents', { firstName: 'Gone', lastName: 'Home', statusId: 'discharged' });
  await create('documents', { name: 'Counted', residentId: leftId, dueAt: '2020-01-01T00:00:00Z' });
  // Somebody on leave still belongs to the staff, while somebody who resigned has left, so just
  // the document of the first is counted.
  for (const employmentStatus of ['resigned', 'leave']) {
    const person = { firstName: 'Former', lastName: 'Colleague', email: `${employmentStatus}@example.org` };
    const { id: facilityUserId } = await create('facility-users', { ...person, employmentStatus });
    await create('documents', { name: 'Counted', facilityUserId, dueAt: '2020-01-01T00:00:00Z' });
  }
  const { data } = await find('documents', { name: 'Counted', $modify: { dashboardMetrics: [4] }, $limit: 0 });
  // Five documents have the name and three count: the complete one, the new one that is overdue,
  // and that of the colleague on leave. The last two are the urgent ones. The counts come as texts
  // and stand in place of the list, even with $limit: 0.
  assert.deepEqual(data, { completeCount: '1', urgentCount: '2', upcomingCount: '0', total: '3' });
});

test('metrics count doses and behaviors in a range of days', async () => {
  const range = ['2019-10-01T00:00:00-07:00', '2019-10-31T23:59:59-07:00'];
  const medicationBatchId = crypto.randomUUID();
  const prescribed = { residentId: resident.id, brandName: 'Three', batchId: medicationBatchId };
  const { id: medicationId } = await create('medications', prescribed);
  const of = { residentId: resident.id, medicationBatchId, medicationId };
  // Two doses given, one omitted and one still in the state created, though its time is long past;
  // the last counts as missed. That gives 2, 1 and 1.
  for (const currentState of ['pass', 'pass', 'popOmitted', 'created'])
    server.put('medicationTasks', { ...of, currentState, scheduledFor: '2019-10-09T08:00:00-07:00' });
  // One second after the end of the range. If the upper bound let it in, passedCount would be 3.
  server.put('medicationTasks', { ...of, currentState: 'pass', scheduledFor: '2019-11-01T00:00:00-07:00' });
  const query = { batchId: medicationBatchId, $modify: { metrics: range } };
  const { passedCount, omittedCount, missedCount } = (await find('medications', query)).data[0];
  assert.deepEqual([passedCount, omittedCount, missedCount], [2, 1, 1]);
  // Summer time ends in this month, so the first and the last day have different offsets.
  const november = ['2019-11-01T00:00:00-07:00', '2019-11-30T23:59:59-08:00'];
  const hold = { statusId: 'hold', heldAt: '2019-11-09T20:00:00-08:00' } as const;
  // The hold starts on the evening of the 9th. The dose of that morning was missed, the one of the
  // 10th fell into the hold, so the count is 1. It must stay 1 when the medication is discontinued
  // later on.
  for (const stop of [hold, { ...hold, statusId: 'dc', discontinuedAt: '2019-11-20T20:00:00-08:00' } as const]) {
    // The new batchId comes last and replaces the one from prescribed, which keeps these tasks out
    // of the other medications' metrics.
    const held = server.put('medications', { ...prescribed, ...stop, batchId: crypto.randomUUID() });
    for (const day of ['09', '10'])
      server.put('medicationTasks', {
        residentId: resident.id,
        medicationId: held.id,
        medicationBatchId: held.batchId,
        currentState: 'created',
        scheduledFor: `2019-11-${day}T08:00:00-08:00`,
      });
    const [{ missedCount }] = (await find('medications', { id: held.id, $modify: { metrics: november } })).data;
    assert.equal(missedCount, 1, `a hold hides only what was due during it: ${stop.statusId}`);
  }
  const [{ id: residentId }] = (await find('residents', { firstName: 'Ines' })).data;
  server.put('medicationTasks', { ...of, residentId, scheduledFor: '2019-10-10T08:00:00-07:00' });
  // This modifier answers with a plain list instead of a page. The first resident has the four
  // October tasks from above; those in November are outside the range.
  const busy = await find('residents', { $modify: { withMedTasks: range } });
  assert.deepEqual(
    busy.map(({ firstName, times }: any) => [firstName, times.length]),
    [
      ['Harold', 4],
      ['Ines', 1],
    ],
  );

  const behavior = await create('behaviors', { residentId: resident.id, name: 'Wandering' });
  // The average leaves out the missing duration: (10 + 20) / 2 = 15, where counting it as zero
  // would give 10. Occurrences add up to 3 × 2 = 6. The logs lie exactly on the start of the
  // range, which therefore has to be included.
  for (const duration of [10, 20, null])
    await create('behavior-logs', {
      residentId: resident.id,
      behaviorId: behavior.id,
      recordAt: range[0],
      occurrences: 2,
      duration,
    });
  const [metrics] = await find('behaviors', { $modify: { metrics: [resident.id, ...range] } });
  const expected = { count: 3, occurrences: 6, averageDuration: 15, averageSeverityRating: null };
  assert.deepEqual(metrics, { id: behavior.id, ...expected });
});

test('pages have no gaps, sorting ignores case, and $select keeps the keys of nested records', async () => {
  const idsOf = (records: any[]) => records.map((one) => one.id);
  const all = await find('role-permissions', { $paginate: false });
  const pages = [];
  // No $limit is sent, so the step has to equal the default size of a page. A larger step would
  // skip records and a smaller one would repeat them.
  for (let $skip = 0; $skip < all.length; $skip += 100) pages.push(...(await find('role-permissions', { $skip })).data);
  assert.deepEqual(idsOf(pages), idsOf(all));

  for (const name of ['apple', 'Zucchini', 'Banana']) await create('diets', { name });
  const query = { name: { $in: ['apple', 'Zucchini', 'Banana'] }, $select: ['diets.name'] };
  const names = async ($sort: object) => (await find('diets', { ...query, $sort })).data.map((one: any) => one.name);
  // By character codes capitals come before small letters, which would put apple last.
  assert.deepEqual(await names({ name: 1 }), ['apple', 'Banana', 'Zucchini']);
  assert.deepEqual(await names({ name: -1 }), ['Zucchini', 'Banana', 'apple']);
  const [first] = (await find('residents', { $select: ['firstName'], $eager: { room: true } })).data;
  // Just firstName was selected, but nesting the room needs roomId, and id comes along as well.
  assert.deepEqual(Object.keys(first).sort(), ['firstName', 'id', 'room', 'roomId']);
});

test('search texts match literally', async () => {
  const found = async (firstName: object) =>
    (await find('residents', { firstName })).data.map((one: any) => one.firstName);
  assert.deepEqual(await found({ $ilike: 'ro%' }), ['Rosalind']);
  // If the underscore stood for one character, as in SQL, this would find Mae. The percent sign
  // above does keep its meaning.
  assert.deepEqual(await found({ $ilike: 'Ma_' }), [], 'an underscore is an underscore');
  assert.deepEqual(await found({ $regex: '^m', $options: 'i' }), ['Mae']);
  // A long run of the same letter before an ending that can't match is the worst case for the
  // patterns below: a backtracking search would try every way to split the 60 letters into groups,
  // for each name.
  for (let count = 0; count < 20; count++) await create('diets', { name: `${'a'.repeat(60)}${count}!` });
  const from = performance.now();
  const slow = ['^(a+)+$', '^(a|a)+$'].map((pattern) => ({ name: { $regex: pattern } }));
  assert.equal(await total('diets', { $or: slow }), 0);
  assert.ok(performance.now() - from < 1000, 'no patterns stop the server');
});

test('unknown names are refused', async () => {
  // The name on the left is what the error has to mention and give as data.key; the query on the
  // right uses it in one place where a name can stand: conditions, operators, relations,
  // modifiers, columns or actions.
  const refused = {
    shoeSize: { shoeSize: 4 },
    'room.colour': { 'room.colour': 'red' },
    $near: { firstName: { $near: 'Ada' } },
    $wherever: { $wherever: 1 },
    cousins: { $eager: { cousins: true } },
    sunny: { $modify: ['sunny'] },
    wings: { $select: ['wings'] },
    makeTea: { $actions: [{ makeTea: true }] },
    "id' or 1=1 --": { "id' or 1=1 --": 1 },
  };
  for (const [name, query] of Object.entries(refused)) {
    // Both handlers go into one then, so the failure thrown by the first is not caught by the
    // second and mistaken for the expected error.
    const error = await find('residents', query).then(
      () => assert.fail(name),
      (error) => error,
    );
    assert.equal(error.className, 'bad-request', error.message);
    assert.ok(error.message.includes(name) && error.data.key === name, `${error.message}: ${name}`);
  }
  await assert.rejects(create('rooms', { colour: 'red' }), { className: 'bad-request', message: /colour/ });
  // As a value the same kind of text is allowed and simply matches nobody.
  assert.equal(await total('residents', { firstName: "' or 1=1 --" }), 0);
  for (const path of ['outbox', 'links', 'nothing']) await assert.rejects(find(path, {}), { className: 'not-found' });

  // Without an id, remove takes its records from the query. These queries don't narrow the choice
  // properly: an empty object inside $or, for instance, matches every record. They are refused so
  // that a slip in a query doesn't empty the list.
  const everything = [
    {},
    { $limit: 5 },
    { $and: [] },
    { $or: [{ name: 'Pollen' }, {}] },
    { id: {} },
    { id: null, $or: 1 },
  ];
  for (const query of everything)
    await assert.rejects(client.remove('allergies', null, query), { className: 'bad-request' }, JSON.stringify(query));
  // An empty $in is a real condition that matches nothing, so it is accepted and removes nothing.
  assert.deepEqual(await client.remove('allergies', null, { id: { $in: [] } }), []);
});

test('a search that would keep the server busy for minutes is refused at once', async () => {
  // Joining two lists multiplies them: 1,000 tasks of each kind would give a million rows for one
  // resident. Going from tasks to their resident and back to the tasks squares their number in the
  // same way.
  for (const query of [
    { $joinEager: { careTasks: true, medicationTasks: true } },
    { $joinRelation: { medicationTasks: { resident: { medicationTasks: true } } } },
    { $eager: { medicationTasks: { resident: { medicationTasks: true } } } },
  ])
    await assert.rejects(find('residents', query), { code: 400 }, JSON.stringify(query));
  // SQLite refuses this by itself, if it gets to see it
  const began = performance.now();
  // Whichever error comes is fine; what counts is that 20,000 conditions are turned down within
  // ten seconds.
  const $or = Array.from({ length: 20_000 }, (_, at) => ({ id: `${at}` }));
  await assert.rejects(find('residents', { $or }));
  assert.ok(performance.now() - began < 10_000);
});
