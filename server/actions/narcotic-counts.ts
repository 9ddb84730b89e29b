import { Conflict, Forbidden } from '@feathersjs/errors';
import { countStatus, movedBetween, total } from '../../src/core/doses/package-ledger.ts';
import type { MedicationInventoryItemCount } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { sentence } from '../records/outdated.ts';
import { isChanged } from '../records/relations.ts';
import { keepHistory, keepHistoryOfTask, movements } from './medications/package-history.ts';
import { checkWitness } from './medications/witness.ts';

type Count = MedicationInventoryItemCount;

const isOpen = (count: Count) => ['counted', 'discrepancy'].includes(countStatus(count));

/** "Dana Ortiz witnessed this count at 8:05 PM." */
function lastChange(call: Call, count: Count) {
  const steps = [
    [count.resolvedBy, 'resolved this count', count.resolvedAt],
    [count.witnessedBy, 'witnessed this count', count.witnessedAt],
    [count.countedBy, 'counted this package', count.countedAt],
  ] as const;
  const [who, did, at] = steps.find(([, , at]) => at)!;
  return sentence(call, who, did, at);
}

const steps = [
  ['countedAt', 'countedQuantity'],
  ['witnessedAt', 'witnessedQuantity'],
  ['resolvedAt', 'resolvedQuantity'],
] as const;

export default {
  records: {
    medicationInventoryItemCounts: {
      past: ['countedAt', 'witnessedAt', 'resolvedAt'],
      lastChange,
      rule(call, before, after) {
        const { medicationInventoryItemId } = after;
        const now = new Date().toISOString();
        for (const [at, quantity] of steps) if (after[quantity] != null) after[at] ??= now;
        if (!before && medicationInventoryItemId && !call.session.isServer) {
          const [pending] = call.list('medicationInventoryItemCounts', { medicationInventoryItemId }).filter(isOpen);
          if (pending) throw new Conflict(`${lastChange(call, pending)} Complete that count first.`);
          if (call.get('medicationInventoryItems', medicationInventoryItemId).emptyOn)
            throw new Conflict('This package is empty.');
        }
        const isFinished = before && !isOpen(before);
        if (isFinished && !call.may('medication.narcotic.resolve'))
          throw new Forbidden("You don't have permission to change a completed count");
        // or one person could count and settle what is missing alone
        const isResolved = after.resolvedQuantity !== null && isChanged(before, after, 'resolvedQuantity');
        if (isResolved && !call.may('medication.narcotic.resolve'))
          throw new Forbidden("You don't have permission to resolve a count");
        checkWitness(after, after.countedBy, after.createdBy);
        // the witness finds less if a dose was taken since
        if (after.witnessedAt && isChanged(before, after, 'countedAt', 'countedQuantity', 'witnessedAt')) {
          const moved = movedBetween(movements(call, medicationInventoryItemId), after.countedAt, after.witnessedAt);
          after.expectedQuantity = total([after.countedQuantity, moved]);
        }
      },
    },
    medicationTaskAmounts: {
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, amount) => keepHistory(call, amount.medicationInventoryItemId),
    },
    medicationMars: {
      rule: (call, _, after) => keepHistoryOfTask(call, after.medicationTaskId),
      removal: (call, entry) => keepHistoryOfTask(call, entry.medicationTaskId),
    },
    prnAmounts: {
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, amount) => keepHistory(call, amount.medicationInventoryItemId),
    },
    prns: {
      rule(call, before, after) {
        if (!before || !isChanged(before, after, 'givenAt')) return;
        const amounts = call.list('prnAmounts', { prnId: after.id });
        keepHistory(call, ...amounts.map((amount) => amount.medicationInventoryItemId));
      },
    },
    medicationDestructionItems: {
      rule: (call, before, after) =>
        keepHistory(call, before?.medicationInventoryItemId, after.medicationInventoryItemId),
      removal: (call, item) => keepHistory(call, item.medicationInventoryItemId),
    },
  },
} satisfies Area;
