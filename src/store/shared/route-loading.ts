import { inject, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../data/loading/loader';
import { ask, pageEvents } from '../../data/requests/page-events';
import { MedicationsSelectors } from '../medications/medications';
import { FacilitiesSelectors } from '../facility/facilities';
import { ResidentsSelectors } from '../residents/residents';

/** The source "Address" contains "Add", so analytics skip these events: they are not caused by users. */
const UrlActions = pageEvents('Address', {
  'Fetch Resident': ask.fetch('residents'),
  'Fetch Facility': ask.fetch('facilities'),
  'Get Medication': ask.get('medications'),
});

/**
 * Loads the records in the URL unless they are in the store, because every page below it shows their names. Failures
 * are not reported. Called by the frame of all pages.
 */
export function loadNamedRecords() {
  const store = inject(Store);
  const residents = store.selectSignal(ResidentsSelectors.selectEntities);
  const facilities = store.selectSignal(FacilitiesSelectors.selectEntities);
  const medications = store.selectSignal(MedicationsSelectors.selectLatestByBatchId);

  loader('resident', ({ params, queryParams }) => {
    const id: string | undefined = params['residentId'] ?? queryParams['residentId'];
    return id && !untracked(residents)[id] ? UrlActions.fetchResident({ id }) : [];
  });
  loader('facility', ({ params: { facilityId: id } }) =>
    id && !untracked(facilities)[id] ? UrlActions.fetchFacility({ id }) : [],
  );
  loader('medication', ({ params: { medicationBatchId: batchId } }) =>
    batchId && !untracked(medications)[batchId]
      ? UrlActions.getMedication({ params: { query: { batchId, active: true } } })
      : [],
  );
}
