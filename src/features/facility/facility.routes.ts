import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, Router, RouterStateSnapshot, Routes } from '@angular/router';
import { Store } from '@ngrx/store';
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
 * After a switch to another facility, the Back button still has URLs of the previous one. They lead to the same page of
 * the current facility: its pages would otherwise mix both.
 */
function isCurrentFacility({ params: { facilityId } }: ActivatedRouteSnapshot, { url }: RouterStateSnapshot) {
  const here = currentFacilityId();
  const urlHere = url.replace(`/facilities/${facilityId}`, `/facilities/${here}`);
  return facilityId === here || inject(Router).parseUrl(urlHere);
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
    canActivate: [isCurrentFacility],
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
