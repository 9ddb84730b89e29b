import { DateTime } from 'luxon';
import { occurrences } from './occurrences';

/** Longer than any rhythm that is prescribed. */
const YEAR = { days: 400 };

/**
 * Tells whether fewer days lie between two moments than schedules ever have between two around a time. Each moment is the one
 * that something was or is due at.
 */
export function closerThan(schedules: readonly object[], around: DateTime) {
  const { zone } = around;
  const dayOf = (time: string) =>
    DateTime.fromISO(time, { zone }).startOf('day').setZone('utc', { keepLocalTime: true }).toMillis() / 86_400_000;
  const days = schedules
    .flatMap((schedule) => occurrences(schedule, around.minus(YEAR), around.plus(YEAR)))
    .map(dayOf)
    .sort((one, other) => one - other);
  const gaps = new Set(days.slice(1).map((day, index) => day - days[index]!));
  return (last: string, next: string) => {
    const gap = dayOf(next) - dayOf(last);
    // several times on one day say nothing about the days between
    return ![...gaps].some((usual) => usual <= gap && usual > 0 === gap > 0);
  };
}

/**
 * Whether fewer days lie between what was done last and what is due next than the new schedules ever have between two: what was
 * done on Thursday, once a week, would be done again on Friday.
 */
export const isTooSoon = (last: string, next: string, schedules: readonly object[], zone: string) =>
  closerThan(schedules, DateTime.fromISO(next, { zone }))(last, next);
