/*
 * Checks over a running test server that the counts of a narcotic package agree with what its
 * records say was taken out, put back, set aside or emptied. The tests share one server and three
 * signed-in users, and call `narcotic` for a new medication and package, so that a count in one
 * test doesn't disturb the next. A count takes two steps: one person creates it with the number
 * found, then a second person patches the same record as witness. The tests then compare its
 * status, the quantity that the records expected, and what has moved since. The last big test
 * plays random turns and keeps a ledger of its own, against which the app's arithmetic is checked
 * after each turn.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import type { Client } from '../test/client.ts';
import { threePeople } from '../test/three-people.ts';
import { everywhere } from '../records/access.ts';

// not static imports, because they use files of the app: see app-files.ts
const { countStatus, isOpenDifference, movedBetween, total } = await import('../../src/core/doses/package-ledger.ts');
const { movements } = await import('./medications/package-history.ts');

/**
 * These are empty until `before` has run, so `narcotic` and the helpers below that use them may be
 * called inside tests but not while the file loads.
 */
let world: Awaited<ReturnType<typeof threePeople>>;
let admin: Client;
let dana: Client;
let amara: Client;
before(async () => {
  world = await threePeople();
  ({ admin, dana, amara } = world);
});
after(() => world.server.stop());

/** A narcotic with a package of 30 tablets, and doses that are due now. */
async function narcotic(doses: number, more: object = {}) {
  // `more` is spread last into the medication, so a test can override the defaults, for example
  // turn off `isNarcotic` or replace the dose by a schedule.
  const { residentId } = world;
  const medication = await admin.create('medications', {
    residentId,
    genericName: 'Oxycodone',
    formId: 'tablet',
    strength: '5',
    measurementId: 'mg',
    isNarcotic: true,
    isPrn: true,
    statusId: 'active',
    doseMeasurementId: 'mg',
    doseTypeId: 'range',
    dose: { min: '2.5', max: '5' },
    ...more,
  });
  const item = await admin.create('medication-inventory-items', {
    medicationId: medication.id,
    amount: '30',
    amountTypeId: 'qty',
    strength: '5',
    isCurrent: true,
  });
  // The doses are put straight into the server's records, all due now, rather than made from a
  // schedule. A test that needs a scheduled dose asks for 0 here and passes `schedules` instead.
  const tasks: any[] = [];
  for (let at = 0; at < doses; at++)
    tasks.push(
      world.server.put('medicationTasks', {
        residentId,
        medicationId: medication.id,
        medicationBatchId: medication.batchId,
        scheduledFor: new Date().toISOString(),
      }),
    );
  // One whole tablet from this package. The tests send it as the amount of a dose and derive other
  // amounts from it, so in the usual case each dose given lowers the expected quantity by exactly
  // 1.
  const amounts = [{ medicationInventoryItemId: item.id, amountTypeId: 'qty', amount: '1', strength: '5' }];
  const of = { residentId, medicationId: medication.id, medicationBatchId: medication.batchId };
  // `countedBy` comes after `more` and so can't be overridden by it. It knows two people: dana,
  // and robin for anybody else, so it suits counts by `dana` and `admin`. `witness` below tells
  // all three apart.
  const count = (who: Client, countedQuantity: number, more = {}) =>
    who.create('medication-inventory-item-counts', {
      ...of,
      medicationInventoryItemId: item.id,
      countedQuantity,
      ...more,
      countedBy: who === dana ? world.people['dana'] : world.people['robin'],
    });
  const witness = (who: Client, { id }: { id: string }, witnessedQuantity: number, query = {}) => {
    const witnessedBy = world.people[who === amara ? 'amara' : who === dana ? 'dana' : 'robin'];
    return who.patch('medication-inventory-item-counts', id, { witnessedQuantity, witnessedBy }, query);
  };
  return { medication, item, tasks, amounts, count, witness };
}

// The first count says 30, then a dose takes 1, so a witness who finds 29 agrees. The second count
// says 29, and the next dose leaves 28 by the records. A witness who still says 29 is therefore in
// conflict with them. A dose counts as taken from the package in the state `pop` just as in
// `pass`.
test('a witness who finds a tablet less agrees, if it was given since the count', async () => {
  const { tasks, amounts, count, witness } = await narcotic(2);
  const first = await count(dana, 30);
  await admin.patch('medication-tasks', tasks[0].id, { currentState: 'pass', amounts });
  assert.equal(countStatus(await witness(amara, first, 29)), 'completed');
  const second = await count(dana, 29);
  await admin.patch('medication-tasks', tasks[1].id, { currentState: 'pop', amounts });
  assert.equal(countStatus(await witness(amara, second, 29)), 'discrepancy', 'one is missing');
});

/** What moved since the latest count of a package, by its records. */
const movedSince = (item: { id: string }, { witnessedAt }: { witnessedAt: string }) =>
  world.server.work(everywhere, {}, (call) => movedBetween(movements(call, item.id), witnessedAt));

test('three thirds of a tablet are one', async () => {
  // Three times 0.3333 is 0.9999, which would leave 29.0001 tablets. The witness enters 29 and
  // must still agree, so the comparison has to tolerate what rounding a third leaves over.
  const { tasks, amounts, count, witness } = await narcotic(3);
  const first = await count(dana, 30);
  const thirds = amounts.map((one) => ({ ...one, amount: '0.3333' }));
  for (const { id } of tasks) await admin.patch('medication-tasks', id, { currentState: 'pass', amounts: thirds });
  assert.equal(countStatus(await witness(amara, first, 29)), 'completed');
});

test('what is left of a dose comes back, and not what the resident took of it', async () => {
  const { item, tasks, amounts, count, witness } = await narcotic(3);
  const first = await witness(amara, await count(dana, 30), 30);
  const of = (amount: string) => amounts.map((one) => ({ ...one, amount }));
  const moved: number[] = [];
  // Each round gives one tablet, recorded as two halves, and then turns it into an omission. With
  // 0.25 left over, 0.75 is gone. With 0.25 left over that is to be destroyed, nothing returns to
  // the package, so a full 1 is gone and the sum is -1.75. Without amounts the whole tablet comes
  // back and the sum stays. `moved.length` picks the next dose, as one number is added per round.
  for (const more of [{ amounts: of('0.25') }, { amounts: of('0.25'), shouldDestroy: true }, {}]) {
    const { id } = tasks[moved.length];
    await admin.patch('medication-tasks', id, { currentState: 'pass', amounts: [...of('0.5'), ...of('0.5')] });
    await admin.patch('medication-tasks', id, { currentState: 'omit', omission: { reasonId: 'refused', ...more } });
    moved.push(movedSince(item, first));
  }
  assert.deepEqual(moved, [-0.75, -1.75, -1.75]);
});

test('what is changed for a time before a count moved then only if the count had found it', async () => {
  const { item, tasks, amounts, count, witness } = await narcotic(4);
  const performedAt = new Date().toISOString();
  const give = (at: number) => admin.patch('medication-tasks', tasks[at].id, { currentState: 'pass', amounts });
  const giveEarlier = (at: number) =>
    admin.patch('medication-tasks', tasks[at].id, { currentState: 'pass', amounts, performedAt });
  const takeBack = (at: number) => admin.patch('medication-tasks', tasks[at].id, { currentState: 'created' });
  const countTo = async (found: number) => witness(amara, await count(dana, found), found);

  // The package started with 30 and 29 are found, so one tablet is unexplained. The first dose
  // with a time before the count explains it and moves nothing. The second has no difference left
  // to explain, so it must have left the package after the count, although it bears the same early
  // time.
  const first = await countTo(29);
  await giveEarlier(0);
  assert.equal(movedSince(item, first), 0, 'recorded late: the count had missed the tablet');
  await giveEarlier(1);
  assert.equal(movedSince(item, first), -1, 'given now, whatever its record says: the tablet was counted');
  await give(2);
  await give(3);
  // Four doses have been recorded by now, which leaves 26 of 30, but 27 are found: one tablet too
  // many. Taking back one dose explains that tablet and moves nothing. Taking back another adds a
  // tablet that the count can't have seen, hence +1.
  const second = await countTo(27);
  await takeBack(2);
  assert.equal(movedSince(item, second), 0, 'recorded by mistake: the tablet was counted');
  await takeBack(3);
  assert.equal(movedSince(item, second), 1, 'put back: the tablet was not there');
});

const earlier = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
/** What a package has lost since a count, and how many the records expected there. */
const stateAfter = async (item: { id: string }, found: { id: string; witnessedAt: string }) => [
  movedSince(item, found),
  (await admin.get('medication-inventory-item-counts', found.id)).recordedQuantity,
];

test('a corrected time changes nothing if no count was between', async () => {
  const { medication, item, amounts, count, witness } = await narcotic(0);
  const given = { residentId: world.residentId, medicationId: medication.id, reason: 'Pain', amounts };
  const { id } = await admin.sure('create', 'prns', { ...given, givenAt: earlier(20) });
  // The dose of 20 minutes ago leaves 29 by the records, yet both people find 30. Moving it to 15
  // minutes ago keeps it before this count, so neither the movement since nor the expected
  // quantity may change.
  const found = await witness(amara, await count(dana, 30), 30);
  assert.deepEqual(await stateAfter(item, found), [0, 29], 'one more than the records say');
  await admin.sure('patch', 'prns', id, { givenAt: earlier(15) });
  assert.deepEqual(await stateAfter(item, found), [0, 29]);
});

test('a dose that is undone and given again with its old time changes nothing that was counted', async () => {
  // The schedule has a single time, the current minute, on a series that starts today, so there is
  // a task to find for it. The zone is fixed so that the start of the day and the time are taken
  // from the same clock.
  const now = DateTime.now().setZone('America/Los_Angeles');
  const times = [{ time: now.toFormat('HH:mm') }];
  const schedule = { dtstart: now.startOf('day').toISO(), frequencyTypeId: 'daily', times };
  const dose = { doseTypeId: 'value', dose: { value: '5' } };
  const { medication, item, amounts, count, witness } = await narcotic(0, {
    isPrn: false,
    schedules: [{ ...schedule, ...dose }],
  });
  const [task] = (await admin.find('medication-tasks', { medicationId: medication.id, $limit: 1 })).data;
  const change = (changes: object) => admin.sure('patch', 'medication-tasks', task.id, changes);
  const give = (performedAt: string) => change({ currentState: 'pass', amounts, performedAt });
  const time = earlier(30);
  await give(time);
  const found = await witness(amara, await count(dana, 30), 30);
  assert.deepEqual(await stateAfter(item, found), [0, 29]);
  // The dose lies before the count, so undoing it corrects what the count should have expected,
  // from 29 to 30, and isn't a movement after it. Giving it again with the old time restores 29.
  // With the current time instead, the count keeps 30 and the tablet shows up as -1 since then.
  await change({ currentState: 'created' });
  assert.deepEqual(await stateAfter(item, found), [0, 30], 'it was never taken');
  await give(time);
  assert.deepEqual(await stateAfter(item, found), [0, 29]);
  await change({ currentState: 'created' });
  await give(new Date().toISOString());
  assert.deepEqual(await stateAfter(item, found), [-1, 30], 'taken after the count');
});

test('what two people find missing stays known until it is explained', async () => {
  const { item, tasks, amounts, count, witness } = await narcotic(1);
  const missing = { recordedQuantity: 30, witnessedQuantity: 28, resolvedQuantity: null };
  const first = await witness(amara, await count(dana, 28), 28);
  // Laying the expected values over the record and comparing it with itself checks just these
  // three fields; any difference in one of them would make the two objects unequal.
  assert.deepEqual({ ...first, ...missing, updatedAt: first.updatedAt }, first);
  const change = (id: string, changes: object) => admin.patch('medication-inventory-items', id, changes);
  // The amount of a package and its unit are the base of every expected quantity, so they are
  // locked once it has been counted. Other fields such as `refills` stay open. Deleting the count
  // doesn't lift the lock, and the package itself can't be removed either.
  for (const changes of [{ amount: '28' }, { amountTypeId: 'total' }])
    await assert.rejects(change(item.id, changes), { code: 409, message: /^This package was counted/ });
  await change(item.id, { refills: 3 });
  const other = await narcotic(0);
  await admin.remove('medication-inventory-item-counts', (await other.count(dana, 28)).id);
  await assert.rejects(change(other.item.id, { amount: '28' }), { code: 409 }, 'nor once the count is deleted');
  await assert.rejects(admin.remove('medication-inventory-items', other.item.id), { code: 409 });

  const second = await witness(amara, await count(dana, 28), 28);
  // The status is `completed` because two people found the same number, although 2 tablets are
  // missing by the records. The second count expects 28, not 30: it starts from what the first one
  // found, so a loss is recorded once, on the count that discovered it.
  assert.deepEqual([countStatus(first), second.recordedQuantity], ['completed', 28]);
  await admin.sure('patch', 'medication-tasks', tasks[0].id, {
    currentState: 'pass',
    amounts,
    performedAt: earlier(1),
  });
  const again = await admin.get('medication-inventory-item-counts', first.id);
  assert.equal(again.recordedQuantity, 29, 'a dose that is recorded late explains one of them');
  const resolve = (resolvedQuantity: number) =>
    admin.patch('medication-inventory-item-counts', first.id, { resolvedQuantity, notes: 'Fell into the sink' });
  // Two people agreed on 28, so nobody can settle the difference with another number such as 20.
  // Resolving at 28 accepts the loss. The first count is thereby edited after the second one was
  // made, and the third must still start from the second.
  await assert.rejects(resolve(20), { code: 400, message: /^Two people have counted 28/ });
  assert.equal(countStatus(await resolve(28)), 'resolved');
  const third = await witness(amara, await count(dana, 28), 28);
  assert.equal(third.recordedQuantity, 28, 'the later count is still the latest');
});

test('what should be left in an emptied package is witnessed and explained, whoever emptied it', async () => {
  const path = 'medication-inventory-item-counts';
  const open = async ({ id }: { id: string }) =>
    (await admin.find(path, { medicationInventoryItemId: id })).data.filter(isOpenDifference);
  const empty = (item: { id: string }, emptyOn: string | null) =>
    amara.patch('medication-inventory-items', item.id, { emptyOn, isEmpty: !!emptyOn });

  // Emptying the package creates a count by itself: 0 found, 30 expected, counted by whoever
  // emptied it. Undoing the emptying takes that count away again. The time given lies an hour
  // back, before the count of 30, and the difference is still reported.
  const { medication, item, amounts, count, witness } = await narcotic(0);
  await witness(dana, await count(admin, 30), 30);
  await empty(item, earlier(60));
  assert.equal((await open(item)).length, 1);
  await empty(item, null);
  assert.deepEqual(await open(item), [], 'it was a slip');
  await empty(item, earlier(60));
  const [left] = await open(item);
  const numbers = [left.countedQuantity, left.recordedQuantity, left.countedBy];
  assert.deepEqual(numbers, [0, 30, world.people['amara']]);
  // whoever emptied it can't make that disappear
  await assert.rejects(amara.remove(path, left.id), { code: 409 });
  await assert.rejects(amara.patch(path, left.id, { countedQuantity: 30 }), { code: 409 });
  // Amara emptied the package, so she can't be the witness of her own count. Dana's witnessing
  // confirms the 0 but leaves the difference open; it closes when somebody resolves it with an
  // explanation.
  await assert.rejects(witness(amara, left, 0), { code: 409 });
  await witness(dana, left, 0);
  await assert.rejects(amara.patch(path, left.id, { countedQuantity: 30, witnessedQuantity: 30 }), { code: 409 });
  assert.equal((await open(item)).length, 1);
  await admin.patch(path, left.id, { resolvedQuantity: 0, notes: 'Returned to the pharmacy' });
  assert.deepEqual(await open(item), []);

  // 5 are destroyed, and the others are gone as well
  const other = await narcotic(0);
  const whole = {
    residentId: world.residentId,
    medicationId: other.medication.id,
    reason: 'other',
    emptyOnDestroy: true,
  };
  // `amount` is written last so that it replaces the 1 tablet of `amounts`. With `emptyOnDestroy`
  // the package is finished once the destruction waits for its witness: 5 are accounted for and 30
  // were expected, so the count reads 5 against 30. Removing the destruction withdraws that count.
  const { id } = await amara.create('medication-destruction-items', { ...whole, ...other.amounts[0], amount: '5' });
  const record = await amara.create('medication-destructions', { items: [id] });
  await amara.patch('medication-destructions', record.id, { status: 'waiting-for-witness', method: 'Pouch' });
  assert.deepEqual(
    (await open(other.item)).map((one: any) => [one.countedQuantity, one.recordedQuantity]),
    [[5, 30]],
  );
  await amara.remove('medication-destructions', record.id);
  assert.deepEqual(await open(other.item), []);
  await amara.patch('medication-inventory-items', other.item.id, { amount: '60' }); // nobody has counted it yet

  // the last tablet is recorded late
  const last = await admin.create('medication-inventory-items', {
    medicationId: medication.id,
    amount: '1',
    amountTypeId: 'qty',
    strength: '5',
  });
  await empty(last, earlier(0));
  assert.equal((await open(last)).length, 1);
  await admin.sure('create', 'prns', {
    residentId: world.residentId,
    medicationId: medication.id,
    reason: 'Pain',
    amounts: [{ ...amounts[0], medicationInventoryItemId: last.id }],
    givenAt: earlier(2),
  });
  assert.deepEqual(await open(last), []);

  const plain = await narcotic(0, { isNarcotic: false });
  await empty(plain.item, earlier(0));
  assert.deepEqual(await open(plain.item), [], 'only narcotics are counted');
});

test('a dose that is taken back leaves a tablet to explain if its package was emptied since', async () => {
  // The bottle holds a single tablet. If the dose is given first, the records expect 0 when it is
  // emptied and nothing is open. If the bottle is emptied first, 1 is expected until the dose is
  // recorded with an earlier time. Both orders must end alike: taking the dose back leaves 0 found
  // against 1 expected.
  for (const isLate of [false, true]) {
    const { medication, tasks, amounts } = await narcotic(1);
    const bottle = { medicationId: medication.id, amount: '1', amountTypeId: 'qty', strength: '5' };
    const { id } = await admin.create('medication-inventory-items', bottle);
    const open = async () =>
      (await admin.find('medication-inventory-item-counts', { medicationInventoryItemId: id })).data
        .filter(isOpenDifference)
        .map((one: any) => [one.countedQuantity, one.recordedQuantity]);
    const taken = { currentState: 'pass', amounts: [{ ...amounts[0], medicationInventoryItemId: id }] };
    const give = (more = {}) => dana.sure('patch', 'medication-tasks', tasks[0].id, { ...taken, ...more });
    if (!isLate) await give();
    await admin.patch('medication-inventory-items', id, { emptyOn: new Date().toISOString(), isEmpty: true });
    assert.deepEqual(await open(), isLate ? [[0, 1]] : []);
    if (isLate) await give({ performedAt: earlier(30) });
    assert.deepEqual(await open(), []);
    await admin.patch('medication-tasks', tasks[0].id, { currentState: 'created' });
    assert.deepEqual(await open(), [[0, 1]]);
  }
});

test('each step of a count happens once, and later users read who was faster', async () => {
  const { item, count, witness } = await narcotic(0);
  const first = await count(dana, 30);
  await assert.rejects(count(admin, 29), { code: 409, message: /^Dana Whitlock counted this package at .* first\.$/ });
  const alone = { resolvedQuantity: 20, resolvedBy: world.people['dana'] };
  await assert.rejects(dana.patch('medication-inventory-item-counts', first.id, alone), { code: 403 });
  // `$seen` tells the server what the user's screen showed. Amara's witnessing fits it. The admin
  // then sends the same, by now outdated, picture and is refused with the name of the person who
  // was faster, instead of overwriting her number.
  const seen = { $seen: { [first.id]: { countedQuantity: 30, witnessedQuantity: null, resolvedQuantity: null } } };
  await witness(amara, first, 30, seen);
  await assert.rejects(witness(admin, first, 28, seen), { code: 409, message: /^Amara Okafor witnessed this count/ });
  await assert.rejects(dana.patch('medication-inventory-item-counts', first.id, { countedQuantity: 20 }), {
    code: 403,
  });
  await admin.patch('medication-inventory-items', item.id, { emptyOn: new Date().toISOString() });
  await assert.rejects(count(admin, 0), { code: 409, message: 'This package is empty.' });
});

test('a number is changed by whoever gave it, and later by others with their name', async () => {
  const { count, witness } = await narcotic(0);
  const change = (who: Client, { id }: { id: string }, changes: object) =>
    who.patch('medication-inventory-item-counts', id, changes);
  const counted = await count(dana, 30);
  await witness(amara, counted, 29);
  const notTheirs = { code: 403, message: /^Only (Amara Okafor|Dana Whitlock) can change this number\.$/ };
  // The numbers are 30 and 29, so the count is still in dispute. Each number can then be changed
  // by the person who gave it, and naming oneself as `countedBy` or clearing the number doesn't
  // get round that.
  for (const [who, changes] of [
    [admin, { witnessedQuantity: 30 }],
    [admin, { countedQuantity: 29 }],
    [admin, { countedBy: world.people['robin'], countedQuantity: 29 }],
    [amara, { countedQuantity: 29 }],
    [admin, { witnessedQuantity: null }],
  ] as const)
    await assert.rejects(change(who, counted, changes), notTheirs, JSON.stringify(changes));
  const earlier = new Date(Date.now() - 5 * 86_400_000).toISOString();
  for (const changes of [{ countedAt: earlier }, { witnessedAt: earlier }, { expectedQuantity: 29 }])
    await assert.rejects(change(admin, counted, changes), { code: 403 }, JSON.stringify(changes));

  // Amara corrects her own number, so no editor is noted. With that the count is completed, and
  // from then on the admin may change her number too, but is recorded in `editedBy` while
  // `witnessedBy` still names Amara.
  const completed = await change(amara, counted, { witnessedQuantity: 30 });
  assert.deepEqual([countStatus(completed), completed.editedBy], ['completed', null]);
  const { editedBy, witnessedBy } = await change(admin, counted, { witnessedQuantity: 29 });
  assert.deepEqual([editedBy, witnessedBy], [world.people['robin'], world.people['amara']]);
});

test('a correction leaves no number that two people have not found', async () => {
  const { count, witness } = await narcotic(0);
  const change = ({ id }: { id: string }, changes: object) =>
    admin.patch('medication-inventory-item-counts', id, changes);
  const first = await witness(amara, await count(dana, 28), 28);
  await change(first, { resolvedQuantity: 28, notes: 'Fell into the sink' });
  // The first count was resolved at 28. Raising both numbers to 30 alone would leave a resolution
  // that nobody had found, so `resolvedQuantity` has to change in the same request.
  const both = { countedQuantity: 30, witnessedQuantity: 30 };
  await assert.rejects(change(first, both), { code: 400, message: /^Two people have counted 30/ });
  const second = await witness(amara, await count(dana, 28), 28);
  await change(first, { ...both, resolvedQuantity: 30 });

  const third = await witness(amara, await count(dana, 28), 28);
  // whoever resolved it today would be compared with the next one
  await assert.rejects(change(second, { witnessedQuantity: 27 }), { code: 400, message: /Correct both numbers/ });
  // The second count has a later one after it, so its two numbers may only move together. The
  // third is the latest, and changing one of its numbers is allowed: 28 against 27 simply makes it
  // a discrepancy.
  await change(second, { countedQuantity: 27, witnessedQuantity: 27 });
  assert.equal(countStatus(await change(third, { witnessedQuantity: 27 })), 'discrepancy');
});

/** Numbers that are the same in every run. */
function dice(seed: number) {
  // Each number is computed from the one before it, and the product stays far below the limit of
  // exact integers. The seed must not be 0, or every number would be 0. Seed 11 gives 530981
  // first, and `random(6)` makes 5 of it.
  let last = seed;
  const random = (below: number) => (last = (last * 48271) % 2147483647) % below;
  return { random, pick: <T>(all: readonly T[]) => all[random(all.length)]! };
}

/**
 * What a user can ask for from each state that a screen may show. `omit` is a request and not a
 * state: it ends in one of the two omitted states, which lead back only to where the dose was
 * before. A state without an entry here would make `pick` throw.
 */
const steps: Record<string, string[]> = {
  created: ['pop', 'pass'],
  pop: ['pass', 'created', 'omit'],
  pass: ['pop', 'created', 'omit'],
  popOmitted: ['pop'],
  passOmitted: ['pass'],
};

test('whatever three users do at once, a package holds what a ledger says', async () => {
  const done: Record<string, number> = {};
  // The runs follow one another and share `done`, so each act has to succeed once in any of them.
  // The 11 are four changes of a dose, `as needed`, `drop`, `forgotten`, `mistaken`, `corrected`,
  // `count` and `witness`.
  for (const seed of [11, 12, 13]) await work(seed, done);
  // most of what they try on outdated screens is refused, but everything must have happened
  assert.equal(Object.keys(done).length, 11, JSON.stringify(done));
});

async function work(seed: number, done: Record<string, number>) {
  const { medication, item, tasks, amounts, count, witness } = await narcotic(8);
  const { random, pick } = dice(seed);
  const start = new Date(Date.now() - 600_000).toISOString();
  /** The ledger: tablets that are not in the bottle, by what they were taken for. */
  const out = new Map<string, number>();
  const latest = new Map<string, string>();
  const bottle = () => 30 - [...out.values()].reduce((sum, tablets) => sum + tablets, 0);
  /** Doses that were taken and not recorded, or recorded and not taken, until a count finds the difference. */
  const wrong = new Map<string, { state: 'forgotten' | 'mistaken'; at: string; isFound: boolean }>();
  // The records expect one tablet more than the bottle holds for a forgotten dose, and one less
  // for a mistaken one. With one forgotten dose the bottle has 29 and the records say 30, which is
  // 29 + 1. Once a count has found the error, its number already includes it and nothing is added.
  const unexplained = () =>
    [...wrong.values()].reduce((sum, { state, isFound }) => sum + (isFound ? 0 : state === 'forgotten' ? 1 : -1), 0);
  let base = { witnessedAt: '', witnessedQuantity: 30 };
  let pending: { id: string; countedAt: string } | undefined;

  /** Every user goes by what their own screen showed when it was last up to date. */
  const screens = [admin, amara, dana].map((user) => ({ user, states: new Map<string, string>() }));
  const look = async ({ user, states }: (typeof screens)[number]) => {
    const { data } = await user.find('medication-tasks', { medicationId: medication.id, $limit: 50 });
    for (const { id, currentState } of data) states.set(id, currentState);
  };
  for (const screen of screens) await look(screen);

  const dose = async ({ user, states }: (typeof screens)[number]) => {
    // Doses with a deliberate error are left to `err`, which has to find them as it made them. The
    // state comes from this user's screen, which `look` alone refreshes, so it may be outdated
    // even after the user's own change.
    const { id } = pick(tasks.filter((task) => !wrong.has(task.id)));
    const from = states.get(id)!;
    const shouldDestroy = random(2) > 0;
    const to = pick(steps[from]!);
    const changes = {
      currentState: to,
      ...(to === 'omit' && { omission: { reasonId: 'refused', amounts, shouldDestroy } }),
      // forms propose the scheduled time, even for a dose that is given later
      ...(from === 'created' && { amounts, ...(random(3) ? {} : { performedAt: start }) }),
      ...(to === 'created' && { amounts: [] }),
    };
    const { updatedAt } = await user.patch('medication-tasks', id, changes, {
      $seen: { [id]: { currentState: from } },
    });
    // responses to two users may arrive in another order
    if (updatedAt < (latest.get(id) ?? '')) return to;
    latest.set(id, updatedAt);
    // An omitted dose puts its whole tablet back unless it is to be destroyed; `pop` and `pass`
    // both keep it out. This runs after the request has succeeded, so a refused change leaves the
    // ledger as it was.
    out.set(id, to === 'created' || (to === 'omit' && !shouldDestroy) ? 0 : 1);
    return to;
  };
  const asNeeded = async ({ user }: (typeof screens)[number]) => {
    const [given] = [...out.keys()].filter((id) => id.startsWith('prn '));
    if (given && random(2)) {
      await admin.remove('prns', given.slice(4));
      return void out.delete(given);
    }
    // 2.5 as a total amount is half of a 5 mg tablet, hence 0.5 in the ledger. The prefix of the
    // key tells these entries from scheduled doses, and its length is what `slice` cuts off when
    // one is removed.
    const half = [{ ...amounts[0], amountTypeId: 'total', amount: '2.5' }];
    const body = { residentId: world.residentId, medicationId: medication.id, reason: 'Pain', amounts: half };
    out.set(`prn ${(await user.create('prns', body)).id}`, 0.5);
    return 'as needed';
  };
  const drop = async () => {
    const [dropped] = [...out.keys()].filter((id) => id.startsWith('dropped '));
    if (dropped && random(2)) {
      await admin.remove('medication-destruction-items', dropped.slice(8));
      return void out.delete(dropped);
    }
    const { id } = await admin.create('medication-destruction-items', {
      medicationId: medication.id,
      medicationInventoryItemId: item.id,
      residentId: world.residentId,
      amountTypeId: 'qty',
      amount: '1',
      strength: '5',
      emptyOnDestroy: false,
    });
    out.set(`dropped ${id}`, 1);
    return 'drop';
  };
  /** One user takes a tablet and forgets to record it, another records a dose that was not taken. Later they correct it. */
  const err = async () => {
    // There is at most one error at a time: a call makes one if there is none, and otherwise
    // corrects it. The correction changes the records and not the ledger, because the bottle was
    // right all along. A forgotten dose is recorded with the time at which it was really taken, so
    // that it lands before a count that already missed it.
    const [id, error] = [...wrong][0] ?? [];
    if (!id || !error) {
      const open = (await admin.find('medication-tasks', { medicationId: medication.id, currentState: 'created' }))
        .data;
      const state = pick(['forgotten', 'mistaken'] as const);
      if (!open.length) return undefined;
      if (state === 'forgotten') out.set(open[0].id, 1);
      else await admin.patch('medication-tasks', open[0].id, { currentState: 'pass', amounts });
      wrong.set(open[0].id, { state, at: new Date().toISOString(), isFound: false });
      return state;
    }
    const isForgotten = error.state === 'forgotten';
    const change = isForgotten ? { currentState: 'pass', amounts, performedAt: error.at } : { currentState: 'created' };
    await admin.patch('medication-tasks', id, change);
    wrong.delete(id);
    return 'corrected';
  };
  const countStep = async () => {
    if (!pending) {
      pending = await count(dana, bottle());
      return 'count';
    }
    const { countedAt } = pending!;
    const counted = await witness(amara, pending!, bottle());
    // An error made before the count affects both numbers alike, so they agree. One made between
    // the two steps sets the witness against the records. Such a count is removed and the older
    // base stays; after a good one, the errors known so far are contained in the new base.
    const isRight = ![...wrong.values()].some(({ at }) => at > countedAt);
    assert.equal(countStatus(counted), isRight ? 'completed' : 'discrepancy', JSON.stringify(counted));
    pending = undefined;
    if (!isRight) await admin.remove('medication-inventory-item-counts', counted.id);
    else {
      base = counted;
      for (const error of wrong.values()) error.isFound = true;
    }
    return 'witness';
  };

  for (let turn = 0; turn < 60; turn++) {
    // whoever counts a difference explains it first: if another dose was taken back, it could as well be that one
    const isCounted = [...wrong.values()].some(({ at, isFound }) => isFound || (pending && at < pending.countedAt));
    const alone = pick(isCounted ? [err, countStep] : [err, countStep, drop, countStep, undefined, undefined]);
    // Without a single act, all three users send a request at the same time. Each of them draws
    // its random numbers before its first `await`, so the order in which responses arrive doesn't
    // change who drew which number.
    const acts = alone ? [alone()] : screens.map((screen) => (random(4) ? dose(screen) : asNeeded(screen)));
    for (const result of await Promise.allSettled(acts)) {
      // 404 and 409 are what a user gets who acts on something that another has just removed or
      // changed. Any other failure ends the test.
      if (result.status === 'rejected' && ![404, 409].includes(result.reason?.code)) throw result.reason;
      if (result.status === 'fulfilled' && result.value) done[result.value] = (done[result.value] ?? 0) + 1;
    }
    if (random(2)) await look(pick(screens));
    // For example, with a base of 30, one tablet dropped and half a tablet given as needed, both
    // sides must come to 28.5.
    const expected = total([base.witnessedQuantity, movedSince(item, base)]);
    assert.equal(expected, bottle() + unexplained(), `seed ${seed}, turn ${turn}`);
  }
}

test('a medication that was counted can still be deleted with everything about it', async () => {
  const { medication, item, amounts, count, witness } = await narcotic(0);
  await admin.create('prns', { residentId: world.residentId, medicationId: medication.id, reason: 'Pain', amounts });
  await witness(amara, await count(dana, 29), 29);
  // Removing a counted package by itself is refused, but removing all versions of its medication
  // by `batchId` has to take the package along.
  await admin.remove('medications', null, { batchId: medication.batchId });
  assert.equal((await admin.find('medication-inventory-items', { id: item.id })).total, 0);
});

test('a whole package is set aside for destruction once', async () => {
  const { medication, item } = await narcotic(0);
  const setAside = (who: Client) =>
    who.create('medication-destruction-items', {
      residentId: world.residentId,
      medicationId: medication.id,
      medicationInventoryItemId: item.id,
      amount: '30',
      amountTypeId: 'qty',
      strength: '5',
      reason: 'other',
      emptyOnDestroy: true,
    });
  const { id } = await setAside(amara);
  await assert.rejects(setAside(admin), { code: 409, message: /already set aside/ });
  await admin.remove('medication-destruction-items', id);
  await setAside(admin);
});
