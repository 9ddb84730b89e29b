/**
 * For two people in one record. `was` is what the sender last saw, `sent` what they want, `stored` what is there now. What
 * either has changed is kept: records are merged field by field, lists of ids as sets, rows by their ids.
 */
export interface Versions<T = unknown> {
  was: T;
  sent: T;
  stored: T;
}
/** Decides where both have changed one value. By default it is the sender's, who was later. */
export type Settle = (both: Versions, path: readonly string[]) => unknown;

type Record = { readonly [field: string]: unknown };

const isRecord = (value: unknown): value is Record =>
  !!value && typeof value === 'object' && [Object.prototype, null].includes(Object.getPrototypeOf(value));

const textOf = (value: unknown) => (typeof value === 'number' ? `${value}` : (value ?? ''));

/** An empty text counts as no value, and a number as its text: forms and records write them differently. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((one, at) => isSame(one, b[at]));
  if (isRecord(a) && isRecord(b)) return Object.keys({ ...a, ...b }).every((name) => isSame(a[name], b[name]));
  return Object.is(textOf(a), textOf(b));
}

/** Nothing tells such a row apart once it has changed: it has several fields, but no id. */
const isAnonymous = (row: unknown) => isRecord(row) && !row['id'] && Object.keys(row).length > 1;

/** Rows are the same by their ids. Without one, and for anything else, the content counts. */
const keyOf = (entry: unknown) => (isRecord(entry) ? (entry['id'] ?? JSON.stringify(entry)) : entry);

/** Rows that were stored before rows had ids have their place as id, which is the same for everybody. */
export const identified = <T>(rows: readonly T[]): readonly T[] =>
  rows.some((row) => isRecord(row) && row['id'])
    ? rows
    : rows.map((row, at) => (isRecord(row) ? { ...row, id: `${at}` } : row));

/**
 * Parts of two doses would make a third, which nobody has prescribed. Only the rules of one kind of log can be changed by
 * two people, if each has changed others and neither has moved any: conditions and amount of a rule belong together, and the
 * first rule that applies counts.
 */
function goTogether({ was, sent, stored }: Versions) {
  const doses = [was, sent, stored].filter(isRecord);
  if (doses.length < 3 || doses.some(({ type, rules }) => !Array.isArray(rules) || type !== doses[0]!['type']))
    return false;
  const rulesOf = ({ rules }: Record) =>
    new Map(identified(rules as readonly Record[]).map((rule) => [rule['id'], rule]));
  const [before, mine, theirs] = doses.map(rulesOf);
  const isUnchanged = (rules: typeof before) => isSame([...rules!.values()], [...before!.values()]);
  const hasMoved = (rules: typeof before) => {
    const [kept, known] = [[...rules!.keys()].filter((id) => before!.has(id)), [...before!.keys()]];
    return !isSame(
      kept,
      known.filter((id) => rules!.has(id)),
    );
  };
  if ((hasMoved(mine) && !isUnchanged(theirs)) || (hasMoved(theirs) && !isUnchanged(mine))) return false;
  return [...before!].every(([id, rule]) => {
    const [own, other] = [mine!.get(id), theirs!.get(id)];
    return isSame(own, rule) || isSame(other, rule) || isSame(own, other);
  });
}

export function merged<T>(was: unknown, sent: T, stored: unknown, settle?: Settle, path?: readonly string[]): T;
export function merged(
  was: unknown,
  sent: unknown,
  stored: unknown,
  settle: Settle = (both) => both.sent,
  path: readonly string[] = [],
) {
  if (isSame(sent, was) || isSame(sent, stored)) return stored;
  if (isSame(stored, was)) return sent;
  if (path.at(-1) === 'dose' && !goTogether({ was, sent, stored })) return settle({ was, sent, stored }, path);
  const lists = [was, sent, stored].map((list) => list ?? []);
  if (lists.every(Array.isArray))
    return lists.flat().every(isAnonymous) ? settle({ was, sent, stored }, path) : mergedLists(lists, settle, path);
  if (!isRecord(sent) || !isRecord(stored)) return settle({ was, sent, stored }, path);
  const before = isRecord(was) ? was : {};
  const names = Object.keys({ ...stored, ...sent });
  return Object.fromEntries(
    names
      .map((name) => [name, merged(before[name], sent[name], stored[name], settle, [...path, name])] as const)
      .filter(([, value]) => value !== undefined),
  );
}

/**
 * What either has added or changed stays. The order is the stored one, unless the sender has moved something. A new row is
 * where its user has put it.
 */
function mergedLists(given: readonly (readonly unknown[])[], settle: Settle, path: readonly string[]) {
  const havePlaces = given.some((list) => list.some((row) => isRecord(row) && /^\d+$/.test(`${row['id']}`)));
  const lists = given.map((list) => new Map((havePlaces ? identified(list) : list).map((row) => [keyOf(row), row])));
  const [earlier, mine, theirs] = lists as [Map<unknown, unknown>, Map<unknown, unknown>, Map<unknown, unknown>];
  const order = (list: Map<unknown, unknown>) => [...list.keys()].filter((key) => earlier.has(key) && mine.has(key));
  const [first, second] = isSame(order(earlier), order(mine)) ? [theirs, mine] : [mine, theirs];
  const keys = [...first.keys()];
  let next = keys.length;
  for (const key of [...second.keys()].reverse()) {
    const at = keys.indexOf(key);
    if (at < 0) keys.splice(next, 0, key);
    else next = at;
  }
  return keys.flatMap((key) => {
    const [was, sent, stored] = [earlier.get(key), mine.get(key), theirs.get(key)];
    if (mine.has(key) && theirs.has(key))
      return [isRecord(sent) ? merged(was ?? {}, sent, stored, settle, [...path, `${key}`]) : sent];
    const left = mine.has(key) ? sent : stored;
    return earlier.has(key) && isSame(left, was) ? [] : [left]; // removed by one, unchanged by the other
  });
}
