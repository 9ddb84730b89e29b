import { Routes } from '@angular/router';
import { addressFrom } from '../../ui/components/address-from';

/** What a resident takes: lies under the resident's own address. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    title: 'Resident Medication List',
    loadComponent: () =>
      import('./list/medication-list.page').then(({ VrmMedicationListPage }) => VrmMedicationListPage),
  },
  // before the prescriptions: "mar" is none of them
  { path: 'mar', loadChildren: () => import('../medication-administration/mar/mar.routes') },
  {
    // as older links have it
    path: ':medicationId/mar-detail-missed/:medicationTaskId',
    title: 'Routine MAR Details',
    resolve: { defaultHref: addressFrom(({ residentId }) => `/residents/${residentId}/medications/mar/summary`) },
    loadComponent: () =>
      import('../medication-administration/mar/tasks/routine-mar-detail.page').then((m) => m.VrmRoutineMarDetailPage),
  },
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: addressFrom(({ residentId }) => `/residents/${residentId}/medications`) },
    loadChildren: () => import('./medication-batch.routes'),
  },
];
export default routes;
