import { DateTime } from 'luxon';
import { occurrences } from '../time/occurrences';

interface Schedule {
  dtstart: string;
  isActive: boolean;
}
interface Version<S> {
  version: number;
  active: boolean;
  createdAt: string;
  schedules: readonly S[];
}

/** What a later version of the prescription says about a dose. */
export interface Replacement<S> {
  /** When it is due now. `undefined` if it was dropped. */
  dueAt?: string;
  /** Its schedule, if the time is still the same. */
  schedule?: S;
}

/** Pairs the times of one day before and after a change, the closest first: 8 PM becomes 9 PM, and 8 AM stays. */
function pairs(before: readonly string[], after: readonly string[]) {
  const found = new Map<string, string>();
  const gap = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other));
  const all = before.flatMap((one) => after.map((other) => [one, other, gap(one, other)] as const));
  for (const [one, other] of all.sort((a, b) => a[2] - b[2]))
    if (!found.has(one) && ![...found.values()].includes(other)) found.set(one, other);
  return found;
}

/**
 * How a later version of the prescription replaces a dose that was planned by an earlier one, its `own`. `undefined` while
 * the dose is still prescribed as it was planned: the earlier version applies until the later one starts. On the day of
 * the change, a dose before that start is replaced as well if it was moved to a time after it.
 */
export function replacementOf<S extends Schedule>(
  scheduledFor: string,
  own: Version<S>,
  versions: readonly Version<S>[],
  zone: string,
): Replacement<S> | undefined {
  if (own.active) return undefined;
  const inZone = (time: string) => DateTime.fromISO(time, { zone });
  const at = inZone(scheduledFor);
  const day = at.startOf('day');
  const timesOf = (schedules: readonly S[]) => {
    // from the first minute of its first day: the doses before a start at noon are needed to find the pairs
    const whole = (one: S) => ({ ...one, dtstart: inZone(one.dtstart).startOf('day').toISO() });
    return schedules.flatMap((one) => occurrences(whole(one), day, day.endOf('day')));
  };
  const later = versions.filter(({ version }) => version > own.version);
  for (const { createdAt, schedules } of later.sort((a, b) => b.version - a.version)) {
    const active = schedules.filter(({ isActive }) => isActive);
    const start = Math.min(...(active.length ? active.map(({ dtstart }) => dtstart) : [createdAt]).map(Date.parse));
    if (start > +day.endOf('day')) continue;
    const dueAt = pairs(timesOf(own.schedules), timesOf(active)).get(scheduledFor);
    if (Date.parse(scheduledFor) < start && !(dueAt && Date.parse(dueAt) >= start)) continue;
    return { dueAt, schedule: active.find((schedule) => occurrences(schedule, at, at).length) };
  }
  return undefined;
}
