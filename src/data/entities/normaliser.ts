import { Action } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { entities, EntityKey, entityKeys, forEveryEntity } from './entities';
import { singular } from './names';
import { TableEntity } from './records';
import { isBulk, isPage } from '../server/service';
import { actionTypes } from './action-types';
import { EntityEvent } from './events';

type AnyRecord = TableEntity & Record<string, unknown>;

const keyByName = new Map<string, EntityKey>(
  entityKeys.flatMap((key) => [[key, key] as const, [singular(key), key] as const]),
);

/** For each type of record: its nested fields, and the types that these hold. `null`: the app doesn't keep them. */
export const ENTITY_SCHEMAS: Record<EntityKey, ReadonlyMap<string, EntityKey | null>> = forEveryEntity((key) => {
  const told = (entities[key].nested ?? []).flatMap((nested): [string, EntityKey | null][] =>
    typeof nested === 'string' ? [[nested, keyByName.get(nested)!]] : Object.entries(nested),
  );
  return new Map(told);
});

export const toList = (value: unknown): AnyRecord[] =>
  (Array.isArray(value) ? value : value ? [value] : []) as AnyRecord[];

const bringsList = new Set<EntityEvent>(['loadSuccess', 'getSuccess', 'batchCreated', 'batchPatched', 'add']);
const removes = new Set<EntityEvent>(['deleteSuccess', 'removed', 'batchRemoved']);
const loads = new Set<EntityEvent>(['loadSuccess', 'getSuccess', 'fetchSuccess', 'add']);

function nestsAny(record: AnyRecord, schema: ReadonlyMap<string, unknown>) {
  if (schema.size) for (const name in record) if (typeof record[name] === 'object' && schema.has(name)) return true;
  return false;
}

/** Splits a reply or a live event into flat records, by type and each of them once. */
export class EntityNormalizer {
  private readonly found = new Map<EntityKey, Map<string, AnyRecord>>();
  private readonly strangers = new Set<string>();
  private readonly page;
  /** The records as they arrived, with nested ones. */
  readonly records: AnyRecord[];

  constructor(
    private readonly key: EntityKey,
    reply: unknown,
  ) {
    this.page = isPage(reply) ? reply : undefined;
    this.records = toList(this.page?.data ?? (isBulk(reply) ? reply.bulkRecords : reply));
  }

  /** The flat records by type. */
  get lists(): ReadonlyMap<EntityKey, Map<string, AnyRecord>> {
    if (!this.found.size) {
      for (const record of this.records) this.take(this.key, record);
      if (this.strangers.size)
        logger.warn('Nested records that nothing keeps were left out', { of: [...this.strangers] });
    }
    return this.found;
  }

  private take(key: EntityKey, record: AnyRecord) {
    const schema = ENTITY_SCHEMAS[key];
    // Most records nest nothing. Using these as they are halves the time of a large reply.
    const flat = nestsAny(record, schema) ? ({} as AnyRecord) : record;
    if (flat !== record) {
      for (const name in record) {
        const value = record[name];
        const related = typeof value === 'object' ? schema.get(name) : undefined;
        if (related === undefined) flat[name] = value;
        else if (related) this.takeAll(related, value);
        else if (toList(value).length) this.strangers.add(`${key}.${name}`);
      }
    }
    if (!flat.id) return;
    // Added after its nested records: if one of them is a copy of this one with fewer fields, this one wins.
    let same = this.found.get(key);
    if (!same) this.found.set(key, (same = new Map()));
    const other = same.get(flat.id);
    if (!other) same.set(flat.id, flat);
    // the same resident comes with each of their tasks, and comparing is faster than writing
    else for (const name in flat) if (other[name] !== flat[name]) other[name] = flat[name];
  }

  private takeAll(key: EntityKey, nested: unknown) {
    if (Array.isArray(nested)) for (const record of nested) this.take(key, record);
    else if (nested) this.take(key, nested as AnyRecord);
  }

  /**
   * The actions that put everything into the store: first the event's own, then an "Add" for each other type. If an
   * event about one record nests others of its type, these are added in the same way. `isNews` marks what tells of a
   * change: it can arrive after newer news.
   */
  getActions(event: EntityEvent): Action[] {
    const { key, page } = this;
    const news = loads.has(event) ? undefined : { isNews: true };
    const action = (payload: object): Action => ({ type: actionTypes[key][event], ...payload, ...news });
    if (removes.has(event)) {
      const ids = this.records.map(({ id }) => id);
      const createdAt = Object.fromEntries(this.records.map((record) => [record.id, record.createdAt]));
      const single = ids.length === 1 && event !== 'batchRemoved';
      if (single) return [action({ id: ids[0], createdAt })];
      return [{ type: actionTypes[key].batchRemoved, ids, createdAt, ...news } as Action];
    }
    const own = this.lists.get(key) ?? new Map<string, AnyRecord>();
    const actions: Action[] = [];
    let told: Iterable<string> = own.keys();
    if (bringsList.has(event)) {
      const data = [...own.values()];
      actions.push(action({ [key]: page ? { ...page, data } : data }));
    } else {
      const [first] = this.records;
      told = first ? [first.id] : [];
      if (first) actions.push(action({ [singular(key)]: own.get(first.id) }));
    }
    const done = new Set(told);
    for (const [type, records] of this.lists) {
      const rest = [...records.values()].filter(({ id }) => type !== key || !done.has(id));
      if (rest.length) actions.push({ type: actionTypes[type].add, [type]: rest, ...news } as Action);
    }
    return actions;
  }
}

export const toActions = (key: EntityKey, event: EntityEvent, reply: unknown) =>
  new EntityNormalizer(key, reply).getActions(event);
