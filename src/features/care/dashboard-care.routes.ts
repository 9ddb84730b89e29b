import { Routes } from '@angular/router';

/** The care tasks of a day. */
const routes: Routes = [
  {
    path: '',
    title: 'Dashboard Care Tasks',
    loadComponent: () => import('./dashboard/dashboard-care.page'),
  },
];
export default routes;
