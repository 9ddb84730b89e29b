import { Amount, toldLike, totalOf } from '../../../core/doses/amounts';
import { sum } from '../../../core/doses/arithmetic';
import { maxDoseForPeriod } from '../../../core/doses/checks';
import { amountsNamed } from '../../../core/doses/dose';
import { dosesByPeriod, periodLength } from '../../../core/doses/max-dose-periods';
import type { DoseElsewhere, Medication } from '../../../data/entities/records';
import type { PrnGraph } from './prn';

/**
 * Limits for the next dose that follow from earlier ones. `Earlier` contains the doses of all versions of a
 * prescription, newest first, because a changed prescription doesn't allow the next dose any sooner.
 */
type Earlier = readonly Pick<PrnGraph, 'givenAt'>[];
export type EarlierDose = DoseElsewhere & Partial<Pick<PrnGraph, 'id' | 'giver'>>;
type Limits = Pick<Medication, 'doseIntervalHours' | 'maxDose' | 'maxDosePeriodHours'>;

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const timeOf = ({ givenAt }: Earlier[number]) => Date.parse(givenAt);

/** The time after which the next dose may be given. `undefined` if there is no limit. */
export const nextAfter = ([last]: Earlier, { doseIntervalHours }: Limits) =>
  last && doseIntervalHours ? timeOf(last) + doseIntervalHours * HOUR : undefined;

/**
 * A full interval must have passed: with an interval of four hours, a dose at 8:00 blocks the next one until after
 * 12:00.
 */
export const isTooSoon = (earlier: Earlier, limits: Limits, now: number) => now <= (nextAfter(earlier, limits) ?? -1);

/**
 * The nearest other dose, if it is closer than the prescription's interval. This happens when a dose is recorded late.
 * Times are shown in minutes, so a difference of less than a minute is tolerated.
 */
export function tooCloseTo<Dose extends Earlier[number]>(
  earlier: readonly Dose[],
  { doseIntervalHours }: Limits,
  moment: string,
): Dose | undefined {
  const distance = (dose: Dose) => Math.abs(timeOf(dose) - Date.parse(moment));
  const [nearest] = earlier.toSorted((a, b) => distance(a) - distance(b));
  return nearest && distance(nearest) < (doseIntervalHours ?? 0) * HOUR - MINUTE ? nearest : undefined;
}

/** "1,500 mg": the total given since the current period began, in the unit of the limit. Each dose is read with its own prescription version. */
export function givenInPeriod(earlier: readonly EarlierDose[], limits: Limits, now: number, { context }: PrnGraph) {
  const doses = earlier.filter((dose) => dose.amounts.length && timeOf(dose) > now - periodLength(limits));
  const totals = doses.flatMap((dose) => totalOf(dose.amounts, dose.context) ?? []);
  const total = totals.length === doses.length ? sum(totals) : undefined;
  if (!doses.length) return 'nothing';
  return total ? toldLike(limits.maxDose, total, context) : 'unknown';
}

/** An error message if these amounts, given at this time, would exceed the maximum for any period. */
export function tooMuch(
  amounts: readonly Amount[],
  others: readonly EarlierDose[],
  limits: Limits,
  time: number,
  { context }: PrnGraph,
) {
  const withAmounts = others.filter((dose) => dose.amounts.length);
  for (const doses of dosesByPeriod(time, withAmounts, periodLength(limits))) {
    const earlier = doses.map((dose) => totalOf(dose.amounts, dose.context));
    const error = maxDoseForPeriod(amounts, limits, { earlier }, context);
    if (error) return error.message;
  }
  return undefined;
}

/** The time from which the smallest dose no longer exceeds the maximum. `undefined` if it doesn't now. */
export function fullUntil(earlier: readonly EarlierDose[], limits: Limits, now: number, dose: PrnGraph) {
  const { strength } = dose.context.medication;
  const [amount] = dose.inForce.dose ? amountsNamed(dose.inForce.dose) : [];
  const least: Amount[] = amount ? [{ amountTypeId: 'total', amount, strength: strength ?? null }] : [];
  const isFull = (moment: number) => !!tooMuch(least, earlier, limits, moment, dose);
  const ends = earlier.map((one) => timeOf(one) + periodLength(limits)).filter((end) => end > now);
  return isFull(now) ? ends.sort((a, b) => a - b).find((end) => !isFull(end)) : undefined;
}
