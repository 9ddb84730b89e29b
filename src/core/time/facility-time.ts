import { DateTime, ZoneOptions } from 'luxon';
import { logger } from '../logging/logger';
import { DATE_FORMATS, DateFormat, getDateFormat } from './formats';

/** Milliseconds since 1970, an ISO text, a text in one of our formats, or a date that a control gave. */
export type DateInput = string | number | Date | DateTime;
type MaybeDate = DateInput | null | undefined;

export interface ConversionOptions {
  /** How a text may be written, by names of `DATE_FORMATS` or else by patterns. ISO texts are always read. */
  parseFormatNames?: readonly DateFormat[];
  parseFormats?: readonly string[];
  /** `keepLocalTime`: what the clock shows stays, and the instant changes with the zone. */
  zoneOptions?: ZoneOptions;
  /** A missing value means now. */
  createIfFalsy?: boolean;
}

/** On whose clock a text without an offset is read; `setZone` lets one with an offset keep its own. */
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
  // Records hold thousands of these, and a pattern that does not fit is slow to say so.
  const byFormat = IS_MOMENT.test(text) ? undefined : readByFormat(text, formats, clock);
  const read = byFormat ?? DateTime.fromISO(text, clock);
  return HAS_OFFSET.test(text) ? read : firstOf(read);
}

function readByFormat(text: string, formats: readonly string[], clock: Clock) {
  for (const format of formats) {
    try {
      return DateTime.fromFormat(text, format, clock);
    } catch {
      // written in another way, then
    }
  }
  return undefined;
}

/** One night of the year has 1:30 AM twice. The first is meant, in every season in which this is asked. */
const firstOf = (dateTime: DateTime) => dateTime.getPossibleOffsets()[0]!;

/**
 * Dates and times on the clock of one facility, whatever the clock of the device shows: a text without an offset is
 * meant there, an instant is converted.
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

  /** For what was picked or typed: the day and time that it shows are meant here. */
  convertDateTimeKeepingLocalTime(value: MaybeDate, options: ConversionOptions = {}): DateTime {
    return this.convertDateTime(value, { ...options, zoneOptions: { keepLocalTime: true } });
  }

  /** Now, if there is no value. */
  createDateTime(value?: MaybeDate, options: ConversionOptions = {}): DateTime {
    return this.convertDateTime(value, { ...options, createIfFalsy: true });
  }

  /**
   * The start of a day, of today if there is no value. What a control gave keeps the day that it shows. An instant
   * belongs to the facility's day: birthdays are stored as the first moment of the day there.
   */
  createDate(value?: MaybeDate, options: ConversionOptions = {}): DateTime {
    const zoneOptions = { keepLocalTime: typeof value === 'object' };
    return this.createDateTime(value, { ...options, zoneOptions }).startOf('day');
  }

  /** `8:05 PM` or `20:05`, today or on the day that is given. */
  parseTime(time: string, onDate?: MaybeDate): DateTime {
    // Read in UTC, where every time of day exists on every day; on the clock-change day, 2:30 AM would become 3:30.
    const { hour, minute, second } = parseDateTime(time, [DATE_FORMATS.TIME_12, DATE_FORMATS.TIME_FROM_24], {
      zone: 'utc',
      setZone: true,
    });
    return this.createDateTime(onDate).startOf('day').set({ hour, minute, second });
  }
}
