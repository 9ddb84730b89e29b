import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { settings } from '../../core/settings';
import { singular, pathOf } from '../entities/names';
import { toActions } from '../entities/normaliser';
import { actionTypes } from '../entities/action-types';
import { liveRemovals } from '../entities/live';
import { Slices } from '../entities/query-test';
import { removalActions } from '../entities/removed-records';
import { CallParams, classOf, findAll, outdatedBy, Query, ServerError, ServiceClient } from '../server/service';
import { UserSelectors } from '../session/user.state';
import { Attempts } from './attempts';
import { RequestFeedback } from './request-feedback';
import { RequestUi } from './request-ui';
import { PageEvent, Request } from './requests';
import { SeenRecords } from './seen';

/** Requests that affect each other: reads of one page event, or writes to one record. */
interface Lane {
  /** Identifies the latest request. */
  latest: object;
  /** What it sends. The same again, while it is unfinished, is a double tap. */
  content: string;
  /** Resolves when the latest request has been sent. Only then the next write to the record is sent. */
  sent: Promise<unknown>;
}

interface Sending {
  lanes: object;
  seen?: () => Promise<Query>;
  sent: CallParams;
  /** Whether an earlier attempt may have been saved. */
  wasSent: boolean;
  page: RequestFeedback;
  isSent: () => void;
}

/**
 * Sends the requests of page events. Only the newest read counts. Writes never cancel or replace each other: giving A's
 * dose and then B's records both, and switching something on, off and on sends all three in this order.
 */
@Injectable({ providedIn: 'root' })
export class EffectHelpers {
  private readonly store = inject(Store);
  private readonly client = inject(ServiceClient);
  private readonly ui = inject(RequestUi);
  private lanes = new Map<string, Lane>();
  /** For each unfinished request, the live events since it was sent. */
  private readonly meanwhile = new Set<Action[]>();
  private readonly heard = new WeakSet<Action>();
  private readonly seen = new SeenRecords();
  private readonly me = this.store.selectSignal(UserSelectors.selectFacilityUserId);
  private attempts = new Attempts(this.me);
  private readonly slices = this.store.selectSignal((state) => state as Slices);

  /** Call it when the store was cleared: replies to earlier requests must not reach it any more. */
  forgetAll() {
    this.lanes = new Map();
    this.attempts = new Attempts(this.me);
  }

  /**
   * An event that is applied again comes here again. If each reply repeated those of the others, their number would
   * double.
   */
  hear(liveEvent: Action) {
    if (this.heard.has(liveEvent)) return;
    this.heard.add(liveEvent);
    for (const events of this.meanwhile) events.push(liveEvent);
  }

  async apiRequest(request: Request, event: PageEvent) {
    const { entity, verb } = request;
    const { lanes } = this;
    const reads = verb === 'load' || verb === 'get' || verb === 'fetch';
    const lane = laneOf(request, event, reads);
    const content = reads ? '' : contentOf(event);
    const before = lanes.get(lane);
    if (!reads && before?.content === content)
      return new RequestFeedback(this.ui, { ...event.params, loading: undefined }).ended();

    const me = {};
    let isSent = () => undefined as void;
    lanes.set(lane, { latest: me, content, sent: new Promise<void>((resolve) => (isSent = resolve)) });
    const isLatest = () => this.lanes.get(lane)?.latest === me;
    const isWanted = () => (reads ? isLatest() : this.lanes === lanes);
    const dispatch = (actions: readonly Action[]) => {
      if (this.lanes === lanes) actions.forEach((action) => this.store.dispatch(action));
    };

    const page = new RequestFeedback(this.ui, event.params);
    let telling: Promise<void> | undefined;
    const news: Action[] = [];
    this.meanwhile.add(news);
    const held = this.slices();
    const seen = this.seen.begin(request, event, held);
    const attempt = reads ? undefined : this.attempts.begin(request, event, { lane, content, held });
    if (!request.detached) dispatch([{ type: actionTypes[entity].requestAdded }]);
    try {
      if (!reads && before) await before.sent;
      // Only errors of the call itself are failures. A change that was saved must not be reported as lost.
      const sent = { userAction: event.type, requestId: attempt?.requestId };
      const wasSent = !!attempt?.isRepeated;
      const answer = await this.call(request, event, { lanes, seen: seen.query, sent, wasSent, page, isSent }).then(
        (reply) => ({ reply }),
        (error: unknown) => ({ error }),
      );
      seen.ended('reply' in answer ? answer.reply : undefined);
      attempt?.ended('error' in answer ? answer.error : undefined);
      if ('reply' in answer) {
        if (!isWanted()) return;
        telling = page.succeeded(answer.reply, verb);
        if (isComplete(request)) {
          const one = verb === 'fetch' ? { id: (answer.reply as { id?: string } | null)?.id } : {};
          const query = request.replaceAll ? {} : { ...one, ...event.params?.query };
          dispatch(removalActions(entity, query, answer.reply, held, this.slices()));
        }
        dispatch(
          [request.replyActions?.(answer.reply, event) ?? toActions(entity, `${verb}Success`, answer.reply)].flat(),
        );
        // When the last page of a long list arrives, the first one is old: a dose given meanwhile would be due again.
        // The reply to a change is newer than earlier events, but could bring back records that these have removed.
        this.meanwhile.delete(news);
        dispatch(reads ? news : news.filter(({ type }) => liveRemovals.has(type)));
      } else {
        const { error } = answer;
        logger.error(`Error during ${verb} ${entity}`, { error, event: event.type });
        dispatch([{ type: request.failureType ?? actionTypes[entity][`${verb}Fail`], error } as Action]);
        if (verb === 'fetch' && classOf(error) === 'not-found')
          dispatch([{ type: actionTypes[entity].missingRemoved, ids: [event.id] } as Action]);
        // a user who was too late sees the current records
        dispatch(toActions(entity, 'patched', outdatedBy(error)));
        const late = classOf(error) === 'timeout';
        // Failed reads don't matter once they are outdated. A change that was not saved is reported on any page.
        if (!reads || isWanted())
          telling = page.failed(error, !(reads && late && settings.production), reads ? {} : textsFor(error, wasSent));
      }
    } finally {
      isSent();
      this.meanwhile.delete(news);
      if (!request.detached) dispatch([{ type: actionTypes[entity].requestRemoved }]);
      if (isLatest()) lanes.delete(lane);
      await telling;
      await page.ended();
    }
  }

  private async call(
    request: Request,
    event: PageEvent,
    { lanes, seen, sent, wasSent, page, isSent }: Sending,
  ): Promise<unknown> {
    const { prepare, call } = request;
    const prepared = (prepare ? await prepare(event) : event) as PageEvent;
    const asked = seen ? withQuery(prepared, await seen()) : prepared;
    const hasFile = !!sent.requestId && carriesFile(asked);
    let isUnsure = wasSent;
    const attempt = async (): Promise<unknown> => {
      // a new record would be created in the facility that the user has switched to
      if (this.lanes !== lanes) throw new Error('You left before this could be sent. Nothing was changed.');
      const cancel = new AbortController();
      if (hasFile) page.sendsFile(() => cancel.abort());
      const told = { ...sent, signal: cancel.signal };
      const reply = call ? call(this.client, asked, told) : this.send(request, asked, told);
      isSent();
      if (!hasFile) return reply;
      return reply.catch(async (error: ServerError) => {
        const isUnanswered = error.code === 408 || error.code >= 500 || classOf(error) === 'canceled';
        isUnsure ||= classOf(error) === 'timeout';
        // whoever has taken a photo would have to take it again
        if (!isUnanswered || !(await page.mayRepeat(isUnsure ? undefined : error.message))) throw error;
        return attempt();
      });
    };
    return attempt();
  }

  private send({ verb, path, entity, allPages = verb === 'load' }: Request, asked: PageEvent, sent: CallParams) {
    const service = this.client.service(path ?? pathOf(entity));
    const params = { ...sent, query: asked.params?.query ?? {} };
    switch (verb) {
      case 'load':
      case 'get':
        return allPages ? findAll(service, params) : service.find(params);
      case 'fetch':
        return service.get(asked.id ?? null, params);
      case 'create':
        return service.create(asked[singular(entity)] ?? asked[entity] ?? {}, params);
      case 'update':
        return service.patch(asked.id ?? null, asked.changes, params);
      case 'delete':
        return service.remove(asked.id ?? null, params);
    }
  }
}

/** Whether the reply contains everything that the event's query selects. */
const isComplete = ({ verb, call, detached, prepare }: Request) =>
  (verb === 'load' || verb === 'get' || verb === 'fetch') && !call && !detached && !prepare;

function laneOf({ entity, verb, keepAllReplies }: Request, event: PageEvent, reads: boolean) {
  const read = `${event.type} ${event.params?.reader ?? ''}`;
  if (keepAllReplies) return `${read} ${contentOf(event)}`;
  if (reads) return verb === 'fetch' ? `${read} ${event.id}` : read;
  return `${entity} ${event.id ?? event.type}`;
}

/** The content of an event as text. Callbacks in `params` don't count. */
export function contentOf(event: PageEvent) {
  return JSON.stringify({ ...event, params: event.params?.query }, (_, value) =>
    value instanceof File ? [value.name, value.size, value.lastModified] : value,
  );
}

/** Files travel as data URLs. A signature does so, too, but is small, and its page says what becomes of it. */
const carriesFile = (value: unknown): boolean =>
  typeof value === 'string'
    ? value.startsWith('data:')
    : !!value &&
      typeof value === 'object' &&
      Object.entries(value).some(([name, inner]) => name !== 'signatureImage' && carriesFile(inner));

const withQuery = (event: PageEvent, query: Query): PageEvent => ({
  ...event,
  params: { ...event.params, query: { ...event.params?.query, ...query } },
});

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
