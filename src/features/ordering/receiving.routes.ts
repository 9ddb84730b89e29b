import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { PermissionService } from '../../store/session/permission.service';
import { onlyIf } from '../../ui/components/only-if';

/** What pharmacies' systems send, for facilities that are connected to one. */
const routes: Routes = [
  {
    path: '',
    title: 'Dashboard Medication Review',
    canActivate: [onlyIf(() => inject(PermissionService).hasFeatureFlags('pharmacy-integration-medication-review'))],
    loadComponent: () => import('./receiving/receiving.page'),
  },
];
export default routes;
