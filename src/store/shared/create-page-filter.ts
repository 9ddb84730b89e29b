import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Params, Router } from '@angular/router';
import { Actions } from '@ngrx/effects';
import { Action, createAction, createFeature, createReducer, on } from '@ngrx/store';
import { DateRangeFilterValue, dateRangeFilterToQuery } from '../../core/time/date-range-filter';

/* Filters of lists. They are kept when the user leaves the page, and are in its URL, so that a link shows the same. */

/** Filters as query parameters. A date range has five, checkboxes are one JSON text. */
const written = (filters: object, names: readonly string[]) =>
  Object.fromEntries(
    names.flatMap((name): [string, unknown][] => {
      const value = (filters as Record<string, unknown>)[name];
      if (name === 'dateRange') return Object.entries(dateRangeFilterToQuery(value as DateRangeFilterValue));
      const isPlain = typeof value !== 'object' || Array.isArray(value);
      return [[name, isPlain ? value : JSON.stringify(value, Object.keys(value ?? {}).sort())]];
    }),
  );

/**
 * Creates the slice of a list's filter, with the event that changes it. `names` are the filters that the URL contains.
 */
export function createPageFilter<Filters extends object, Start extends Filters | null = null>(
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

/** Adds a changed filter to the URL of the page. Called by the frame of all pages. */
export function mirrorFilters() {
  const router = inject(Router);
  inject(Actions)
    .pipe(takeUntilDestroyed())
    .subscribe(({ type, queryParams }: Action & { queryParams?: Params }) => {
      if (queryParams && type.endsWith('] Filter Changed')) void router.navigate([], { queryParams });
    });
}
