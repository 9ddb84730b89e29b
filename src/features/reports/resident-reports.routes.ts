/*
 * Declares a single empty-path route whose page is loaded lazily when visited.
 */
import { Routes } from '@angular/router';

/** Saved report templates. */
const routes: Routes = [
  {
    path: '',
    title: 'Resident Reports',
    loadComponent: () => import('./list/resident-reports.page'),
  },
];
export default routes;
