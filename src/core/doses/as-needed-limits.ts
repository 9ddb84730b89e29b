import { type Amount, type AmountContext, totalOf } from './amounts';
import { type DoseError, maxDoseForPeriod } from './checks';
import { dosesByPeriod, periodLength } from './max-dose-periods';

/** What limits the next dose of an as-needed medication. */
export interface Limits {
  doseIntervalHours: number | null;
  maxDose: string | null;
  maxDosePeriodHours: number | null;
}
/**
 * A dose that was given. Those of all versions of a prescription count, because a changed one doesn't allow the next dose any
 * sooner. Each is read with its own version.
 */
export interface GivenDose {
  givenAt: string;
  amounts: readonly Amount[];
  context: AmountContext;
}
type Timed = Pick<GivenDose, 'givenAt'>;

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const timeOf = ({ givenAt }: Timed) => Date.parse(givenAt);

/** The time after which the next dose may be given, with the newest dose first. `undefined` if there is no limit. */
export const nextAfter = ([last]: readonly Timed[], { doseIntervalHours }: Pick<Limits, 'doseIntervalHours'>) =>
  last && doseIntervalHours ? timeOf(last) + doseIntervalHours * HOUR : undefined;

/**
 * A full interval must have passed: with an interval of four hours, a dose at 8:00 blocks the next one until after
 * 12:00.
 */
export const isTooSoon = (earlier: readonly Timed[], limits: Pick<Limits, 'doseIntervalHours'>, now: number) =>
  now <= (nextAfter(earlier, limits) ?? -1);

/**
 * The nearest other dose, before or after it, if it is closer than the prescription's interval. This happens when a dose is
 * recorded late. Times are shown in minutes, so a difference of less than a minute is tolerated.
 */
export function tooCloseTo<Dose extends Timed>(
  others: readonly Dose[],
  { doseIntervalHours }: Pick<Limits, 'doseIntervalHours'>,
  moment: string,
): Dose | undefined {
  const distance = (dose: Dose) => Math.abs(timeOf(dose) - Date.parse(moment));
  const [nearest] = others.toSorted((a, b) => distance(a) - distance(b));
  return nearest && distance(nearest) < (doseIntervalHours ?? 0) * HOUR - MINUTE ? nearest : undefined;
}

/**
 * Whether a dose is given now, as far as its time says: that can be refused. One from before has happened, and is recorded
 * after a question.
 */
export const isGivenNow = (givenAt: string | undefined, now: number) => !givenAt || now - Date.parse(givenAt) < MINUTE;

/** An error if these amounts, given at this time, would exceed the maximum for any period, with the other doses in it. */
export function tooMuch<Dose extends GivenDose>(
  amounts: readonly Amount[],
  others: readonly Dose[],
  limits: Limits,
  time: number,
  context: AmountContext,
): (DoseError & { doses: readonly Dose[] }) | undefined {
  const withAmounts = others.filter((dose) => dose.amounts.length);
  for (const doses of dosesByPeriod(time, withAmounts, periodLength(limits))) {
    const earlier = doses.map((dose) => totalOf(dose.amounts, dose.context));
    const error = maxDoseForPeriod(amounts, limits, { earlier }, context);
    if (error) return { ...error, doses };
  }
  return undefined;
}
