import { Action, ActionCreatorProps, createAction, createActionGroup, Creator } from '@ngrx/store';
import { Verb } from '../entities/events';
import { EntityKey } from '../entities/entities';
import { Singular } from '../entities/names';
import { RecordOf } from '../entities/records';
import { Needs, Request, RequestParams, Special } from './requests';

/** The payloads of page events. `Children` are lists that are sent within a record and become records of their own. */
export type New<Key extends EntityKey, Children = unknown> = {
  [Name in Singular<Key>]: Partial<RecordOf<Key>> & Children;
};
export interface Change<Key extends EntityKey, Children = unknown> {
  id: string;
  changes: Partial<RecordOf<Key>> & Children;
}
export interface ById {
  id: string;
}
interface Payloads<Key extends EntityKey, Children> {
  load: object;
  get: object;
  fetch: ById;
  create: New<Key, Children>;
  update: Change<Key, Children>;
  delete: ById;
}

interface ParamsCreator<Payload> {
  (...payload: Given<Payload & { params?: RequestParams }>): Payload & { params: RequestParams };
}
/** The payload is optional if none of its fields is required. */
type Given<Payload> = object extends Payload ? [payload?: Payload] : [payload: Payload];

/**
 * Declares a payload with `params`, which have an empty query and these defaults. The type must always be named, as
 * `paramsProps<object>()` if there are no other fields, because a group of events can't infer it.
 */
export function paramsProps<Payload extends object>(defaults: RequestParams = {}): ParamsCreator<Payload> {
  return (payload?: { params?: RequestParams }) =>
    ({ ...payload, params: { query: {}, ...defaults, ...payload?.params } }) as Payload & { params: RequestParams };
}

/** `prepare` or `call` is required if the payload lacks something that the verb needs. */
type Preparation<Event, V extends Verb> = Event extends Needs[V] ? unknown : { prepare: unknown } | { call: unknown };

interface Asks<V extends Verb> {
  /** With a payload of its own, such as `paramsProps<{ id: string; file: File }>()`. */
  <Payload extends Creator>(
    entity: EntityKey,
    options: { payload: Payload } & Special<ReturnType<Payload>, V> & Preparation<ReturnType<Payload>, V>,
  ): Payload;
  /** With the payload that the verb needs. `params` are its defaults: a toast, an error message. */
  <Key extends EntityKey, Children = unknown>(
    entity: Key,
    options?: { params?: RequestParams } & Special<Payloads<Key, Children>[V] & { params: RequestParams }, V>,
  ): ParamsCreator<Payloads<Key, Children>[V]>;
}
type Options = Partial<Request> & { payload?: Creator; params?: RequestParams };

const asks = <V extends Verb>(verb: V, more?: Partial<Request>) =>
  ((entity: EntityKey, { params, payload = paramsProps<object>(params), ...special }: Options = {}) =>
    // a copy, because several requests may share one payload
    Object.assign((...given: any[]) => payload(...given), {
      request: { entity, verb, ...more, ...special },
    })) as unknown as Asks<V>;

/** Declares the request of a page event: see `pageEvents`. */
export const ask = {
  /** All records of a type. */
  load: asks('load'),
  /** A page of a list: the first, unless the query says otherwise. */
  get: asks('get'),
  /** All records that the query selects. */
  search: asks('get', { allPages: true }),
  /** One record, by its id. */
  fetch: asks('fetch'),
  create: asks('create'),
  update: asks('update'),
  delete: asks('delete'),
};

type Events = Record<string, ActionCreatorProps<unknown> | Creator>;
const requests = new Map<string, Request>();
/** All requests, by the type of their event. */
export const pageRequests: ReadonlyMap<string, Request> = requests;

function register(type: string, event: Events[string]) {
  if ('request' in event) requests.set(type, event.request as Request);
}

/**
 * The events of a page, form or modal, each with what it asks of the server:
 *
 *     export const RoomFormActions = pageEvents('Room Form', {
 *       'Create Room': ask.create('rooms', { params: { toast: 'Room created' } }),
 *       'Update Room': ask.update('rooms'),
 *     });
 *
 * `RoomFormActions.updateRoom({ id, changes })` has the type "[Room Form] Update Room", which analytics and support
 * know: it stays when the code changes. `props<…>()` declares an event that asks for nothing.
 */
export function pageEvents<const Source extends string, E extends Events>(source: Source, events: E) {
  for (const [name, event] of Object.entries(events)) register(`[${source}] ${name}`, event);
  return createActionGroup<Source, E>({ source, events } as Parameters<typeof createActionGroup<Source, E>>[0]);
}

/** Declares a single event, for types that are computed. */
export function pageEvent<Type extends string, Payload extends Creator>(type: Type, event: Payload) {
  register(type, event);
  type Event = ReturnType<Payload> & Action<Type>;
  return createAction(type, event as Creator<any[], any>) as unknown as ((...given: Parameters<Payload>) => Event) &
    Action<Type>;
}
