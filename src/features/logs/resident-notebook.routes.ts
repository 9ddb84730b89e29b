/*
 * Lists the pages of a resident's notebook, loaded when visited, and appends the histories of the
 * log types. The redirect needs the full match, because an empty path is a prefix of every URL.
 */
import { Routes } from '@angular/router';
import { residentLogRoutes } from './public/log-history.routes';

/** A resident's notebook: logs, events and notes. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'logs' },
  {
    path: 'logs',
    title: 'Resident Logs Overview',
    loadComponent: () => import('./overview/logs.page'),
  },
  {
    path: 'events',
    title: 'Resident Events',
    loadComponent: () => import('../notebook/events/events.page'),
  },
  {
    path: 'notes',
    title: 'Resident Notes',
    loadComponent: () => import('./notes/resident-notes.page'),
  },
  ...residentLogRoutes,
];
export default routes;
