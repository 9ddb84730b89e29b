import { makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideState } from '@ngrx/store';
import { provideEntityStore } from '../data/entities/provide';
import { entitySlices, requests, stateSlices } from './requests';
import { recognisePortalVisitor } from './session/portal-visitor';

/**
 * The records, and everything that page events ask the server for. All rows are registered together, because a form may
 * open over the page of another area.
 */
export const provideRecords = () =>
  makeEnvironmentProviders([
    stateSlices.map((slice) => provideState(slice)),
    provideEntityStore({ slices: entitySlices, requests }),
    provideEnvironmentInitializer(recognisePortalVisitor),
  ]);
