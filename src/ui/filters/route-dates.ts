import { createSelector } from '@ngrx/store';
import { normalizeDateRangeFilter } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTime } from '../../core/time/facility-time';
import { RouterSelectors } from '../../data/session/router.state';
import { FacilitySettingsSelectors } from '../../store/facility/facilities';

const { selectFacilityTime } = FacilitySettingsSelectors;

/** What stands in the address, else what the route says of itself. */
const selectParams = createSelector(RouterSelectors.selectRoute, (route): Readonly<Record<string, any>> => ({
  ...route?.data['queryParams'],
  ...route?.queryParams,
}));
/** Asked anew after every change in the store, of whatever kind: one that is kept would go on showing yesterday. */
const selectToday = (state: object) => selectFacilityTime(state).createDate().toISODate();

/** An address may be cut, old or typed by hand: a day that is none counts as missing. */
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

/** The day or the range of days that the address of a page names, on the facility's calendar. */
export const RouteDateSelectors = {
  selectDateRangePickerParams,
  /** Always a whole range: what is missing comes from the preset. */
  selectDateRangePickerParamsWithDefault: (defaultPreset: DateRangePresetId = 'past7Days') =>
    createSelector(selectDateRangePickerParams, selectFacilityTime, selectToday, (params, ft) =>
      normalizeDateRangeFilter(params, ft, defaultPreset),
    ),
  selectDayRange: createSelector(selectDay, (day) => ({ start: day, end: day.endOf('day') })),
  /** With its `time`, as "8:00 AM". "all" times begin at midnight. */
  selectDateTime: createSelector(selectParams, selectDay, selectFacilityTime, ({ time }, day, ft) => {
    try {
      return time && time !== 'all' ? ft.parseTime(time, day) : day;
    } catch {
      return day;
    }
  }),
};
