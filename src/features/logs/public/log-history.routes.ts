import { inject } from '@angular/core';
import { ResolveFn, Router, Routes } from '@angular/router';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { LogId, logIds } from '../../../store/logs/log-events';
import { urlFrom } from '../../../ui/components/url-from';

const pages: Partial<Record<LogTypeId, Routes[number]['loadComponent']>> = {
  activity: () => import('../history/activity-logs.page').then(({ VrmActivityLogPage }) => VrmActivityLogPage),
  behavior: () => import('../history/behavior-logs.page').then(({ VrmBehaviorLogPage }) => VrmBehaviorLogPage),
};
const usualPage = () => import('../history/log-history.page').then(({ VrmLogHistoryPage }) => VrmLogHistoryPage);

const historyOf = (type: LogId, path: string, title: string, defaultHref: ResolveFn<string>) => ({
  path,
  title,
  data: { type },
  resolve: { defaultHref },
  runGuardsAndResolvers: 'paramsOrQueryParamsChange' as const,
  loadComponent: pages[type] ?? usualPage,
});
const titleOf = (type: LogId) => `${logDetails[type].name} Logs`;

/** The way back shows the same days. */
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
    loadComponent: () => import('../behaviors/behaviors.page').then(({ VrmBehaviorsPage }) => VrmBehaviorsPage),
  },
  ...(logIds as LogId[]).map((type) => {
    const path = logDetails[type].getResidentUrl('').split('/').at(-1)!;
    return type === 'behavior'
      ? historyOf(type, `${path}/logs`, `Resident ${titleOf(type)}`, backTo('behaviors'))
      : historyOf(type, path, `Resident ${titleOf(type)}`, overview);
  }),
];

/** The same histories below the dashboard's notebook. */
export const dashboardLogRoutes: Routes = (logIds as LogId[]).map((type) => {
  const path = logDetails[type].getDashboardUrl(':residentId').replace('/dashboard/notebook/', '');
  return historyOf(type, path, `Dashboard ${titleOf(type)}`, () => '/dashboard/notebook');
});
