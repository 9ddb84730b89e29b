import { makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideState } from '@ngrx/store';
import { provideEntityStore } from '../data/entities/provide';
import { medicationLogRequests, medicationLogSlices } from './medication-logs/medication-logs';
import { organisationRequests, organisationSlices } from './organisation/index-of-requests';
import { recognisePortalVisitor } from './organisation/portal-visitor';

/**
 * The records, and everything that page events ask the server for. All rows stand here together, because a form may
 * open over the page of another area: an event whose row is not registered would ask for nothing, and say nothing.
 */
export const provideRecords = () =>
  makeEnvironmentProviders([
    organisationSlices.map((slice) => provideState(slice)),
    provideEntityStore({
      slices: medicationLogSlices,
      requests: [...organisationRequests, ...medicationLogRequests],
    }),
    provideEnvironmentInitializer(recognisePortalVisitor),
  ]);
