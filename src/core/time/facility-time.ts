import { DateTime, ZoneOptions } from 'luxon';
import { logger } from '../logging/logger';
import { DATE_FORMATS, DateFormat, getDateFormat } from './formats';

/** Milliseconds since 1970, an ISO text, a text in one of our formats, or the date of a control. */
export type DateInput = string | number | Date | DateTime;
type MaybeDate = DateInput | null | undefined;

export interface ConversionOptions {
  /** Formats to try, as names of `DATE_FORMATS` or as patterns. ISO texts are always accepted. */
  parseFormatNames?: readonly DateFormat[];
  parseFormats?: readonly string[];
  /** With `keepLocalTime`, the clock time stays the same and the instant changes with the zone. */
  zoneOptions?: ZoneOptions;
  /** Treats a missing value as now. */
  createIfFalsy?: boolean;
}

/** The zone for texts without an offset. With `setZone`, a text with an offset keeps its own. */
interface Clock {
  zone?: string;
  setZone?: boolean;
}

export function parseDateTime(
  value: MaybeDate,
  parseFormats: readonly string[] = [DATE_FORMATS.TIME_12],
  clock: Clock = {},
): DateTime {
  if (value && typeof value === 'string') return readText(value, parseFormats, clock);
  if (DateTime.isDateTime(value)) return value;
  if (typeof value === 'number') return DateTime.fromMillis(value);
  if (value instanceof Date) return DateTime.fromJSDate(value);
  throw new Error(`Invalid date: ${value}, typeof date: ${typeof value}`);
}

const IS_MOMENT = /^\d{4}-\d\d-\d\dT/;
const HAS_OFFSET = /T.*(Z|[+-]\d\d(:?\d\d)?)$/i;

function readText(text: string, formats: readonly string[], clock: Clock): DateTime {
  if (String(parseInt(text, 10)) === text) {
    logger.error('Unexpected string timestamp', { date: text });
    return DateTime.fromMillis(Number(text));
  }
  // Records contain thousands of ISO texts, and trying other patterns first would be slow.
  const byFormat = IS_MOMENT.test(text) ? undefined : readByFormat(text, formats, clock);
  const read = byFormat ?? DateTime.fromISO(text, clock);
  return HAS_OFFSET.test(text) ? read : firstOf(read);
}

function readByFormat(text: string, formats: readonly string[], clock: Clock) {
  for (const format of formats) {
    try {
      return DateTime.fromFormat(text, format, clock);
    } catch {
      // try the next format
    }
  }
  return undefined;
}

/** One night of the year has 1:30 AM twice. This always returns the first one, whatever the current season. */
const firstOf = (dateTime: DateTime) => dateTime.getPossibleOffsets()[0]!;

/**
 * Dates and times in the time zone of one facility, whatever zone the device has. A text without an offset is taken as
 * the facility's time; an instant is converted.
 */
export class FacilityTime {
  constructor(private readonly zone: string) {}

  /** An IANA name: `America/Los_Angeles`. */
  get timezone(): string {
    return this.zone;
  }

  convertDateTime(value: MaybeDate, options: ConversionOptions = {}): DateTime {
    const { parseFormatNames, parseFormats, zoneOptions, createIfFalsy } = options;
    const zone = this.timezone;
    if (!value) {
      logger.assert(createIfFalsy, 'datetime is falsy and createIfFalsy is false');
      return DateTime.now().setZone(zone);
    }
    const formats = parseFormatNames?.map((name) => getDateFormat(name)) ?? parseFormats;
    const read = parseDateTime(value, formats, { zone, setZone: zoneOptions?.keepLocalTime });
    if (read.zoneName === zone) return read;
    const here = read.setZone(zone, zoneOptions);
    return zoneOptions?.keepLocalTime ? firstOf(here) : here;
  }

  /** For values that were picked or typed: keeps the day and time as shown. */
  convertDateTimeKeepingLocalTime(value: MaybeDate, options: ConversionOptions = {}): DateTime {
    return this.convertDateTime(value, { ...options, zoneOptions: { keepLocalTime: true } });
  }

  /** Returns the current time if there is no value. */
  createDateTime(value?: MaybeDate, options: ConversionOptions = {}): DateTime {
    return this.convertDateTime(value, { ...options, createIfFalsy: true });
  }

  /**
   * The start of a day, by default of today. A date from a control keeps the day it shows. An instant is converted to
   * the facility's day: birthdays are stored as the first moment of the day there.
   */
  createDate(value?: MaybeDate, options: ConversionOptions = {}): DateTime {
    const zoneOptions = { keepLocalTime: typeof value === 'object' };
    return this.createDateTime(value, { ...options, zoneOptions }).startOf('day');
  }

  /** Parses `8:05 PM` or `20:05`, for today or the given day. */
  parseTime(time: string, onDate?: MaybeDate): DateTime {
    // Parsed in UTC, where every time exists on every day. On the day of the clock change, 2:30 AM would become 3:30.
    const { hour, minute, second } = parseDateTime(time, [DATE_FORMATS.TIME_12, DATE_FORMATS.TIME_FROM_24], {
      zone: 'utc',
      setZone: true,
    });
    return this.createDateTime(onDate).startOf('day').set({ hour, minute, second });
  }
}
