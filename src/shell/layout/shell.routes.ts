import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { provideRecords } from '../../store/provide';
import { PermissionService } from '../../store/organisation/permission.service';
import { provideIonic } from '../../ui/overlay/ionic';
import { ComingPage } from './coming.page';
import { DashboardTabsPage } from './dashboard-tabs.page';
import { initDataGuard } from './init-data.guard';
import { MainLayoutPage } from './main-layout.page';

/** An area whose pages are still to come. */
const coming = (path: string, title: string, theme?: string) => ({
  path,
  title,
  data: { title, theme },
  children: [{ path: '**', component: ComingPage, data: { title } }],
});

const dashboardRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'overview' },
  coming('overview', 'Overview'),
  {
    path: 'medications',
    loadChildren: () => import('../../features/administration/dashboard-medications.routes'),
  },
  coming('care', 'Care'),
  coming('notebook', 'Notebook'),
  coming('ordering', 'Ordering'),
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
      { path: 'dashboard', component: DashboardTabsPage, children: dashboardRoutes },
      coming('residents', 'Residents', 'residents'),
      coming('staff', 'Users', 'staff'),
      coming('communication', 'Communication', 'communication'),
      coming('documents', 'Documents', 'documents'),
      coming('facilities', 'Configuration', 'organization'),
      {
        ...coming('admin', 'Admin'),
        canActivate: [() => inject(PermissionService).hasPermission('verimo.admin.adminPage')],
      },
      coming('user/profile', 'Profile'),
    ],
  },
];
export default routes;
