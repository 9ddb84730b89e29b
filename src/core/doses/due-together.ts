import { DateTime } from 'luxon';
import { occurrences } from '../time/occurrences';

interface Schedule {
  dtstart: string;
  until?: string | null;
  isActive: boolean;
  frequencyTypeId: string;
  weekInterval: number | null;
  dayInterval: number | null;
  times: readonly { time: string }[];
}

/** Days until a schedule repeats itself. */
const cycleOf = ({ frequencyTypeId, weekInterval, dayInterval }: Schedule) =>
  frequencyTypeId === 'weekdays' ? 7 * (weekInterval || 1) : frequencyTypeId === 'interval' ? dayInterval || 1 : 1;

const divisorOf = (a: number, b: number): number => (b ? divisorOf(b, a % b) : a);
/** A few years: longer cycles of two schedules would only cost time. */
const MOST_DAYS = 1000;

function firstShared(one: Schedule, other: Schedule, since: DateTime) {
  const startOf = ({ dtstart }: Schedule) => DateTime.fromISO(dtstart, { zone: since.zone });
  const [a, b] = [cycleOf(one), cycleOf(other)];
  const from = DateTime.max(since, startOf(one), startOf(other));
  const until = from.plus({ days: Math.min((a * b) / divisorOf(a, b), MOST_DAYS) });
  const theirs = new Set(occurrences(other, from, until));
  return occurrences(one, from, until).find((at) => theirs.has(at));
}

/** The first moment from then on at which several schedules of a medication are due, with all of them. */
export function dueTogether<S extends Schedule>(schedules: readonly S[], since: DateTime) {
  const active = schedules.filter(({ isActive }) => isActive);
  const [at] = active
    .flatMap((one, index) => active.slice(index + 1).flatMap((other) => firstShared(one, other, since) ?? []))
    .sort();
  if (!at) return undefined;
  const moment = DateTime.fromISO(at, { zone: since.zone });
  return { at, schedules: active.filter((schedule) => occurrences(schedule, moment, moment).length) };
}
