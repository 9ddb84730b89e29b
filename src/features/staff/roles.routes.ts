import { Routes } from '@angular/router';

/** The roles of the facility in the URL, for the tabs of its configuration. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    title: 'Facility Roles',
    loadComponent: () => import('./roles/roles.page'),
  },
  {
    path: ':roleId',
    title: 'Facility Role Details',
    loadComponent: () => import('./roles/role.page'),
  },
];
export default routes;
