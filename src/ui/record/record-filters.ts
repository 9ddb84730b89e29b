import { computed, inject } from '@angular/core';
import { Selector, Store } from '@ngrx/store';
import { isEqual } from '../../core/helpers/is-equal';
import { FilterSet, mergeFilters } from '../../core/filters/merge-filters';
import { DateRangeFilterValue, normalizeDateRangeFilter } from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { RouterSelectors } from '../../data/session/router.state';
import { RouteDateSelectors } from '../filters/route-dates';

/** How the days are asked for. They were chosen for all of the record, so setting back the rest leaves them alone. */
export const DAYS = { title: 'Filter by Date Range', isKept: true } as const;

interface WithRange {
  dateRange: DateRangeFilterValue;
}

/** In an address a yes is a text, and one of several may stand alone. */
function read(value: unknown, like: unknown) {
  if (value === undefined) return undefined;
  if (typeof like === 'boolean') return value === 'true';
  return Array.isArray(like) ? [value].flat() : value;
}

/**
 * What a list of records shows: what its address says, else what was chosen last, else `everything` of the days that
 * `defaultPreset` names. These are days of the facility, and a range that counts back from today goes on after midnight.
 */
export function recordFilters<Filters extends WithRange>(
  selectChosen: Selector<object, Partial<Filters> | null>,
  everything: Omit<Filters, 'dateRange'>,
  defaultPreset: DateRangePresetId = 'past30Days',
) {
  const ft = inject(FacilityTimeService);
  const store = inject(Store);
  const query = store.selectSignal(RouterSelectors.selectQueryParams);
  const rangeInQuery = store.selectSignal(RouteDateSelectors.selectDateRangePickerParams);
  const chosen = store.selectSignal(selectChosen);

  const usual = computed(() => normalizeDateRangeFilter(null, ft, defaultPreset));
  const defaults = computed(() => ({ ...everything, dateRange: usual() }) as Filters, { equal: isEqual });
  const filters = computed(
    () => {
      const names = Object.entries(everything as FilterSet);
      const fromQuery = Object.fromEntries(names.map(([name, like]) => [name, read(query()[name], like)]));
      const named = rangeInQuery();
      const isNamed = !!(named.type || named.preset || named.startDate);
      const dateRange = normalizeDateRangeFilter(isNamed ? named : chosen()?.dateRange, ft, defaultPreset);
      const { filters } = mergeFilters({ fromDefaults: defaults(), fromQuery, fromStore: chosen() } as object);
      return { ...filters, dateRange } as Filters;
    },
    { equal: isEqual },
  );
  return { filters, defaults };
}
