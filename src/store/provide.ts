import { makeEnvironmentProviders } from '@angular/core';
import { provideState } from '@ngrx/store';
import { provideEntityStore } from '../data/entities/provide';
import { provideMinutes } from './shared/minute';
import { entitySlices, stateSlices } from './slices';

/** Provides the records and the requests of all page events. */
export const provideRecords = () =>
  makeEnvironmentProviders([
    stateSlices.map((slice) => provideState(slice)),
    provideEntityStore(entitySlices),
    provideMinutes(),
  ]);
