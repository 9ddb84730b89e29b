import { inject, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../data/loading/loader';
import { ask, pageEvents } from '../../data/requests/page-events';
import { MedicationsSelectors } from '../medications/medications';
import { FacilitiesSelectors } from '../facility/facilities';
import { ResidentsSelectors } from '../residents/residents';

/** "Address" holds an "Add", which keeps these from analytics: no user has asked for them. */
export const AddressActions = pageEvents('Address', {
  'Fetch Resident': ask.fetch('residents'),
  'Fetch Facility': ask.fetch('facilities'),
  'Get Medication': ask.get('medications'),
});

/**
 * Loads the records that the URL names, unless they are here: every page below it says whose it is. Nobody is told if
 * that fails. Runs with the logged-in frame.
 */
export function loadNamedRecords() {
  const store = inject(Store);
  const residents = store.selectSignal(ResidentsSelectors.selectEntities);
  const facilities = store.selectSignal(FacilitiesSelectors.selectEntities);
  const medications = store.selectSignal(MedicationsSelectors.selectLatestByBatchId);

  loader('resident', ({ params: { residentId: id } }) =>
    id && !untracked(residents)[id] ? AddressActions.fetchResident({ id }) : [],
  );
  loader('facility', ({ params: { facilityId: id } }) =>
    id && !untracked(facilities)[id] ? AddressActions.fetchFacility({ id }) : [],
  );
  loader('medication', ({ params: { medicationBatchId: batchId } }) =>
    batchId && !untracked(medications)[batchId]
      ? AddressActions.getMedication({ params: { query: { batchId, active: true } } })
      : [],
  );
}
