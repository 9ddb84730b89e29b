import { BadRequest, Conflict } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { MedicationInventoryItem } from '../../src/data/entities/records.ts';
import { isChanged } from '../records/relations.ts';

/** Marks an ordered item as received. */
function receive(call: Call, { medicationBatchId }: MedicationInventoryItem, medicationOrderItemId: string) {
  const { status } = call.get('medicationOrderItems', medicationOrderItemId, { medicationBatchId });
  if (status === 'received') throw new Conflict('This item was already received.');
  call.asServer().patch('medicationOrderItems', medicationOrderItemId, {
    status: 'received',
    receivedAt: new Date().toISOString(),
  });
  const ordered = { batchId: medicationBatchId, active: true, needsOrdering: true };
  call.patchAll('medications', ordered, { needsOrdering: false });
}

/** Records that say what became of a package. */
const used = ['medicationInventoryItemCounts', 'medicationTaskAmounts', 'prnAmounts'] as const;

export default {
  records: {
    medicationInventoryItems: {
      defaults: { isCurrent: false, isEmpty: false },
      // whoever gives the doses says which package they come from
      permissions: {
        isCurrent: ['medication.tasks.create', 'medication.inventory.create', 'medication.inventory.update'],
      },
      fixed: ['medicationBatchId', 'itemNumber', 'medicationOrderItemId'],
      rule(call, before, after) {
        const { medicationId } = after;
        if (medicationId && isChanged(before, after, 'medicationId')) {
          const { batchId } = call.get('medications', medicationId);
          if ((after.medicationBatchId ??= batchId) !== batchId)
            throw new BadRequest('This package belongs to another medication.');
        }
        const { medicationBatchId } = after;
        if (!before) {
          const numbers = call.list('medicationInventoryItems', { medicationBatchId }).map((one) => one.itemNumber);
          after.itemNumber = Math.max(0, ...numbers) + 1;
          if (after.medicationOrderItemId) receive(call, after, after.medicationOrderItemId);
        }
        // only one item is in use at a time
        if (!after.isCurrent || before?.isCurrent) return;
        call.patchAll('medicationInventoryItems', { medicationBatchId, isCurrent: true }, { isCurrent: false });
      },
      removal(call, { id: medicationInventoryItemId }) {
        const isUsed = used.some((key) => call.count(key, { medicationInventoryItemId }));
        if (isUsed && !call.session.isServer)
          throw new Conflict("This package was counted or given from, so it can't be deleted. Mark it as empty.");
      },
    },
  },
} satisfies Area;
