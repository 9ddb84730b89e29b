import { Amount, toldLike, totalOf } from '../../../core/doses/amounts';
import { sum } from '../../../core/doses/arithmetic';
import { type Limits, tooMuch } from '../../../core/doses/as-needed-limits';
import { amountsNamed } from '../../../core/doses/dose';
import { periodLength } from '../../../core/doses/max-dose-periods';
import type { DoseElsewhere } from '../../../data/entities/records';
import type { PrnGraph } from './prn';

export type EarlierDose = DoseElsewhere & Partial<Pick<PrnGraph, 'id' | 'giver' | 'editedBy'>>;

const timeOf = ({ givenAt }: Pick<EarlierDose, 'givenAt'>) => Date.parse(givenAt);

/**
 * "1,500 mg": the total given since the current period began, in the unit of the limit. Each dose is read with its own
 * prescription version.
 */
export function givenInPeriod(earlier: readonly EarlierDose[], limits: Limits, now: number, { context }: PrnGraph) {
  const doses = earlier.filter((dose) => dose.amounts.length && timeOf(dose) > now - periodLength(limits));
  const totals = doses.flatMap((dose) => totalOf(dose.amounts, dose.context) ?? []);
  const total = totals.length === doses.length ? sum(totals) : undefined;
  if (!doses.length) return 'nothing';
  return total ? toldLike(limits.maxDose, total, context) : 'unknown';
}

/** The time from which the smallest dose no longer exceeds the maximum. `undefined` if it doesn't now. */
export function fullUntil(earlier: readonly EarlierDose[], limits: Limits, now: number, dose: PrnGraph) {
  const { strength } = dose.context.medication;
  const [amount] = dose.inForce.dose ? amountsNamed(dose.inForce.dose) : [];
  const least: Amount[] = amount ? [{ amountTypeId: 'total', amount, strength: strength ?? null }] : [];
  const isFull = (moment: number) => !!tooMuch(least, earlier, limits, moment, dose.context);
  const ends = earlier.map((one) => timeOf(one) + periodLength(limits)).filter((end) => end > now);
  return isFull(now) ? ends.sort((a, b) => a - b).find((end) => !isFull(end)) : undefined;
}
