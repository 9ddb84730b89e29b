import { Action } from '@ngrx/store';
import { Verb } from '../entities/events';
import { EntityKey } from '../entities/entities';
import { CallParams, Query, ServiceClient } from '../server/service';

/** Options of a request. */
export interface RequestParams {
  query?: Query;
  /** Text of an indicator that is shown until the request has ended. */
  loading?: string | { message: string; [option: string]: unknown };
  /** Message after success. */
  toast?: string | { message: string };
  /** The page to open after success. */
  redirect?: string | { pathSegments: unknown[]; extras?: object; wait?: number };
  /** `skip`: the page reports the failure itself, in `onError`. A function decides after that. */
  errorMessages?: { title?: string; message?: string; skip?: boolean | (() => boolean) };
  refresher?: { complete(): unknown };
  /** Identifies who reads, for example a loader. Of each reader's reads by one page event, only the newest counts. */
  reader?: string;
  /** Identifies what a form saves until it is saved, however often the user tries and whatever they change before that. */
  requestId?: string;
  /** Records as the user saw them, if a form or a question has been open since. Otherwise the store's are taken. */
  seen?: readonly { id: string }[];
  onSuccess?: (reply: any) => unknown;
  onError?: (error: unknown) => unknown;
  onComplete?: () => unknown;
}

/** The fields that each verb needs. A new record has the name of its type: `resident`, or `residents` for several. */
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

/** Options of unusual requests. Most need none. */
export interface Special<Event, V extends Verb> {
  /** The path of the service, if it isn't that of the record type. */
  path?: string;
  /** A load follows the list to its last page, a get takes one page, unless this says otherwise. */
  allPages?: boolean;
  /** All replies count, because the events ask for different things. Otherwise only the newest one counts. */
  keepAllReplies?: true;
  /** The reply replaces all stored records of its type. For lists without live events about removed records. */
  replaceAll?: true;
  /** The reply doesn't contain records of this type, so it affects neither their load state nor the stored ones. */
  detached?: true;
  /** Adds what the event lacks for the call: reads a picked file, builds an action for the server. */
  prepare?: (event: Event) => Needs[V] | Promise<Needs[V]>;
  /** Replaces the usual call. It resolves with the reply. `sent` belongs to the parameters of each call that it makes. */
  call?: (client: ServiceClient, event: Event & Action, sent: CallParams) => Promise<unknown>;
  /** The actions for the reply, instead of the regular ones. */
  replyActions?: (reply: any, event: Event & Action) => Action | readonly Action[];
  /** The action type of a failure, if analytics and support don't know it by the record type's own. */
  failureType?: string;
}
export interface Request extends Special<any, any> {
  entity: EntityKey;
  verb: Verb;
}

/** Reads are repeated at will. Everything else changes records. */
export const isRead = ({ verb }: Pick<Request, 'verb'>) => verb === 'load' || verb === 'get' || verb === 'fetch';
