import { makeEnvironmentProviders } from '@angular/core';
import { provideState } from '@ngrx/store';
import { provideEntityStore } from '../data/entities/provide';
import { entitySlices, stateSlices } from './slices';

/** The records, and everything that page events ask the server for. */
export const provideRecords = () =>
  makeEnvironmentProviders([stateSlices.map((slice) => provideState(slice)), provideEntityStore(entitySlices)]);
