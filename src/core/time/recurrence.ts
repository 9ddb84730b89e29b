import { DateTime } from 'luxon';
import { Options, RRule } from 'rrule';
import { DateInput, FacilityTime } from './facility-time';
import { MONTHS, RecurrenceSchedule, timeOfDay } from './recurrence-schedule';

/*
 * Any rule that calendars know, such as every second Tuesday, with its next and last time. No page has such rules yet: the
 * doses and care tasks that are due come from `occurrences.ts`, the renewals of documents from `documents/renewal.ts`.
 * Unlike these, it skips the 31st in shorter months.
 */

/** A stored schedule may lack any field. */
type Schedule = Partial<RecurrenceSchedule>;

const FREQUENCIES = { yearly: RRule.YEARLY, monthly: RRule.MONTHLY, weekly: RRule.WEEKLY, daily: RRule.DAILY };
const WEEKDAYS = { mo: RRule.MO, tu: RRule.TU, we: RRule.WE, th: RRule.TH, fr: RRule.FR, sa: RRule.SA, su: RRule.SU };

function oneOf<T>(table: Record<string, T>, key: string, what: string): T {
  if (!Object.hasOwn(table, key)) throw new Error(`Unrecognized ${what}: ${key}`);
  return table[key]!;
}

/** The engine expects `undefined` instead of an empty list. */
const ifAny = <T>(list: T[]) => (list.length ? list : undefined);

/**
 * The engine knows no time zones. It gets the facility's clock time as if it were UTC, and its results are converted
 * back in the same way. So a dose at 8:00 stays at 8:00 when the clocks change.
 */
const toEngine = (dateTime: DateTime) => dateTime.setZone('utc', { keepLocalTime: true }).startOf('second').toJSDate();
const fromEngine = (date: Date, ft: FacilityTime) =>
  ft.convertDateTimeKeepingLocalTime(DateTime.fromJSDate(date, { zone: 'utc' }));

/** One rule for each time of day. */
export function scheduleToRules(schedule: Schedule, ft: FacilityTime): RRule[] {
  const { freq, interval, wkst, dtstart, until, count, byWeekday, byMonth, byMonthDay, bySetPos, byWeekNo } = schedule;
  const read = (date?: DateInput) => (date ? toEngine(ft.createDateTime(date)) : undefined);
  const rule: Partial<Options> = {
    freq: oneOf(FREQUENCIES, freq ?? 'daily', 'frequency'),
    dtstart: read(dtstart),
    interval: interval ?? 1,
    wkst: wkst ? oneOf(WEEKDAYS, wkst, 'weekday') : undefined,
    count,
    until: read(until),
    bysetpos: bySetPos,
    bymonth: ifAny(MONTHS.flatMap((month, index) => (byMonth?.[month] ? [index + 1] : []))),
    bymonthday: byMonthDay,
    byweekno: byWeekNo,
    byweekday: ifAny(Object.entries(WEEKDAYS).flatMap(([key, day]) => (byWeekday?.[key as 'mo'] ? [day] : []))),
    bysecond: 0,
    tzid: 'utc',
  };
  return (schedule.times ?? []).map(({ time }) => {
    const at = timeOfDay(time);
    if (!at) throw new Error(`Invalid time: ${time}`);
    return new RRule({ ...rule, byhour: at.hour, byminute: at.minute }, true);
  });
}

const DAY = 86_400_000;

/**
 * The engine walks through all days since the start, which may be years ago. Without a count it can start shortly
 * before the moment.
 */
function startingNear(rule: RRule, moment: Date) {
  const { freq, interval, dtstart, count } = rule.options;
  const length = freq === RRule.DAILY ? interval * DAY : interval * 7 * DAY;
  const skipped = Math.floor((+moment - +dtstart) / length) - 10;
  if (count || freq < RRule.WEEKLY || skipped <= 0) return rule;
  return new RRule({ ...rule.origOptions, dtstart: new Date(+dtstart + skipped * length) }, true);
}

function nearest(direction: 'after' | 'before', schedule: Schedule, ft: FacilityTime, date?: DateInput) {
  if (!schedule.dtstart) return [];
  const moment = ft.createDateTime(date);
  const sign = direction === 'after' ? 1 : -1;

  const search = (rule: RRule) => {
    // Starts a day earlier, because the facility's clock shows an hour twice or not at all when the clocks change.
    let found = rule[direction](toEngine(moment.minus({ days: sign })));
    while (found) {
      const at = fromEngine(found, ft);
      if (sign * (+at - +moment) > 0) return at;
      found = rule[direction](found);
    }
    return undefined;
  };

  return scheduleToRules(schedule, ft).flatMap((rule) => {
    const near = startingNear(rule, toEngine(moment));
    // The previous occurrence may be further back than the search began.
    const found = search(near) ?? (direction === 'before' && near !== rule ? search(rule) : undefined);
    return found ?? [];
  });
}

export const nextOccurrenceAfter = (schedule: Schedule, ft: FacilityTime, date?: DateInput) =>
  DateTime.min(...nearest('after', schedule, ft, date));
export const lastOccurrenceBefore = (schedule: Schedule, ft: FacilityTime, date?: DateInput) =>
  DateTime.max(...nearest('before', schedule, ft, date));
