import { Conflict } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Entry } from '../records/relations.ts';
import { checkWitness } from './medications/witness.ts';

/** What arrives for an order: the order is done when nothing of it is still to come. */
function receive(call: Call, { medicationBatchId, medicationOrderItemId }: Entry) {
  const { status, medicationOrderId } = call.get('medicationOrderItems', medicationOrderItemId, { medicationBatchId });
  if (status === 'received') throw new Conflict('This was received already.');
  call.patch('medicationOrderItems', medicationOrderItemId, {
    status: 'received',
    receivedAt: new Date().toISOString(),
  });
  if (!call.count('medicationOrderItems', { medicationOrderId, status: { $nin: ['received', 'cancelled'] } }))
    call.patch('medicationOrders', medicationOrderId, { status: 'received' });
  for (const { id } of call.list('medications', { batchId: medicationBatchId, active: true, needsOrdering: true }))
    call.patch('medications', id, { needsOrdering: false });
}

export default {
  records: {
    medicationInventoryItems: {
      rule(call, before, after) {
        if (!after) return;
        const { medicationId } = after;
        if (medicationId) after['medicationBatchId'] ??= call.get('medications', medicationId)['batchId'];
        const { medicationBatchId } = after;
        after['isCurrent'] ??= false;
        after['isEmpty'] ??= false;
        if (!before) {
          const numbers = call.list('medicationInventoryItems', { medicationBatchId }).map((one) => one['itemNumber']);
          after['itemNumber'] = Math.max(0, ...numbers) + 1;
          if (after['medicationOrderItemId']) receive(call, after);
        }
        // doses come from one item at a time
        if (!after['isCurrent'] || before?.['isCurrent']) return;
        for (const { id } of call.list('medicationInventoryItems', { medicationBatchId, isCurrent: true }))
          call.patch('medicationInventoryItems', id, { isCurrent: false });
      },
    },
    medicationInventoryItemCounts: { rule: checkWitness('countedBy') },
  },
} satisfies Area;
