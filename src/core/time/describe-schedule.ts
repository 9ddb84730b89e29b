/*
 * Puts a recurrence schedule into one line of text. Each part yields its words or something falsy,
 * and the falsy ones are dropped before joining, so missing fields leave no gaps.
 */
import { DateTime } from 'luxon';
import { capitalized } from '../helpers/capitalized';
import { formatDateTime } from './formats';
import { RecurrenceSchedule, timeOfDay } from './recurrence-schedule';

const UNITS = { daily: 'days', weekly: 'weeks', monthly: 'months', yearly: 'years' };

const setKeys = (flags: object = {}) =>
  Object.entries(flags)
    .filter(([, isSet]) => isSet)
    .map(([key]) => capitalized(key))
    .join(', ');
/**
 * Empty items give an empty text, so no lone "during" or "at" remains.
 */
const list = (before: string, items: string) => items && `${before} ${items}`;

/**
 * The date only carries the time; in UTC no clock change can shift it. A time that can't be parsed
 * is shown as it stands.
 */
function readable(time: string) {
  const at = timeOfDay(time);
  return at ? formatDateTime(DateTime.utc(2000, 1, 1, at.hour, at.minute), 'TIME_12_WHOLE') : time;
}

/** "Weekly every 2 weeks Mo, We at 8:00 AM, 8:30 PM" */
export function describeSchedule(schedule: Partial<RecurrenceSchedule>): string {
  const { freq, interval = 1, byWeekday, byMonth, byMonthDay, bySetPos, byWeekNo, times = [] } = schedule;
  // Either field may be one value or a list; `flat` makes both countable.
  if ([bySetPos ?? [], byWeekNo ?? []].flat().length) return 'Custom schedule';
  return [
    freq && capitalized(freq),
    freq && interval > 1 && `every ${interval} ${UNITS[freq]}`,
    setKeys(byWeekday),
    list('during', setKeys(byMonth)),
    list('on the days of the month:', [byMonthDay ?? []].flat().join(', ')),
    list('at', times.map(({ time }) => readable(time)).join(', ')),
  ]
    .filter(Boolean)
    .join(' ');
}
