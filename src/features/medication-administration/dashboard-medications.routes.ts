/*
 * Maps the URLs of the dashboard's medication area to pages that load on demand. The bare path has
 * no component, only a guard built from the list of medication pages. Detail pages sit below one
 * resident and one medication batch, and each gets a `defaultHref` to return to: the medication
 * pass, built from the URL, or the fixed PRN page.
 */
import { Routes } from '@angular/router';
import { MEDICATION_PAGES, toFirstOf } from '../../ui/components/dashboard-pages';
import { urlFrom } from '../../ui/components/url-from';

/** Back to the medication pass that the user came from. */
const wayBackToPass = urlFrom(({ residentId }, { date, time = '8:00 AM' }) => {
  // A missing time becomes 8:00 AM and a missing date is left out. Resident r1 on 2026-03-12
  // without a time gives `residentId=r1&time=8%3A00+AM&date=2026-03-12`.
  const query = new URLSearchParams({ residentId: residentId!, time, ...(date && { date }) });
  return `/dashboard/medications/resident-tasks?${query}`;
});

/** The medication area of the dashboard. */
const DASHBOARD_MEDICATIONS_ROUTES: Routes = [
  { path: '', pathMatch: 'full', canActivate: [toFirstOf(MEDICATION_PAGES)], children: [] },
  {
    path: 'tasks',
    title: 'Dashboard Routine Medications',
    // The router takes the default export of the module, so a page file has to export its
    // component as default.
    loadComponent: () => import('./dashboard/routine-medications.page'),
  },
  {
    path: 'prn',
    title: 'Dashboard PRN Medications',
    loadComponent: () => import('./prn-record/dashboard-prns.page'),
  },
  {
    path: 'narcotics',
    title: 'Dashboard Narcotic Counts',
    loadComponent: () => import('./counts/narcotic-counts.page'),
  },
  {
    path: 'destructions',
    title: 'Dashboard Medication Destructions',
    loadComponent: () => import('./destructions/destructions.page'),
  },
  { path: 'review', loadChildren: () => import('../ordering/receiving.routes') },
  {
    path: 'resident-tasks',
    title: 'Dashboard Resident Medication Tasks',
    loadComponent: () => import('./pass/medication-pass.page'),
  },
  {
    path: 'residents/:residentId/:medicationBatchId',
    children: [
      {
        path: 'tasks/:medicationTaskId',
        title: 'Routine MAR Details',
        resolve: { defaultHref: wayBackToPass },
        loadComponent: () => import('./mar/tasks/routine-mar-detail.page'),
      },
      {
        path: 'prns/:prnId',
        title: 'PRN MAR Details',
        data: { defaultHref: '/dashboard/medications/prn' },
        loadComponent: () => import('./mar/prns/prn-mar-detail.page'),
      },
      {
        path: '',
        resolve: {
          defaultHref: wayBackToPass,
        },
        // An empty path fits whatever follows the batch id, so this comes last and the two paths
        // above are tried first.
        loadChildren: () => import('../medications/medication-batch.routes'),
      },
    ],
  },
];
export default DASHBOARD_MEDICATIONS_ROUTES;
