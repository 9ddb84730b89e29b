import { Routes } from '@angular/router';
import { addressFrom } from '../../../ui/components/address-from';
import { coming } from '../../../ui/components/coming.page';

const summary = addressFrom(({ residentId }) => `/residents/${residentId}/medications/mar/summary`);

/** What a resident was given: lies under the resident's medications. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'summary' },
  coming('summary', 'Resident MAR Summary'),
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: summary },
    children: [coming('tasks', 'Resident Routine MAR List'), coming('prns', 'Resident PRN MAR List')],
  },
];
export default routes;
