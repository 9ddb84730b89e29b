/*
 * Tests how a range of days gets from a URL through the selectors into the date control and the
 * date button, and back into the URL. The clock stands at a moment when the facility's day differs
 * from the UTC day, so a result computed in the wrong time zone is off by a day. Some tests move
 * the clock past the facility's midnight. The selectors run on a plain state object, while the
 * control and the button are created with bound inputs and outputs.
 */
import { inputBinding, outputBinding, signal, twoWayBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideMockStore } from '@ngrx/store/testing';
import {
  DateRangeFilterValue,
  dateRangeFilterToQuery,
  normalizeDateRangeFilter,
  StoredDateRange,
} from '../../core/time/date-range-filter';
import { FacilityTime } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmDateRangeFilterButtonComponent } from './date-range-button';
import { VrmDateRangePickerControl } from './date-range-control';
import { FilterPopover } from './filter-popover';
import { RouteDateSelectors } from './route-dates';

/** Still March 10 in Los Angeles, but already March 11 in Berlin and in UTC. */
const now = '2024-03-11T05:30:00Z';
const ids = { user: { facilityId: 'f1' } };

// Only `Date` is faked. Real timers keep running, so that waiting for a fixture to become stable
// doesn't hang.
beforeEach(() => vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] }));
// Puts the real clock back, also after tests that have moved the time.
afterEach(() => vi.useRealTimers());

/** The state that the selectors read: one facility and a URL. */
const at = (queryParams: object, data = {}) => ({
  ...ids,
  router: { state: { queryParams, data } },
  facilitySettings: {
    ids: ['s1'],
    entities: {
      s1: { facilityId: 'f1', code: 'general.location.timezone', jsonValue: { value: 'America/Los_Angeles' } },
    },
  },
});

const { selectDateRangePickerParamsWithDefault, selectDateTime, selectDayRange } = RouteDateSelectors;

// Today is March 10, and the default of 30 days includes it: 20 days from February 10 to 29, and
// 10 in March. A year matters for a quarter but not for days that count from today. A custom range
// without an end takes the end of the default, and a day that doesn't exist counts as missing.
it.each<[string, object, string, string]>([
  ['nothing', {}, '2024-02-10', '2024-03-10'],
  ['a quarter', { type: 'preset', preset: 'q2', year: '2023' }, '2023-04-01', '2023-06-30'],
  ['days that count from today', { preset: 'past7Days', year: '2019' }, '2024-03-04', '2024-03-10'],
  ['an unknown name', { preset: 'someday' }, '2024-02-10', '2024-03-10'],
  ['two days', { type: 'custom', startDate: '2024-02-28', endDate: '2024-03-01' }, '2024-02-28', '2024-03-01'],
  ['one day', { type: 'custom', startDate: '2024-03-01' }, '2024-03-01', '2024-03-10'],
  ['no real day', { type: 'custom', startDate: '2024-02-31', endDate: 'x' }, '2024-02-10', '2024-03-10'],
])('reads %s from a URL', (_, params, startDate, endDate) => {
  const range = selectDateRangePickerParamsWithDefault('past30Days')(at(params) as never);
  expect(dateRangeFilterToQuery(range)).toMatchObject({ startDate, endDate });
  // The days alone would also match in another zone, so the zone and both ends of the range are
  // checked: it runs from the first to the last millisecond of its days.
  expect(range.startDate.toFormat('HH:mm z')).toBe('00:00 America/Los_Angeles');
  expect(range.endDate.toFormat('HH:mm:ss.SSS')).toBe('23:59:59.999');
});

// A time that can't be read leaves the day at midnight, and a month 13 leads back to today. The
// last case has both.
it.each([
  [{}, '2024-03-10T00:00'],
  [{ date: '2024-03-12', time: 'all' }, '2024-03-12T00:00'],
  [{ date: '2024-03-12', time: '8:05 PM' }, '2024-03-12T20:05'],
  [{ date: '2024-13-12', time: 'noon' }, '2024-03-10T00:00'],
])('reads the moment of %j', (params, moment) => {
  expect(selectDateTime(at(params) as never).toFormat("yyyy-MM-dd'T'HH:mm")).toBe(moment);
});

it('goes on to the next day at midnight, and takes what the route says of itself', () => {
  const day = () => selectDayRange(at({}) as never).start.toISODate();
  expect(day()).toBe('2024-03-10');
  // Los Angeles is 7 hours behind UTC here, so this is 00:30 on March 11.
  vi.setSystemTime('2024-03-11T07:30:00Z');
  expect(day()).toBe('2024-03-11');
  // The URL has no date in this state, so the one from the route's data is taken.
  expect(selectDayRange(at({}, { queryParams: { date: '2024-01-02' } }) as never).end.toISODate()).toBe('2024-01-02');
});

describe('the control for a range of days', () => {
  // Creates the control with a two-way binding. Without a given range the value starts as null,
  // and the control has to fill it in.
  async function start(given?: StoredDateRange) {
    const ft = TestBed.inject(FacilityTimeService);
    ft.setTimezone('America/Los_Angeles');
    const value = signal<DateRangeFilterValue | null>(given ? normalizeDateRangeFilter(given, ft) : null);
    const bindings = [twoWayBinding('value', value), inputBinding('excludePresets', () => ['tomorrow'])];
    const fixture = TestBed.createComponent(VrmDateRangePickerControl, { bindings });
    const control = fixture.componentInstance as any;
    await fixture.whenStable();
    // Reads the bound signal and not the control's draft, so it shows what the control has really
    // given away.
    const range = () => {
      const { type, preset, startDate, endDate } = dateRangeFilterToQuery(value()!);
      return [type, preset, startDate, endDate].join(' ');
    };
    return { control, range };
  }

  it('follows the year and the name that are chosen', async () => {
    const { control, range } = await start();
    expect(range()).toBe('preset past30Days 2024-02-10 2024-03-10');
    // The past 30 days belong to no particular year, so choosing one moves on to its January. A
    // quarter, as below, stays and only changes its year.
    control.chooseYear(2022);
    expect(range()).toBe('preset january 2022-01-01 2022-01-31');
    control.choosePreset({ preset: 'q4' });
    control.chooseYear(2023);
    expect(range()).toBe('preset q4 2023-10-01 2023-12-31');
    // Custom days start out as those of the preset before. Going back to presets returns to the
    // default instead of the fourth quarter.
    control.chooseType('custom');
    expect(range()).toBe('custom q4 2023-10-01 2023-12-31');
    control.chooseType('preset');
    expect(range()).toBe('preset past30Days 2024-02-10 2024-03-10');
    expect(control.isReset()).toBe(true);
    expect(control.presets().map(({ id }: { id: string }) => id)).not.toContain('tomorrow');
  });

  it('gives away no range that ends before it begins', async () => {
    const { control, range } = await start({ type: 'custom' });
    const before = range();
    // The first end lies before the start, the second is missing. Both must leave the bound value
    // untouched and mark the control as invalid.
    for (const endDate of [control.dayOf('2024-01-01'), null]) {
      control.draft.set({ ...control.draft(), endDate });
      expect([range(), control.isInvalid()]).toEqual([before, true]);
    }
  });
});

// The last column tells whether the choice is written to the URL. The output fires in all three
// cases.
it.each([
  ['what the address lacks', {}, 'Past 7 Days', true],
  ['a range that was chosen earlier', { dateRange: { preset: 'past60Days' } }, 'Past 60 Days', true],
  ['a range that is kept elsewhere', { noQueryParams: true }, 'Past 7 Days', false],
])('the date button says %s, and where the choice goes', async (_, inputs, label, isNavigating) => {
  const ft = new FacilityTime('America/Los_Angeles');
  // Worked out while it is still March 10, so this "yesterday" is March 9. After midnight the same
  // name means March 10, and that is what the button must give away.
  const dateRange = normalizeDateRangeFilter({ preset: 'yesterday' }, ft);
  // The address has a query and a fragment, to show that navigation goes to the bare path `/logs`.
  const router = { url: '/logs?preset=today#top', navigate: vi.fn(async () => true) };
  const ask = async () => {
    vi.setSystemTime('2024-03-11T07:30:00Z'); // midnight passes while somebody chooses
    return { dateRange };
  };
  const providers = [
    provideMockStore({ initialState: at({}) }),
    { provide: FilterPopover, useValue: { ask } },
    { provide: Router, useValue: router },
  ];
  // Has to come before the first `inject`, because the test module can't be configured once it is
  // in use.
  TestBed.configureTestingModule({ providers });
  TestBed.inject(FacilityTimeService).setTimezone(ft.timezone);
  const chosen = vi.fn();
  const given = Object.entries({ defaultPreset: 'past7Days', ...inputs });
  const bindings = [
    ...given.map(([name, value]) => inputBinding(name, () => value)),
    outputBinding('dateRangeChanged', chosen),
  ];
  const fixture = TestBed.createComponent(VrmDateRangeFilterButtonComponent, { bindings });
  await fixture.whenStable();
  const button: HTMLElement = fixture.nativeElement.querySelector('button');
  expect(button.textContent.trim()).toBe(label);
  button.click();
  await fixture.whenStable();
  // The expected range is computed only here, after `ask` has moved the clock.
  expect(chosen).toHaveBeenCalledWith(normalizeDateRangeFilter({ preset: 'yesterday' }, ft));
  const queryParams = {
    type: 'preset',
    preset: 'yesterday',
    year: 2024,
    startDate: '2024-03-10',
    endDate: '2024-03-10',
  };
  expect(router.navigate.mock.calls).toEqual(isNavigating ? [[['/logs'], { queryParams }]] : []);
});
