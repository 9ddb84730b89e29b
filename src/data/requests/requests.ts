import { Action } from '@ngrx/store';
import { Verb } from '../entities/action-types';
import { EntityKey } from '../entities/entities';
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
  /** Identifies a new record until it is saved, however often the user tries and whatever they change before that. */
  requestId?: string;
  /** Records as the user saw them, if a form or a question has been open since. Otherwise the store's are taken. */
  seen?: readonly { id: string }[];
  onSuccess?: (reply: any) => unknown;
  onError?: (error: unknown) => unknown;
  onComplete?: () => unknown;
}

/** What each verb needs to know. A new record comes under its own name: `resident`, or `residents` for several. */
export interface Needs {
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
export interface Special<Event, V extends Verb> {
  /** The service, where it is not the record type's own. */
  path?: string;
  /** A load follows the list to its last page, a get takes one page, unless this says otherwise. */
  allPages?: boolean;
  /** Every answer of this read counts: its events ask for different things. Otherwise the newest one wins. */
  keepAllReplies?: true;
  /** Only what this load brings stays in the store: for lists of which nobody tells when a record is removed. */
  replaceAll?: true;
  /** The answer is no list of these records: what holds them neither waits for it nor is brought up to date by it. */
  detached?: true;
  /** Makes what the call needs out of an event that lacks it: reads a picked file, builds a command for the server. */
  prepare?: (event: Event) => Needs[V] | Promise<Needs[V]>;
  /** Does the asking itself. `client` is the way to the server; what it resolves with is the reply. */
  call?: (client: ServiceClient, event: Event & Action, userAction: string) => Promise<unknown>;
  /** The actions that bring the reply into the store, in place of the regular ones. */
  replyActions?: (reply: any, event: Event & Action) => Action | readonly Action[];
  /** The text of its failure, where analytics and support know it by another than the record type's own. */
  failureType?: string;
}
export interface Request extends Special<any, any> {
  entity: EntityKey;
  verb: Verb;
}
