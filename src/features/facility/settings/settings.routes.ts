/*
 * Leads to the general page by default, and gives each entry of `ALERTS` a path and title of its
 * own. All alerts share one page component, which can tell them apart by the route's data.
 */
import { Routes } from '@angular/router';
import { ALERTS } from '../alerts/alerts';

/** The facility's settings, and a page for each alert. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'general' },
  {
    path: 'general',
    title: 'Facility General Settings',
    loadComponent: () => import('./general-settings.page'),
  },
  {
    path: 'notifications',
    title: 'Facility Notification Settings',
    loadComponent: () => import('../alerts/alerts.page'),
  },
  ...ALERTS.map((alert) => ({
    path: alert.path,
    title: `${alert.title} Settings`,
    data: { alert },
    loadComponent: () => import('../alerts/alert.page'),
  })),
];
export default routes;
