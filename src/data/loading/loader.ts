import { computed, DestroyRef, effect, inject, linkedSignal, Signal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import type { LoadState } from '../../core/helpers/load-state';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import type { EntityKey } from '../entities/entities';
import { contentOf } from '../requests/lanes';
import { pageRequests } from '../requests/page-events';
import type { PageEvent, RequestParams } from '../requests/requests';
import { classOf, ServiceClient } from '../server/service';
import { resetActions } from '../session/reset-actions';
import { UserSelectors } from '../session/user.state';
import { currentPage, PageUrl } from './current-page';
import { failureReason, lacksPermission } from './failure-reason';
import { nestedIn, typesIn, WithheldRecords } from './withheld';

/** The state of what a page, or a part of it, has asked for. */
export interface Loader {
  /** Appears in messages: "medications". */
  readonly subject: string;
  readonly state: Signal<LoadState>;
  /** Why the latest attempt failed. While the state is `ready`, what is on the screen may be out of date. */
  readonly failure: Signal<string | undefined>;
  /** The record was deleted or belongs to another facility: trying again is no use. */
  readonly isMissing: Signal<boolean>;
  /** The user may not view these records, so trying again is no use either. `withheld` has the types in question. */
  readonly isForbidden: Signal<boolean>;
  readonly isRunning: Signal<boolean>;
  /** Records that the page asked for and the user may not view, by type: mostly nested ones. */
  readonly withheld: Signal<readonly EntityKey[]>;
  /** Everything came. Only then may a page say that there is none of something. */
  readonly isComplete: Signal<boolean>;
  /** Loads again, also after a failure. Meanwhile the screen keeps its content. */
  refresh(refresher?: RequestParams['refresher']): void;
}

/** `undefined`: not known yet. An empty list: there is nothing to load. */
type Asked = PageEvent | readonly PageEvent[] | undefined;

interface Question {
  events?: readonly PageEvent[];
  /** Differs if something else is asked for. */
  key: string;
  /** How many times the store was cleared. After that, everything has to be loaded again. */
  clearing: number;
}

let loaders = 0;
/** After this time, a live list is loaded again all the same, in case that an event was lost. */
const LIVE_FOR = 10 * 60_000;

/**
 * Sends the page events that `ask` returns. Sends them again when they change, the user comes back to the page, a lost
 * connection is restored or the store was cleared. Replies to earlier questions don't count. Use it for a field of a
 * page, of a component on it or of a modal.
 *
 * Use `isLive` for long lists that live events keep up to date. They are not sent again when the user comes back soon.
 * Use `isCounted` for numbers that the server calculates. No event tells of them, so they are asked for twice a minute.
 */
export function loader(
  subject: string,
  ask: (page: PageUrl) => Asked,
  { isLive = false, isCounted = false } = {},
): Loader {
  const store = inject(Store);
  const { reconnects, sessionEnded } = inject(ServiceClient);
  const everywhere = inject(WithheldRecords);
  const page = currentPage();
  const counting = isCounted ? inject(FacilityTimeService).halfMinute : () => 0;
  const isHere = computed(() => !!page.url());
  const facilityId = store.selectSignal(UserSelectors.selectFacilityId);
  const id = ++loaders;

  const clearCount = signal(0);
  inject(Actions)
    .pipe(ofType(...resetActions), takeUntilDestroyed(inject(DestroyRef)))
    .subscribe(() => clearCount.update((count) => count + 1));

  const question = linkedSignal<{ asked: Asked } | undefined, Question>({
    // nothing can be loaded while the user switches facilities; visitors have no facility at all
    source: () => {
      const url = page.url();
      return url && (facilityId() !== null || !clearCount()) ? { asked: ask(url) } : undefined;
    },
    computation: (here, before) => {
      const clearing = clearCount();
      // a page that the user has left keeps its question, and so its records, until they come back
      if (!here && before?.value.clearing === clearing) return before.value;
      if (!here?.asked) return { clearing, key: '' };
      const events = [here.asked].flat() as readonly PageEvent[];
      return { clearing, events, key: `${clearing} ${events.map(contentOf).join()}` };
    },
    equal: (a, b) => a.key === b.key,
  });

  const answered = signal<string | undefined>(undefined);
  const missing = signal<readonly EntityKey[]>([]);
  const failed = signal<{ key: string; reason: string; error: unknown; types: EntityKey[] } | undefined>(undefined);
  const isRunning = signal(false);
  const failure = computed(() => (failed()?.key === question().key ? failed()!.reason : undefined));
  const state = computed((): LoadState => {
    if (answered() === question().key) return 'ready';
    return failure() === undefined ? 'loading' : 'failed';
  });
  const isForbidden = computed(() => failure() !== undefined && lacksPermission(failed()!.error));
  const withheld = computed(() => {
    if (isForbidden()) return failed()!.types;
    return state() === 'ready' ? missing() : [];
  });
  let latest: object | undefined;
  /** When, and on which connection, the latest complete reply was asked for. */
  let loaded = { at: 0, connection: -1 };

  const load = (refresher?: RequestParams['refresher']) => {
    const { events, key } = question();
    const attempt = (latest = {});
    const asked = { at: Date.now(), connection: reconnects() };
    const isLatest = () => attempt === latest;
    // a list that may be out of date says so until it has been loaded again
    if (state() !== 'ready') failed.set(undefined);
    let unanswered = events?.length ?? 0;
    let running = events?.length ?? 0;
    isRunning.set(running > 0);
    if (events && !running) {
      answered.set(key);
      missing.set([]);
    }
    if (!running) refresher?.complete();
    const lacking = new Set<EntityKey>();

    events?.forEach((event, index) => {
      const { onSuccess, onError, onComplete, errorMessages } = event.params ?? {};
      const params: RequestParams = {
        ...event.params,
        reader: `${id}.${index}`,
        errorMessages: { ...errorMessages, skip: true },
        onSuccess: (reply) => {
          const { entity } = pageRequests.get(event.type)!;
          const nested = nestedIn(entity, event.params?.query?.$eager, reply);
          everywhere.learn(nested);
          for (const [type, came] of nested) if (!came) lacking.add(type);
          if (--unanswered === 0 && isLatest()) {
            answered.set(key);
            missing.set([...lacking]);
            failed.set(undefined);
            loaded = asked;
          }
          return onSuccess?.(reply);
        },
        onError: (error) => {
          const { entity } = pageRequests.get(event.type)!;
          const types = typesIn(entity, event.params?.query?.$joinRelation);
          if (isLatest()) failed.set({ key, reason: failureReason(error), error, types });
          return onError?.(error);
        },
        onComplete: () => {
          if (--running === 0) {
            refresher?.complete();
            if (isLatest()) isRunning.set(false);
          }
          return onComplete?.();
        },
      };
      store.dispatch({ ...event, params });
    });
  };

  const isUpToDate = () =>
    isLive && state() === 'ready' && loaded.connection === reconnects() && Date.now() < loaded.at + LIVE_FOR;
  // behind "Log In Again" all would be refused, and after it all is loaded again
  const isLocked = () => facilityId() !== null && !!sessionEnded();
  effect(() => {
    page.visits();
    reconnects();
    question();
    counting();
    if (isHere() && !untracked(() => isLocked() || isUpToDate())) untracked(load);
  });
  return {
    subject,
    state,
    failure,
    isMissing: computed(() => failure() !== undefined && classOf(failed()!.error) === 'not-found'),
    isForbidden,
    isRunning: isRunning.asReadonly(),
    withheld,
    isComplete: computed(() => state() === 'ready' && failure() === undefined && !withheld().length),
    refresh: (refresher) => untracked(() => load(refresher)),
  };
}
