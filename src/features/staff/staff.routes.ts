/*
 * Maps the staff URLs to two tabbed pages: list and groups at the root, and one user's profile and
 * documents below their id. The paths in the tab arrays repeat those of the child routes, so a
 * path has to be changed in both places.
 */
import { Routes } from '@angular/router';
import { Tab, VrmTabsPage } from '../../ui/components/tabs.page';

const STAFF_TABS: readonly Tab[] = [
  { label: 'List', icon: 'account-multiple', path: 'list' },
  { label: 'Groups', icon: 'account-group-outline', path: 'groups' },
];

const USER_TABS: readonly Tab[] = [
  { label: 'Profile', icon: 'face-man', path: 'profile' },
  {
    label: 'Docs',
    icon: 'file-document-outline',
    path: 'documents',
    permissions: ['document.documents.view'],
    featureFlags: ['documents', 'documents-staff'],
  },
];

/** People who work here, and their groups. */
const routes: Routes = [
  {
    path: '',
    component: VrmTabsPage,
    data: { label: 'Users', tabs: STAFF_TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'list' },
      {
        path: 'list',
        title: 'User List',
        // The router takes the first route that fits. If `:facilityUserId` stood before this
        // branch, `list` would be read as the id of a user.
        loadComponent: () => import('./list/staff-list.page'),
      },
      {
        path: 'groups',
        title: 'User Groups',
        loadComponent: () => import('./groups/staff-groups.page'),
      },
    ],
  },
  {
    path: ':facilityUserId',
    component: VrmTabsPage,
    data: { label: 'User', tabs: USER_TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'profile' },
      {
        path: 'profile',
        title: 'User Profile',
        loadComponent: () => import('./profile/staff-profile.page'),
      },
      {
        path: 'documents',
        title: 'Staff Documents',
        // Loads further routes and not a component, so whatever follows `documents` in the URL is
        // matched there.
        loadChildren: () => import('../documents/person-documents.routes'),
      },
    ],
  },
];
export default routes;
