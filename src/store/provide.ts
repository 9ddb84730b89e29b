import { makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideState } from '@ngrx/store';
import { provideEntityStore } from '../data/entities/provide';
import { recognisePortalVisitor } from './session/portal-visitor';
import { entitySlices, stateSlices } from './slices';

/** The records, and everything that page events ask the server for. */
export const provideRecords = () =>
  makeEnvironmentProviders([
    stateSlices.map((slice) => provideState(slice)),
    provideEntityStore(entitySlices),
    provideEnvironmentInitializer(recognisePortalVisitor),
  ]);
