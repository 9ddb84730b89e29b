/* The periods that a maximum dose applies to. This file imports nothing, so that the local server checks the same. */

const HOUR = 3_600_000;
const timeOf = ({ givenAt }: { givenAt: string }) => Date.parse(givenAt);

export const periodLength = ({ maxDosePeriodHours }: { maxDosePeriodHours: number | null }) =>
  (maxDosePeriodHours || 24) * HOUR;

/**
 * The other doses in each period that a dose of this time belongs to. A dose that is recorded late or corrected counts
 * with later ones, too, but only with those less than a period away.
 */
export function dosesByPeriod<Dose extends { givenAt: string }>(time: number, others: readonly Dose[], length: number) {
  const ends = [time, ...others.map(timeOf).filter((end) => end > time && end < time + length)];
  return ends.map((end) => others.filter((dose) => timeOf(dose) > end - length && timeOf(dose) <= end));
}
