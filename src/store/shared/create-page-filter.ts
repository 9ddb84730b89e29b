import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Params, Router } from '@angular/router';
import { Actions } from '@ngrx/effects';
import { Action, createAction, createFeature, createReducer, on } from '@ngrx/store';
import { DateRangeFilterValue, dateRangeFilterToQuery } from '../../core/time/date-range-filter';

/*
 * What the user has chosen to see on a list. It outlives the page, and it stands in the address, so that a reload or a
 * link shows the same.
 */

/** A date range takes five parameters, checkboxes are one JSON text, all else is written as it is. */
const written = (filters: object, names: readonly string[]) =>
  Object.fromEntries(
    names.flatMap((name): [string, unknown][] => {
      const value = (filters as Record<string, unknown>)[name];
      if (name === 'dateRange') return Object.entries(dateRangeFilterToQuery(value as DateRangeFilterValue));
      const isPlain = typeof value !== 'object' || Array.isArray(value);
      return [[name, isPlain ? value : JSON.stringify(value, Object.keys(value ?? {}).sort())]];
    }),
  );

/** The slice of one list's filter, with the event that changes it. `names`: what stands in the address. */
export function pageFilter<Filters extends object, Start extends Filters | null = null>(
  name: string,
  source: string,
  names: readonly (keyof Filters & string)[],
  start = null as Start,
) {
  const filterChanged = createAction(`[${source}] Filter Changed`, (filters: Filters) => ({
    filters,
    ...(names.length && { queryParams: written(filters, names) }),
  }));
  const reducer = createReducer(
    { filters: start as Filters | Start },
    on(filterChanged, (_, { filters }) => ({ filters })),
  );
  return { ...createFeature({ name, reducer }), actions: { filterChanged } };
}

/** Puts a changed filter into the address of the page. Runs with the logged-in frame. */
export function mirrorFilters() {
  const router = inject(Router);
  inject(Actions)
    .pipe(takeUntilDestroyed())
    .subscribe(({ type, queryParams }: Action & { queryParams?: Params }) => {
      if (queryParams && type.endsWith('] Filter Changed')) void router.navigate([], { queryParams });
    });
}
