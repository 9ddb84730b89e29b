import { logger } from '../../core/logging/logger';
import { RequestUi } from './request-ui';
import { Request, RequestParams } from './requests';

/** Catches errors of callbacks: these must not turn a saved change into a failed one or leave an indicator open. */
async function quietly(what: string, callback: (() => unknown) | undefined) {
  try {
    await callback?.();
  } catch (error) {
    logger.error(`A page's ${what} failed`, { error });
  }
}

/** Carries out the options of a request: indicator, callbacks, redirect, toast and error message. */
export class RequestFeedback {
  private close: () => void;
  private readonly isHere: () => boolean;
  private isTold = false;
  private wasCanceled = false;

  constructor(
    private readonly ui: RequestUi,
    private readonly params: RequestParams = {},
  ) {
    this.isHere = ui.here();
    this.close = params.loading ? ui.busy(params.loading) : () => undefined;
  }

  /** A file can take minutes on a slow line, and the indicator covers the app: a dose may be due. */
  sendsFile(cancel: () => void) {
    this.close();
    this.close = this.ui.busy(this.params.loading ?? 'Uploading file...', () => {
      this.wasCanceled = true;
      cancel();
    });
  }

  /** Asks whether to send a file again. Whoever declines has read what became of it. */
  async mayRepeat(reason?: string) {
    this.close();
    this.wasCanceled = false;
    const isWanted = await this.ui.mayRepeat(reason);
    this.isTold = !isWanted;
    return isWanted;
  }

  /** Asks whether something unusual is right. Whoever declines knows that it was not saved. */
  async isMeant(reasons: readonly string[], advice?: readonly string[]) {
    this.close();
    const isMeant = await this.ui.isMeant(reasons, advice);
    this.isTold = !isMeant;
    return isMeant;
  }

  async succeeded(reply: unknown, verb?: Request['verb']) {
    const { onSuccess, redirect } = this.params;
    const toast = this.wasCanceled ? 'This was already saved when you canceled.' : this.params.toast;
    // first of all: a callback may ask something, and the indicator would cover its question
    this.close();
    await quietly('onSuccess', onSuccess && (() => onSuccess(reply)));
    // a late reply must not pull the user away from what they do now
    if (redirect && this.isHere()) this.ui.goTo(redirect);
    if (toast) this.ui.succeeded(typeof toast === 'string' ? toast : toast.message);
    else if (verb === 'create' || verb === 'delete') this.ui.announce(verb === 'create' ? 'Saved' : 'Deleted');
  }

  /** `isShown` is false for failures that don't matter to the user, such as that of an outdated read. */
  async failed(error: unknown, isShown: boolean, texts: { title?: string; message?: string } = {}) {
    const { onError, errorMessages } = this.params;
    this.close();
    await quietly('onError', onError && (() => onError(error)));
    const { skip, ...own } = errorMessages ?? {};
    const isSkipped = typeof skip === 'function' ? skip() : skip;
    if (isShown && !this.isTold && !isSkipped) void this.ui.failed(error, { ...own, ...texts });
  }

  /** Call it at the end, after success or failure. */
  async ended() {
    const { refresher, onComplete } = this.params;
    this.close();
    refresher?.complete();
    await quietly('onComplete', onComplete);
  }
}
