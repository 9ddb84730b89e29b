import { DateTime } from 'luxon';
import { occurrences } from './occurrences';

/** Longer than any rhythm that is prescribed. */
const YEAR = { days: 400 };

const timesAround = (schedules: readonly object[], around: DateTime) =>
  schedules.flatMap((schedule) => occurrences(schedule, around.minus(YEAR), around.plus(YEAR)));

/**
 * Tells whether fewer days lie between two moments than schedules ever have between two around a time. Each moment is the one
 * that something was or is due at.
 */
export function closerThan(schedules: readonly object[], around: DateTime) {
  const { zone } = around;
  const dayOf = (time: string) =>
    DateTime.fromISO(time, { zone }).startOf('day').setZone('utc', { keepLocalTime: true }).toMillis() / 86_400_000;
  const days = timesAround(schedules, around)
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

/**
 * Whether less than a third of the time passes that the new schedules ever leave between two: done after midnight, once a day, and
 * due again at 6 AM. These are moments at which something was or will be done.
 */
export function isTooClose(last: number, next: number, schedules: readonly object[], zone: string) {
  const times = timesAround(schedules, DateTime.fromMillis(next, { zone }))
    .map((time) => Date.parse(time))
    .sort((one, other) => one - other);
  const gaps = times.slice(1).map((time, index) => time - times[index]!);
  const shortest = Math.min(...gaps.filter((gap) => gap > 0));
  // nothing can be too close to what happens once
  return shortest < Infinity && next - last < shortest / 3;
}
