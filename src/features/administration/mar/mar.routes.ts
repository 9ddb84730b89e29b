import { Routes } from '@angular/router';
import { addressFrom } from '../../../ui/components/address-from';
import { coming } from '../../../ui/components/coming.page';

const summary = addressFrom(({ residentId }) => `/residents/${residentId}/medications/mar/summary`);
const prns = addressFrom(
  ({ residentId, medicationBatchId }) => `/residents/${residentId}/medications/mar/${medicationBatchId}/prns`,
);

/** What a resident was given: lies under the resident's medications. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'summary' },
  coming('summary', 'Resident MAR Summary'),
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: summary },
    children: [
      coming('tasks', 'Resident Routine MAR List'),
      {
        path: 'prns',
        title: 'Resident PRN MAR List',
        loadComponent: () => import('./prns/prn-mar-list.page').then((m) => m.VrmPrnMarListPage),
      },
      {
        path: 'prns/:prnId',
        title: 'Resident PRN MAR Details',
        resolve: { defaultHref: prns },
        loadComponent: () => import('./prns/prn-mar-detail.page').then((m) => m.VrmPrnMarDetailPage),
      },
    ],
  },
];
export default routes;
