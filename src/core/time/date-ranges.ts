/*
 * Turns preset ids into ranges of whole days on the facility's calendar. Small range functions do
 * the date arithmetic, and two tables pair them with names: one for presets that depend on today,
 * one for quarters and months of a chosen year. The merged table gives the valid ids and their
 * order, from which all ranges are built at once and then filtered for a picker. Nothing is
 * cached, so each build takes today anew from the `FacilityTime` it is given.
 */
import { DateTime } from 'luxon';
import { logger } from '../logging/logger';
import { FacilityTime } from './facility-time';

/** Whole days in the facility's time zone: from 00:00:00.000 of the first to 23:59:59.999 of the last. */
export interface DateRange {
  start: DateTime;
  end: DateTime;
}

/**
 * The order matters, since a month's number is its index plus one. In lower case the names are
 * also preset ids, which stored filters contain.
 */
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;
type Month = (typeof MONTHS)[number];

const thisYear = (ft: FacilityTime) => ft.createDate().year;
/**
 * `first` counts as one of the days and has to be the start of a day: 7 days from 2023-12-30 end
 * on 2024-01-05. Adding calendar days instead of hours keeps the end right when a day has 23 or 25
 * hours.
 */
const days = (first: DateTime, count: number): DateRange => ({
  start: first,
  end: first.plus({ days: count - 1 }).endOf('day'),
});
const monthOf = (day: DateTime): DateRange => ({ start: day.startOf('month'), end: day.endOf('month') });
/**
 * Luxon fills in what is left out with the lowest value, so this is the first of the month at
 * 00:00. `month` runs from 1 to 12.
 */
const dayIn = (ft: FacilityTime, year: number, month: number) =>
  DateTime.fromObject({ year, month }, { zone: ft.timezone });

/**
 * `quarter` is 1 to 4. Its first month is `quarter * 3 - 2`, so quarter 2 starts with month 4,
 * April.
 */
export function quarterRange(ft: FacilityTime, quarter: number, year = thisYear(ft)): DateRange {
  const start = dayIn(ft, year, quarter * 3 - 2);
  return { start, end: start.endOf('quarter') };
}
export const monthRange = (ft: FacilityTime, month: Month, year = thisYear(ft)) =>
  monthOf(dayIn(ft, year, MONTHS.indexOf(month) + 1));
/** `count` days, of which the first was `offset` days ago. By default the last one is today. */
export const lastDaysRange = (ft: FacilityTime, count: number, offset = count - 1) =>
  days(ft.createDate().minus({ days: offset }), count);
/** Today and that many days after it. */
export const nextDaysRange = (ft: FacilityTime, count: number) => days(ft.createDate(), count + 1);
export const tomorrowRange = (ft: FacilityTime) => days(ft.createDate().plus({ days: 1 }), 1);

/**
 * The range is a function so that it is worked out when asked for, not when the module loads;
 * otherwise "today" would go stale.
 */
type Preset = readonly [name: string, range: (ft: FacilityTime, year: number) => DateRange];

/**
 * These ignore the year they are built for. `nextMonth` also works from the 31st: Luxon shortens
 * January 31 plus one month to the last day of February, so no month is skipped.
 */
const aroundToday = {
  next7Days: ['Next 7 Days', (ft) => nextDaysRange(ft, 7)],
  tomorrow: ['Tomorrow', tomorrowRange],
  today: ['Today', (ft) => lastDaysRange(ft, 1)],
  yesterday: ['Yesterday', (ft) => lastDaysRange(ft, 1, 1)],
  thisMonth: ['This Month', (ft) => monthOf(ft.createDate())],
  nextMonth: ['Next Month', (ft) => monthOf(ft.createDate().plus({ months: 1 }))],
  past7Days: ['Past 7 Days', (ft) => lastDaysRange(ft, 7)],
  past30Days: ['Past 30 Days', (ft) => lastDaysRange(ft, 30)],
  past60Days: ['Past 60 Days', (ft) => lastDaysRange(ft, 60)],
  past90Days: ['Past 90 Days', (ft) => lastDaysRange(ft, 90)],
} satisfies Record<string, Preset>;

const QUARTERS = [1, 2, 3, 4] as const;
/**
 * `Object.fromEntries` loses the exact keys, so the type assertion restates them. It has to agree
 * with the ids built here, as the compiler doesn't compare the two.
 */
const ofOneYear = Object.fromEntries<Preset>([
  ...QUARTERS.map((number): [string, Preset] => [
    `q${number}`,
    [`Quarter ${number}`, (ft, year) => quarterRange(ft, number, year)],
  ]),
  ...MONTHS.map((month): [string, Preset] => [month.toLowerCase(), [month, (ft, year) => monthRange(ft, month, year)]]),
]) as Record<`q${(typeof QUARTERS)[number]}` | Lowercase<Month>, Preset>;

export type DateRangePresetId = keyof typeof aroundToday | keyof typeof ofOneYear;
/** In the order on screen. */
const presets: Record<DateRangePresetId, Preset> = { ...aroundToday, ...ofOneYear };
/**
 * String keys such as these keep the order in which they were added, so this is the order on
 * screen.
 */
const presetIds = Object.keys(presets) as DateRangePresetId[];

/**
 * Searches the list instead of using `in`, which would also accept inherited names such as
 * "constructor".
 */
export const isPresetId = (id: unknown): id is DateRangePresetId => presetIds.includes(id as DateRangePresetId);
/** "Past 30 Days", "March 2024" */
export const presetLabel = (id: DateRangePresetId, year: number) =>
  id in ofOneYear ? `${presets[id][0]} ${year}` : presets[id][0];

export interface DateRangePreset {
  id: DateRangePresetId;
  name: string;
  range: DateRange;
}
export type DateRangePresets = Record<DateRangePresetId, DateRangePreset>;

/** These count back from today, so they are not offered for other years. */
export const RELATIVE_DATE_RANGE_PRESETS: readonly DateRangePresetId[] = [
  'today',
  'yesterday',
  'past7Days',
  'past30Days',
  'past60Days',
  'past90Days',
];

/**
 * Without a year, or with 0, it takes the facility's current one. The year affects only quarters
 * and months: `nextMonth` built for 2022 on 2024-01-31 is still February 2024.
 */
export function buildDateRangePresets(year: number | undefined, ft: FacilityTime): DateRangePresets {
  const ofYear = year || thisYear(ft);
  const built = presetIds.map((id): [string, DateRangePreset] => {
    const [name, range] = presets[id];
    return [id, { id, name, range: range(ft, ofYear) }];
  });
  return Object.fromEntries(built) as DateRangePresets;
}

export interface OfferedPresets {
  year?: number;
  /**
   * Ids to keep. An empty list keeps all, and unknown ids have no effect.
   */
  includePresets?: readonly string[];
  excludePresets?: readonly string[];
}

/** What a picker offers for the chosen year. */
export function generateDateRangePresets(ft: FacilityTime, options: OfferedPresets = {}): DateRangePreset[] {
  const { year, includePresets, excludePresets } = options;
  const isThisYear = !year || year === thisYear(ft);
  // Checks whether the lists are present, not whether they have items, so two empty ones fail as
  // well.
  logger.assert(!includePresets || !excludePresets, 'Cannot specify both included and excluded presets', options);
  const built = buildDateRangePresets(year, ft);
  // Starts from the ids in screen order, so the order of the caller's lists doesn't matter.
  return presetIds
    .filter((id) => !includePresets?.length || includePresets.includes(id))
    .filter((id) => !excludePresets?.includes(id))
    .filter((id) => isThisYear || !RELATIVE_DATE_RANGE_PRESETS.includes(id))
    .map((id) => built[id]);
}
