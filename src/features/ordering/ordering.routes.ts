/*
 * Maps the paths of the ordering area to pages and child routes that are loaded on demand. The
 * empty path shows nothing itself: its guard, made from the list of pages, decides where to go.
 * The deeper routes carry a `defaultHref`, either as fixed data or from a resolver that builds it
 * out of the route's parameters and keeps the query parameters.
 */
import { inject } from '@angular/core';
import { Router, Routes } from '@angular/router';
import { ORDERING_PAGES, toFirstOf } from '../../ui/components/dashboard-pages';
import { urlFrom } from '../../ui/components/url-from';

/** Back to a list of this area, with its current filters. */
const backTo = (page: (params: Readonly<Record<string, string>>) => readonly string[]) =>
  urlFrom((params, queryParams) =>
    inject(Router)
      .createUrlTree(['/dashboard/ordering', ...page(params)], { queryParams })
      .toString(),
  );
/**
 * A fixed address, so no query parameters come along, unlike with `backTo`.
 */
const toOrder = { defaultHref: '/dashboard/ordering/to-order' };

/** The ordering area of the dashboard. */
const DASHBOARD_ORDERING_ROUTES: Routes = [
  { path: '', pathMatch: 'full', canActivate: [toFirstOf(ORDERING_PAGES)], children: [] },
  {
    path: 'residents/:residentId/facesheet',
    title: 'Resident Facesheet',
    data: toOrder,
    loadComponent: () => import('../residents/facesheet/facesheet.page'),
  },
  {
    path: 'to-order',
    title: 'Dashboard Medications To Order',
    loadComponent: () => import('./to-order/medications-to-order.page'),
  },
  {
    path: 'to-order/residents/:residentId/:medicationBatchId',
    data: toOrder,
    loadChildren: () => import('../medications/medication-batch.routes'),
  },
  {
    path: 'orders',
    title: 'Dashboard Orders',
    loadComponent: () => import('./orders/orders-list.page'),
  },
  {
    path: 'orders/:medicationOrderId',
    title: 'Dashboard Order Details',
    resolve: { defaultHref: backTo(() => ['orders']) },
    // The page declares `defaultHref` as a required input, which the resolver above supplies.
    loadComponent: () => import('./orders/order-details.page'),
  },
  {
    path: 'orders/:medicationOrderId/residents/:residentId/:medicationBatchId',
    resolve: { defaultHref: backTo(({ medicationOrderId }) => ['orders', medicationOrderId!]) },
    // Back leads to the order and not to the list: for order 12 it is
    // `/dashboard/ordering/orders/12`. The parameter is part of this path, so it is present.
    loadChildren: () => import('../medications/medication-batch.routes'),
  },
];
/**
 * As a default export, the routes can be loaded with a bare `import()`, as the medication batch
 * routes are above.
 */
export default DASHBOARD_ORDERING_ROUTES;
