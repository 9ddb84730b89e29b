import { Routes } from '@angular/router';

/** The first screen after the sign-in, and the lists behind its counts. */
const routes: Routes = [
  {
    path: '',
    title: 'Dashboard Overview',
    loadComponent: () => import('./overview.page').then(({ VrmDashboardOverviewPage }) => VrmDashboardOverviewPage),
  },
];
export default routes;
