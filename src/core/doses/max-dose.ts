import type { Dose } from '../schemas/dose.schema';
import { isAtMost, isComparable, times } from './arithmetic';
import { amountsNamed, isConcreteDose, isLogDependencyDose, type MeasuredMedication } from './dose';
import { Exact } from './exact';
import { type Measurement, readDose } from './reading';
import { formatDose } from './texts';

/** Nobody takes more doses than that in one period. */
const MOST_DOSES = 50;

interface Limited extends MeasuredMedication {
  dose?: Dose | null;
  doseMeasurementId?: Measurement;
  maxDose?: string | null;
}

/** All amounts that a dose may have, whatever a log says. */
export const amountsIn = (dose: Dose | null | undefined) =>
  isLogDependencyDose(dose)
    ? dose.rules.flatMap(({ action }) => (action.dose ? amountsNamed(action.dose) : []))
    : isConcreteDose(dose)
      ? amountsNamed(dose)
      : [];

/**
 * What is wrong with a maximum that can't be meant: "3000" are mg, but the dose is in tablets. Texts that can't be read or
 * compared are for other checks.
 */
export function impossibleMaximum({ dose, doseMeasurementId: unit, maxDose, formId }: Limited): string | undefined {
  const max = readDose(maxDose, unit);
  const doses = amountsIn(dose).flatMap((text) => {
    const reading = readDose(text, unit);
    return max && reading && isComparable(reading, max) ? [{ text, reading }] : [];
  });
  if (!max || !doses.length) return undefined;
  const most = Exact.from(MOST_DOSES)!;
  const isTooLow = !doses.some(({ reading }) => isAtMost(reading, max));
  if (!isTooLow && doses.some(({ reading }) => isAtMost(max, times(reading, most)))) return undefined;
  const [named] = [...doses].sort((a, b) => (isAtMost(a.reading, b.reading) === isTooLow ? -1 : 1));
  const [limit, amount] = [maxDose, named!.text].map((text) => formatDose(text, unit, formId));
  return `The maximum is ${limit}, but a dose is ${amount}`;
}
