import { inject } from '@angular/core';
import { Router, Routes } from '@angular/router';
import { PermissionService } from '../../store/session/permission.service';

/** What pharmacies' systems send, for facilities that are connected to one. */
const routes: Routes = [
  {
    path: '',
    title: 'Dashboard Medication Review',
    canActivate: [
      () =>
        inject(PermissionService).hasFeatureFlags('pharmacy-integration-medication-review') ||
        inject(Router).parseUrl('/dashboard/medications'),
    ],
    loadComponent: () => import('./receiving/receiving.page').then((m) => m.VrmMedicationReceivingPage),
  },
];
export default routes;
