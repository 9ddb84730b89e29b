import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { countStatus } from '../../src/core/doses/package-ledger.ts';
import type { Client } from '../test/client.ts';
import { threePeople } from '../test/three-people.ts';
import { movements } from './medications/package-history.ts';
import { movedBetween } from '../../src/core/doses/package-ledger.ts';
import { everywhere } from '../records/access.ts';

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
async function narcotic(doses: number) {
  const { residentId } = world;
  const medication = await admin.create('medications', {
    ...{ residentId, genericName: 'Oxycodone', formId: 'tablet', strength: '5', measurementId: 'mg' },
    ...{ isNarcotic: true, doseMeasurementId: 'mg', dose: { value: '5' }, isPrn: true, statusId: 'active' },
  });
  const item = await admin.create('medication-inventory-items', {
    ...{ medicationId: medication.id, amount: '30', amountTypeId: 'qty', strength: '5', isCurrent: true },
  });
  const tasks: any[] = [];
  for (let at = 0; at < doses; at++)
    tasks.push(
      world.server.put('medicationTasks', {
        ...{ residentId, medicationId: medication.id, medicationBatchId: medication.batchId },
        scheduledFor: new Date().toISOString(),
      }),
    );
  const amounts = [{ medicationInventoryItemId: item.id, amountTypeId: 'qty', amount: '1', strength: '5' }];
  const of = { residentId, medicationId: medication.id, medicationBatchId: medication.batchId };
  const count = (who: Client, countedQuantity: number, more = {}) =>
    who.create('medication-inventory-item-counts', {
      ...{ ...of, medicationInventoryItemId: item.id, countedQuantity, ...more },
      countedBy: who === dana ? world.people['dana'] : world.people['robin'],
    });
  const witness = (who: Client, { id }: { id: string }, witnessedQuantity: number, query = {}) => {
    const witnessedBy = world.people[who === amara ? 'amara' : who === dana ? 'dana' : 'robin'];
    return who.patch('medication-inventory-item-counts', id, { witnessedQuantity, witnessedBy }, query);
  };
  return { medication, item, tasks, amounts, count, witness };
}

test('a witness who finds a tablet less agrees, if it was given since the count', async () => {
  const { tasks, amounts, count, witness } = await narcotic(2);
  const first = await count(dana, 30);
  await admin.patch('medication-tasks', tasks[0].id, { currentState: 'pass', amounts });
  assert.equal(countStatus(await witness(amara, first, 29)), 'completed');
  const second = await count(dana, 29);
  await admin.patch('medication-tasks', tasks[1].id, { currentState: 'pop', amounts });
  assert.equal(countStatus(await witness(amara, second, 29)), 'discrepancy', 'one is missing');
});

test('a dose that is recorded after a count, but was given before it, was missing there already', async () => {
  const { item, tasks, amounts, count, witness } = await narcotic(1);
  const performedAt = new Date().toISOString();
  const { witnessedAt } = await witness(amara, await count(dana, 29), 29);
  await admin.patch('medication-tasks', tasks[0].id, { currentState: 'pass', amounts, performedAt });
  const moved = world.server.work(everywhere, {}, (call) => movedBetween(movements(call, item.id), witnessedAt));
  assert.equal(moved, 0);
});

test('each step of a count happens once, and later users read who was faster', async () => {
  const { item, count, witness } = await narcotic(0);
  const first = await count(dana, 30);
  await assert.rejects(count(admin, 29), { code: 409, message: /^Dana Whitlock counted this package at .* first\.$/ });
  const alone = { resolvedQuantity: 20, resolvedBy: world.people['dana'] };
  await assert.rejects(dana.patch('medication-inventory-item-counts', first.id, alone), { code: 403 });
  const seen = { $seen: { [first.id]: { countedQuantity: 30, witnessedQuantity: null, resolvedQuantity: null } } };
  await witness(amara, first, 30, seen);
  await assert.rejects(witness(admin, first, 28, seen), { code: 409, message: /^Amara Okafor witnessed this count/ });
  await assert.rejects(dana.patch('medication-inventory-item-counts', first.id, { countedQuantity: 20 }), {
    code: 403,
  });
  await admin.patch('medication-inventory-items', item.id, { emptyOn: new Date().toISOString() });
  await assert.rejects(count(admin, 0), { code: 409, message: 'This package is empty.' });
});

test('after a day of giving, undoing, omitting, destroying and counting, a package holds what a ledger says', async () => {
  const { medication, item, tasks, amounts, count, witness } = await narcotic(6);
  const { residentId } = world;
  /** What is in the bottle, kept by hand. */
  let bottle = 30;
  const prns: string[] = [];
  const spare: string[] = [];
  const states = new Map<string, 'created' | 'pop' | 'pass' | 'returned' | 'destroyed'>();
  let seed = 7;
  const random = (below: number) => (seed = (seed * 16807) % 2147483647) % below;
  let base = { at: '', quantity: 30 };
  const done: Record<string, number> = {};

  const give = (task: any) => admin.patch('medication-tasks', task.id, { currentState: 'pass', amounts });
  for (let turn = 0; turn < 250; turn++) {
    const task = tasks[random(tasks.length)];
    const state = states.get(task.id) ?? 'created';
    const omission = { reasonId: 'refused', amounts, shouldDestroy: random(2) > 0 };
    const acts: Record<string, () => Promise<unknown>> = {
      prepare: async () => {
        if (state !== 'created') return;
        await admin.patch('medication-tasks', task.id, { currentState: 'pop', amounts });
        [bottle] = [bottle - 1, states.set(task.id, 'pop')];
      },
      give: async () => {
        if (state === 'pop') await admin.patch('medication-tasks', task.id, { currentState: 'pass' });
        else if (state === 'created') [bottle] = [bottle - 1, await give(task)];
        else return;
        states.set(task.id, 'pass');
      },
      omit: async () => {
        if (state !== 'pop') return;
        await admin.patch('medication-tasks', task.id, { currentState: 'omit', omission });
        if (!omission.shouldDestroy) bottle++;
        states.set(task.id, omission.shouldDestroy ? 'destroyed' : 'returned');
      },
      undo: async () => {
        if (state === 'created') return;
        await admin.patch('medication-tasks', task.id, { currentState: 'created' });
        if (state !== 'returned') bottle++;
        states.set(task.id, 'created');
      },
      asNeeded: async () => {
        const body = { residentId, medicationId: medication.id, reason: 'Pain', amounts };
        prns.push((await admin.create('prns', body)).id);
        bottle--;
      },
      takeBackAsNeeded: async () => {
        const id = prns.pop();
        if (!id) return;
        await admin.remove('prns', id);
        bottle++;
      },
      drop: async () => {
        const { id } = await admin.create('medication-destruction-items', {
          ...{ medicationId: medication.id, medicationInventoryItemId: item.id, residentId },
          ...{ amountTypeId: 'qty', amount: '1', strength: '5', emptyOnDestroy: false },
        });
        spare.push(id);
        bottle--;
      },
      findAgain: async () => {
        const id = spare.pop();
        if (!id) return;
        await admin.remove('medication-destruction-items', id);
        bottle++;
      },
      count: async () => {
        const made = await count(dana, bottle);
        const { witnessedAt } = await witness(amara, made, bottle);
        base = { at: witnessedAt, quantity: bottle };
      },
    };
    const names = Object.keys(acts);
    const name = names[random(names.length)]!;
    if (bottle < 3 && /prepare|give|asNeeded|drop/.test(name)) continue;
    const before = bottle;
    await acts[name]!();
    if (bottle !== before || name === 'count') done[name] = (done[name] ?? 0) + 1;
    const moved = world.server.work(everywhere, {}, (call) => movedBetween(movements(call, item.id), base.at));
    assert.equal(base.quantity + moved, bottle, `after ${name} (turn ${turn})`);
  }
  assert.equal(Object.keys(done).length, 9, JSON.stringify(done));
});

test('a whole package is set aside for destruction once', async () => {
  const { medication, item } = await narcotic(0);
  const setAside = (who: Client) =>
    who.create('medication-destruction-items', {
      ...{ residentId: world.residentId, medicationId: medication.id, medicationInventoryItemId: item.id },
      ...{ amount: '30', amountTypeId: 'qty', strength: '5', reason: 'other', emptyOnDestroy: true },
    });
  const { id } = await setAside(amara);
  await assert.rejects(setAside(admin), { code: 409, message: /already set aside/ });
  await admin.remove('medication-destruction-items', id);
  await setAside(admin);
});
