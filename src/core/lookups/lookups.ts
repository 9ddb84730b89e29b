import { logDetails } from '../logs/log-types';
import * as administration from './administration';
import * as care from './care';
import * as documents from './documents';
import * as facility from './facility';
import { featureFlags } from './feature-flags';
import * as general from './general';
import * as logs from './logs';
import * as medications from './medications';
import * as residents from './residents';

const tables = {
  ...general,
  ...facility,
  ...residents,
  ...medications,
  ...administration,
  ...care,
  ...logs,
  ...documents,
  featureFlags,
  logDetails,
};
type Tables = typeof tables;

export type LookupTableName = keyof Tables;
/** The ids of a table: `LookupId<'moods'>` is "neutral", "happy" and so on. */
export type LookupId<Name extends LookupTableName> = keyof Tables[Name] & (string | number);

type Row<T> = T extends string ? { name: string } : T;
type FieldsOf<T> = T extends unknown ? keyof T : never;
type Value<T, Field> = T extends unknown ? (Field extends keyof T ? T[Field] : undefined) : never;
type Plain<T> = [T] extends [readonly (infer Item)[]] ? readonly Item[] : T;

/** An entry of a table, with every field that any entry of that table has. */
export type LookupEntry<Name extends LookupTableName, T = Row<Tables[Name][keyof Tables[Name]]>> = {
  readonly [Field in 'id' | 'name' | FieldsOf<T>]: Field extends 'id' ? LookupId<Name> : Plain<Value<T, Field>>;
};

const entriesOf = (rows: object) =>
  Object.entries(rows).map(([id, row]) => ({
    id: /^\d+$/.test(id) ? Number(id) : id,
    ...(typeof row === 'string' ? { name: row } : row),
  }));

const byId = (entries: readonly { id: string | number }[]) =>
  Object.assign(Object.create(null), Object.fromEntries(entries.map((entry) => [entry.id, entry])));

const eachTable = (make: (name: LookupTableName) => unknown) =>
  Object.fromEntries((Object.keys(tables) as LookupTableName[]).map((name) => [name, make(name)]));

/** The entries of every table, in the order on screen. */
export const lookups = eachTable((name) => entriesOf(tables[name])) as {
  readonly [Name in LookupTableName]: readonly LookupEntry<Name>[];
};

/** The same entries by id. */
export const LOOKUPS_BY_ID = eachTable((name) => byId(lookups[name])) as {
  readonly [Name in LookupTableName]: Readonly<Partial<Record<string, LookupEntry<Name>>>>;
};

/** The ids of a table, in its order. */
export const lookupIds = <Name extends LookupTableName>(table: Name) =>
  lookups[table].map(({ id }) => id) as LookupId<Name>[];

/** One field of an entry, by default its name. `undefined` if there is no such entry. */
export const lookupValue = <Name extends LookupTableName, Field extends keyof LookupEntry<Name> = 'name'>(
  table: Name,
  id: LookupId<Name> | `${LookupId<Name>}` | null | undefined,
  field = 'name' as Field,
): LookupEntry<Name>[Field] | undefined => LOOKUPS_BY_ID[table][id ?? '']?.[field];
