import { computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import type { PageEvent, RequestParams } from '../../../data/requests/requests';
import type { ServerError } from '../../../data/server/service';
import { RouterSelectors } from '../../../data/session/router.state';
import { DocumentsPortalActions } from '../../../store/session/portal-visitor';

type Ask = (params: RequestParams, documentId: string) => PageEvent;

/**
 * Loads documents for a visitor, and who that is: without knowing it, nobody can say whom a form waits for. Call it in an
 * injection context.
 */
export function portalLoader(subject: string, ask: Ask) {
  const isRefused = signal(false);
  const queryParams = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  return {
    loader: loader(subject, ({ params: { documentId = '' }, queryParams: { token: accessToken } }) => {
      const params: RequestParams = {
        query: { accessToken },
        onSuccess: () => isRefused.set(false),
        onError: (error) => isRefused.set((error as Partial<ServerError>).code === 403),
      };
      return [DocumentsPortalActions.fetchVisitor({ params }), ask(params, documentId)];
    }),
    /** From the link; every call needs it. */
    token: computed(() => String(queryParams()['token'] ?? '')),
    /** The link has expired. Nothing may be shown any more, even if it was loaded before. */
    isExpired: isRefused.asReadonly(),
  };
}
