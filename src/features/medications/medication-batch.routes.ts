import { Routes } from '@angular/router';
import { addressFrom } from './frame/address-from';

/**
 * One prescription. It can be mounted wherever an address names `residentId` and `medicationBatchId`, and takes the way
 * back from there as `defaultHref`.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'info' },
  {
    path: 'info',
    title: 'Medication Details',
    loadComponent: () =>
      import('./detail/medication-info.page').then(({ VrmMedicationDetailInfoPage }) => VrmMedicationDetailInfoPage),
  },
  {
    path: 'inventory',
    title: 'Medication Inventory',
    loadComponent: () =>
      import('./inventory/inventory.page').then(
        ({ VrmMedicationDetailInventoryPage }) => VrmMedicationDetailInventoryPage,
      ),
  },
  {
    path: 'inventory-items/:inventoryItemId',
    title: 'Inventory Item Details',
    resolve: {
      defaultHref: addressFrom(
        ({ residentId, medicationBatchId }) => `/residents/${residentId}/medications/${medicationBatchId}/inventory`,
      ),
    },
    loadComponent: () =>
      import('./inventory/inventory-item.page').then(({ VrmInventoryItemDetailPage }) => VrmInventoryItemDetailPage),
  },
];
export default routes;
