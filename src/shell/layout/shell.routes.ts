import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { provideRecords } from '../../store/provide';
import { PermissionService } from '../../store/session/permission.service';
import { comingSoon } from '../../ui/components/coming-soon.page';
import { VrmTabsPage } from '../../ui/components/tabs.page';
import { provideIonic } from '../../ui/overlay/ionic';
import { DASHBOARD_TABS } from './areas';
import { initDataGuard } from './init-data.guard';
import { MainLayoutPage } from './main-layout.page';

const dashboardRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'overview' },
  comingSoon('overview', 'Overview'),
  {
    path: 'medications',
    loadChildren: () => import('../../features/medication-administration/dashboard-medications.routes'),
  },
  comingSoon('care', 'Care'),
  comingSoon('notebook', 'Notebook'),
  comingSoon('ordering', 'Ordering'),
];

/** The areas behind the sign-in. */
const routes: Routes = [
  {
    path: '',
    component: MainLayoutPage,
    canActivate: [initDataGuard],
    data: { theme: 'dashboard' },
    providers: [provideIonic(), provideRecords()],
    children: [
      {
        path: 'dashboard',
        component: VrmTabsPage,
        data: { label: 'Dashboard', tabs: DASHBOARD_TABS, fixedBar: true },
        children: dashboardRoutes,
      },
      {
        path: 'residents',
        data: { theme: 'residents' },
        loadChildren: () => import('../../features/residents/residents.routes'),
      },
      comingSoon('staff', 'Users', { theme: 'staff' }),
      {
        path: 'communication',
        data: { theme: 'communication' },
        loadChildren: () => import('../communication/communication.routes'),
      },
      comingSoon('documents', 'Documents', { theme: 'documents' }),
      comingSoon('facilities', 'Configuration', { theme: 'organization' }),
      {
        ...comingSoon('admin', 'Admin'),
        canActivate: [() => inject(PermissionService).hasPermission('verimo.admin.adminPage')],
      },
      {
        path: 'user/profile',
        title: 'User Profile',
        loadComponent: () => import('../profile/user-profile.page').then(({ UserProfilePage }) => UserProfilePage),
      },
    ],
  },
];
export default routes;
