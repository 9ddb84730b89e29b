import { Conflict } from '@feathersjs/errors';
import { totalOf } from '../../../src/core/doses/amounts.ts';
import { maxDoseForPeriod } from '../../../src/core/doses/checks.ts';
import { dosesByPeriod, periodLength } from '../../../src/core/doses/max-dose-periods.ts';
import type { Medication, Prn, PrnAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { asNeededDoses } from './as-needed.ts';

const HOUR = 3_600_000;
const MINUTE = 60_000;
const timeOf = ({ givenAt }: { givenAt: string }) => Date.parse(givenAt);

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
  const { batchId, doseIntervalHours: hours } = medication;
  const others = asNeededDoses(call, medication).filter(({ id }) => id !== prn.id);
  const time = timeOf(prn);
  // forms show minutes
  const isClose = (dose: { givenAt: string }) => Math.abs(timeOf(dose) - time) < (hours ?? 0) * HOUR - MINUTE;
  if (isNew && others.some(isClose))
    throw new Conflict(
      `Doses of this medication must be at least ${hours} hours apart. Another dose is recorded too close to this time.`,
    );

  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const context = {
    medication,
    doseMeasurementId: medication.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  };
  const withAmounts = others.filter((dose) => dose.amounts.length);
  for (const doses of dosesByPeriod(time, withAmounts, periodLength(medication))) {
    const earlier = doses.map((dose) => totalOf(dose.amounts, dose.context));
    const error = maxDoseForPeriod(amounts, medication, { earlier }, context);
    if (error) throw new Conflict(error.message);
  }
}
