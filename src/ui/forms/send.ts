import { inject } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { v4 as uuid } from 'uuid';
import { RequestParams } from '../../data/requests/requests';
import { classOf } from '../../data/server/service';

/**
 * Sends a page event and waits for its request. Resolves to `{ reply }`, or `undefined` after a failure. With `ofForm`, it
 * is the sender of something that stays open until it is saved: all attempts until then are one request, which the server
 * carries out once.
 */
export function sender({ ofForm = false } = {}) {
  const store = inject(Store);
  let requestId = uuid();
  return (event: (params: RequestParams) => Action, params: RequestParams = {}) =>
    new Promise<{ reply: unknown } | undefined>((resolve) =>
      store.dispatch(
        event({
          ...(ofForm && { requestId }),
          ...params,
          onSuccess: async (reply) => {
            requestId = uuid();
            await params.onSuccess?.(reply);
            resolve({ reply });
          },
          onError: (error) => {
            // what was saved, here or by a colleague, is known now: the next attempt is about that
            if (classOf(error) === 'conflict') requestId = uuid();
            return params.onError?.(error);
          },
          onComplete: () => {
            resolve(undefined);
            return params.onComplete?.();
          },
        }),
      ),
    );
}
