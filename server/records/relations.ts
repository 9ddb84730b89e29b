import { isDeepStrictEqual } from 'node:util';
import { BadRequest } from '@feathersjs/errors';
import type { TableEntity } from '../../src/data/entities/records.ts';
import { singular } from './names.ts';
import type { Fields } from './query-types.ts';
import type { Key } from './record-types.ts';
import { keys, table, type Relation, type Row, type Through } from './table.ts';

/** A record of any type. */
export type Entry = Fields & { id: string };
export type { Fields };

/** Fields of every record that only the server writes. */
export const stamps =
  'id orgId facilityId createdAt createdBy updatedAt updatedBy deletedAt deletedBy correctedAt'.split(' ');

export const only = (record: object, names: readonly string[]): Fields =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.includes(name)));
export const without = <T extends Fields>(record: T, names: readonly string[]) =>
  (names.length ? Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name))) : record) as T;
/** Without the fields that only the server writes: clients often send whole records back. */
export const unstamped = <Body extends object>(body: Body): Omit<Body, keyof TableEntity> => without(body, stamps);

/** Whether one of these fields changed. Always true for a new record. */
export const isChanged = <Record extends object>(before: Record | null, after: Record, ...names: (keyof Record)[]) =>
  !before || names.some((name) => !isDeepStrictEqual(before[name], after[name]));

/** A query with further conditions, whatever it holds already. */
export const narrowed = (query: Fields, ...more: Fields[]): Fields => ({
  ...query,
  $and: [...(query.$and ?? []), ...more],
});

const fields = Object.fromEntries(
  keys.map((key) => [key, new Set([...stamps, ...table[key].fields])]),
) as unknown as Record<Key, ReadonlySet<string>>;
const plurals = new Map(keys.map((key) => [singular(key), key]));

export const fieldsOf = (key: Key) => fields[key];
export const isKey = (name: string): name is Key => Object.hasOwn(table, name);
/** `resident` → `residents`, if there is such a type of record. */
export const pluralOf = (name: string) => plurals.get(name);

/** Fields that refer to another record, such as `roomId` or `recordedBy`, with its type. */
export function references(key: Key): [field: string, to: Key][] {
  const named = Object.values((table[key] as Row).relations).flatMap((own): [string, Key][] =>
    typeof own === 'string' || own.many || own.foreign !== 'id' || own.key === 'id' ? [] : [[own.key, own.to]],
  );
  const regular = [...fields[key]].flatMap((field): [string, Key][] => {
    // such as `imageFileId`
    const to = field.endsWith('FileId') ? 'files' : field.endsWith('Id') && pluralOf(field.slice(0, -2));
    return to ? [[field, to]] : [];
  });
  return [...named, ...regular].filter(([field]) => !stamps.includes(field));
}

export type Found = Required<Relation> & { to: Key };

/** Finds a relation in the table of records, or derives it from the names of fields. */
export function relation(key: Key, name: string): Found | Through {
  const own = (table[key] as Row).relations;
  const itsId = `${singular(key)}Id`;
  if (Object.hasOwn(own, name)) {
    const found = own[name]!;
    return typeof found === 'string' ? found : ({ ...found, foreign: found.foreign ?? itsId } as Found);
  }
  const one = pluralOf(name);
  if (one && fields[key].has(`${name}Id`)) return { to: one, key: `${name}Id`, foreign: 'id', many: false };
  // the other direction: `moodLogs` are all logs of a task, `moodLog` is the newest
  const to = isKey(name) ? name : one;
  if (to && fields[to].has(itsId)) return { to, key: 'id', foreign: itsId, many: to === name };
  throw new BadRequest(`Unknown relation "${name}" in ${key}`, { key: name });
}
