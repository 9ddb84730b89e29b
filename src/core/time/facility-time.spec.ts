/*
 * Pins down how dates are read, converted and written for a facility in Los Angeles, whatever zone
 * the device is in. The first group runs again for each of four device zones, set through luxon's
 * default zone; later tests cover missing and unreadable values, the format table and relative
 * times. A hook puts the real clock and zone back after each test, because both are global.
 */
import { DateTime, Settings } from 'luxon';
import { logger } from '../logging/logger';
import { FacilityTime, parseDateTime } from './facility-time';
import { formatDateTime, getDateFormat } from './formats';
import { formatRelativeTime } from './relative-time';

const ft = new FacilityTime('America/Los_Angeles');
/**
 * The text contains the offset, so a comparison checks the wall time and the instant together:
 * 08:00-08:00 and 16:00Z are the same instant but not equal here.
 */
const clock = (dateTime: DateTime) => dateTime.toISO({ suppressMilliseconds: true });

const logged = vi.spyOn(logger, 'error');
// `void` matters: Vitest runs a function returned by `beforeEach` as a cleanup, and the chained
// mock is a function.
beforeEach(() => void logged.mockReset().mockReturnValue());
afterEach(() => {
  Settings.defaultZone = 'system';
  vi.useRealTimers();
});
const setNow = (iso: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(iso) });

describe.each(['America/Los_Angeles', 'Asia/Tokyo', 'Pacific/Honolulu', 'Europe/Berlin'])(
  'on a device in %s',
  (zone) => {
    beforeEach(() => (Settings.defaultZone = zone));

    it('reads everything on the clock of the facility', () => {
      const values = [
        ['2024-01-05T16:00:00Z', '2024-01-05T08:00:00-08:00'],
        [Date.UTC(2024, 0, 5, 16), '2024-01-05T08:00:00-08:00'],
        ['2024-01-05T08:00', '2024-01-05T08:00:00-08:00'],
        ['2024-01-05', '2024-01-05T00:00:00-08:00'],
        // On the first night 2:30 doesn't exist, on the second night 1:30 exists twice.
        ['2024-03-10T02:30', '2024-03-10T03:30:00-07:00'],
        ['2024-11-03T01:30', '2024-11-03T01:30:00-07:00'],
        ['2024-11-03T09:30:00Z', '2024-11-03T01:30:00-08:00'],
      ] as const;
      // Luxon guesses the offset of a text from the current one, so an hour that exists twice
      // could be read differently in winter and summer. Both seasons have to give the same result.
      for (const now of ['2024-01-15T20:00:00Z', '2024-07-15T20:00:00Z']) {
        setNow(now);
        for (const [value, expected] of values) expect(clock(ft.convertDateTime(value)), `${value}`).toBe(expected);
      }
    });

    it('keeps the day and time that a control shows', () => {
      const picked = DateTime.local(2024, 3, 9, 23, 59);
      for (const value of [picked, picked.toJSDate(), '2024-03-09T23:59', '2024-03-09T23:59:00Z'])
        expect(clock(ft.convertDateTimeKeepingLocalTime(value)), `${value}`).toBe('2024-03-09T23:59:00-08:00');
      // 09:30Z is the second 1:30 AM of that night. It is already in the facility's zone and comes
      // back untouched; choosing the first 1:30 again would move it an hour back.
      const second = ft.convertDateTime('2024-11-03T09:30:00Z');
      expect(+ft.convertDateTimeKeepingLocalTime(second)).toBe(+second);
    });

    it('knows the day of a value', () => {
      setNow('2024-03-10T07:59:59Z');
      expect(clock(ft.createDate())).toBe('2024-03-09T00:00:00-08:00');
      setNow('2024-03-10T08:00:00Z');
      expect(clock(ft.createDate())).toBe('2024-03-10T00:00:00-08:00');
      // Texts with an offset are instants and get converted: 06:59Z in July is 11:59 PM on the
      // 4th. Objects count as dates from a control and keep the day the device shows.
      const values = [
        ['1950-03-07T08:00:00.000Z', '1950-03-07'], // a birthday as it is stored
        ['2024-07-05T06:59:00Z', '2024-07-04'],
        ['2024-07-05T07:00:00Z', '2024-07-05'],
        ['2024-07-05', '2024-07-05'],
        [DateTime.local(2024, 7, 5), '2024-07-05'],
        [new Date(+DateTime.local(2024, 7, 5, 23, 59)), '2024-07-05'],
      ] as const;
      for (const [value, day] of values) expect(ft.createDate(value).toISODate(), `${value}`).toBe(day);
    });

    it.each([
      ['8:05 PM', '2024-01-05', '2024-01-05T20:05:00-08:00'],
      ['20:05', '2024-01-06T07:59:00Z', '2024-01-05T20:05:00-08:00'],
      ['7:05', '2024-01-05', '2024-01-05T07:05:00-08:00'],
      // Asked on the night without a 2:30 AM, about other days.
      ['2:30 AM', '2024-03-09', '2024-03-09T02:30:00-08:00'],
      ['2:30 AM', '2024-03-11', '2024-03-11T02:30:00-07:00'],
      ['12:00 AM', undefined, '2024-03-10T00:00:00-08:00'],
      ['8:00 AM', undefined, '2024-03-10T08:00:00-07:00'],
      ['1:30 AM', '2024-11-03', '2024-11-03T01:30:00-07:00'],
      ['8:00 AM', '2024-11-03', '2024-11-03T08:00:00-08:00'],
    ])('puts %s on the day %s', (time, day, expected) => {
      // This is 1 PM on the day the clocks went forward, so the rows without a day fall on March
      // 10: midnight still has -08:00, 8:00 AM already -07:00.
      setNow('2024-03-10T20:00:00Z');
      expect(clock(ft.parseTime(time, day))).toBe(expected);
    });
  },
);

it('takes a missing value for now only where that is wanted', () => {
  setNow('2024-01-05T16:00:00Z');
  // 0 is missing too, so the first moment of 1970 can't be passed as a number.
  for (const missing of [undefined, null, '', 0]) {
    expect(clock(ft.createDateTime(missing))).toBe('2024-01-05T08:00:00-08:00');
    expect(() => ft.convertDateTime(missing)).toThrow('datetime is falsy and createIfFalsy is false');
  }
});

it('refuses what is no date', () => {
  expect(+parseDateTime('1000')).toBe(1000);
  expect(logged).toHaveBeenCalledWith('Unexpected string timestamp', { date: '1000' });
  expect(() => parseDateTime('')).toThrow('Invalid date: , typeof date: string');
  expect(() => ft.convertDateTime(true as never)).toThrow('Invalid date: true, typeof date: boolean');
  expect(() => ft.convertDateTime('2024-02-30')).toThrow(/Invalid DateTime/);
  // Formats are tried in order: the dashes of the first don't match, so the second reads day 5 of
  // month 1.
  expect(clock(ft.createDate('5/1/2024', { parseFormats: ['M-d-yyyy', 'd/M/yyyy'] }))).toBe(
    '2024-01-05T00:00:00-08:00',
  );
});

it('writes dates as the table says', () => {
  setNow('2024-06-01T00:00:00Z');
  const friday = ft.convertDateTime('2024-01-05T08:05:09');
  const texts = {
    DATE: '1/5/2024',
    TIMESTAMP: 'Jan 5, 2024 at 8:05 AM',
    DAY_DATE: 'Fri, Jan 5',
    FULL_DATE_AND_TIME: 'Friday, January 5, 2024 at 8:05 AM',
    TIME_DATE_MONTH: '8:05 AM on Jan 5',
    DASHED_TIMESTAMP_TIMEZONE: '1-5-2024 at 8:05:09 AM PST',
    'yyyy q': '2024 1',
  };
  for (const [name, text] of Object.entries(texts)) expect(formatDateTime(friday, name)).toBe(text);
  const earlier = {
    DAY_DATE: 'Thu, Jan 5, 2023',
    DAY_DATE_TIME: 'Thu, Jan 05, 2023 at 8:05 AM',
    TIME_DATE_MONTH: '8:05 AM on Jan 5, 2023',
  };
  for (const [name, text] of Object.entries(earlier))
    expect(formatDateTime(friday.minus({ years: 1 }), name)).toBe(text);
  expect(getDateFormat('DAY_DATE')).toBe('EEE, MMM d');
});

// Rows are measured from noon UTC. 90 seconds count as 1 minute, and 25 hours as 1 day unless the
// threshold for hours is raised to 48. Ten days exceed the limit of 7, so a date in the facility's
// zone appears, or nothing if that is asked for.
it.each([
  ['2024-01-20T11:58:30Z', {}, '1 minute ago'],
  ['2024-01-20T15:00:00Z', {}, 'in 3 hours'],
  ['2024-01-20T11:59:59.500Z', {}, 'now'],
  ['2024-01-19T11:00:00Z', {}, '1 day ago'],
  ['2024-01-19T11:00:00Z', { thresholds: { hours: 48 } }, '25 hours ago'],
  ['2024-01-10T12:00:00Z', {}, 'Jan 10, 2024 at 4:00 AM'],
  ['2024-01-10T12:00:00Z', { format: 'DATE_SHORT' }, '2024-01-10'],
  ['2024-01-10T12:00:00Z', { noDatePastThreshold: true }, ''],
])('says how long ago %s was, with %o', (date, options, text) => {
  setNow('2024-01-20T12:00:00Z');
  expect(formatRelativeTime(date, { days: 7 }, { ft, ...options })).toBe(text);
});
