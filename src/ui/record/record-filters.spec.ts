/*
 * Checks which filters a record page ends up with when the address, the remembered choice and the
 * page's defaults compete, and which days they mean. Each case fills a mock store, builds the
 * filters and reads them as plain dates. The clock is faked ten seconds before midnight at the
 * facility, so a mistaken time zone or a stale "today" shows up as a wrong date.
 */
import { TestBed } from '@angular/core/testing';
import { provideMockStore } from '@ngrx/store/testing';
import { dateRangeFilterToQuery } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { RoutineMarListFilters, uiRoutineMarListPageFeature } from '../../store/shared/page-filters';
import { recordFilters } from './record-filters';

// still New Year's Eve in Los Angeles, but already the new year in Berlin and in UTC
const EVE = '2027-01-01T07:59:50Z';
const all = { created: true, pop: true, pass: true, omit: true };
const settings = {
  s1: { facilityId: 'f1', code: 'general.location.timezone', jsonValue: { value: 'America/Los_Angeles' } },
};

beforeEach(() => vi.useFakeTimers({ now: new Date(EVE), toFake: ['Date', 'setTimeout', 'clearTimeout'] }));
afterEach(() => vi.useRealTimers());

/**
 * Returns a function instead of a value, so that a test can read the same filters again after
 * moving the clock. The range is replaced by its first and last day, as in "2026-12-02
 * 2026-12-31".
 */
function start(queryParams: object, chosen: Partial<RoutineMarListFilters> | null = null, preset?: DateRangePresetId) {
  const initialState = {
    user: { facilityId: 'f1' },
    router: { state: { queryParams, data: {} } },
    facilitySettings: { ids: ['s1'], entities: settings },
    uiRoutineMarListPage: { filters: chosen },
  };
  TestBed.configureTestingModule({ providers: [provideMockStore({ initialState })] });
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  const everything = { state: all, missedOnly: false };
  const { filters } = TestBed.runInInjectionContext(() =>
    recordFilters<RoutineMarListFilters>(uiRoutineMarListPageFeature.selectFilters, everything, preset),
  );
  return () => {
    const { dateRange, ...others } = filters();
    const { startDate, endDate } = dateRangeFilterToQuery(dateRange);
    return { ...others, days: `${startDate} ${endDate}` };
  };
}

it('shows the past 30 days of the facility, also after its midnight', () => {
  const shown = start({});
  expect(shown()).toEqual({ state: all, missedOnly: false, days: '2026-12-02 2026-12-31' });
  // Moves the facility from 23:59:50 to 00:00:50. Both ends of the range shift by a day, and it
  // still has 30 days, counting the first and the last.
  vi.advanceTimersByTime(60_000);
  expect(shown().days).toBe('2026-12-03 2027-01-01');
});

it('shows as many days as the page wants, unless others were chosen', () => {
  expect(start({}, null, 'past7Days')().days).toBe('2026-12-25 2026-12-31');
  // `TestBed` can't be configured again once something was injected, so the second `start` needs a
  // fresh module.
  TestBed.resetTestingModule();
  expect(start({ preset: 'yesterday' }, null, 'past7Days')().days).toBe('2026-12-30 2026-12-30');
});

it('follows the address, then what was chosen last, whose days count from today', () => {
  const lastWeek = { type: 'preset', preset: 'past7Days' };
  const chosen = { state: { ...all, omit: false }, missedOnly: true, dateRange: lastWeek } as RoutineMarListFilters;
  const remembered = start({}, chosen);
  // `toEqual` ignores undefined properties, which takes `dateRange` out of the comparison; `days`
  // stands for it.
  expect(remembered()).toEqual({ ...chosen, dateRange: undefined, days: '2026-12-25 2026-12-31' });

  TestBed.resetTestingModule();
  const state = { ...all, created: false };
  // The address holds 'false' as a text. It must become a real `false` and still win over the
  // remembered `true`.
  const address = { state, missedOnly: 'false', type: 'custom', startDate: '2026-03-08', endDate: '2026-03-09' };
  expect(start(address, chosen)()).toEqual({ state, missedOnly: false, days: '2026-03-08 2026-03-09' });
});
