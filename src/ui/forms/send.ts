import { inject } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { v4 as uuid } from 'uuid';
import { RequestParams } from '../../data/requests/requests';

/**
 * Sends a page event and waits for its request. Resolves to `{ reply }`, or `undefined` after a failure. With `ofForm`, it
 * is the sender of one form: until something is saved, all attempts are about the same new record, and it is saved once.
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
          onComplete: () => {
            resolve(undefined);
            return params.onComplete?.();
          },
        }),
      ),
    );
}
