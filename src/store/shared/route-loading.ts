import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { ask, pageEvents } from '../../data/requests/page-events';
import { Query } from '../../data/server/service';
import { onNavigationTo } from '../../data/session/on-navigation-to';
import { FacilitiesSelectors } from '../facility/facilities';
import { ResidentsSelectors } from '../residents/residents';
import { FacilityUserDetailPageActions, FacilityUserListPageActions } from '../staff/staff';
import { FacilityUserGroupsPageRouteActions } from '../staff/staff-groups';

/** Nobody asked for these, so nobody is told if they fail. "Address" holds an "Add", which keeps them from analytics. */
const quietly = { params: { errorMessages: { skip: true } } };
export const AddressActions = pageEvents('Address', {
  'Fetch Resident': ask.fetch('residents', quietly),
  'Fetch Facility': ask.fetch('facilities', quietly),
  'Get Medication': ask.get('medications', { params: { errorMessages: { skip: true } } }),
});

const asking = (query: Query) => ({ params: { query } });

/** Loads what pages rely on because of where they are. Runs with the logged-in frame. */
export function loadOnArrival() {
  const store = inject(Store);
  const residents = store.selectSignal(ResidentsSelectors.selectEntities);
  const facilities = store.selectSignal(FacilitiesSelectors.selectEntities);

  onNavigationTo([/:residentId/], ({ params: { residentId: id } }) => {
    if (id && !residents()[id]) store.dispatch(AddressActions.fetchResident({ id }));
  });
  onNavigationTo([/:facilityId/], ({ params: { facilityId: id } }) => {
    if (id && !facilities()[id]) store.dispatch(AddressActions.fetchFacility({ id }));
  });
  // the record of its doses says of which medication it is, and brings only the doses
  const records = ['mar/:medicationBatchId/tasks', 'mar/:medicationBatchId/prns', ':medicationBatchId/mars'];
  onNavigationTo(
    records.map((record) => `/residents/:residentId/medications/${record}`),
    ({ params }) =>
      store.dispatch(AddressActions.getMedication(asking({ batchId: params['medicationBatchId'], active: true }))),
  );

  onNavigationTo(['/staff/list'], () =>
    store.dispatch(
      FacilityUserListPageActions.loadFacilityUsers(asking({ $eager: { roles: { facilityRole: true } } })),
    ),
  );
  onNavigationTo(['/staff/:facilityUserId/profile'], ({ params }) => {
    const $eager = {
      facilityUserPhones: true,
      facilityUserGroupMembers: { facilityUserGroup: true },
      roles: { facilityRole: true },
    };
    store.dispatch(
      FacilityUserDetailPageActions.fetchFacilityUser({ id: params['facilityUserId']!, ...asking({ $eager }) }),
    );
  });
  onNavigationTo(['/staff/groups'], () =>
    store.dispatch(FacilityUserGroupsPageRouteActions.loadFacilityUserGroups(asking({ $eager: { members: true } }))),
  );
}
