import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { OngoingRequests, UnsavedInput } from '../../core/device/unsaved-input';
import { logger } from '../../core/logging/logger';
import { settings } from '../../core/settings';
import { classOf, ServerError } from '../server/service';
import { UserSelectors } from '../session/user.state';
import { Attempts } from './attempts';
import { Lanes } from './lanes';
import { RequestFeedback } from './request-feedback';
import { RequestUi } from './request-ui';
import { isRead, PageEvent, Request } from './requests';
import { SeenRecords } from './seen';
import { RequestSender } from './sender';
import { StoreUpdates } from './store-updates';

/**
 * Sends the requests of page events. Only the newest read counts. Writes never cancel or replace each other: giving A's
 * dose and then B's records both, and switching something on, off and on sends all three in this order.
 */
@Injectable({ providedIn: 'root' })
export class EffectHelpers {
  private readonly ui = inject(RequestUi);
  private readonly sender = inject(RequestSender);
  private readonly updates = inject(StoreUpdates);
  private readonly me = inject(Store).selectSignal(UserSelectors.selectFacilityUserId);
  private readonly lanes = new Lanes();
  private readonly seen = new SeenRecords();
  private readonly writes = new OngoingRequests();
  private attempts = new Attempts(this.me);

  constructor() {
    // the end of the session would lose a change that is on its way, such as a dose that was given with one tap
    inject(UnsavedInput).add({
      holds: () => this.writes.exist(),
      finish: () => this.writes.ended(),
      endsWithPage: () => false,
      isSent: true,
    });
  }

  /** Call it when the store was cleared: replies to earlier requests must not reach it any more. */
  forgetAll() {
    this.lanes.forgetAll();
    this.attempts = new Attempts(this.me);
  }

  hear(news: Action) {
    this.updates.hear(news);
  }

  async apiRequest(request: Request, event: PageEvent) {
    const { entity, verb } = request;
    const reads = isRead(request);
    const lane = this.lanes.enter(request, event);
    if (!lane) return new RequestFeedback(this.ui, { ...event.params, loading: undefined }).ended();

    const page = new RequestFeedback(this.ui, event.params);
    const update = this.updates.begin(request, event, lane.isHere);
    const seen = this.seen.begin(request, event, update.held);
    const attempt = reads
      ? undefined
      : this.attempts.begin(request, event, { lane: lane.name, content: lane.content, held: update.held });
    const wasSent = !!attempt?.isRepeated;
    const arrived = reads ? undefined : this.writes.begin();
    let telling: Promise<void> | undefined;
    try {
      if (lane.before) await lane.before;
      const sent = { userAction: event.type, requestId: attempt?.requestId };
      const { isHere, isSent } = lane;
      // Only errors of the call itself are failures. A change that was saved must not be reported as lost.
      const answer = await this.sender
        .send(request, event, { isHere, seen: seen.query, sent, wasSent, page, isSent })
        .then(
          (reply) => ({ reply }),
          (error: unknown) => ({ error }),
        );
      arrived?.();
      seen.ended('reply' in answer ? answer.reply : undefined);
      attempt?.ended(answer);
      if ('reply' in answer) {
        if (!lane.isWanted()) return;
        telling = page.succeeded(answer.reply, verb);
        update.apply(answer.reply);
      } else {
        const { error } = answer;
        logger.error(`Error during ${verb} ${entity}`, { error, event: event.type });
        update.fail(error);
        const late = classOf(error) === 'timeout';
        // Failed reads don't matter once they are outdated. A change that was not saved is reported on any page.
        if (!reads || lane.isWanted())
          telling = page.failed(error, !(reads && late && settings.production), reads ? {} : textsFor(error, wasSent));
      }
    } finally {
      arrived?.();
      update.end();
      lane.end();
      await telling;
      await page.ended();
    }
  }
}

/** Messages that replace those of the page. */
function textsFor(error: unknown, wasSent: boolean) {
  // without a connection, nothing is known about the earlier attempt either
  if (classOf(error) === 'timeout' || (wasSent && classOf(error) === 'no-connection'))
    return {
      title: 'No Response',
      message: 'The server did not respond in time. Your change may have been saved. Check before you try again.',
    };
  // the server's message says who was faster, or what has changed
  return classOf(error) === 'conflict' ? { message: (error as ServerError).message } : {};
}
