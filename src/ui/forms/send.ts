import { inject } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { RequestParams } from '../../data/requests/requests';

/** Sends a page event and waits for its request. Resolves to `{ reply }`, or `undefined` after a failure. */
export function sender() {
  const store = inject(Store);
  return (event: (params: RequestParams) => Action, params: RequestParams = {}) =>
    new Promise<{ reply: unknown } | undefined>((resolve) =>
      store.dispatch(
        event({
          ...params,
          onSuccess: async (reply) => {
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
