/*
 * Maps the URLs of the record pages to lazily loaded components and works out where each page
 * leads back to. A detail page goes back to its list, and a list goes back to the summary.
 */
import { inject } from '@angular/core';
import { Router, Routes } from '@angular/router';
import { urlFrom } from '../../../ui/components/url-from';

/** Back to the page that the user came from, with its current filters. */
const backTo = (page: (params: Readonly<Record<string, string>>) => readonly string[]) =>
  urlFrom((params, queryParams) => {
    // For resident 7 and batch 12, the page function of a task's details returns ['12', 'tasks'],
    // which gives /residents/7/medications/mar/12/tasks plus the current query parameters.
    const commands = ['/residents', params['residentId'], 'medications', 'mar', ...page(params)];
    return inject(Router).createUrlTree(commands, { queryParams }).toString();
  });

/** The medication administration record, below a resident's medications. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'summary' },
  {
    path: 'summary',
    title: 'Resident MAR Summary',
    loadComponent: () => import('./summary/mar-summary.page'),
  },
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: backTo(() => ['summary']) },
    runGuardsAndResolvers: 'paramsOrQueryParamsChange',
    children: [
      {
        path: 'tasks',
        title: 'Resident Routine MAR List',
        loadComponent: () => import('./tasks/routine-mar-list.page'),
      },
      {
        path: 'tasks/:medicationTaskId',
        title: 'Routine MAR Details',
        resolve: { defaultHref: backTo(({ medicationBatchId }) => [medicationBatchId!, 'tasks']) },
        // This route's own `defaultHref` replaces the one resolved on the parent. The list routes
        // declare none and inherit the parent's, which is possible because the parent has no
        // component.
        loadComponent: () => import('./tasks/routine-mar-detail.page'),
      },
      {
        path: 'prns',
        title: 'Resident PRN MAR List',
        loadComponent: () => import('./prns/prn-mar-list.page'),
      },
      {
        path: 'prns/:prnId',
        title: 'Resident PRN MAR Details',
        resolve: { defaultHref: backTo(({ medicationBatchId }) => [medicationBatchId!, 'prns']) },
        loadComponent: () => import('./prns/prn-mar-detail.page'),
      },
    ],
  },
];
export default routes;
