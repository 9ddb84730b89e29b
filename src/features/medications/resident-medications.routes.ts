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
  { path: 'mar', loadChildren: () => import('../administration/mar/mar.routes') },
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: addressFrom(({ residentId }) => `/residents/${residentId}/medications`) },
    loadChildren: () => import('./medication-batch.routes'),
  },
];
export default routes;
