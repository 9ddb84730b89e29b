import { createSelector, Selector } from '@ngrx/store';

export type Index<T> = Readonly<Partial<Record<string, T>>>;

function saysTheSame(before: any, after: any) {
  if (before === after) return true;
  if (!before || !after) return false;
  for (const name in after) if (after[name] !== before[name]) return false;
  for (const name in before) if (!(name in after)) return false;
  return true;
}

/** The owners of records that are new, changed or gone. All other records are the same at both ends of the list. */
function touchedOwners<T>(before: readonly T[], after: readonly T[], field: keyof T) {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++;
  const touched = [...before.slice(start, before.length - end), ...after.slice(start, after.length - end)];
  return new Set(touched.map((record) => record[field]));
}

/**
 * Makes an index with one entry for each owner, from their records in order. After a live event about one of 10,000
 * records, only the entry of its owner is made again. If that equals the old one, the old object is kept, and with it
 * all views that were built from it. `around` are other things that entries are made of.
 */
export function indexedBy<T extends object, Entry, Around extends readonly unknown[] = []>(
  field: keyof T & string,
  make: (records: readonly T[], ...around: Around) => Entry,
) {
  let known: readonly T[] = [];
  let knownAround: readonly unknown[] = [];
  let index: Record<string, Entry> = {};
  /** The keys of the index. Reading them from it would take longer than everything else. */
  let owners: readonly string[] = [];
  return (all: readonly T[], ...around: Around): Index<Entry> => {
    const isAroundKnown = around.every((part, at) => part === knownAround[at]);
    const touched = isAroundKnown ? touchedOwners(known, all, field) : undefined;
    const groups = new Map<string, T[]>();
    for (const record of all) {
      const owner = record[field] as string | null;
      if (!owner || (touched && !touched.has(owner as never))) continue;
      const group = groups.get(owner);
      if (group) group.push(record);
      else groups.set(owner, [record]);
    }
    // without a prototype, an object with thousands of keys is made in half the time
    const next: Record<string, Entry> = Object.create(null);
    owners = touched ? owners.filter((owner) => !touched.has(owner as never)) : [];
    for (const owner of owners) next[owner] = index[owner]!;
    for (const [owner, records] of groups) {
      const entry = make(records, ...around);
      next[owner] = saysTheSame(index[owner], entry) ? index[owner]! : entry;
    }
    owners = [...owners, ...groups.keys()];
    [known, knownAround, index] = [all, around, next];
    return next;
  };
}

/** Groups records by a field with the id of their owner. Records without an owner are left out. */
export const selectGroups = <T extends object>(records: Selector<object, readonly T[]>, field: keyof T & string) =>
  createSelector(
    records,
    indexedBy<T, readonly T[]>(field, (group) => group),
  );

/** The first record for each owner. Logs are sorted newest first, so it is the newest one. */
export const selectFirst = <T extends object>(records: Selector<object, readonly T[]>, field: keyof T & string) =>
  createSelector(
    records,
    indexedBy<T, T>(field, ([first]) => first!),
  );
