import { Routes } from '@angular/router';
import { urlFrom } from '../../ui/components/url-from';

/** A resident's medications, below the resident's URL. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    title: 'Resident Medication List',
    loadComponent: () => import('./list/medication-list.page'),
  },
  // before the prescriptions, whose route would match "mar" as an id
  { path: 'mar', loadChildren: () => import('../medication-administration/mar/mar.routes') },
  {
    // for old links
    path: ':medicationId/mar-detail-missed/:medicationTaskId',
    title: 'Routine MAR Details',
    resolve: { defaultHref: urlFrom(({ residentId }) => `/residents/${residentId}/medications/mar/summary`) },
    loadComponent: () => import('../medication-administration/mar/tasks/routine-mar-detail.page'),
  },
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: urlFrom(({ residentId }) => `/residents/${residentId}/medications`) },
    loadChildren: () => import('./medication-batch.routes'),
  },
];
export default routes;
