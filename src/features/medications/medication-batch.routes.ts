import { Routes } from '@angular/router';
import { urlFrom } from '../../ui/components/url-from';

/**
 * The pages of one prescription. They can be mounted under any URL with `residentId` and `medicationBatchId`.
 * `defaultHref` is the target of their Back button.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'info' },
  {
    path: 'info',
    title: 'Medication Details',
    loadComponent: () => import('./detail/medication-info.page'),
  },
  {
    path: 'inventory',
    title: 'Medication Inventory',
    loadComponent: () => import('./inventory/inventory.page'),
  },
  {
    path: 'inventory-items/:inventoryItemId',
    title: 'Inventory Item Details',
    resolve: {
      defaultHref: urlFrom(
        ({ residentId, medicationBatchId }) => `/residents/${residentId}/medications/${medicationBatchId}/inventory`,
      ),
    },
    loadComponent: () => import('./inventory/inventory-item.page'),
  },
];
export default routes;
