import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { actionTypes } from '../entities/action-types';
import { toActions } from '../entities/normaliser';
import type { Slices } from '../entities/query-test';
import { removalActions } from '../entities/removed-records';
import { classOf, outdatedBy } from '../server/service';
import { isRead, type PageEvent, type Request } from './requests';

/** Brings what became of a request into the store. */
@Injectable({ providedIn: 'root' })
export class StoreUpdates {
  private readonly store = inject(Store);
  /** For each unfinished read, the news since it was sent. */
  private readonly meanwhile = new Set<Action[]>();
  private readonly heard = new WeakSet<Action>();
  private readonly slices = this.store.selectSignal((state) => state as Slices);

  /** News that is applied again comes here again. If each reply repeated that of the others, its amount would double. */
  hear(news: Action) {
    if (this.heard.has(news)) return;
    this.heard.add(news);
    for (const all of this.meanwhile) all.push(news);
  }

  /** `isHere` is false for replies that must not reach the store any more. */
  begin(request: Request, event: PageEvent, isHere: () => boolean) {
    const { entity, verb } = request;
    const types = actionTypes[entity];
    const dispatch = (...actions: readonly Action[]) => {
      if (isHere()) actions.forEach((action) => this.store.dispatch(action));
    };
    const news: Action[] = [];
    if (isRead(request)) this.meanwhile.add(news);
    const held = this.slices();
    if (!request.detached) dispatch({ type: types.requestAdded });

    return {
      /** What the user saw when the request began. */
      held,
      apply: (reply: unknown) => {
        if (isComplete(request)) {
          const one = verb === 'fetch' ? { id: (reply as { id?: string } | null)?.id } : {};
          const query = request.replaceAll ? {} : { ...one, ...event.params?.query };
          dispatch(...removalActions(entity, query, reply, held, this.slices()));
        }
        dispatch(...[request.replyActions?.(reply, event) ?? toActions(entity, `${verb}Success`, reply)].flat());
        // When the last page of a long list arrives, the first one is old: a dose given meanwhile would be due again.
        this.meanwhile.delete(news);
        dispatch(...news);
      },
      fail: (error: unknown) => {
        dispatch({ type: request.failureType ?? types[`${verb}Fail`], error } as Action);
        if (verb === 'fetch' && classOf(error) === 'not-found')
          dispatch({ type: types.missingRemoved, ids: [event.id] } as Action);
        // a user who was too late sees the current records
        dispatch(...toActions(entity, 'patched', outdatedBy(error)));
      },
      end: () => {
        this.meanwhile.delete(news);
        if (!request.detached) dispatch({ type: types.requestRemoved });
      },
    };
  }
}

/** Whether the reply contains everything that the event's query selects. */
const isComplete = (request: Request) => isRead(request) && !request.call && !request.detached && !request.prepare;
