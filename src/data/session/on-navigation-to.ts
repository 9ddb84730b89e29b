import { DestroyRef, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { Actions, ofType } from '@ngrx/effects';
import { ROUTER_NAVIGATED, RouterNavigatedAction } from '@ngrx/router-store';
import { Store } from '@ngrx/store';
import { ServiceClient } from '../server/service';
import { RouterSelectors, SerializedRouterState } from './router.state';
import { UserSelectors } from './user.state';

/** An address pattern as the route table has it, `/residents/:residentId/facesheet`, or an expression over such. */
export type RoutePattern = string | RegExp;
export type Arrival = SerializedRouterState & { facilityId: string | null };

export const matchesRoutePath = (patterns: readonly RoutePattern[], path: string | undefined) =>
  !!path && patterns.some((pattern) => (typeof pattern === 'string' ? pattern === path : pattern.test(path)));

/**
 * Loads what a page shows: when the user arrives on one of its routes, arrives again with other parameters or in
 * another facility, and after a lost connection, when nobody can tell what was missed. Call it in a constructor.
 */
export function onNavigationTo(patterns: readonly RoutePattern[], load: (arrival: Arrival) => void) {
  const store = inject(Store);
  const router = inject(Router);
  const { reconnects } = inject(ServiceClient);
  const route = store.selectSignal(RouterSelectors.selectRoute);
  const facilityId = store.selectSignal(UserSelectors.selectFacilityId);
  const arriveAt = (state = route()) => {
    if (state && matchesRoutePath(patterns, state.routeConfigPath)) load({ ...state, facilityId: facilityId() });
  };

  // While a navigation runs, the store still speaks of the page that is being left; the end of it calls us.
  if (!router.currentNavigation()) untracked(() => arriveAt());
  inject(Actions)
    .pipe(
      ofType<RouterNavigatedAction<SerializedRouterState>>(ROUTER_NAVIGATED),
      takeUntilDestroyed(inject(DestroyRef)),
    )
    .subscribe(({ payload }) => arriveAt(payload.routerState));

  whenBack(reconnects, () => arriveAt());
}

/** The same for what has no address of its own, such as a modal: loads now and after a lost connection. */
export function keepLoaded(load: () => void) {
  const { reconnects } = inject(ServiceClient);
  untracked(load);
  whenBack(reconnects, load);
}

function whenBack(returns: () => number, load: () => void) {
  const known = untracked(returns);
  effect(() => {
    if (returns() !== known) untracked(load);
  });
}
