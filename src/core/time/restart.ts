import { DateTime } from 'luxon';
import { isReadable, occurrences } from './occurrences';

/** Days to look ahead: most schedules are due again within a week, and some only after years. */
const PERIODS = [8, 400, 4000];

/**
 * With which moment a schedule goes on whose first times are over: the next one from `now` on. `undefined` if none of its
 * times was before `over`, and `null` if none is left.
 */
export function restartOf(
  schedule: Parameters<typeof occurrences>[0],
  now: DateTime,
  over = now,
): string | null | undefined {
  if (!isReadable(schedule)) return undefined;
  const start = DateTime.fromISO(schedule['dtstart'], { zone: now.zone });
  if (start >= over || !occurrences(schedule, start, over.minus(1)).length) return undefined;
  return nextTimeOf(schedule, now);
}

/** The next time of a schedule, from `now` on. `null` if none is left. */
export function nextTimeOf(schedule: Parameters<typeof occurrences>[0], now: DateTime): string | null {
  for (const days of PERIODS) {
    const next = occurrences(schedule, now, now.plus({ days })).sort()[0];
    if (next) return next;
  }
  return null;
}

/**
 * The first time of a schedule after a moment, with which a new rhythm begins: on Tuesday, "every second Monday" is due in six
 * days, not in thirteen.
 */
export const firstTimeOf = (schedule: Parameters<typeof occurrences>[0], after: DateTime) =>
  nextTimeOf(
    { ...schedule, dtstart: after.toISO(), until: null, interval: 1, weekInterval: 1, dayInterval: 1 },
    after.plus(1),
  );
