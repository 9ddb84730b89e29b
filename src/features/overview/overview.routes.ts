/*
 * Declares the routes below the dashboard overview: the start page at the empty path, a list for
 * each kind of thing that was missed or is still open, and two package lists built by one helper.
 * The helper turns a kind into both the path and the route data, so one page component serves both
 * lists. The detail page below each list gets the address of its own list in `defaultHref`.
 */
import { Routes } from '@angular/router';
import { logHistoryRoute } from '../logs/public/log-history.routes';

/**
 * The old-stock page writes this path out by itself for its links, so a change here has to be made
 * there too.
 */
const OVERVIEW = '/dashboard/overview';

/** Packages that have expired or soon will, and the details of each. */
const stockRoute = (kind: 'expired' | 'expiring', title: string) => ({
  path: `${kind}-inventory-items`,
  title,
  children: [
    {
      path: '',
      data: { kind },
      // The page has a required input named `kind`, so the key in `data` has to keep that name.
      loadComponent: () => import('./stock/old-stock.page'),
    },
    {
      path: 'residents/:residentId/medications/:medicationBatchId/inventory-items/:inventoryItemId',
      title: 'Inventory Item Details',
      data: { defaultHref: `${OVERVIEW}/${kind}-inventory-items` },
      loadComponent: () => import('../medications/inventory/inventory-item.page'),
    },
  ],
});

/** The first screen after the sign-in, and the lists behind its counts. */
const routes: Routes = [
  {
    path: '',
    title: 'Dashboard Overview',
    loadComponent: () => import('./overview.page'),
  },
  {
    path: 'missed-medications',
    title: 'Missed Medications',
    loadComponent: () => import('./missed/missed-medications.page'),
  },
  {
    path: 'missed-care-tasks',
    title: 'Missed Care Tasks',
    loadComponent: () => import('./missed/missed-care-tasks.page'),
  },
  {
    path: 'missed-bowel-movements',
    title: 'Residents Without BM',
    loadComponent: () => import('./late/missed-bowel-movements.page'),
  },
  logHistoryRoute('bm', 'bowel-movements/:residentId', 'Bowel Movements', () => `${OVERVIEW}/missed-bowel-movements`),
  {
    path: 'open-incident-reports',
    title: 'Open Incident Reports',
    loadComponent: () => import('./late/open-incident-reports.page'),
  },
  stockRoute('expired', 'Expired Medication Inventory Items'),
  stockRoute('expiring', 'Expiring Medication Inventory Items'),
];
export default routes;
