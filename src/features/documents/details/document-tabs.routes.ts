import { Routes } from '@angular/router';

/** The tabs of one document, below whatever leads to it. `title` begins their titles: "Resident Document". */
export const documentTabs = (title: string): Routes => [
  { path: '', pathMatch: 'full', redirectTo: 'info' },
  {
    path: 'info',
    title: `${title} Info`,
    loadComponent: () =>
      import('./document-info.page').then(({ VrmDocumentDetailsInfoPage }) => VrmDocumentDetailsInfoPage),
  },
];
