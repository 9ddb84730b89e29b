/*
 * Declares the routes of the documents portal, all shown inside PortalPage, which also provides
 * Ionic and the record store to them. The bare path leads to the overview. The overview and the
 * single form pass through needsToken first, which lets a link with a token in and sends others to
 * a page of its own choice.
 */
import { inject } from '@angular/core';
import { CanActivateFn, Router, Routes } from '@angular/router';
import { logger } from '../../core/logging/logger';
import { provideRecords } from '../../store/provide';
import { provideIonic } from '../../ui/overlay/ionic';
import { PortalPage } from './portal/portal.page';

/** Without the token of a link there is nobody to show anything to. */
const needsToken =
  (instead: string): CanActivateFn =>
  ({ queryParamMap }) => {
    // An empty token counts as missing. Whether the server accepts the token shows later, when the
    // page loads its data.
    if (queryParamMap.get('token')) return true;
    logger.warn('A link to the documents portal has no token');
    return inject(Router).parseUrl(instead);
  };

/** For people from outside, who come with a link. */
const routes: Routes = [
  {
    path: '',
    component: PortalPage,
    providers: [provideIonic(), provideRecords()],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'overview' },
      {
        path: 'overview',
        title: 'Documents Portal Overview',
        canActivate: [needsToken('/access-denied')],
        loadComponent: () => import('./portal/portal-overview.page'),
      },
      {
        path: 'forms/:documentId',
        title: 'Document Portal',
        canActivate: [needsToken('/documents-portal/form-not-found')],
        loadComponent: () => import('./portal/portal-form.page'),
      },
      {
        path: 'form-not-found',
        title: 'Document Portal',
        // Has no guard, because the form route's guard redirects here when there is no token.
        loadComponent: () => import('./portal/form-not-found.page'),
      },
    ],
  },
];
export default routes;
