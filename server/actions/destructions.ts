/*
 * Holds the rules for items set aside for destruction and for the records that gather them. A
 * record is created with its items, moves to `waiting-for-witness` when one person destroys them,
 * and to `destroyed` when another witnesses it. `checkStep` guards these moves for people, then
 * the record's rule passes the result on to items and packages as the server, which the checks for
 * people let through. Deleting a record before it is `destroyed` undoes its effects on both.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { quantityIn } from '../../src/core/doses/package-ledger.ts';
import type { MedicationDestruction, MedicationDestructionItem } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import { countEmptied, uncountEmptied } from './medications/emptied-packages.ts';
import { checkOwnStep, checkWitness } from './medications/witness.ts';

const pending = { status: 'ready-for-destruction', medicationDestructionId: null } as const;

/** Whoever destroys an item signs for what it was when they did. */
function checkPending({ session }: Call, item: { medicationDestructionId: string | null } | null) {
  // A record patches its own items as the server, so the server must get through. On creation
  // there is no earlier item and nothing to refuse.
  if (item?.medicationDestructionId && !session.isServer)
    throw new Conflict('This item is on a destruction record and can no longer be changed.');
}

/** Packages that go as a whole are out of use as soon as they are destroyed, and back if that is taken back. */
function emptyPackages(call: Call, { id }: { id: string }, before: string | null, emptyOn: string | null) {
  const whole = { medicationDestructionId: id, emptyOnDestroy: true };
  for (const { medicationInventoryItemId, amountTypeId, amount } of call.list('medicationDestructionItems', whole)) {
    // Only packages whose `emptyOn` still equals `before` are touched. One that was emptied at
    // another time keeps its date, both when the items are destroyed and when that is taken back.
    for (const item of call.list('medicationInventoryItems', { id: medicationInventoryItemId, emptyOn: before })) {
      // The destroyed amount is counted only if it is measured in the same way as the package.
      if (!emptyOn) uncountEmptied(call, item);
      else if (amountTypeId === item.amountTypeId) countEmptied(call, item, quantityIn(amount));
      call.asServer().patch('medicationInventoryItems', item.id, { emptyOn, isEmpty: !!emptyOn });
    }
  }
}

/** A package can't lose more than it ever held. */
function checkContents(call: Call, { medicationInventoryItemId: id, amountTypeId, amount }: MedicationDestructionItem) {
  const [item] = id ? call.list('medicationInventoryItems', { id, $eager: { counts: true } }) : [];
  if (!item?.amount || item.amountTypeId !== amountTypeId) return;
  const counted = item.counts.map((count) => Number(count.resolvedQuantity ?? count.countedQuantity));
  // A count may have found more than the package's own amount, so the largest number decides: with
  // an amount of 30 and counts of 28 and 32, 32 passes and 33 doesn't.
  const most = Math.max(Number(item.amount), ...counted);
  if (Number(amount) > most) throw new Conflict(`This package held only ${most}.`);
}

/** Two phones may set the same package aside, which would be destroyed twice on paper. */
function checkWhole(call: Call, { id, medicationInventoryItemId }: MedicationDestructionItem) {
  // The item itself is left out, or it would conflict with its own saved state.
  const whole = { id: { $ne: id }, medicationInventoryItemId, emptyOnDestroy: true };
  if (medicationInventoryItemId && call.count('medicationDestructionItems', whole))
    throw new Conflict('This package is already set aside for destruction.');
}

/** Two people may correct one item at once: its resident and its medication would no longer belong together. */
function checkOrigin(call: Call, item: MedicationDestructionItem) {
  const { residentId, medicationId, medicationInventoryItemId } = item;
  const [medication] = medicationId ? call.list('medications', { id: medicationId }) : [];
  if (medication && residentId && medication.residentId !== residentId)
    throw new BadRequest('This medication belongs to another resident.');
  const [source] = medicationInventoryItemId
    ? call.list('medicationInventoryItems', { id: medicationInventoryItemId })
    : [];
  // Matched by batch, not by the medication's id. If either side is empty or not found, nothing is
  // compared.
  if (medication && source && source.medicationBatchId !== medication.batchId)
    throw new BadRequest('This package belongs to another medication.');
}

function checkRemoval(_: Call, { status }: { status: string }) {
  if (status === 'destroyed') throw new Conflict("A completed destruction can't be deleted or reopened.");
}

const order = ['ready-for-destruction', 'waiting-for-witness', 'destroyed'];

/** Gathered, destroyed by one, witnessed by another. Each step is signed once, by who takes it, and nothing else is. */
function checkStep(
  call: Call,
  before: MedicationDestruction | null,
  after: MedicationDestruction,
  items: readonly string[] | undefined,
) {
  if (!before && !items?.length) throw new BadRequest('Choose at least one item to destroy.');
  if (before && items) throw new Conflict('Nothing can be added to a destruction record.');
  // Statuses are compared by their place in `order`, and a new record counts as -1. So it can only
  // start at 0, and from 1 the only step leads to 2.
  const [from, to] = [before ? order.indexOf(before.status) : -1, order.indexOf(after.status)];
  // This refuses the way back from `destroyed`. From `waiting-for-witness` it passes, and the
  // check for a single step below refuses instead.
  if (before && to < from) checkRemoval(call, before);
  const isStep = to === from + 1;
  const [isDestroying, isWitnessing] = [isStep && to === 1, isStep && to === 2];
  if (before && !isDestroying && !call.may('medication.destructions.update'))
    throw new Forbidden("You don't have permission to update or witness destructions");
  if (!isStep && to !== from)
    throw new BadRequest('One person must destroy these items, then another must witness it.');
  // A new record is compared with empty signatures, so it can't arrive already signed.
  const isSigned = isChanged(before ?? unsigned, after, 'performedBy', 'performedAt');
  const isWitnessed = isChanged(before ?? unsigned, after, 'witnessedBy', 'witnessedAt');
  if ((isSigned && !isDestroying) || (isWitnessed && !isWitnessing))
    throw new Conflict('Someone else has already destroyed these items.');
  // Until somebody has destroyed the items, the method is open. Then only that person may change
  // it, and once witnessed, nobody.
  if (before && !isDestroying && isChanged(before, after, 'method')) {
    if (before.status === 'destroyed')
      throw new Conflict("This destruction was witnessed. Its method can't be changed any more.");
    if (before.performedBy && before.performedBy !== call.author)
      throw new Forbidden('Only the person who destroyed these items can change the method.');
  }
  if (isDestroying) {
    after.performedBy ??= call.author;
    if (!after.method?.trim()) throw new BadRequest('Choose a method of destruction.');
    checkOwnStep(call, null, after.performedBy);
  }
  if (isWitnessing) after.witnessedBy ??= call.author;
  const witness = { by: [after.performedBy], permission: 'medication.destructions.update' } as const;
  // Runs on every save by a person, not just when witnessing, and after missing names are filled
  // in.
  checkWitness(call, before, after, witness);
}
const unsigned = { performedBy: null, performedAt: null, witnessedBy: null, witnessedAt: null };

export default {
  records: {
    medicationDestructionItems: {
      rule(call, before, after) {
        if (isChanged(before, after, 'amount', 'medicationInventoryItemId')) checkContents(call, after);
        // The server stops here and keeps the status and record it has set. Further down,
        // `pending` would take the item off the record that is just claiming it.
        if (call.session.isServer) return void (after.status ??= pending.status);
        checkPending(call, before);
        if (isChanged(before, after, 'residentId', 'medicationId', 'medicationInventoryItemId'))
          checkOrigin(call, after);
        if (after.emptyOnDestroy && isChanged(before, after, 'emptyOnDestroy', 'medicationInventoryItemId'))
          checkWhole(call, after);
        // People can't choose an item's status or record: a new item starts as pending, an
        // existing one keeps its status. `checkPending` has already refused items that are on a
        // record.
        Object.assign(after, pending, before && { status: before.status });
      },
      removal: checkPending,
    },
    medicationDestructions: {
      defaults: { status: 'ready-for-destruction' },
      body: {
        items(call, { id }, items) {
          for (const itemId of items) {
            const item = call.get('medicationDestructionItems', itemId);
            if (item.medicationDestructionId === id) continue;
            if (item.status !== pending.status) throw new Conflict('One of these items is already on another record.');
            call.asServer().patch('medicationDestructionItems', itemId, {
              status: 'to-be-destroyed',
              medicationDestructionId: id,
            });
          }
        },
      },
      rule(call, before, after, { items }) {
        if (!call.session.isServer) checkStep(call, before, after, items);
        if (!isChanged(before, after, 'status')) return;
        const now = new Date().toISOString();
        // Packages get exactly the time of `performedAt` as their `emptyOn`, because the removal
        // below finds them by it.
        if (after.status === 'waiting-for-witness') emptyPackages(call, after, null, (after.performedAt ??= now));
        if (after.status !== 'destroyed') return;
        after.witnessedAt ??= now;
        const signed = { medicationDestructionId: after.id };
        call.asServer().patchAll('medicationDestructionItems', signed, { status: 'destroyed' });
      },
      removal(call, record) {
        checkRemoval(call, record);
        // Packages come first: `emptyPackages` finds the items by their record, and the next line
        // takes them off it.
        if (record.status === 'waiting-for-witness') emptyPackages(call, record, record.performedAt, null);
        call.asServer().patchAll('medicationDestructionItems', { medicationDestructionId: record.id }, pending);
      },
      actions: {
        destroyMedicationDestructionItems(_, { status }) {
          if (status !== 'destroyed') throw new Conflict('Nobody has witnessed this destruction yet.');
        },
      },
    },
  },
} satisfies Area;
