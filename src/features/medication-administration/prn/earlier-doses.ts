import { Amount, doseMeasurement, totalOf } from '../../../core/doses/amounts';
import { sum, toldIn } from '../../../core/doses/arithmetic';
import { maxDoseForPeriod } from '../../../core/doses/checks';
import { amountsNamed } from '../../../core/doses/dose';
import { formatReading } from '../../../core/doses/texts';
import type { Medication } from '../../../data/entities/records';
import type { PrnGraph } from './prn';

/**
 * What earlier doses of a prescription say about the next one. They are the doses of all its versions, newest first: a
 * prescription that was changed an hour ago doesn't make anybody need the next tablet sooner.
 */
type Earlier = readonly Pick<PrnGraph, 'givenAt'>[];
type Limits = Pick<Medication, 'doseIntervalHours' | 'maxDose' | 'maxDosePeriodHours'>;

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const timeOf = ({ givenAt }: Earlier[number]) => Date.parse(givenAt);

/** The moment after which the next dose may be given. Nothing: at any time. */
export const nextAfter = ([last]: Earlier, { doseIntervalHours }: Limits) =>
  last && doseIntervalHours ? timeOf(last) + doseIntervalHours * HOUR : undefined;

/** A full interval has to be over: with four hours between, a dose of 8:00 keeps the next one back until after 12:00. */
export const isTooSoon = (earlier: Earlier, limits: Limits, now: number) => now <= (nextAfter(earlier, limits) ?? -1);

/**
 * The dose nearest to a moment, if that is closer than the prescription wants doses to be: somebody noted down late what
 * was given between. Times are told in minutes, so one less is close enough.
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

const periodOf = ({ maxDosePeriodHours }: Limits) => (maxDosePeriodHours || 24) * HOUR;
/** Those that count towards the most that may be given until a moment. */
const inPeriod = (earlier: readonly PrnGraph[], limits: Limits, until: number) =>
  earlier.filter((dose) => dose.amounts.length && timeOf(dose) > until - periodOf(limits));

/** "1,500 mg": what was given in the period, each dose read by its own version of the prescription. */
export function givenInPeriod(earlier: readonly PrnGraph[], limits: Limits, until: number, { context }: PrnGraph) {
  const doses = inPeriod(earlier, limits, until);
  const totals = doses.flatMap((dose) => totalOf(dose.amounts, dose.context) ?? []);
  const total = totals.length === doses.length ? sum(totals) : undefined;
  if (!doses.length) return 'nothing';
  return total ? formatReading(toldIn(total, doseMeasurement(context)) ?? total, context.medication.formId) : 'unknown';
}

/** Why these amounts would be more than may be given in the period. */
export function tooMuch(
  amounts: readonly Amount[],
  earlier: readonly PrnGraph[],
  limits: Limits,
  until: number,
  { context }: PrnGraph,
) {
  const totals = inPeriod(earlier, limits, until).map((dose) => totalOf(dose.amounts, dose.context));
  return maxDoseForPeriod(amounts, limits, { earlier: totals }, context)?.message;
}

/** From when on the smallest dose is not too much any more. Nothing if it isn't now. */
export function fullUntil(earlier: readonly PrnGraph[], limits: Limits, now: number, dose: PrnGraph) {
  const { strength } = dose.context.medication;
  const [amount] = dose.inForce.dose ? amountsNamed(dose.inForce.dose) : [];
  const least: Amount[] = amount ? [{ amountTypeId: 'total', amount, strength: strength ?? null }] : [];
  const isFull = (moment: number) => !!tooMuch(least, earlier, limits, moment, dose);
  const ends = earlier.map((one) => timeOf(one) + periodOf(limits)).filter((end) => end > now);
  return isFull(now) ? ends.sort((a, b) => a - b).find((end) => !isFull(end)) : undefined;
}
