import { inject } from '@angular/core';
import { Route, Routes } from '@angular/router';
import { PermissionService } from '../../../store/session/permission.service';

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
    canActivate: [() => inject(PermissionService).hasFeatureFlags('documents', 'documents-forms')],
    loadComponent: () => import('../../state-forms/document-form.page'),
  },
];
