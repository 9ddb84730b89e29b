import { computed, effect, inject, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { utcTexts } from '../../core/time/date-range-filter';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { onNavigationTo } from '../../data/session/on-navigation-to';
import { RouterSelectors } from '../../data/session/router.state';

/** The day that an address names, on the facility's calendar: today, where it names none or one that there isn't. */
export function dayIn({ date }: Readonly<Record<string, unknown>>, ft: FacilityTimeService) {
  if (typeof date !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(date)) return ft.createDate();
  try {
    return ft.createDate(date);
  } catch {
    return ft.createDate();
  }
}

/** The same as a signal. An address without a day follows midnight. */
export function dayInUrl() {
  const ft = inject(FacilityTimeService);
  const query = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  return computed(() => dayIn(query(), ft), { equal: (a, b) => +a === +b && a.zoneName === b.zoneName });
}

/**
 * Loads what belongs to a day: on arrival, and when it becomes another one without a navigation. That happens after
 * midnight, and right after the start, when the facility's clock is known only a moment later than the address.
 */
export function loadDay(path: string, day: ReturnType<typeof dayInUrl>, load: () => void) {
  let loaded: number | undefined;
  const begin = () => {
    loaded = +day();
    load();
  };
  onNavigationTo([path], () => untracked(begin));
  effect(() => {
    const now = +day();
    if (loaded !== undefined && now !== loaded) untracked(begin);
  });
}

/** As the server takes the times of a day. */
export function rangeOf(day: ReturnType<typeof dayIn>) {
  const [start, end] = utcTexts({ startDate: day, endDate: day.endOf('day') });
  return { start, end };
}
