/*
 * Routes for a person's documents: tracking, packets and the tabs of a single document, all behind
 * one feature check. Whether the person is a resident or staff is read from the URL and decides
 * both the feature flag and the page title. The fixed paths must stay ahead of ":documentId",
 * since the router takes the first match and would read "packets" as an id.
 */
import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, ResolveFn, Routes } from '@angular/router';
import { PermissionService } from '../../store/session/permission.service';
import { onlyIf } from '../../ui/components/only-if';
import { documentTabs } from './details/document-tabs.routes';

/**
 * Looks through every level up to the root, because residentId may belong to a parent route.
 */
const isResident = ({ pathFromRoot }: ActivatedRouteSnapshot) =>
  pathFromRoot.some(({ params }) => params['residentId']);
/**
 * Calls inject, so it must run in an injection context, as a guard does.
 */
const isSwitchedOn = (route: ActivatedRouteSnapshot) =>
  inject(PermissionService).hasFeatureFlags('documents', isResident(route) ? 'documents-resident' : 'documents-staff');
/** "Resident Documents Tracking" or "Staff Documents Tracking" */
const titled =
  (title: string): ResolveFn<string> =>
  (route) =>
    `${isResident(route) ? 'Resident' : 'Staff'} ${title}`;

/** The documents of one resident or staff member, wherever the URL names `residentId` or `facilityUserId`. */
const routes: Routes = [
  {
    path: '',
    canActivate: [onlyIf(isSwitchedOn)],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'tracking' },
      {
        path: 'tracking',
        title: titled('Documents Tracking'),
        loadComponent: () => import('./person/tracking.page'),
      },
      {
        path: 'packets',
        title: titled('Document Packets'),
        loadComponent: () => import('./person/packets.page'),
      },
      { path: ':documentId', children: documentTabs((tab) => titled(`Document ${tab}`)) },
    ],
  },
];
export default routes;
