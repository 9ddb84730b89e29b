import { DateTime } from 'luxon';

/*
 * When doses and care tasks are due, here and on the server. Documents are renewed by `documents/renewal.ts`.
 */

/** A schedule of a care plan or a medication: each has fields of its own. */
type Fields = Record<string, any>;

/** Consecutive numbers of days, weeks (from Sunday) and months. Without hours, clock changes don't matter. */
const dayOf = ({ year, month, day }: DateTime) => Date.UTC(year, month - 1, day) / 86_400_000;
const weekOf = (date: DateTime) => Math.floor((dayOf(date) + 4) / 7);
const monthOf = ({ year, month }: DateTime) => 12 * year + month;
const weekdays = ['su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'];

interface Rhythm {
  count: (date: DateTime) => number;
  every: (schedule: Fields) => number | null | undefined;
  fits?: (schedule: Fields, day: DateTime) => boolean;
}
/** By `frequencyTypeId`. Care plans and medications have different names for the same field. */
const rhythms: Record<string, Rhythm> = {
  daily: { count: dayOf, every: ({ interval }) => interval },
  interval: { count: dayOf, every: ({ dayInterval }) => dayInterval },
  weekdays: {
    count: weekOf,
    every: ({ interval, weekInterval }) => interval ?? weekInterval,
    fits: (schedule, day) => schedule[weekdays[day.weekday % 7]!],
  },
  monthly: {
    count: monthOf,
    every: ({ interval }) => interval,
    // in shorter months, the 31st means the last day
    fits: ({ byMonthDay }, day) => day.day === Math.min(byMonthDay, day.daysInMonth!),
  },
};

/** Times of day as instants, by zone and day. They are slow to compute, and most schedules share a few. */
const instants = new Map<string, [number, string]>();
function instant(day: DateTime, time: string) {
  const name = `${day.zoneName} ${day.toMillis()} ${time}`;
  const [hour, minute] = time.split(':').map(Number);
  if (!instants.has(name)) {
    const at = day.set({ hour, minute });
    instants.set(name, [at.toMillis(), at.toUTC().toISO()!]);
  }
  return instants.get(name)!;
}

/** Whether a text is a moment as records have it. Imported ones may be "3/5/2026" or "March". */
export const isMoment = (text: string | null | undefined): text is string =>
  !!text && /^\d{4}-/.test(text) && !isNaN(Date.parse(text));

/** Whether a schedule says when it is due. Imported ones may lack their start, or have a time such as "8 AM". */
export const isReadable = ({ dtstart, until, times }: Fields) =>
  [dtstart, until || dtstart].every(isMoment) &&
  (times ?? []).every(({ time }: { time: string }) => /^\d+:\d+(:|$)/.test(time)); // all-day tasks can have "00:60"

/**
 * Times in UTC at which a schedule is due between two moments, both included. Its times of day are in the time zone of
 * `from`, so 8:00 AM stays 8:00 AM when the clocks change.
 */
export function occurrences(schedule: Fields, from: DateTime, until: DateTime): string[] {
  if (!isReadable(schedule)) return [];
  const { count, every, fits } = rhythms[schedule.frequencyTypeId] ?? rhythms.daily!;
  const inZone = (time: string) => DateTime.fromISO(time, { zone: from.zone });
  const start = inZone(schedule.dtstart);
  const first = DateTime.max(from, start);
  const last = schedule.until ? inZone(schedule.until) : until;
  const interval = every(schedule) ?? 1;
  const found = new Set<string>();
  for (let day = first.startOf('day'); day <= until && day <= last; day = day.plus({ days: 1 })) {
    if ((count(day) - count(start)) % interval || (fits && !fits(schedule, day))) continue;
    for (const { time } of schedule.times ?? []) {
      const [at, text] = instant(day, time);
      if (at >= +first && at <= +until && at <= +last) found.add(text);
    }
  }
  return [...found];
}
