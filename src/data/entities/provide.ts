import { EnvironmentProviders, inject, makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { Actions } from '@ngrx/effects';
import { ActionReducer, provideState } from '@ngrx/store';
import { EffectHelpers } from '../requests/effect-helpers';
import { PageEvent, Request } from '../requests/requests';
import { resetActions } from '../session/reset-actions';
import { EntityKey, entityKeys } from './entities';
import { listenToServer, liveActionTypes } from './live';
import { entitySlice } from './slice';

interface Parts {
  /** Slices that hold more than the regular one. */
  slices?: readonly { key: EntityKey; reducer: ActionReducer<any> }[];
  requests?: readonly Request[];
}

/** Registers a slice for every type of record, the live events, and what page events ask of the server. */
export function provideEntityStore({ slices = [], requests = [] }: Parts = {}): EnvironmentProviders {
  const own = new Map(slices.map(({ key, reducer }) => [key, reducer]));
  const byEvent = new Map<string, Request[]>();
  for (const request of requests) byEvent.set(request.on, [...(byEvent.get(request.on) ?? []), request]);
  return makeEnvironmentProviders([
    entityKeys.map((key) => provideState(key, own.get(key) ?? entitySlice(key).reducer)),
    provideEnvironmentInitializer(listenToServer),
    provideEnvironmentInitializer(() => {
      const helpers = inject(EffectHelpers);
      inject(Actions).subscribe((event) => {
        if (resetActions.includes(event.type)) helpers.forgetAll();
        if (liveActionTypes.has(event.type)) helpers.hear(event);
        for (const request of byEvent.get(event.type) ?? []) void helpers.apiRequest(request, event as PageEvent);
      });
    }),
  ]);
}
