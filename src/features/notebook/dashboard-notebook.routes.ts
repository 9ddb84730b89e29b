/*
 * Routes the notebook of the dashboard: the bare path has no page and leaves the choice to its
 * guard, the two pages are loaded on demand, and the shared log routes follow them.
 */
import { Routes } from '@angular/router';
import { NOTEBOOK_PAGES, toFirstOf } from '../../ui/components/dashboard-pages';
import { dashboardLogRoutes } from '../logs/public/log-history.routes';

/** The notes of all residents and of the facility. */
const routes: Routes = [
  { path: '', pathMatch: 'full', canActivate: [toFirstOf(NOTEBOOK_PAGES)], children: [] },
  {
    path: 'residents',
    title: 'Dashboard Resident Logs',
    loadComponent: () => import('./dashboard/resident-logs.page'),
  },
  {
    path: 'general',
    title: 'Dashboard General Notes',
    loadComponent: () => import('./dashboard/general-notes.page'),
  },
  ...dashboardLogRoutes,
];
export default routes;
