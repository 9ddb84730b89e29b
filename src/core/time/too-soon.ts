import { DateTime } from 'luxon';
import { occurrences } from './occurrences';

/** Longer than any rhythm that is prescribed. */
const YEAR = { days: 400 };

/**
 * Whether fewer days lie between what was done last and what is due next than the new schedules ever have between two: what was
 * done on Thursday, once a week, would be done again on Friday. Both are the times that it was or is due at.
 */
export function isTooSoon(last: string, next: string, schedules: readonly object[], zone: string) {
  const dayOf = (time: string) =>
    DateTime.fromISO(time, { zone }).startOf('day').setZone('utc', { keepLocalTime: true }).toMillis() / 86_400_000;
  const at = DateTime.fromISO(next, { zone });
  const days = schedules
    .flatMap((schedule) => occurrences(schedule, at.minus(YEAR), at.plus(YEAR)))
    .map(dayOf)
    .sort((one, other) => one - other);
  const gap = dayOf(next) - dayOf(last);
  // several times on one day say nothing about the days between
  return !days.some((day, index) => {
    const usual = day - days[index - 1]!;
    return usual <= gap && usual > 0 === gap > 0;
  });
}
