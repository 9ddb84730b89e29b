import { DateTime } from 'luxon';
import './luxon';

type Format = string | ((dateTime?: DateTime) => string);

/** Formats of dates and times. An unknown name is used as a pattern. */
export const DATE_FORMATS = {
  DATE: 'M/d/yyyy',
  DATE_SHORT: 'yyyy-MM-dd',
  DATE_MED: 'DD',
  DATE_MED_FULL: 'DDD',
  TIMESTAMP: "DD 'at' t",
  DATE_MONTH: 'MMM d',
  TIME_12: 'h:mm a',
  TIME_FROM_24: 'H:mm',
  TIME_24: 'HH:mm',
  MINUTE: 'm',
  /** Adds the year unless it is the current one. */
  DAY_DATE: (dateTime?: DateTime) =>
    !dateTime || dateTime.year === DateTime.now().setZone(dateTime.zone).year ? 'EEE, MMM d' : 'EEE, MMM d, y',
  DAY_LONG_DATE_LONG: 'EEEE, MMMM d, y',
  DAY_DATE_SHORT: 'EEE, MMM d',
  DAY_DATE_TIME: "EEE, LLL dd 'at' h:mm a",
  DAY_DATE_YEAR_TIME: "EEE, LLL dd, y 'at' h:mm a",
  TIME_DATE_MONTH: "h:mm a 'on' MMM d",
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

/** 13:05 becomes 1:05 PM. */
export const time12Hour = (time: string | null | undefined) =>
  time ? formatDateTime(DateTime.fromFormat(time, 'H:mm'), 'TIME_12') : '';
