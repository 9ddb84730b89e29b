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
 * The same as a signal. A page whose address names no day stays on the one on which it was opened, also after midnight:
 * what is due at 9:00 PM would otherwise be the next evening's. `<vrm-day-over>` says so.
 */
export function dayInUrl() {
  const ft = inject(FacilityTimeService);
  const query = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  const date = untracked(ft.today);
  return computed(() => dayIn({ date, ...query() }, ft), { equal: (a, b) => +a === +b && a.zoneName === b.zoneName });
}

/** As the server takes the times of a day. */
export function rangeOf(day: ReturnType<typeof dayIn>) {
  const [start, end] = utcTexts({ startDate: day, endDate: day.endOf('day') });
  return { start, end };
}
