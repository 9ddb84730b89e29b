import { Routes } from '@angular/router';

/** A report as a PDF. */
const routes: Routes = [
  {
    path: '',
    title: 'View Report',
    data: { theme: 'residents' },
    loadComponent: () => import('./viewer/view-report.page'),
  },
];
export default routes;
