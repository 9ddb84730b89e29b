/*
 * Gives `removalActions` a query, the server's reply to it and a small store, and compares the ids
 * it reports as gone with the expected ones. All cases read the same store, `held`, and none
 * changes it, so their order doesn't matter. A case expects an empty list where the reply can't
 * prove that a record is missing, because a record removed by mistake would vanish from the views.
 */
import { EntityKey, forEveryEntity } from './entities';
import { Slices } from './query-test';
import { Query } from '../server/service';
import { removalActions } from './removed-records';

/**
 * The key of each record becomes its `id`. Types that aren't named get an empty slice, because the
 * code under test looks up slices by type without checking that they exist. Only `entities` is
 * filled in, hence the cast.
 */
const slicesWith = (records: { [Key in EntityKey]?: Record<string, object> }) =>
  forEveryEntity((key) => ({
    entities: Object.fromEntries(Object.entries(records[key] ?? {}).map(([id, record]) => [id, { id, ...record }])),
  })) as unknown as Slices;
/**
 * `hour` needs two digits, since times are compared as text.
 */
const dose = (residentId: string, medicationId: string, hour: number, currentState = 'created') => ({
  residentId,
  medicationId,
  currentState,
  scheduledFor: `2027-03-01T${hour}:00:00.000Z`,
});
/**
 * The records differ just enough to tell the conditions apart. `unclear` lacks most fields, so it
 * goes only where the query can be judged without them. `m1` was held before both of its doses,
 * but `m2` at 17:30, after its dose `t2` at 17:00. Packages name the `batchId` of a medication,
 * not its id. `i3` is empty, so a query for packages that aren't empty must leave it alone.
 */
const held = slicesWith({
  medicationTasks: {
    t1: dose('r1', 'm1', 16),
    t2: dose('r1', 'm2', 17),
    t3: dose('r2', 'm1', 18, 'pass'),
    unclear: { residentId: 'r1' },
  },
  medicationTaskAmounts: {
    a1: { medicationTaskId: 't1' },
    a2: { medicationTaskId: 't1' },
    a3: { medicationTaskId: 't2' },
  },
  moodLogs: { l1: { medicationTaskId: 't1' }, l2: { medicationTaskId: 't2' } },
  medications: {
    m1: { batchId: 'b1', isNarcotic: false, residentId: 'r1', heldAt: '2027-03-01T15:30:00.000Z' },
    m2: { batchId: 'b2', isNarcotic: true, heldAt: '2027-03-01T17:30:00.000Z' },
  },
  medicationInventoryItems: {
    i1: { medicationBatchId: 'b1', emptyOn: null },
    i2: { medicationBatchId: 'b2', emptyOn: null },
    i3: { medicationBatchId: 'b1', emptyOn: '2027-03-01T16:00:00.000Z', isCurrent: false },
  },
  residentContactPhones: { p1: { contactId: 'c1' } },
  activityLogs: { walk: {}, choir: {} },
  activityResidents: {
    w1: { activityLogId: 'walk', residentId: 'r1' },
    w2: { activityLogId: 'walk', residentId: 'r2' },
    c1: { activityLogId: 'choir', residentId: 'r2' },
  },
});
const ids = (...all: string[]) => all.map((id) => ({ id }));
/**
 * Without `total` the page counts as the whole answer. With 300 for a single record it is one of
 * many.
 */
const page = (data: object[], total = data.length) => ({ total, limit: 100, skip: 0, data });
/**
 * With `t2` of 17:00 as the last record of a page, only `t3` of 18:00 should have come before it.
 * `t1` of 16:00 may be on a later page, and `unclear` has no time to compare, so both stay.
 */
const newestFirst = { $sort: { scheduledFor: -1 } } as const;

// Expected ids are in the order of the store, with the queried type before its parts. The day from
// 09:00 to 10:00 at -08:00 is 17:00 to 18:00 in UTC, which includes `t2` and `t3` but not `t1`. No
// dose belongs to `r9`, so those cases test the parts alone. There `moodLog: null` proves that the
// log is gone, whereas `resident: null` next to a `residentId` proves nothing.
it.each<[why: string, EntityKey, query: Query, reply: unknown, removed: string[]]>([
  ['all of them', 'medicationTasks', {}, page(ids('t1')), ['t2', 't3', 'unclear']],
  ['one resident', 'medicationTasks', { residentId: 'r1' }, ids('t1', 'unclear'), ['t2']],
  ['one record that is as it was', 'medicationTasks', { residentId: 'r2' }, ids('t3'), []],
  [
    'a day, with the offset of the facility',
    'medicationTasks',
    { scheduledFor: { $gte: '2027-03-01T09:00:00.000-08:00', $lte: '2027-03-01T10:00:00.000-08:00' } },
    [],
    ['t2', 't3'],
  ],
  ['states', 'medicationTasks', { currentState: { $in: ['created', 'pop'] } }, ids('t2'), ['t1']],
  ['a relation', 'medicationTasks', { 'medication.isNarcotic': true }, [], ['t2']],
  [
    'a joined relation',
    'medicationTasks',
    { $joinRelation: { medication: true }, 'medication.isNarcotic': true },
    [],
    ['t2'],
  ],
  [
    'a relation that is compared with a field',
    'medicationTasks',
    { $allowRefs: true, 'medication.heldAt': { $gt: 'ref(scheduledFor)' } },
    [],
    ['t2'],
  ],
  [
    'a joined list',
    'activityLogs',
    { $joinRelation: { activityResidents: true }, 'activityResidents.residentId': 'r1' },
    [],
    ['walk'],
  ],
  ['a modifier that only adds fields', 'activityLogs', { $modify: ['acknowledgementCount'] }, [], ['walk', 'choir']],
  ['one of two', 'medicationTasks', { $or: [{ currentState: 'pass' }, { medicationId: 'm2' }] }, [], ['t2', 't3']],
  ['the first of many pages, in no known order', 'medicationTasks', {}, page(ids('t3'), 300), []],
  [
    'the newest, up to the last that came',
    'medicationTasks',
    { $limit: 1, ...newestFirst },
    page([{ id: 't2', ...dose('r1', 'm2', 17) }], 9),
    ['t3'],
  ],
  ['what only the server can judge', 'medicationTasks', { $modify: { residentGroup: ['g1'] } }, [], []],
  ['an unknown operator', 'medicationTasks', { residentId: { $ilike: 'r%' } }, [], []],
  [
    'parts that came with their owner',
    'medicationTasks',
    { residentId: 'r9', $eager: { amounts: true } },
    [{ id: 't1', amounts: ids('a1') }],
    ['a2'],
  ],
  [
    'the log of a dose, which somebody deleted',
    'medicationTasks',
    { residentId: 'r9', $eager: { moodLog: true, resident: true } },
    [{ id: 't1', moodLog: null, residentId: 'r1', resident: null }],
    ['l1'],
  ],
  [
    'some parts only',
    'medications',
    { id: 'm1', $eager: { batchInventoryItems: { $modify: ['notEmpty'] } } },
    [{ id: 'm1', batchId: 'b1', batchInventoryItems: [] }],
    ['i1'],
  ],
  [
    'some parts by a condition',
    'medications',
    { id: 'm1', $eager: { batchInventoryItems: true }, $modifyEager: { batchInventoryItems: { emptyOn: null } } },
    [{ id: 'm1', batchId: 'b1', batchInventoryItems: [] }],
    ['i1'],
  ],
  [
    'packages of all versions of a medication',
    'medications',
    { id: 'm1', $eager: { batchInventoryItems: true } },
    [{ id: 'm1', batchId: 'b1', batchInventoryItems: [] }],
    ['i1', 'i3'],
  ],
  [
    'a medication that was deleted, and its packages',
    'medications',
    { batchId: 'b1', $eager: { batchInventoryItems: true } },
    [],
    ['m1', 'i1', 'i3'],
  ],
  ['phones of a contact', 'residentContacts', { $eager: '{"phones":true}' }, [{ id: 'c1', phones: [] }], ['p1']],
])('an answer about %s tells which records are gone', (_, key, query, reply, removed) => {
  // Without a fifth argument the store counts as unchanged since the request, so no record is
  // spared for being newer than the reply.
  const actions = removalActions(key, query, reply, held) as unknown as { ids: string[] }[];
  // There is one action for each type. No two records in `held` share an id, so the flat list is
  // still unambiguous.
  expect(actions.flatMap((action) => action.ids)).toEqual(removed);
});
