import { inject } from '@angular/core';
import { CanActivateFn, Route, Router, Routes } from '@angular/router';
import { PermissionService } from '../../../store/session/permission.service';

/** Without the feature, a link to the form leads to the document's other tab. */
const hasForms: CanActivateFn = (_, { url }) =>
  inject(PermissionService).hasFeatureFlags('documents', 'documents-forms') ||
  inject(Router).parseUrl(url.replace(/\/form(?=$|[?#])/, '/info'));

/** The tabs of one document, below whatever leads to it. */
export const documentTabs = (titleOf: (tab: string) => Route['title']): Routes => [
  { path: '', pathMatch: 'full', redirectTo: 'info' },
  {
    path: 'info',
    title: titleOf('Info'),
    loadComponent: () => import('./document-info.page'),
  },
  {
    path: 'form',
    title: titleOf('Form'),
    canActivate: [hasForms],
    loadComponent: () => import('../../state-forms/document-form.page'),
  },
];
