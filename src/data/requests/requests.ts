import { Action } from '@ngrx/store';
import { EntityKey } from '../entities/entities';
import { Verb, verbs } from '../entities/texts';
import { Query, ServiceClient } from '../server/service';

/** What a page may ask for along with its request. */
export interface RequestParams {
  query?: Query;
  /** Text of an indicator that stands until the request has ended. */
  loading?: string | { message: string; [option: string]: unknown };
  /** Told after success. */
  toast?: string | { message: string };
  /** Where to go after success. */
  redirect?: string | { pathSegments: unknown[]; extras?: object; wait?: number };
  /** `skip`: the page tells the failure itself, in `onError`. */
  errorMessages?: { title?: string; message?: string; skip?: boolean };
  refresher?: { complete(): unknown };
  /** Who reads. Of the reads of one page event, the newest wins, but not over those of another reader. */
  reader?: string;
  onSuccess?: (reply: any) => unknown;
  onError?: (error: unknown) => unknown;
  onComplete?: () => unknown;
}

interface ParamsCreator<Payload> {
  (...payload: Given<Payload & { params?: RequestParams }>): Payload & { params: RequestParams };
}
/** Nothing has to be given where nothing is needed. */
type Given<Payload> = object extends Payload ? [payload?: Payload] : [payload: Payload];

/**
 * A payload with `params`, which start from an empty query and these defaults. The type always has to be said, as
 * `paramsProps<object>()` where there is nothing else: a group of events can't infer it.
 */
export function paramsProps<Payload extends object>(defaults: RequestParams = {}): ParamsCreator<Payload> {
  return (payload?: { params?: RequestParams }) =>
    ({ ...payload, params: { query: {}, ...defaults, ...payload?.params } }) as Payload & { params: RequestParams };
}

/** What each verb needs to know. A new record comes under its own name: `resident`, or `residents` for several. */
interface Needs {
  load: { params?: RequestParams };
  get: { params?: RequestParams };
  fetch: { id: string; params?: RequestParams };
  create: { params?: RequestParams };
  update: { id: string | null; changes: object; params?: RequestParams };
  delete: { id: string | null; params?: RequestParams };
}
export type PageEvent = Action & {
  id?: string | null;
  changes?: object;
  params?: RequestParams;
  [record: string]: any;
};

/** Where a request leaves the rule. Most don't. */
interface Special<Event> {
  /** The service, where it is not the record type's own. */
  path?: string;
  /** A load follows the list to its last page, a get takes one page, unless this says otherwise. */
  allPages?: boolean;
  /** Every answer of this read counts: its events ask for different things. Otherwise the newest one wins. */
  each?: true;
  /** The answer is no list of these records: what holds them neither waits for it nor is brought up to date by it. */
  aside?: true;
  /** Does the asking itself. `client` is the way to the server; what it resolves with is the reply. */
  call?: (client: ServiceClient, event: Event & Action, userAction: string) => Promise<unknown>;
  /** The actions that bring the reply into the store, in place of the regular ones. */
  answer?: (reply: any, event: Event & Action) => Action | readonly Action[];
  /** The text of its failure, where analytics and support know it by another than the record type's own. */
  fail?: string;
}
/** Makes what the call needs out of an event that lacks it: reads a picked file, builds a command for the server. */
type Prepare<Event, V extends Verb> = { prepare: (event: Event) => Needs[V] | Promise<Needs[V]> };

export interface Request extends Special<any> {
  on: string;
  entity: EntityKey;
  verb: Verb;
  prepare?: (event: any) => unknown;
}

type Asks<Event> = {
  [V in Verb]: Event extends Needs[V]
    ? (entity: EntityKey, special?: Special<Event> & Partial<Prepare<Event, V>>) => Request
    : (entity: EntityKey, special: Special<Event> & (Prepare<Event, V> | { call: unknown })) => Request;
};

/**
 * Says what a page event asks of the server: `ask(ResidentModalActions.createResident).create('residents')`. If the
 * event lacks what the verb needs, the compiler asks for `prepare`.
 */
export function ask<Event extends object>(event: { type: string } & ((...args: any[]) => Event & Action)) {
  const asked = verbs.map((verb) => [
    verb,
    (entity: EntityKey, special?: object): Request => ({ on: event.type, entity, verb, ...special }),
  ]);
  return Object.fromEntries(asked) as Asks<Omit<Event, 'type'>>;
}
