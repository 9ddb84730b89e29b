import { Route, Routes } from '@angular/router';

/** The tabs of one document, below whatever leads to it. */
export const documentTabs = (title: Route['title']): Routes => [
  { path: '', pathMatch: 'full', redirectTo: 'info' },
  {
    path: 'info',
    title,
    loadComponent: () =>
      import('./document-info.page').then(({ VrmDocumentDetailsInfoPage }) => VrmDocumentDetailsInfoPage),
  },
];
