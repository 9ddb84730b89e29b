import { inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../data/loading/loader';
import { ask, pageEvents } from '../../data/requests/page-events';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../medications/prescriptions';
import { FacilitiesSelectors } from '../facility/facilities';
import { ResidentsSelectors } from '../residents/residents';

/** The source "Address" contains "Add", so analytics skip these events: they are not caused by users. */
const UrlActions = pageEvents('Address', {
  'Fetch Resident': ask.fetch('residents'),
  'Fetch Facility': ask.fetch('facilities'),
  'Get Medication': ask.search('medications'),
});

/**
 * Loads the records in the URL unless they are in the store, because every page below it shows their names. Failures
 * are not reported. The frame of all pages starts it.
 */
@Injectable({ providedIn: 'root' })
export class NamedRecords {
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly facilities = this.store.selectSignal(FacilitiesSelectors.selectEntities);
  private readonly medications = this.store.selectSignal(PrescriptionsSelectors.selectByBatchId);

  readonly resident = loader('resident', ({ params, queryParams }) => {
    const id: string | undefined = params['residentId'] ?? queryParams['residentId'];
    return id && !untracked(this.residents)[id] ? UrlActions.fetchResident({ id }) : [];
  });
  readonly facility = loader('facility', ({ params: { facilityId: id } }) =>
    id && !untracked(this.facilities)[id] ? UrlActions.fetchFacility({ id }) : [],
  );
  readonly medication = loader('medication', ({ params: { medicationBatchId: batchId } }) =>
    batchId && !untracked(this.medications)[batchId]
      ? UrlActions.getMedication({ params: { query: { batchId, $eager: WITH_SCHEDULES } } })
      : [],
  );
}
