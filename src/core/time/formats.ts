import { DateTime } from 'luxon';
import './luxon';
import { timeOfDay } from './recurrence-schedule';

type Format = string | ((dateTime?: DateTime) => string);

/** Records are kept for years: dates of other years than the current one name theirs. */
const withYear = (pattern: string, ofOtherYears: string) => (dateTime?: DateTime) =>
  !dateTime || dateTime.year === DateTime.now().setZone(dateTime.zone).year ? pattern : ofOtherYears;

/** Formats of dates and times. An unknown name is used as a pattern. */
export const DATE_FORMATS = {
  DATE: 'M/d/yyyy',
  DATE_SHORT: 'yyyy-MM-dd',
  DATE_MED: 'DD',
  DATE_MED_FULL: 'DDD',
  TIMESTAMP: "DD 'at' t",
  DATE_MONTH: withYear('MMM d', 'MMM d, y'),
  DATE_MONTH_TIME: withYear("MMM d 'at' h:mm a", "MMM d, y 'at' h:mm a"),
  TIME_12: 'h:mm a',
  /** Within a sentence: no line ends between "8:00" and "PM". */
  TIME_12_WHOLE: 'h:mm\u00a0a',
  TIME_FROM_24: 'H:mm',
  TIME_24: 'HH:mm',
  MINUTE: 'm',
  DAY_DATE: withYear('EEE, MMM d', 'EEE, MMM d, y'),
  DAY_LONG_DATE_LONG: 'EEEE, MMMM d, y',
  DAY_LONG_DATE_TIME: withYear("EEEE, MMMM d, 'at' h:mm a", "EEEE, MMMM d, y, 'at' h:mm a"),
  DAY_DATE_TIME: withYear("EEE, LLL dd 'at' h:mm a", "EEE, LLL dd, y 'at' h:mm a"),
  DAY_DATE_YEAR_TIME: "EEE, LLL dd, y 'at' h:mm a",
  TIME_DATE_MONTH: withYear("h:mm a 'on' MMM d", "h:mm a 'on' MMM d, y"),
  DATE_SHORT_TIME_12: 'yyyy-MM-dd h:mm a',
  FULL_DATE_AND_TIME: "DDDD 'at' h:mm a",
  MED_MONTH_DAY_YEAR_TIME: "MMM d, yyyy 'at' h:mm a",
  DASHED_TIMESTAMP_TIMEZONE: "M-d-yyyy 'at' ttt",
  DEBUG_TIMESTAMP: "DD 'at' ttt",
  MONTH_YEAR: 'MMMM, yyyy',
} satisfies Record<string, Format>;

/** A name from the table, or any pattern. */
export type DateFormat = keyof typeof DATE_FORMATS | (string & {});

export function getDateFormat(name: DateFormat, dateTime?: DateTime): string {
  const format: Format = Object.hasOwn(DATE_FORMATS, name) ? DATE_FORMATS[name as keyof typeof DATE_FORMATS] : name;
  return typeof format === 'function' ? format(dateTime) : format;
}

export const formatDateTime = (dateTime: DateTime, name: DateFormat) =>
  dateTime.toFormat(getDateFormat(name, dateTime));

/** 13:05 becomes 1:05 PM. What can't be read is shown as it was written. */
export function time12Hour(time: string | null | undefined) {
  const at = timeOfDay(time ?? '');
  return at ? formatDateTime(DateTime.utc(2000, 1, 1, at.hour, at.minute), 'TIME_12') : (time ?? '');
}
