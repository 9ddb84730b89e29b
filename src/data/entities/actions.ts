/*
 * Turns the action texts of a record type into NgRx action creators with readable names. One
 * function builds them all at runtime, from the events in `actionTypes`; the mapped types above it
 * describe the same names and payloads to the compiler. The two are joined only by casts, so a
 * change to the naming has to be made in both.
 */
import { Action, ActionCreator, createAction } from '@ngrx/store';
import { capitalized } from '../../core/helpers/capitalized';
import { EntityKey } from './entities';
import { Singular, singular } from './names';
import { RecordOf } from './records';
import { Page } from '../server/service';
import { actionTypes } from './action-types';

/**
 * One creator for each name in a union, all with the same payload. The payload's fields lie
 * directly in the action, next to `type`.
 */
type Creators<Names extends string, Payload extends object> = {
  readonly [N in Names]: ActionCreator<string, (payload: Payload) => Payload & Action>;
};
/**
 * The payload field has the name of the record type: `{ resident }` here, `{ residents }` in
 * `Many`.
 */
type Single<Key extends EntityKey> = { [K in Singular<Key>]: RecordOf<Key> };
type Many<Key extends EntityKey> = { [K in Key]: RecordOf<K>[] };
/**
 * Lists may arrive whole or as one page, so whoever handles these replies has to tell the two
 * apart.
 */
type Answered<Key extends EntityKey> = { [K in Key]: RecordOf<K>[] | Page<RecordOf<K>> };
type Failed = { error: unknown };

/** Replies: `apiActions('residents').loadResidentsSuccess({ residents })` */
export type ApiActions<Key extends EntityKey> = Creators<`${'load' | 'get'}${Capitalize<Key>}Success`, Answered<Key>> &
  Creators<`${'fetch' | 'create' | 'update'}${Capitalize<Singular<Key>>}Success`, Single<Key>> &
  Creators<`delete${Capitalize<Singular<Key>>}Success`, { id: string }> &
  Creators<`${'load' | 'get'}${Capitalize<Key>}Fail`, Failed> &
  Creators<`${'fetch' | 'create' | 'update' | 'delete'}${Capitalize<Singular<Key>>}Fail`, Failed>;

/** Live events: `wsActions('residents').residentsPatched({ resident })` */
export type WsActions<Key extends EntityKey> = Creators<`${Key}${'Created' | 'Patched'}`, Single<Key>> &
  Creators<`${Key}Removed`, { id: string }> &
  Creators<`${Key}Batch${'Created' | 'Patched'}`, Many<Key>> &
  Creators<`${Key}BatchRemoved`, { ids: string[] }>;

/** Adds records that were nested in others, or empties a slice: `generalActions('residents').clearResidents()` */
export type GeneralActions<Key extends EntityKey> = Creators<`add${Capitalize<Key>}`, Many<Key>> & {
  readonly [N in `clear${Capitalize<Key>}`]: ActionCreator<string, () => Action>;
};

/** `loadSuccess` → `loadResidentsSuccess`, `createFail` → `createResidentFail`, `patched` → `residentsPatched` */
function creatorName(key: EntityKey, event: string) {
  // The pattern covers the whole event, so "created" doesn't match as "create". An event that
  // doesn't match leaves `verb` empty, and a verb without an outcome leaves `outcome` empty.
  const [, verb = '', outcome = ''] =
    /^(load|get|fetch|create|update|delete|add|clear)(Success|Fail)?$/.exec(event) ?? [];
  // Live events and the like put the key first: `batchCreated` of `residents` becomes
  // `residentsBatchCreated`.
  if (!verb) return key + capitalized(event);
  // These verbs concern many records and take the plural key; the others take the singular.
  const isList = ['load', 'get', 'add', 'clear'].includes(verb);
  return verb + capitalized(isList ? key : singular(key)) + outcome;
}

/**
 * Copies the payload into a new object. Without a payload the copy is empty, which lets
 * `clearResidents()` be called with no argument.
 */
const creatorsOf = (key: EntityKey): object =>
  Object.fromEntries(
    Object.entries(actionTypes[key]).map(([event, text]) => [
      creatorName(key, event),
      createAction(text, (payload?: Record<string, unknown>) => ({ ...payload })),
    ]),
  );

/**
 * This and the next two are the same function and return the same full set of creators; only the
 * types narrow what callers see. A call makes new creators, but NgRx matches actions by their type
 * text, so those from separate calls are interchangeable.
 */
export const apiActions = creatorsOf as <Key extends EntityKey>(key: Key) => ApiActions<Key>;
export const wsActions = creatorsOf as <Key extends EntityKey>(key: Key) => WsActions<Key>;
export const generalActions = creatorsOf as <Key extends EntityKey>(key: Key) => GeneralActions<Key>;
