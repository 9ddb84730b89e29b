import { BadRequest, Conflict } from '@feathersjs/errors';
import type { MedicationDestructionItem } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged } from '../records/relations.ts';
import { checkWitness } from './medications/witness.ts';

const pending = { status: 'ready-for-destruction', medicationDestructionId: null } as const;

/** A package can't lose more than it ever held. */
function checkContents(call: Call, { medicationInventoryItemId: id, amountTypeId, amount }: MedicationDestructionItem) {
  const [item] = id ? call.list('medicationInventoryItems', { id, $eager: { counts: true } }) : [];
  if (!item?.amount || item.amountTypeId !== amountTypeId) return;
  const counted = item.counts.map((count) => Number(count.resolvedQuantity ?? count.countedQuantity));
  const most = Math.max(Number(item.amount), ...counted);
  if (Number(amount) > most) throw new Conflict(`This package held only ${most}.`);
}

function checkRemoval(_: Call, { status }: { status: string }) {
  if (status === 'destroyed') throw new Conflict("A completed destruction can't be deleted or reopened.");
}

export default {
  records: {
    medicationDestructionItems: {
      defaults: { status: pending.status },
      rule(call, before, after) {
        if (isChanged(before, after, 'amount', 'medicationInventoryItemId')) checkContents(call, after);
      },
      removal: checkRemoval,
    },
    medicationDestructions: {
      body: {
        items(call, { id }, items) {
          for (const itemId of items) {
            const item = call.get('medicationDestructionItems', itemId);
            if (item.medicationDestructionId === id) continue;
            if (item.status !== pending.status) throw new Conflict('One of these items is already on another record.');
            call.patch('medicationDestructionItems', itemId, {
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
        if (after.status === 'destroyed' && !(after.performedBy && after.witnessedBy))
          throw new BadRequest('Enter two different people: one who destroys, one who witnesses.');
      },
      removal(call, record) {
        checkRemoval(call, record);
        call.patchAll('medicationDestructionItems', { medicationDestructionId: record.id }, pending);
      },
      actions: {
        destroyMedicationDestructionItems(call, { id, status, witnessedAt }) {
          if (status !== 'destroyed') throw new Conflict('Nobody has witnessed this destruction yet.');
          for (const item of call.list('medicationDestructionItems', { medicationDestructionId: id })) {
            call.patch('medicationDestructionItems', item.id, { status: 'destroyed' });
            const from = { id: item.emptyOnDestroy ? item.medicationInventoryItemId : null, emptyOn: null };
            call.patchAll('medicationInventoryItems', from, { emptyOn: witnessedAt });
          }
        },
      },
    },
  },
} satisfies Area;
