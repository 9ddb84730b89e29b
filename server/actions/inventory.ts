import { BadRequest, Conflict } from '@feathersjs/errors';
import { isSameStrength } from '../../src/core/doses/with-units.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Medication, MedicationInventoryItem } from '../../src/data/entities/records.ts';
import type { Records } from '../records/record-types.ts';
import { isChanged } from '../records/relations.ts';
import { countEmptied, uncountEmptied } from './medications/emptied-packages.ts';
import { prescribedNow } from './medications/in-force.ts';
import { isOrderedAhead, OPEN, takeBackReceipt } from './orders.ts';

/** Returns whether it was on the list of what needs ordering. */
function takeOffList(call: Call, batchId: string) {
  const flagged = { batchId, active: true, needsOrdering: true };
  const isFlagged = call.count('medications', flagged) > 0;
  call.patchAll('medications', flagged, { needsOrdering: false });
  return isFlagged;
}

/** Marks an ordered item as received. */
function receive(call: Call, { medicationBatchId }: MedicationInventoryItem, medicationOrderItemId: string) {
  const ordered = call.get('medicationOrderItems', medicationOrderItemId, { medicationBatchId });
  if (ordered.status === 'received') throw new Conflict('This item was already received.');
  call.asServer().patch('medicationOrderItems', medicationOrderItemId, {
    status: 'received',
    receivedAt: new Date().toISOString(),
  });
  if (!isOrderedAhead(call, ordered)) takeOffList(call, medicationBatchId);
}

/**
 * What a new package is for, whether it is typed from its label or comes with a pharmacy's message. It closes the oldest order
 * that waits for its medication, of its strength if there is one. Without an order, the medication still needs no ordering any
 * more, unless the package is for a planned change: it doesn't bring what the resident takes until then.
 */
function meetNeed(call: Call, item: Records['medicationInventoryItems']) {
  const { medicationBatchId, strength } = item;
  const open = {
    medicationBatchId,
    status: { $in: OPEN },
    $sort: { createdAt: 1 },
    $eager: { medication: true },
  } as const;
  const waiting = call.list('medicationOrderItems', open);
  const isOf = (one?: Medication | null) => !!one && isSameStrength(strength, one.strength, one.measurementId);
  const prescribed = prescribedNow(call, medicationBatchId);
  const isAhead = !isOf(prescribed?.version) && !!prescribed?.planned.some(({ version }) => isOf(version));
  const ordered =
    waiting.find(({ medication }) => isOf(medication)) ??
    waiting.find((item) => !isAhead && !isOrderedAhead(call, item));
  item.medicationOrderItemId = ordered?.id ?? null;
  item.endedNeed = !ordered && !isAhead && takeOffList(call, medicationBatchId);
}

/** Records that say that a package was counted. A count that was deleted has left a movement. */
const counted = ['medicationInventoryItemCounts', 'medicationInventoryMovements'] as const;
const used = [...counted, 'medicationTaskAmounts', 'prnAmounts'] as const;

/** Whoever changes what was in a counted package makes what is missing disappear. */
function checkCounted(call: Call, before: MedicationInventoryItem, after: MedicationInventoryItem) {
  const isOther =
    isChanged(before, after, 'amount', 'amountTypeId') ||
    (after.amountTypeId === 'total' && isChanged(before, after, 'amountMeasurementId'));
  const of = { medicationInventoryItemId: after.id };
  const wasCounted = counted.some((key) => call.asServer().count(key, of));
  if (isOther && wasCounted)
    throw new Conflict(
      "This package was counted, so its quantity can't be changed. The next count goes on from the last.",
    );
}

/** Its tablets would be expected again, and missing in the next count. */
function checkDestroyed(call: Call, { id }: MedicationInventoryItem) {
  const signed = { $in: ['waiting-for-witness', 'destroyed'] } as const;
  const whole = { medicationInventoryItemId: id, emptyOnDestroy: true, 'medicationDestruction.status': signed };
  const [destroyed] = call.asServer().list('medicationDestructionItems', whole);
  if (!destroyed) return;
  const wayOut =
    destroyed.status === 'destroyed'
      ? 'Add what is still there as a new inventory item.'
      : 'If that is wrong, delete its destruction record.';
  throw new Conflict(`This package was destroyed. ${wayOut}`);
}

export default {
  records: {
    medicationInventoryItems: {
      defaults: { isCurrent: false, isEmpty: false },
      // whoever gives the doses says which package they come from
      permissions: {
        isCurrent: ['medication.tasks.create', 'medication.inventory.create', 'medication.inventory.update'],
        dispensedAmount: [],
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
          const { isServer, isCopying } = call.session;
          if (!after.medicationOrderItemId && !isServer && !isCopying) meetNeed(call, after);
          if (after.medicationOrderItemId) receive(call, after, after.medicationOrderItemId);
        } else if (isChanged(before, after, 'amount')) after.dispensedAmount = null; // they enter what it held
        if (before && !call.session.isServer) {
          if (isChanged(before, after, 'strength')) after.hasPrescribedStrength = null;
          checkCounted(call, before, after);
          if (before.emptyOn && !after.emptyOn) {
            checkDestroyed(call, after);
            uncountEmptied(call, after);
          }
          if (!before.emptyOn && after.emptyOn) countEmptied(call, before);
        }
        // only one item is in use at a time
        if (!after.isCurrent || before?.isCurrent) return;
        call.patchAll('medicationInventoryItems', { medicationBatchId, isCurrent: true }, { isCurrent: false });
      },
      removal(call, item) {
        const medicationInventoryItemId = item.id;
        const isUsed = used.some((key) => call.asServer().count(key, { medicationInventoryItemId }));
        if (isUsed && !call.session.isServer)
          throw new Conflict("This package was counted or given from, so it can't be deleted. Mark it as empty.");
        // the pharmacy may send its message again, which can be accepted then
        call.asServer().patchAll('proposedChanges', { medicationInventoryItemId }, { medicationInventoryItemId: null });
        takeBackReceipt(call, item);
      },
    },
  },
} satisfies Area;
