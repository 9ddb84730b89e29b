/*
 * Builds the root store and wraps its reducer in two layers. One drops most slices when the user
 * or the facility changes; the other sees each action before the reducer does, logs failures and
 * sends analytics events, and passes the state through untouched. Actions that carry an error can
 * take both paths of that second layer: a log entry and a tracked event.
 */
import { inject, makeEnvironmentProviders } from '@angular/core';
import { NavigationActionTiming, provideRouterStore, ROUTER_NAVIGATED, routerReducer } from '@ngrx/router-store';
import { Action, ActionReducer, META_REDUCERS, provideStore } from '@ngrx/store';
import { logger } from '../core/logging/logger';
import { AnalyticsService } from '../core/outside/analytics.service';
import { classOf } from './server/service';
import { geolocationFeature } from './session/geolocation.state';
import { AppRouterStateSerializer } from './session/router.state';
import { AppActions, userFeature } from './session/user.state';

type AnyAction = Action & { id?: string; error?: any; params?: { query?: object }; payload?: any };
type State = Record<string, unknown>;

/**
 * The slices that survive each clearing action. A slice that isn't named here is lost, so one that
 * must outlive a change of facility has to be added.
 */
const kept: Record<string, readonly string[]> = {
  [AppActions.clearStore.type]: ['router', 'geolocation'],
  [AppActions.clearAllNonUserState.type]: ['router', 'user', 'organizations', 'facilities', 'facilitySettings'],
};

/** Clears the store for another user or another facility. */
const clearState =
  (reducer: ActionReducer<State>): ActionReducer<State> =>
  (state = {}, action) => {
    const names = kept[action.type];
    // Dropped slices reach the reducer as undefined, so each starts again from its initial state.
    // Other actions get the state as it is.
    return reducer(names ? Object.fromEntries(names.map((name) => [name, state[name]])) : state, action);
  };

/** The sign-in page reports these itself. */
const ordinary = ['app-out-of-date-error', 'invalid-password-error', 'email-not-found-error', 'too-many-requests'];

function logFailure({ type, error }: AnyAction) {
  if ((!error && !type.endsWith('Fail')) || error?.isLogged || ordinary.includes(classOf(error) ?? '')) return;
  if (classOf(error) === 'geofence-violation-error') logger.warn('Geofence violation', { type });
  else if (classOf(error) === 'timeout') logger.warn(`API Timeout: ${type}`);
  else logger.error('Unknown Error', { type, error });
}

/**
 * The words match anywhere in a type and respect case: "[Room Form] Create Room" is tracked,
 * "[Room Form] Room Created" is not.
 */
const untracked = /Success|Clear|Add|Created|Patched|Removed|^@ngrx|^\[Clock\]/;

function track(analytics: AnalyticsService, { type, id, params, error, payload }: AnyAction) {
  if (type === ROUTER_NAVIGATED) {
    const { url, title, routeConfigPath: route, params, queryParams } = payload.routerState;
    analytics.track('Page Viewed', { url, title, route, params, queryParams });
  }
  if (untracked.test(type)) return;
  // "[Room Form] Update Room" gives the source "Room Form" and the event "Update Room". A type
  // without brackets has no source and is its own event.
  const [, source, event = type] = /^\[([^\]]*)\]\s*(.*)$/.exec(type) ?? [];
  analytics.track(event, {
    source,
    actionId: id,
    query: params?.query ? JSON.stringify(params.query) : 'No query',
    ...(error && {
      error: classOf(error) ?? error.message ?? 'No error message',
      errorStack: error.stack ?? 'No error stack',
    }),
  });
}

/** Logs failures and reports actions to analytics, without affecting the state. */
const watch = () => {
  // Injected here because the reducer below runs later, outside the injection context.
  const analytics = inject(AnalyticsService);
  return (reducer: ActionReducer<State>): ActionReducer<State> =>
    (state, action) => {
      // If either call threw, the action would not reach the reducer.
      logFailure(action);
      track(analytics, action);
      return reducer(state, action);
    };
};

/** The store of the public pages. `entities/provide.ts` adds the records, which only signed-in users need. */
export const provideRootStore = () =>
  makeEnvironmentProviders([
    provideStore(
      { router: routerReducer, user: userFeature.reducer, geolocation: geolocationFeature.reducer },
      {
        metaReducers: [clearState as never],
        // what actions carry (callbacks, files, controls) must not be frozen
        runtimeChecks: { strictActionImmutability: false, strictStateImmutability: false },
      },
    ),
    { provide: META_REDUCERS, multi: true, useFactory: watch },
    provideRouterStore({
      serializer: AppRouterStateSerializer,
      navigationActionTiming: NavigationActionTiming.PostActivation,
    }),
  ]);
