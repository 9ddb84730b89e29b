/*
 * Maps each demo to a path and loads its code only when that path is opened. The bare path leads
 * to the dashboard, which links to the others.
 */
import { Routes } from '@angular/router';

/** Single parts of the app, to be tried out. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'dashboard' },
  {
    path: 'dashboard',
    loadComponent: () => import('./experiments/dashboard.page'),
  },
  {
    path: 'calendar-demo/:residentId/medications/:medicationBatchId',
    // The calendar page reads both parameters by these names, so they can only be renamed together
    // with it.
    loadComponent: () => import('./experiments/calendar-demo.page'),
  },
  {
    path: 'california-601-demo',
    // An address with a document id has a segment left over here and no child route to take it, so
    // the router goes on to the next route.
    loadComponent: () => import('./experiments/form-601-demo.page'),
  },
  {
    // the form's own page, whose way back leads to the demo
    path: 'california-601-demo/:documentId',
    // Loads a set of child routes and not a single component, since `documentTabs` returns the
    // routes below this path.
    loadChildren: () =>
      import('../documents/details/document-tabs.routes').then((file) => file.documentTabs(() => 'California LIC-601')),
  },
  {
    path: 'document-participant-manager-demo',
    loadComponent: () => import('./experiments/participants-demo.page'),
  },
  {
    path: 'prompt-demo',
    loadComponent: () => import('./experiments/prompt-demo.page'),
  },
  {
    path: 'signature-pad-demo',
    loadComponent: () => import('./experiments/signature-pad-demo.page'),
  },
  {
    path: 'text-editor-demo',
    loadComponent: () => import('./experiments/editor/text-editor-demo.page'),
  },
  {
    path: 'pdf-generation-demo/:residentId',
    loadComponent: () => import('./experiments/pdf-demo.page'),
  },
  {
    path: 'recursive-form-demo',
    loadComponent: () => import('./experiments/recursive-form-demo.page'),
  },
];
export default routes;
