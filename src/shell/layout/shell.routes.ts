/*
 * Puts together the routes behind the sign-in. The outer route runs the guard that loads the data
 * and provides Ionic and the records to everything below it. Most pages sit in the frame with the
 * menu, while reports and experiments fill the window. Moving between these children keeps the
 * outer route active, so the guard doesn't run again each time. Areas are loaded lazily, and
 * `loadFirstPage` fetches the overview's code ahead of time.
 */
import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { provideRecords } from '../../store/provide';
import { PermissionService } from '../../store/session/permission.service';
import { existsIf, onlyIf } from '../../ui/components/only-if';
import { VrmTabsPage } from '../../ui/components/tabs.page';
import { provideIonic } from '../../ui/overlay/ionic';
import { DASHBOARD_TABS } from './areas';
import { initDataGuard } from './init-data.guard';
import { MainLayoutPage } from './main-layout.page';

/**
 * The paths match `DASHBOARD_TABS`: a tab without a route here would lead nowhere. The redirect
 * needs `pathMatch: 'full'`, because an empty path is a prefix of every address.
 */
const dashboardRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'overview' },
  { path: 'overview', loadChildren: () => import('../../features/overview/overview.routes') },
  {
    path: 'medications',
    loadChildren: () => import('../../features/medication-administration/dashboard-medications.routes'),
  },
  { path: 'care', loadChildren: () => import('../../features/care/dashboard-care.routes') },
  { path: 'notebook', loadChildren: () => import('../../features/notebook/dashboard-notebook.routes') },
  { path: 'ordering', loadChildren: () => import('../../features/ordering/ordering.routes') },
];

/**
 * Children of the frame, each with a path that the main menu links to, except the user's profile,
 * which isn't among `AREAS`.
 */
const areaRoutes: Routes = [
  {
    path: 'dashboard',
    component: VrmTabsPage,
    data: { label: 'Dashboard', tabs: DASHBOARD_TABS },
    children: dashboardRoutes,
  },
  {
    path: 'residents',
    data: { theme: 'residents' },
    loadChildren: () => import('../../features/residents/residents.routes'),
  },
  { path: 'staff', data: { theme: 'staff' }, loadChildren: () => import('../../features/staff/staff.routes') },
  {
    path: 'communication',
    data: { theme: 'communication' },
    loadChildren: () => import('../../features/communication/communication.routes'),
  },
  {
    path: 'documents',
    data: { theme: 'documents' },
    loadChildren: () => import('../../features/documents/documents.routes'),
  },
  {
    path: 'facilities',
    data: { theme: 'organization' },
    loadChildren: () => import('../../features/facility/facility.routes'),
  },
  {
    path: 'admin',
    canActivate: [onlyIf(() => inject(PermissionService).hasPermission('verimo.admin.adminPage'))],
    // The router loads these routes while it matches the address, before `canActivate` is asked.
    // So the permission decides whether the page opens, not whether this code is fetched.
    loadChildren: () => import('../../features/facility/admin.routes'),
  },
  {
    path: 'user/profile',
    title: 'User Profile',
    loadComponent: () => import('../profile/user-profile.page'),
  },
];

/** The code of the page that opens after signing in. */
export async function loadFirstPage() {
  // Takes the first route of the overview by its position. That one must have a `loadComponent`:
  // with a redirect put before it, the call below would throw and the promise reject.
  const [overview] = (await import('../../features/overview/overview.routes')).default;
  await overview!.loadComponent!();
}

/** The areas behind the sign-in. */
const routes: Routes = [
  {
    path: '',
    canActivate: [initDataGuard],
    providers: [provideIonic(), provideRecords()],
    children: [
      // these fill the window: no menu beside them
      { path: 'view-report', loadChildren: () => import('../../features/reports/view-report.routes') },
      {
        path: 'experiments',
        canActivate: [existsIf(() => inject(PermissionService).hasFeatureFlags('experiments'))],
        // The guard of the outer route has finished by the time the flag is checked, so the
        // facility's data is loaded by then.
        loadChildren: () => import('../../features/help/experiments.routes'),
      },
      { path: '', component: MainLayoutPage, data: { theme: 'dashboard' }, children: areaRoutes },
    ],
  },
];
/**
 * A default export lets a lazy `import()` of these routes be used as it is, without picking a name
 * from the module.
 */
export default routes;
