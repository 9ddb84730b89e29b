/*
 * Declares the lazily loaded pages below the residents path as two tabbed shells, one for the
 * whole facility and one for a single resident. Each shell gets its tabs through the route data
 * and shows its child routes, so a tab's `path` has to match the `path` of a child. An empty path
 * redirects to the first tab.
 */
import { Routes } from '@angular/router';
import { Tab, VrmTabsPage } from '../../ui/components/tabs.page';

/**
 * Renaming a `path` here means renaming the child route of the first shell as well, and its
 * redirect in the case of `list`.
 */
const RESIDENTS_TABS: readonly Tab[] = [
  { label: 'List', icon: 'account-multiple', path: 'list' },
  { label: 'Groups', icon: 'account-group-outline', path: 'groups', permissions: ['resident.groups.view'] },
  {
    label: 'Reports',
    icon: 'file-document',
    path: 'reports',
    permissions: ['resident.reportConfigs.view'],
    featureFlags: ['resident-reports'],
  },
];

/**
 * These paths belong to the children of `:residentId` and are relative to it: `careplan` leads to
 * the care plan of the resident who is open.
 */
const RESIDENT_TABS: readonly Tab[] = [
  { label: 'Facesheet', icon: 'face-man', path: 'facesheet' },
  { label: 'Meds', icon: 'pill-multiple', path: 'medications', permissions: ['medication.medications.view'] },
  { label: 'Care', icon: 'bandage', path: 'careplan', permissions: ['care.items.view'] },
  { label: 'Notebook', icon: 'wallet', path: 'notebook', permissions: ['notebook.logs.view'] },
  {
    label: 'Docs',
    icon: 'file-document-outline',
    path: 'documents',
    permissions: ['document.documents.view'],
    featureFlags: ['documents', 'documents-resident'],
  },
];

/** Target of the Back button if there is no history. */
const back = { defaultHref: '/residents/list' };

/**
 * The order matters, since the router takes the first match. `list` is found below the empty path;
 * with the parameter route first, it would be read as a resident's id. The redirects need
 * `pathMatch: 'full'` because an empty path is a prefix of every address.
 */
const routes: Routes = [
  {
    path: '',
    component: VrmTabsPage,
    data: { label: 'Residents', tabs: RESIDENTS_TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'list' },
      {
        path: 'list',
        title: 'Resident List',
        // The router unwraps a default export, so the page has to keep its class as the default
        // one.
        loadComponent: () => import('./list/residents-list.page'),
      },
      {
        path: 'groups',
        title: 'Resident Groups',
        loadComponent: () => import('./groups/resident-groups.page'),
      },
      { path: 'reports', loadChildren: () => import('../reports/resident-reports.routes') },
    ],
  },
  {
    path: ':residentId',
    component: VrmTabsPage,
    data: { label: 'Resident', tabs: RESIDENT_TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'facesheet' },
      {
        path: 'facesheet',
        title: 'Resident Facesheet',
        data: back,
        loadComponent: () => import('./facesheet/facesheet.page'),
      },
      { path: 'medications', loadChildren: () => import('../medications/resident-medications.routes') },
      { path: 'careplan', loadChildren: () => import('../care/resident-care.routes') },
      { path: 'notebook', loadChildren: () => import('../logs/resident-notebook.routes') },
      { path: 'documents', loadChildren: () => import('../documents/person-documents.routes') },
    ],
  },
];
export default routes;
