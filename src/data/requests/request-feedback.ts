import { logger } from '../../core/logging/logger';
import { RequestUi } from './request-ui';
import { RequestParams } from './requests';

/** A callback that throws must not turn a saved change into a failed one, nor leave an indicator open. */
async function quietly(what: string, callback: (() => unknown) | undefined) {
  try {
    await callback?.();
  } catch (error) {
    logger.error(`A page's ${what} failed`, { error });
  }
}

/** Does what the page asked for around its request: indicator, callbacks, redirect, toast, error message. */
export class RequestFeedback {
  private readonly close: () => void;

  constructor(
    private readonly ui: RequestUi,
    private readonly params: RequestParams = {},
  ) {
    this.close = params.loading ? ui.busy(params.loading) : () => undefined;
  }

  async succeeded(reply: unknown) {
    const { onSuccess, redirect, toast } = this.params;
    await quietly('onSuccess', onSuccess && (() => onSuccess(reply)));
    if (redirect) this.ui.goTo(redirect);
    this.close();
    if (toast) this.ui.succeeded(typeof toast === 'string' ? toast : toast.message);
  }

  /** `told` is false for failures that would only disturb: an outdated list that did not come. */
  async failed(error: unknown, told: boolean, texts: { title?: string; message?: string } = {}) {
    const { onError, errorMessages } = this.params;
    this.close();
    await quietly('onError', onError && (() => onError(error)));
    if (told && !errorMessages?.skip) void this.ui.failed(error, { ...errorMessages, ...texts });
  }

  /** However it went: whatever waits, stops waiting. */
  async ended() {
    const { refresher, onComplete } = this.params;
    this.close();
    refresher?.complete();
    await quietly('onComplete', onComplete);
  }
}
