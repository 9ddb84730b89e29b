import { Action } from '@ngrx/store';
import { isPage, Query } from '../server/service';
import { actionTypes } from './action-types';
import { EntityKey } from './entities';
import { singular } from './names';
import { ENTITY_SCHEMAS, toList } from './normaliser';
import { AnyRecord, queryTest, Slices } from './query-test';

/**
 * Removes records that were deleted on the server while this client didn't hear of it: those that a reply should
 * contain, by its query or as parts of another record, and doesn't. `before` is the store at the time of the request.
 * Records that have changed since are newer than the reply. If only the server can judge a record, it is kept.
 */
export function removalActions(key: EntityKey, query: Query, reply: unknown, before: Slices, now = before): Action[] {
  const removed = new Map<EntityKey, string[]>();
  const drop = (type: EntityKey, isMissing: (record: AnyRecord) => boolean | undefined, onlyId?: unknown) => {
    const known = before[type].entities;
    const { entities } = now[type];
    const ids = (typeof onlyId === 'string' ? [entities[onlyId]] : Object.values(entities)).flatMap((record) =>
      record && record === known[record.id] && isMissing(record) ? record.id : [],
    );
    if (ids.length) removed.set(type, [...(removed.get(type) ?? []), ...ids]);
    return ids;
  };

  const answered = toList(isPage(reply) ? reply.data : reply);
  const brought = new Set(answered.map(({ id }) => id));
  const isCovered = coverage(query, reply, answered);
  const matches = queryTest(key, query, now);
  const isGone = (record: AnyRecord) => !brought.has(record.id) && isCovered(record) && matches(record);
  const missing = drop(key, isGone, query['id']);
  // what belonged to them is gone, too
  const noParts = Object.fromEntries(Object.keys(toTree(query.$eager)).map((name) => [name, []]));
  const gone = missing.map((id) => ({ ...before[key].entities[id]!, ...noParts }));
  for (const { type, field, owners, ids, query: conditions } of partsOf(key, query, [...answered, ...gone])) {
    const isSelected = queryTest(type, conditions, now);
    drop(type, (record) => owners.has(record[field]) && !ids.has(record.id) && isSelected(record));
  }

  return [...removed].map(([type, ids]) => ({ type: actionTypes[type].missingRemoved, ids }) as Action);
}

/**
 * Which matching records the reply must contain: all, or for one page of a sorted list those between its first and its
 * last. A page of any other list tells nothing.
 */
function coverage({ $limit, $skip, $sort = {} }: Query, reply: unknown, answered: readonly AnyRecord[]) {
  const isWhole = isPage(reply) ? answered.length >= reply.total : !$limit || answered.length < $limit;
  if (isWhole && !$skip) return () => true;
  const [order] = Object.entries($sort);
  if (!order) return () => false;
  const [field, direction] = order;
  const first = answered[0]?.[field];
  const last = answered.at(-1)?.[field];
  const isBefore = (a: unknown, b: unknown) =>
    typeof a === 'string' && typeof b === 'string' && (direction < 0 ? a > b : a < b);
  return ({ [field]: place }: AnyRecord) => isBefore(place, last) && (!$skip || isBefore(first, place));
}

/** The field in which parts of a record name it. */
export const ownerField = (owner: EntityKey, type: EntityKey, name: string) =>
  type === 'residentContactPhones' ? 'contactId' : `${singular(owner)}${name.startsWith('batch') ? 'BatchId' : 'Id'}`;

/** Records that belong to others and come with them, such as the amounts of a dose. */
interface Parts {
  type: EntityKey;
  /** The field with the id of the owner. */
  field: string;
  owners: Set<unknown>;
  ids: Set<string>;
  /** Selects those that come with their owner. */
  query: Query;
}

/** Parts of which the reply contains all that their query selects. */
function partsOf(key: EntityKey, { $eager, $modifyEager = {} }: Query, answered: readonly AnyRecord[]) {
  const found = new Map<string, Parts>();
  const narrowed = new Map(
    Object.entries($modifyEager).map(([path, conditions]) => [path.split('.')[0]!.split(':').at(-1)!, conditions]),
  );
  const visit = (owner: EntityKey, tree: unknown, records: readonly AnyRecord[]) => {
    for (const [name, inner] of Object.entries(toTree(tree))) {
      const type = ENTITY_SCHEMAS[owner].get(name);
      if (!type) continue;
      visit(
        type,
        inner,
        records.flatMap((record) => toList(record[name])),
      );
      const { $modify } = toTree(inner);
      const isOfBatch = name.startsWith('batch');
      const field = ownerField(owner, type, name);
      const query = { ...narrowed.get(name), ...($modify ? { $modify } : undefined) };
      const parts = found.get(type + field) ?? { type, field, owners: new Set(), ids: new Set(), query };
      found.set(type + field, parts);
      for (const record of records) {
        const nested = record[name];
        // the log of a dose is a single record, or null if there is none
        const isNone = nested === null && !(`${name}Id` in record);
        if (!Array.isArray(nested) && !isNone) continue;
        parts.owners.add(isOfBatch ? record['batchId'] : record.id);
        for (const { id } of toList(nested)) parts.ids.add(id);
      }
    }
  };
  visit(key, $eager, answered);
  return found.values();
}

/** `"file"`, `{ file: true }` or the JSON text of that */
export function toTree(relations: unknown): Readonly<Record<string, unknown>> {
  if (typeof relations === 'string') return relations.startsWith('{') ? JSON.parse(relations) : { [relations]: true };
  return relations && typeof relations === 'object' ? (relations as Record<string, unknown>) : {};
}
