import { isSame, merged, type Settle } from '../../src/core/helpers/merged.ts';
import { specials } from './areas.ts';
import type { Call } from './call.ts';
import { singular } from './names.ts';
import { refuseOutdated } from './outdated.ts';
import { listsOf } from './parts.ts';
import { utc } from './query.ts';
import type { Key } from './record-types.ts';
import { fieldsOf, only, relation, type Entry, type Fields } from './relations.ts';

/** Times are compared as they are stored. */
const stored = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(stored);
  if (!value || typeof value !== 'object') return utc(value);
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, stored(part)]));
};

/** The records of a list as a client sends them: their ids, or rows with the fields that its form knows. */
function listNow(call: Call, key: Key, { id }: Entry, name: string, examples: readonly unknown[]) {
  const found = relation(key, name);
  if (typeof found === 'string') return [];
  const entries = call.list(found.to, { [found.foreign]: id } as object) as Entry[];
  if (examples.some((one) => typeof one === 'string')) return entries.map((entry) => entry[`${singular(name)}Id`]);
  const known = examples.flatMap((row) => Object.keys(row ?? {}));
  return known.length ? entries.map((entry) => only(entry, ['id', ...known])) : entries;
}

/** Two people have changed the same value. The later one gets the record with its lists, to see both. */
export function refuseRivals(call: Call, key: Key, { id }: Entry): never {
  const $eager = Object.fromEntries(Object.values(listsOf(key)).map((name) => [name, true]));
  return refuseOutdated(call, key, [call.shown.get(key, id, { $eager } as object) as Entry]);
}

const byId = (rows: unknown) => (Array.isArray(rows) ? rows.toSorted((a, b) => (a.id < b.id ? -1 : 1)) : rows);

/** Whether two people have changed a list, each in their own way. */
const differ = (...versions: [was: unknown, sent: unknown, now: unknown]) => {
  const [was, sent, now] = versions.map(byId);
  return !isSame(was, sent) && !isSame(was, now) && !isSame(sent, now);
};

/**
 * What a client changes, with what others have saved since. `$was` has the same fields as the client last took them over:
 * so the server can tell a removed row from one that its user has never seen.
 */
export function withOthers(call: Call, key: Key, entry: Entry, changes: Fields): Fields {
  const was: Fields = call.options.$was ?? {};
  const isCareful = specials(key).some(({ refusesRivals }) => refusesRivals);
  const isWhole = (name: string) => specials(key).some(({ wholeLists }) => wholeLists?.includes(name));
  const settle: Settle = ({ sent }) => (isCareful ? refuseRivals(call, key, entry) : sent);
  return Object.fromEntries(
    Object.entries(changes).map(([name, sent]) => {
      const list = listsOf(key)[name];
      if (!Object.hasOwn(was, name) || (!list && !fieldsOf(key).has(name))) return [name, sent];
      const now = list ? listNow(call, key, entry, list, [was[name] ?? [], sent ?? []].flat()) : entry[name];
      const [before, wanted] = [stored(was[name]), stored(sent)];
      if (isWhole(name) && differ(before, wanted, now)) refuseRivals(call, key, entry);
      return [name, merged(before, wanted, now, settle, [name])];
    }),
  );
}
