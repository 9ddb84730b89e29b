import type { DateTime } from 'luxon';
import { type WeekdayId, WEEKDAYS } from './weekdays';

export const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'] as const;

export type Frequency = 'yearly' | 'monthly' | 'weekly' | 'daily';
type Flags<Key extends string> = Partial<Record<Key, boolean>>;

const none = <Key extends string>(keys: readonly Key[]) =>
  Object.fromEntries(keys.map((key) => [key, false])) as Record<Key, boolean>;

/** A recurrence as screens edit it. Its times are in the facility's time zone. */
export class RecurrenceSchedule {
  freq: Frequency = 'daily';
  /** Every n-th day, week, month or year. */
  interval = 1;
  dtstart?: DateTime | string;
  until?: DateTime | string;
  count?: number;
  wkst: WeekdayId = 'su';
  byWeekday: Flags<WeekdayId> = none(WEEKDAYS.map(({ id }) => id));
  byMonth: Flags<(typeof MONTHS)[number]> = none(MONTHS);
  byMonthDay?: number | number[];
  bySetPos?: number | number[];
  byWeekNo?: number | number[];
  times?: { time: string }[];

  constructor(fields: Partial<RecurrenceSchedule> = {}) {
    Object.assign(this, fields);
  }
}

/** Parses `08:00` or `8:00`. Seconds are ignored. */
export function timeOfDay(time: string) {
  const [, hour, minute] = (/^(\d+):(\d+)(:|$)/.exec(time) ?? []).map(Number);
  return hour! < 24 && minute! < 60 ? { hour: hour!, minute: minute! } : undefined;
}

/** "8:00" becomes "08:00", as time fields need it. Without a readable time, the field is empty: midnight would be a guess. */
export function withLeadingZeros(time: string) {
  const at = timeOfDay(time);
  if (!at) return '';
  return [at.hour, at.minute].map((part) => String(part).padStart(2, '0')).join(':');
}
