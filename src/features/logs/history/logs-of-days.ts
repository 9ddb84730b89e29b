/*
 * Picks the logs of one type from the store, keeps those between the two ends of a range and sorts
 * them by time. It has to be called in an injection context, such as a field initializer, because
 * it injects the store.
 */
import { computed, inject, Signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { LogTypeId } from '../../../core/logs/log-types';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { ResidentLog } from '../../../data/entities/records';
import { logSelectors } from '../../../store/logs/log-selectors';
import { momentOf } from '../definitions/log-definitions';

type Days = Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;

/** The logs of the resident in the URL for a range of the facility's days, newest first. */
export function logsOfDays(type: () => LogTypeId, days: () => Days): Signal<readonly ResidentLog[]> {
  const store = inject(Store);
  // A signal within a signal: the outer one changes selector with the type, the inner one follows
  // the store, hence the double call below.
  const logs = computed(() => store.selectSignal(logSelectors[type()].selectResidentLogs));
  return computed(() => {
    // Both ends are compared as numbers and belong to the range. A log whose moment cannot be
    // parsed gives NaN, fails both comparisons and is left out.
    const start = +days().startDate;
    const end = +days().endDate;
    const moment = (log: ResidentLog) => Date.parse(momentOf(type(), log));
    // Filtering comes first and yields a new array, so the sort does not reorder the array in the
    // store.
    return (logs()() as readonly ResidentLog[])
      .filter((log) => moment(log) >= start && moment(log) <= end)
      .sort((a, b) => moment(b) - moment(a));
  });
}
