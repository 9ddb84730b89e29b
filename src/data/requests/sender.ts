import { inject, Injectable } from '@angular/core';
import { pathOf, singular } from '../entities/names';
import { CallParams, classOf, findAll, Query, reasonsToAsk, ServerError, ServiceClient } from '../server/service';
import type { RequestFeedback } from './request-feedback';
import type { PageEvent, Request } from './requests';

interface Sending {
  /** False if the user works in another facility by now. */
  isHere: () => boolean;
  /** What the user saw of the record. */
  seen?: () => Promise<Query>;
  sent: CallParams;
  /** Whether an earlier attempt may have been saved. */
  wasSent: boolean;
  page: RequestFeedback;
  isSent: () => void;
}

/** Turns a page event into a call of the server. */
@Injectable({ providedIn: 'root' })
export class RequestSender {
  private readonly client = inject(ServiceClient);
  /** By the id of the request: when it is sent again after a lost response, nobody is asked again. */
  private readonly confirmed = new Map<string | undefined, readonly string[]>();

  /**
   * Offers to send a file again, if no answer comes. If the server asks about something unusual, sends the same request again
   * with what the user has confirmed.
   */
  async send(
    request: Request,
    event: PageEvent,
    { isHere, seen, sent, wasSent, page, isSent }: Sending,
  ): Promise<unknown> {
    const { prepare, call } = request;
    const prepared = (prepare ? await prepare(event) : event) as PageEvent;
    const $confirmed = this.confirmed.get(sent.requestId);
    let asked = seen ? withQuery(prepared, await seen()) : prepared;
    if ($confirmed) asked = withQuery(asked, { $confirmed });
    const hasFile = !!sent.requestId && carriesFile(asked);
    let isUnsure = wasSent;
    const attempt = async (): Promise<unknown> => {
      // a new record would be created in the facility that the user has switched to
      if (!isHere()) throw new Error('You left before this could be sent. Nothing was changed.');
      const cancel = new AbortController();
      if (hasFile) page.sendsFile(() => cancel.abort());
      const told = { ...sent, signal: cancel.signal };
      const reply = call ? call(this.client, asked, told) : this.call(request, asked, told);
      isSent();
      return reply.catch(async (error: ServerError) => {
        const reasons = reasonsToAsk(error);
        if (reasons && (await page.isMeant(reasons, error.data?.['advice'] as string[] | undefined))) {
          this.confirmed.set(sent.requestId, reasons);
          asked = withQuery(asked, { $confirmed: reasons });
          return attempt();
        }
        if (!hasFile || reasons) throw error;
        const isUnanswered = error.code === 408 || error.code >= 500 || classOf(error) === 'canceled';
        isUnsure ||= classOf(error) === 'timeout';
        // whoever has taken a photo would have to take it again
        if (!isUnanswered || !(await page.mayRepeat(isUnsure ? undefined : error.message))) throw error;
        return attempt();
      });
    };
    return attempt();
  }

  private call({ verb, path, entity, allPages = verb === 'load' }: Request, asked: PageEvent, sent: CallParams) {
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
