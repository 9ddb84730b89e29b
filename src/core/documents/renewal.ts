import type { DateTime } from 'luxon';

/*
 * When documents have to be renewed. Doses and care tasks are due by `time/occurrences.ts`.
 */

/**
 * The renewals of a document around today, counted in months from a start such as the day of admission. The 31st stays
 * the 31st where a month has one, and is the last day of the month elsewhere.
 */
export function renewalsAround(start: DateTime, months: number, today: DateTime) {
  const renewal = (count: number) => start.plus({ months: count * months });
  const passed = 12 * (today.year - start.year) + today.month - start.month;
  let count = Math.floor(passed / months);
  if (renewal(count) > today) count--;
  // a start that is still to come is the next date, and nothing comes before it
  const latest = Math.max(count, -1);
  return {
    previous: latest < 0 ? undefined : renewal(latest),
    next: renewal(latest + 1),
    afterNext: renewal(latest + 2),
  };
}
