import { Action, ActionCreator, createFeatureSelector, createSelector, ReducerTypes } from '@ngrx/store';
import { entities, EntityKey, forEveryEntity } from './entities';
import { singular } from './names';
import { toList } from './normaliser';
import { Order } from './order';
import { Moment, RecordOf, TableEntity } from './records';
import { isPage } from '../server/service';
import { resetActions } from '../session/reset-actions';
import { actionTypes } from './action-types';
import { EntityEvent } from './events';

/** The slice of one type of record. */
export interface EntityState<T> {
  ids: readonly string[];
  entities: Readonly<Partial<Record<string, T>>>;
  /** How many requests are unfinished. */
  pending: number;
  /** Whether a `load` has succeeded. Records that arrived in other ways don't count. */
  loaded: boolean;
  error: unknown;
  /** From the latest page: how many records the server has, and how many come before this page. */
  total: number;
  skip: number;
  /** The latest removed records, with the time of their creation if it is known. */
  removed: ReadonlyMap<string, Moment | undefined>;
}

type AnyRecord = TableEntity & Record<string, unknown>;
type State = EntityState<AnyRecord>;
type EntityAction = Action & {
  id?: string;
  ids?: string[];
  /** Of removed records, by their ids. Missing if the server hasn't said that they were removed. */
  createdAt?: Record<string, Moment | undefined>;
  /** About a change. Everything else was loaded. */
  isNews?: true;
  error?: unknown;
  [payload: string]: unknown;
};
type Change = (state: State, action: EntityAction) => State;

const nothing: State = {
  ids: [],
  entities: {},
  pending: 0,
  loaded: false,
  error: null,
  total: 0,
  skip: 0,
  removed: new Map(),
};
/** How many removed records of each type are remembered: more than are removed within seconds. */
const REMEMBERED = 5000;

/** False if one of the times is unknown. */
const isBefore = (a: Moment | undefined, b: Moment | undefined) => !!a && !!b && a < b;
/** `undefined` for records that came with some of their fields only. */
const changedAt = ({ createdAt, updatedAt }: AnyRecord): Moment | undefined =>
  updatedAt === null ? createdAt : updatedAt;

/** Whether news about a record arrived after newer news. With the same id, a removed record can be created again. */
function isLate({ entities, removed }: State, record: AnyRecord) {
  const held = entities[record.id];
  if (held) return isBefore(changedAt(record), changedAt(held));
  return removed.has(record.id) && !isBefore(removed.get(record.id), record.createdAt);
}

/** A reply and the live event about it contain the same. If the second one changes nothing, no view is rebuilt. */
function saysNothingNew(held: AnyRecord | undefined, record: AnyRecord) {
  if (!held) return false;
  for (const field in record) if (held[field] !== record[field]) return false;
  return true;
}

/** With thousands of records this takes a third of the time of `{ ...entities }`. */
function copy({ entities }: State, ids: readonly string[]) {
  const copied: Record<string, AnyRecord> = {};
  for (const id of ids) copied[id] = entities[id]!;
  return copied;
}

/** The ids in order, after some records were added or moved. Only these are sorted, because the others are in order. */
function placed(state: State, records: Record<string, AnyRecord>, moved: string[], order?: Order<AnyRecord>) {
  const known = moved.some((id) => id in state.entities) ? new Set(moved) : undefined;
  const others = known ? state.ids.filter((id) => !known.has(id)) : state.ids;
  if (!order) return [...others, ...moved];
  const sorted = moved
    .map((id) => ({ id, place: order.placeOf(records[id]!) }))
    .sort((a, b) => order.compare(a.place, b.place));
  const ids: string[] = [];
  let next = 0;
  for (const { id, place } of sorted) {
    let low = next;
    let high = others.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (order.compare(place, order.placeOf(records[others[middle]!]!)) < 0) high = middle;
      else low = middle + 1;
    }
    while (next < low) ids.push(others[next++]!);
    ids.push(id);
  }
  while (next < others.length) ids.push(others[next++]!);
  return ids;
}

function regularChanges(key: EntityKey, start: State): Record<EntityEvent, Change> {
  const { order } = entities[key];

  /** New fields replace old ones. Fields that are missing this time are kept. Late news is ignored. */
  const merge: Change = (state, action) => {
    const brought = action[key] ?? action[singular(key)];
    const page = isPage(brought) ? brought : undefined;
    const { total, skip } = page ?? state;
    const news = toList(page?.data ?? brought).filter(
      (record) => !saysNothingNew(state.entities[record.id], record) && !(action.isNews && isLate(state, record)),
    );
    if (!news.length) return page ? { ...state, total, skip } : state;

    const records = copy(state, state.ids);
    const moved: string[] = [];
    for (const record of news) {
      const before = records[record.id];
      const after = before ? { ...before, ...record } : record;
      records[record.id] = after;
      if (!before || (order && order.compare(order.placeOf(before), order.placeOf(after)) !== 0)) moved.push(record.id);
    }
    const ids = moved.length ? placed(state, records, moved, order) : state.ids;
    return { ...state, ids, entities: records, total, skip };
  };
  const load: Change = (state, action) => ({ ...merge(state, action), loaded: true, error: null });
  const remove: Change = (state, { id, ids: told = [id!], createdAt }) => {
    const { entities, removed } = state;
    const gone = new Set(
      told.filter((id) => !isBefore(createdAt?.[id], entities[id] ? entities[id].createdAt : removed.get(id))),
    );
    const ids = state.ids.filter((id) => !gone.has(id));
    const left = ids.length < state.ids.length ? { ...state, ids, entities: copy(state, ids) } : state;
    if (!createdAt) return left;
    const latest = [...removed, ...[...gone].map((id) => [id, createdAt[id]] as const)].slice(-REMEMBERED);
    return { ...left, removed: new Map(latest) };
  };
  const fail: Change = (state, { error }) => ({ ...state, error: error ?? null });

  return {
    loadSuccess: load,
    getSuccess: merge,
    fetchSuccess: merge,
    createSuccess: merge,
    updateSuccess: merge,
    deleteSuccess: remove,
    loadFail: fail,
    getFail: fail,
    fetchFail: fail,
    createFail: fail,
    updateFail: fail,
    deleteFail: fail,
    created: merge,
    patched: merge,
    removed: remove,
    batchCreated: merge,
    batchPatched: merge,
    batchRemoved: remove,
    missingRemoved: remove,
    add: merge,
    clear: ({ pending, removed }) => ({ ...start, pending, removed }),
    requestAdded: (state) => ({ ...state, pending: state.pending + 1, error: null }),
    requestRemoved: (state) => ({ ...state, pending: Math.max(0, state.pending - 1) }),
  };
}

/**
 * Creates the slice of one type of record. `extra` is additional state. Handlers (`on(…)`) replace the regular one for
 * the same action.
 */
export function entitySlice<Key extends EntityKey, Extra extends object = object>(
  key: Key,
  extra?: Extra,
  ...own: ReducerTypes<EntityState<RecordOf<Key>> & NoInfer<Extra>, readonly ActionCreator[]>[]
) {
  const start = { ...nothing, ...extra };
  const changes = new Map<string, Change>();
  for (const [event, change] of Object.entries(regularChanges(key, start)))
    changes.set(actionTypes[key][event as EntityEvent], change);
  // Requests from before a reset never report their end, so a slice that is kept must not wait for them.
  for (const type of resetActions) changes.set(type, (state) => ({ ...state, pending: 0 }));
  for (const { types, reducer } of own) for (const type of types) changes.set(type, reducer as unknown as Change);

  const reducer = (state: State = start, action: Action) =>
    changes.get(action.type)?.(state, action as EntityAction) ?? state;
  return { key, reducer, selectors: entitySelectors<Key, Extra>(key) };
}

/** The selectors of a type of record. Areas of the store add their own to them. */
export const entitySelectors = <Key extends EntityKey, Extra extends object = object>(key: Key) =>
  selectors[key] as unknown as EntitySelectors<EntityState<RecordOf<Key>> & Extra, RecordOf<Key>>;

type EntitySelectors<Held extends EntityState<T>, T> = ReturnType<typeof createSelectors<Held, T>>;

function createSelectors<Held extends EntityState<T>, T>(key: EntityKey) {
  const selectState = createFeatureSelector<Held>(key);
  const selectIds = createSelector(selectState, (state: Held) => state.ids);
  const selectEntities = createSelector(selectState, (state: Held) => state.entities);
  return {
    selectState,
    selectIds,
    selectEntities,
    selectAll: createSelector(selectIds, selectEntities, (ids, records) => ids.map((id) => records[id]!)),
    /** The number of records in the store. `selectTotalRecords` is the number on the server. */
    selectTotal: createSelector(selectIds, (ids) => ids.length),
    selectTotalRecords: createSelector(selectState, (state: Held) => state.total),
    selectSkip: createSelector(selectState, (state: Held) => state.skip),
    // These three are about all requests for the type. Pages use the state of their `loader`.
    selectLoading: createSelector(selectState, (state: Held) => state.pending > 0),
    selectLoaded: createSelector(selectState, (state: Held) => state.loaded),
    selectError: createSelector(selectState, (state: Held) => state.error),
  };
}
/** Created once for each type, so that all users of a list share the cached results. */
const selectors = forEveryEntity((key) => createSelectors(key));
