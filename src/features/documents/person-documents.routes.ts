import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, Routes } from '@angular/router';
import { PermissionService } from '../../store/session/permission.service';
import { onlyIf } from '../../ui/components/only-if';
import { documentTabs } from './details/document-tabs.routes';

const isSwitchedOn = ({ pathFromRoot }: ActivatedRouteSnapshot) => {
  const isResident = pathFromRoot.some(({ params }) => params['residentId']);
  return inject(PermissionService).hasFeatureFlags('documents', isResident ? 'documents-resident' : 'documents-staff');
};

/** The documents of one resident or staff member, wherever the URL names `residentId` or `facilityUserId`. */
const routes: Routes = [
  {
    path: '',
    canActivate: [onlyIf(isSwitchedOn)],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'tracking' },
      {
        path: 'tracking',
        title: 'Documents Tracking',
        loadComponent: () =>
          import('./person/tracking.page').then(({ VrmDocumentTrackingPage }) => VrmDocumentTrackingPage),
      },
      {
        path: 'packets',
        title: 'Document Packets',
        loadComponent: () =>
          import('./person/packets.page').then(({ VrmDocumentPacketsPage }) => VrmDocumentPacketsPage),
      },
      { path: ':documentId', children: documentTabs('Document') },
    ],
  },
];
export default routes;
