/*
 * Builds the providers that connect the entity slices to the server and to the request helpers.
 * Live events are hooked up when the environment is created, and from then on one subscription
 * sees all actions, after the reducers have run.
 */
import { EnvironmentProviders, inject, makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { Actions } from '@ngrx/effects';
import { ActionReducer, provideState } from '@ngrx/store';
import { EffectHelpers } from '../requests/effect-helpers';
import { pageRequests } from '../requests/page-events';
import { PageEvent } from '../requests/requests';
import { resetActions } from '../session/reset-actions';
import { EntityKey, entityKeys } from './entities';
import { listenToServer } from './live';
import { entitySlice } from './slice';

/**
 * Registers the slices of all record types, the live events and the requests of page events. `slices` replace the
 * regular ones that need more state.
 */
export function provideEntityStore(
  slices: readonly { key: EntityKey; reducer: ActionReducer<any> }[] = [],
): EnvironmentProviders {
  const own = new Map(slices.map(({ key, reducer }) => [key, reducer]));
  return makeEnvironmentProviders([
    entityKeys.map((key) => provideState(key, own.get(key) ?? entitySlice(key).reducer)),
    provideEnvironmentInitializer(listenToServer),
    provideEnvironmentInitializer(() => {
      // Fetched before subscribing, since `inject` fails in a callback that runs later.
      const helpers = inject(EffectHelpers);
      inject(Actions).subscribe((event) => {
        // Comes first, so that a reset clears the helpers before the same event can start a
        // request.
        if (resetActions.includes(event.type)) helpers.forgetAll();
        // Loads carry no `isNews`, so only reported changes reach `hear`.
        if ('isNews' in event) helpers.hear(event);
        const request = pageRequests.get(event.type);
        if (request) void helpers.apiRequest(request, event as PageEvent);
      });
    }),
  ]);
}
