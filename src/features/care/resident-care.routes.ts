import { Routes } from '@angular/router';
import { urlFrom } from '../../ui/components/url-from';

/** A resident's care plan and the record of its tasks. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    title: 'Resident Care Items',
    loadComponent: () => import('./plan/care-plan.page'),
  },
  {
    // before the items, whose route would match "caretask" as an id
    path: 'caretask/:careTaskId',
    title: 'Resident Care Task Details',
    loadComponent: () => import('./record/care-task.page'),
  },
  {
    path: ':careItemId',
    resolve: { defaultHref: urlFrom(({ residentId }) => `/residents/${residentId}/careplan`) },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'info' },
      {
        path: 'info',
        title: 'Resident Care Task Info',
        loadComponent: () => import('./plan/care-item-info.page'),
      },
      {
        path: 'car',
        title: 'Resident CAR List',
        loadComponent: () => import('./record/car-list.page'),
      },
    ],
  },
];
export default routes;
