import { createSelector } from '@ngrx/store';
import { normalizeDateRangeFilter } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTime } from '../../core/time/facility-time';
import { RouterSelectors } from '../../data/session/router.state';
import { FacilitySettingsSelectors } from '../../store/facility/facilities';

const { selectFacilityTime } = FacilitySettingsSelectors;

/** Parameters of the URL, or else the route's data. */
const selectParams = createSelector(RouterSelectors.selectRoute, (route): Readonly<Record<string, any>> => ({
  ...route?.data['queryParams'],
  ...route?.queryParams,
}));
/** Not memoized, because a cached result would still show yesterday after midnight. */
const selectToday = (state: object) => selectFacilityTime(state).createDate().toISODate();

/** A URL can be cut off, outdated or typed by hand. An invalid day counts as missing. */
function dayOf(text: unknown, ft: FacilityTime) {
  try {
    return typeof text === 'string' && /^\d{4}-\d\d-\d\d/.test(text) ? ft.createDate(text.slice(0, 10)) : null;
  } catch {
    return null;
  }
}

const selectDay = createSelector(
  selectParams,
  selectFacilityTime,
  selectToday,
  ({ date }, ft, today) => dayOf(date, ft) ?? ft.createDate(today),
);

const selectDateRangePickerParams = createSelector(
  selectParams,
  selectFacilityTime,
  ({ type, preset, year, startDate, endDate }, ft) => ({
    type: type as string | undefined,
    preset: preset as string | undefined,
    year: Number(year) || undefined,
    startDate: dayOf(startDate, ft),
    endDate: dayOf(endDate, ft)?.endOf('day') ?? null,
  }),
);

/** The day or the date range in the page's URL, in the facility's time zone. */
export const RouteDateSelectors = {
  selectDateRangePickerParams,
  /** Always a complete range. The preset fills in what is missing. */
  selectDateRangePickerParamsWithDefault: (defaultPreset: DateRangePresetId = 'past7Days') =>
    createSelector(selectDateRangePickerParams, selectFacilityTime, selectToday, (params, ft) =>
      normalizeDateRangeFilter(params, ft, defaultPreset),
    ),
  selectDayRange: createSelector(selectDay, (day) => ({ start: day, end: day.endOf('day') })),
  /** The day with the `time` of the URL, such as "8:00 AM". For "all" it starts at midnight. */
  selectDateTime: createSelector(selectParams, selectDay, selectFacilityTime, ({ time }, day, ft) => {
    try {
      return time && time !== 'all' ? ft.parseTime(time, day) : day;
    } catch {
      return day;
    }
  }),
};
