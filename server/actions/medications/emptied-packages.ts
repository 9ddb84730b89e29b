import { isCountable } from '../../../src/core/doses/package-ledger.ts';
import type { MedicationInventoryItem } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { prescribedNow } from './in-force.ts';
import { quantityLeft } from './package-history.ts';

/**
 * Whoever empties a narcotic package in which something should be left has counted it: `found` is what they destroy. Somebody
 * else has to witness that, and the difference waits for an explanation. Otherwise one person could make the rest disappear.
 */
export function countEmptied(caller: Call, item: MedicationInventoryItem, found = 0) {
  const call = caller.asServer();
  const { id: medicationInventoryItemId, medicationId, medicationBatchId } = item;
  const isNarcotic = prescribedNow(call, medicationBatchId)?.version.isNarcotic;
  if (!isNarcotic || !isCountable(item) || !call.setting('general.medication.inventoryCount').value) return;
  const recordedQuantity = quantityLeft(call, item);
  if (recordedQuantity <= found) return;
  const { id } = call.create('medicationInventoryItemCounts', {
    residentId: call.get('medications', medicationId).residentId,
    medicationId,
    medicationBatchId,
    medicationInventoryItemId,
    countedQuantity: found,
    countedBy: call.author,
  });
  call.patch('medicationInventoryItemCounts', id, { recordedQuantity });
}

/** The package isn't empty after all. */
export function uncountEmptied(call: Call, { id: medicationInventoryItemId }: { id: string }) {
  const unwitnessed = { witnessedQuantity: null, recordedQuantity: { $null: false } } as const;
  call.asServer().removeAll('medicationInventoryItemCounts', { medicationInventoryItemId, ...unwitnessed });
}
