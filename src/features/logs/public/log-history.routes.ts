import { inject } from '@angular/core';
import { ResolveFn, Router, Routes } from '@angular/router';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { LogId, logIds } from '../../../store/logs/log-events';
import { urlFrom } from '../../../ui/components/url-from';

const pages: Partial<Record<LogTypeId, Routes[number]['loadComponent']>> = {
  activity: () => import('../history/activity-logs.page'),
  behavior: () => import('../history/behavior-logs.page'),
};
const usualPage = () => import('../history/log-history.page');

/** The history of a type, with its own URL, title and target of the Back button. */
export const logHistoryRoute = (type: LogId, path: string, title: string, defaultHref: ResolveFn<string>) => ({
  path,
  title,
  data: { type },
  resolve: { defaultHref },
  runGuardsAndResolvers: 'paramsOrQueryParamsChange' as const,
  loadComponent: pages[type] ?? usualPage,
});
const titleOf = (type: LogId) => `${logDetails[type].name} Logs`;

/** Back to a page of the notebook, for the same days. */
const backTo = (page: string) =>
  urlFrom(({ residentId }, queryParams) =>
    inject(Router)
      .createUrlTree(['/residents', residentId, 'notebook', ...page.split('/')], { queryParams })
      .toString(),
  );
const overview = backTo('logs');

/** Below a resident's notebook. The behaviors have a page of their own above their logs. */
export const residentLogRoutes: Routes = [
  {
    path: 'behaviors',
    title: 'Resident Behaviors',
    resolve: { defaultHref: overview },
    loadComponent: () => import('../behaviors/behaviors.page'),
  },
  ...(logIds as LogId[]).map((type) => {
    const path = logDetails[type].getResidentUrl('').split('/').at(-1)!;
    return type === 'behavior'
      ? logHistoryRoute(type, `${path}/logs`, `Resident ${titleOf(type)}`, backTo('behaviors'))
      : logHistoryRoute(type, path, `Resident ${titleOf(type)}`, overview);
  }),
];

/** The same histories below the dashboard's notebook. */
const dashboard: ResolveFn<string> = () => '/dashboard/notebook';
const dashboardPath = (type: LogTypeId) =>
  logDetails[type].getDashboardUrl(':residentId').replace('/dashboard/notebook/', '');
export const dashboardLogRoutes: Routes = [
  ...(logIds as LogId[]).map((type) =>
    logHistoryRoute(type, dashboardPath(type), `Dashboard ${titleOf(type)}`, dashboard),
  ),
  {
    path: dashboardPath('note'),
    title: 'Dashboard Resident Notes',
    resolve: { defaultHref: dashboard },
    loadComponent: () => import('../notes/resident-notes.page'),
  },
];
