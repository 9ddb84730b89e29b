import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, Router, RouterStateSnapshot, Routes } from '@angular/router';
import { Store } from '@ngrx/store';
import { AuthenticationService } from '../../data/session/authentication.service';
import { PageFacilities } from '../../data/session/page-facilities';
import { UserSelectors } from '../../data/session/user.state';
import { Tab, VrmTabsPage } from '../../ui/components/tabs.page';

const FACILITY_TABS: readonly Tab[] = [
  { label: 'Profile', icon: 'office-building', path: 'profile' },
  { label: 'Contacts', icon: 'contacts', path: 'contacts' },
  { label: 'Lists', icon: 'format-list-bulleted', path: 'lists' },
  { label: 'Roles', icon: 'shield-account', path: 'roles' },
  { label: 'Settings', icon: 'cog', path: 'settings' },
];

const currentFacilityId = () => inject(Store).selectSignal(UserSelectors.selectFacilityId)() ?? '';

/**
 * A bookmark leads to the facility that it names, if the user works there. All other pages are those of the current one, also
 * when another tab has switched the facility and this page starts again: it would otherwise mix both.
 */
function enterFacility({ params: { facilityId } }: ActivatedRouteSnapshot, { url }: RouterStateSnapshot) {
  const here = currentFacilityId();
  if (facilityId === here) return true;
  const isReachable = inject(Store)
    .selectSignal(UserSelectors.selectFacilityList)()
    .some(({ id }) => id === facilityId);
  if (isReachable && !inject(PageFacilities).leftAtStart())
    return inject(AuthenticationService).enterFacility(facilityId);
  return inject(Router).parseUrl(url.replace(`/facilities/${facilityId}`, `/facilities/${here}`));
}

/** The facility's profile, contacts, lists, roles and settings. */
const routes: Routes = [
  // not a `redirectTo`, which is resolved before anybody has signed in
  {
    path: '',
    pathMatch: 'full',
    canActivate: [() => inject(Router).createUrlTree(['/facilities', currentFacilityId(), 'profile'])],
    children: [],
  },
  {
    path: ':facilityId',
    component: VrmTabsPage,
    canActivate: [enterFacility],
    data: { label: 'Configuration', tabs: FACILITY_TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'profile' },
      {
        path: 'profile',
        title: 'Facility Profile',
        loadComponent: () => import('./profile/profile.page'),
      },
      {
        path: 'contacts',
        title: 'Facility Pharmacy Contacts',
        loadComponent: () => import('./contacts/contacts.page'),
      },
      { path: 'lists', loadChildren: () => import('./lists/lists.routes') },
      { path: 'roles', loadChildren: () => import('../staff/roles.routes') },
      { path: 'settings', loadChildren: () => import('./settings/settings.routes') },
    ],
  },
];
export default routes;
