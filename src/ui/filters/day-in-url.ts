import { computed, inject, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { utcTexts } from '../../core/time/date-range-filter';
import { FacilityTimeService } from '../../core/time/facility-time.service';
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

/**
 * The same as a signal. An address without a day follows midnight, unless the page is about the day on which it was
 * opened: then it `staysOnDay`.
 */
export function dayInUrl({ staysOnDay = false } = {}) {
  const ft = inject(FacilityTimeService);
  const query = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  const date = staysOnDay ? untracked(ft.today) : undefined;
  return computed(() => dayIn({ date, ...query() }, ft), { equal: (a, b) => +a === +b && a.zoneName === b.zoneName });
}

/** As the server takes the times of a day. */
export function rangeOf(day: ReturnType<typeof dayIn>) {
  const [start, end] = utcTexts({ startDate: day, endDate: day.endOf('day') });
  return { start, end };
}
