import { BadRequest, Conflict } from '@feathersjs/errors';
import type { MedicationDestructionItem } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import { checkWitness } from './medications/witness.ts';

const pending = { status: 'ready-for-destruction', medicationDestructionId: null } as const;

/** Whoever destroys an item signs for what it was when they did. */
function checkPending({ session }: Call, item: { medicationDestructionId: string | null } | null) {
  if (item?.medicationDestructionId && !session.isServer)
    throw new Conflict("This item is on a destruction record and can't be changed any more.");
}

/** Packages that go as a whole are out of use as soon as they are destroyed, and back if that is taken back. */
function emptyPackages(call: Call, { id }: { id: string }, before: string | null, emptyOn: string | null) {
  for (const item of call.list('medicationDestructionItems', { medicationDestructionId: id, emptyOnDestroy: true })) {
    const which = { id: item.medicationInventoryItemId, emptyOn: before };
    call.asServer().patchAll('medicationInventoryItems', which, { emptyOn, isEmpty: !!emptyOn });
  }
}

/** A package can't lose more than it ever held. */
function checkContents(call: Call, { medicationInventoryItemId: id, amountTypeId, amount }: MedicationDestructionItem) {
  const [item] = id ? call.list('medicationInventoryItems', { id, $eager: { counts: true } }) : [];
  if (!item?.amount || item.amountTypeId !== amountTypeId) return;
  const counted = item.counts.map((count) => Number(count.resolvedQuantity ?? count.countedQuantity));
  const most = Math.max(Number(item.amount), ...counted);
  if (Number(amount) > most) throw new Conflict(`This package held only ${most}.`);
}

/** Two phones may set the same package aside, which would be destroyed twice on paper. */
function checkWhole(call: Call, { id, medicationInventoryItemId }: MedicationDestructionItem) {
  const whole = { id: { $ne: id }, medicationInventoryItemId, emptyOnDestroy: true };
  if (medicationInventoryItemId && call.count('medicationDestructionItems', whole))
    throw new Conflict('This package is already set aside for destruction.');
}

function checkRemoval(_: Call, { status }: { status: string }) {
  if (status === 'destroyed') throw new Conflict("A completed destruction can't be deleted or reopened.");
}

export default {
  records: {
    medicationDestructionItems: {
      rule(call, before, after) {
        if (isChanged(before, after, 'amount', 'medicationInventoryItemId')) checkContents(call, after);
        if (call.session.isServer) return void (after.status ??= pending.status);
        checkPending(call, before);
        if (after.emptyOnDestroy && isChanged(before, after, 'emptyOnDestroy', 'medicationInventoryItemId'))
          checkWhole(call, after);
        Object.assign(after, pending, before && { status: before.status });
      },
      removal: checkPending,
    },
    medicationDestructions: {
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
      rule(call, before, after, changes) {
        if (before && after.status !== 'destroyed') checkRemoval(call, before);
        if (before?.status === 'waiting-for-witness' && changes.status === 'waiting-for-witness')
          throw new Conflict('Somebody else has destroyed these already.');
        checkWitness(after, after.performedBy);
        const isDestroyed = after.status === 'waiting-for-witness' || after.status === 'destroyed';
        if (isDestroyed) after.performedAt ??= new Date().toISOString();
        const wasDestroyed = before?.status === 'waiting-for-witness';
        if (isDestroyed && !wasDestroyed) emptyPackages(call, after, null, after.performedAt);
        if (wasDestroyed && !isDestroyed) emptyPackages(call, after, before.performedAt, null);
        if (after.status === 'destroyed' && !(after.performedBy && after.witnessedBy))
          throw new BadRequest('Enter two different people: one who destroys, one who witnesses.');
      },
      removal(call, record) {
        checkRemoval(call, record);
        if (record.status === 'waiting-for-witness') emptyPackages(call, record, record.performedAt, null);
        call.asServer().patchAll('medicationDestructionItems', { medicationDestructionId: record.id }, pending);
      },
      actions: {
        destroyMedicationDestructionItems(call, { id, status }) {
          if (status !== 'destroyed') throw new Conflict('Nobody has witnessed this destruction yet.');
          const items = { medicationDestructionId: id };
          call.asServer().patchAll('medicationDestructionItems', items, { status: 'destroyed' });
        },
      },
    },
  },
} satisfies Area;
