import { Conflict } from '@feathersjs/errors';
import { totalOf } from '../../../src/core/doses/amounts.ts';
import { maxDoseForPeriod } from '../../../src/core/doses/checks.ts';
import { dosesByPeriod, periodLength } from '../../../src/core/doses/max-dose-periods.ts';
import type { Medication, Prn, PrnAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';

const HOUR = 3_600_000;
const MINUTE = 60_000;
const timeOf = ({ givenAt }: Pick<Prn, 'givenAt'>) => Date.parse(givenAt);

/**
 * Refuses an as-needed dose that is too close to another one, before or after it, or exceeds the maximum of any period.
 * Two phones may give it at once, so no form can check this alone. Doses of all versions of the medication count.
 */
export function checkLimits(
  call: Call,
  medication: Medication,
  prn: Prn,
  amounts: readonly PrnAmount[],
  isNew: boolean,
) {
  const { batchId, doseIntervalHours: hours } = medication;
  const $eager = { amounts: true, medication: true } as const;
  const others = call.list('prns', { medicationBatchId: batchId, id: { $ne: prn.id }, $eager });
  const time = timeOf(prn);
  // forms show minutes
  const isClose = (dose: Prn) => Math.abs(timeOf(dose) - time) < (hours ?? 0) * HOUR - MINUTE;
  if (isNew && others.some(isClose))
    throw new Conflict(
      `Doses of this medication must be at least ${hours} hours apart. Another dose is recorded too close to this time.`,
    );

  const packages = call.list('medicationInventoryItems', { medicationBatchId: batchId });
  const contextOf = (one: Medication) => ({
    medication: one,
    doseMeasurementId: one.doseMeasurementId,
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  });
  const withAmounts = others.filter((dose) => dose.amounts.length);
  for (const doses of dosesByPeriod(time, withAmounts, periodLength(medication))) {
    const earlier = doses.map((dose) => totalOf(dose.amounts, contextOf(dose.medication ?? medication)));
    const error = maxDoseForPeriod(amounts, medication, { earlier }, contextOf(medication));
    if (error) throw new Conflict(error.message);
  }
}
