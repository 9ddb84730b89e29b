import { Routes } from '@angular/router';
import { coming } from '../../ui/components/coming.page';
import { addressFrom } from './frame/address-from';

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
  coming('mar', 'MAR', { defaultHref: '/residents/list' }),
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: addressFrom(({ residentId }) => `/residents/${residentId}/medications`) },
    loadChildren: () => import('./medication-batch.routes'),
  },
];
export default routes;
