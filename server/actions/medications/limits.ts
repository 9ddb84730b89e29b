import { Conflict } from '@feathersjs/errors';
import { tooCloseTo, tooMuch } from '../../../src/core/doses/as-needed-limits.ts';
import type { Medication, Prn, PrnAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { asNeededDoses } from './as-needed.ts';

/**
 * Refuses an as-needed dose that is too close to another one, before or after it, or exceeds the maximum of any period.
 * Two phones may give it at once, so no form can check this alone. Doses of all versions of the medication count,
 * and those from before its resident moved here.
 */
export function checkLimits(
  call: Call,
  medication: Medication,
  prn: Prn,
  amounts: readonly PrnAmount[],
  isNew: boolean,
) {
  const { batchId, doseIntervalHours } = medication;
  const others = asNeededDoses(call, medication).filter(({ id }) => id !== prn.id);
  if (isNew && tooCloseTo(others, medication, prn.givenAt))
    throw new Conflict(
      `Doses of this medication must be at least ${doseIntervalHours} hours apart. Another dose is recorded too close to this time.`,
    );

  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const context = {
    medication,
    doseMeasurementId: medication.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  };
  const error = tooMuch(amounts, others, medication, Date.parse(prn.givenAt), context);
  if (error) throw new Conflict(error);
}
