/*
 * Checks the presets, the stored filter and the picker's offers against fixed moments in one
 * facility's zone. The first group repeats its cases on devices in three other zones, because a
 * range must depend on the facility's calendar and not on the device's. The expected texts carry
 * their UTC offsets, so an end that is an hour off at a clock change fails too.
 */
import { DateTime, Settings } from 'luxon';
import { logger } from '../logging/logger';
import {
  dateRangeFilterToQuery,
  getDateRangeFilterLabel,
  getYearRange,
  normalizeDateRangeFilter,
} from './date-range-filter';
import { buildDateRangePresets, DateRange, DateRangePresetId, generateDateRangePresets } from './date-ranges';
import { FacilityTime } from './facility-time';

const ft = new FacilityTime('America/Los_Angeles');
/**
 * Reads the text as local time of the facility, so the faked moment is the same whatever zone the
 * device has. Only `Date` is faked; timers stay real.
 */
const setNow = (local: string) =>
  vi.useFakeTimers({ toFake: ['Date'], now: DateTime.fromISO(local, { zone: ft.timezone }).toJSDate() });
const ends = ({ start, end }: DateRange) => [start.toISO(), end.toISO()];
/**
 * The two offsets are separate because the clocks may change within a range: 2024-03-10 begins at
 * -08:00 and ends at -07:00, so it lasts 23 hours.
 */
const wholeDays = (first: string, firstOffset: string, last = first, lastOffset = firstOffset) => [
  `${first}T00:00:00.000${firstOffset}`,
  `${last}T23:59:59.999${lastOffset}`,
];

beforeEach(() => void vi.spyOn(logger, 'error').mockReturnValue());
// The default zone is global to Luxon. Without the reset, the zone of the last group would stay in
// force for the tests below.
afterEach(() => {
  vi.restoreAllMocks();
  Settings.defaultZone = 'system';
  vi.useRealTimers();
});

describe.each(['Asia/Tokyo', 'Pacific/Honolulu', 'Europe/Berlin'])('on a device in %s', (zone) => {
  // Luxon uses this zone wherever none is given, so code that forgets the facility's zone gives
  // other days here.
  beforeEach(() => (Settings.defaultZone = zone));

  it.each<[string, DateRangePresetId, number | undefined, string[]]>([
    ['2024-01-05T00:00', 'past7Days', 2024, wholeDays('2023-12-30', '-08:00', '2024-01-05')],
    ['2024-01-05T23:59', 'past7Days', 2024, wholeDays('2023-12-30', '-08:00', '2024-01-05')],
    ['2024-01-05T12:00', 'next7Days', 2024, wholeDays('2024-01-05', '-08:00', '2024-01-12')],
    ['2024-12-15T12:00', 'nextMonth', 2024, wholeDays('2025-01-01', '-08:00', '2025-01-31')],
    ['2024-01-31T12:00', 'nextMonth', 2022, wholeDays('2024-02-01', '-08:00', '2024-02-29')],
    ['2024-12-15T12:00', 'january', undefined, wholeDays('2024-01-01', '-08:00', '2024-01-31')],
    ['2024-12-15T12:00', 'q2', 2023, wholeDays('2023-04-01', '-07:00', '2023-06-30')],
    ['2024-03-10T12:00', 'today', 2024, wholeDays('2024-03-10', '-08:00', '2024-03-10', '-07:00')],
    ['2024-03-11T00:30', 'yesterday', 2024, wholeDays('2024-03-10', '-08:00', '2024-03-10', '-07:00')],
    ['2024-11-02T23:30', 'tomorrow', 2024, wholeDays('2024-11-03', '-07:00', '2024-11-03', '-08:00')],
    ['2024-11-04T12:00', 'past30Days', 2024, wholeDays('2024-10-06', '-07:00', '2024-11-04', '-08:00')],
  ])('at %s, %s of %s are whole days of the facility', (now, preset, year, expected) => {
    setNow(now);
    expect(ends(buildDateRangePresets(year, ft)[preset].range)).toEqual(expected);
  });

  it('keeps both days of a range that the user has chosen, through the address and back', () => {
    setNow('2024-03-31T20:00');
    // Has neither preset nor year, so the value gets the default preset and the facility's current
    // year.
    const chosen = { type: 'custom', startDate: '2024-03-01', endDate: '2024-03-10' };
    const value = normalizeDateRangeFilter(chosen, ft);
    expect([value.startDate.toISO(), value.endDate.toISO()]).toEqual(
      wholeDays('2024-03-01', '-08:00', '2024-03-10', '-07:00'),
    );
    expect(getDateRangeFilterLabel(value)).toBe('3/1/2024 — 3/10/2024');
    // The query holds days without times. Reading it again gives the same value only because the
    // end is moved to the end of its day.
    const query = dateRangeFilterToQuery(value);
    expect(query).toEqual({ ...chosen, preset: 'past30Days', year: 2024 });
    expect(normalizeDateRangeFilter(query, ft)).toEqual(value);
  });
});

// A year counts only for presets that don't count back from today: `q3` keeps 2021, while
// `past60Days` drops it and ends today, 59 days after 2024-01-11. "constructor" is a property of
// every plain object but no preset, so the default replaces it.
it.each([
  [null, 'preset past30Days 2024 2024-02-10 2024-03-10', 'Past 30 Days'],
  [{ preset: 'past60Days', year: 2021 }, 'preset past60Days 2024 2024-01-11 2024-03-10', 'Past 60 Days'],
  [{ preset: 'q3', year: '2021' }, 'preset q3 2021 2021-07-01 2021-09-30', 'Quarter 3 2021'],
  [{ preset: 'march' }, 'preset march 2024 2024-03-01 2024-03-31', 'March 2024'],
  [{ preset: 'constructor', year: 'x' }, 'preset past30Days 2024 2024-02-10 2024-03-10', 'Past 30 Days'],
  [{ type: 'custom', startDate: '2024-03-01' }, 'custom past30Days 2024 2024-03-01 2024-03-10', '3/1/2024 — 3/10/2024'],
])('completes %o', (stored, expected, label) => {
  setNow('2024-03-10T12:00');
  const value = normalizeDateRangeFilter(stored, ft);
  expect(Object.values(dateRangeFilterToQuery(value)).join(' ')).toBe(expected);
  expect(getDateRangeFilterLabel(value)).toBe(label);
});

it('offers what makes sense for the chosen year', () => {
  setNow('2024-01-05T12:00');
  const offered = (options: object) => generateDateRangePresets(ft, options).map(({ id }) => id);
  // 10 presets around today, 4 quarters and 12 months.
  expect(offered({})).toHaveLength(26);
  // The six that count back from today are gone, but those that look ahead stay.
  expect(offered({ year: 2022 }).slice(0, 6)).toEqual(['next7Days', 'tomorrow', 'thisMonth', 'nextMonth', 'q1', 'q2']);
  // The result has the order of the screen, not that of the list, and an unknown id is skipped.
  expect(offered({ includePresets: ['q2', 'today', 'never'] })).toEqual(['today', 'q2']);
  // 26 less the six relative ones and the two excluded.
  expect(offered({ year: 2022, excludePresets: ['q1', 'tomorrow'] })).toHaveLength(18);
  // Empty lists count as given here, so even these two together are refused.
  expect(() => offered({ includePresets: [], excludePresets: [] })).toThrow('Cannot specify both');
  expect(getYearRange()).toEqual([2025, 2024, 2023, 2022, 2021, 2020, 2019]);
});
