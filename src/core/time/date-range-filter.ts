import { DateTime } from 'luxon';
import {
  buildDateRangePresets,
  DateRangePresetId,
  isPresetId,
  presetLabel,
  RELATIVE_DATE_RANGE_PRESETS,
} from './date-ranges';
import { DateInput, FacilityTime } from './facility-time';
import { formatDateTime } from './formats';

/** The value of a page's date filter. */
export interface DateRangeFilterValue {
  type: 'preset' | 'custom';
  preset: DateRangePresetId;
  year: number;
  startDate: DateTime;
  endDate: DateTime;
}
/** The same as stored in a URL: any field may be missing, outdated or edited by hand. */
export interface StoredDateRange {
  type?: string | null;
  preset?: string | null;
  year?: number | string | null;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
}

export function normalizeDateRangeFilter(
  value: StoredDateRange | null | undefined,
  ft: FacilityTime,
  defaultPreset: DateRangePresetId = 'past30Days',
): DateRangeFilterValue {
  const { type = 'preset', preset: wanted, year: given, startDate, endDate } = value ?? {};
  const preset = isPresetId(wanted) ? wanted : defaultPreset;
  const isCustom = (type ?? 'preset') !== 'preset';
  const countsFromToday = !isCustom && RELATIVE_DATE_RANGE_PRESETS.includes(preset);
  const year = (!countsFromToday && Number(given)) || ft.createDate().year;
  const { start, end } = buildDateRangePresets(year, ft)[isCustom ? defaultPreset : preset].range;
  if (!isCustom) return { type: 'preset', preset, year, startDate: start, endDate: end };
  return {
    type: 'custom',
    preset,
    year,
    startDate: startDate ? ft.createDate(startDate) : start,
    endDate: endDate ? ft.createDate(endDate).endOf('day') : end,
  };
}

/**
 * Start and end of a date range as UTC texts, for queries: `recordAt: { $between: utcTexts(dateRange) }`. Records hold
 * UTC texts, and texts in another time zone don't compare: a log at 10:30 PM would be missing from its day.
 */
export const utcTexts = ({ startDate, endDate }: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>) =>
  [startDate.toUTC().toISO()!, endDate.toUTC().toISO()!] as const;

/** The filter as query parameters of a page's URL. */
export const dateRangeFilterToQuery = ({ type, preset, year, startDate, endDate }: DateRangeFilterValue) => ({
  type,
  preset,
  year,
  startDate: formatDateTime(startDate, 'DATE_SHORT'),
  endDate: formatDateTime(endDate, 'DATE_SHORT'),
});

/** The label of the filter's button. */
export const getDateRangeFilterLabel = ({ type, preset, year, startDate, endDate }: DateRangeFilterValue) =>
  type === 'custom' ? `${startDate.toLocaleString()} — ${endDate.toLocaleString()}` : presetLabel(preset, year);

/** The years of a picker, next year first. */
export const getYearRange = (from = 2019, to = new Date().getFullYear() + 1) =>
  Array.from({ length: to - from + 1 }, (_, index) => to - index);
