import { Routes } from '@angular/router';

/** Organizations, facilities and their features, for the operator of the service. */
const routes: Routes = [
  {
    path: '',
    title: 'Admin',
    data: { theme: 'dashboard' },
    loadComponent: () => import('./admin/admin.page'),
  },
];
export default routes;
