import { isEqual } from '../../core/helpers/is-equal';
import type { KeyedField } from './fields';
import { isEmpty, Values } from './values';

/**
 * What a form shows for a field that its user has changed while somebody else has saved another value. Where both have
 * written something else into the same place, it is the user's. `theirs` is the value with what the other one wrote there.
 */
export interface Merged {
  value: unknown;
  theirs: unknown;
}
type Lists = readonly [mine: readonly Values[], earlier: readonly Values[], now: readonly Values[]];

const isSame = (a: unknown, b: unknown) => isEqual(a, b) || (isEmpty(a) && isEmpty(b));
const isIdList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((one) => typeof one === 'string');
const isParts = (value: unknown): value is Values => !!value && typeof value === 'object' && !Array.isArray(value);

function mergedIds(mine: readonly string[], earlier: readonly string[], now: readonly string[]) {
  const isGone = (id: string) => earlier.includes(id) && !now.includes(id);
  const added = now.filter((id) => !earlier.includes(id) && !mine.includes(id));
  return added.length || mine.some(isGone) ? [...mine.filter((id) => !isGone(id)), ...added] : mine;
}

/** Part by part. `wins` decides where both have changed the same one. */
function mergedParts(mine: Values, earlier: Values, now: Values, wins: 'mine' | 'theirs'): Values {
  const theirs = Object.entries(now).filter(
    ([key, value]) =>
      !isSame(value, earlier[key]) &&
      !isSame(value, mine[key]) &&
      (wins === 'theirs' || isSame(mine[key], earlier[key])),
  );
  // a spread copies Angular's tracking key, too
  return theirs.length ? { ...mine, ...Object.fromEntries(theirs) } : mine;
}

/** For lists in which each row has its place, and so is the same row for everybody. */
const mergedPlaces = ([mine, earlier, now]: Lists, wins: 'mine' | 'theirs') =>
  mine.length !== earlier.length || mine.length !== now.length
    ? mine
    : mine.map((row, at) => mergedParts(row, earlier[at]!, now[at]!, wins));

/** How much of what is filled in two rows have in common, from 0 to 1. Below one half of the shorter one it is nothing. */
function likeness(row: Values, other: Values) {
  const filled = [row, other].map((one) => Object.keys(one).filter((key) => !isEmpty(one[key])));
  const same = filled[0]!.filter((key) => isEqual(row[key], other[key])).length;
  const isOther = same * 2 < Math.min(...filled.map(({ length }) => length));
  return isOther ? 0 : same / new Set(filled.flat()).size;
}

/** The rows have no ids: a row is the one that it resembles most. */
function successors(earlier: readonly Values[], later: readonly Values[]) {
  const found = new Map<Values, Values>();
  const open = new Set(later);
  const pairs = earlier
    .flatMap((row) => later.map((other) => ({ row, other, likeness: likeness(row, other) })))
    .filter((pair) => pair.likeness > 0)
    .toSorted((a, b) => b.likeness - a.likeness);
  for (const { row, other } of pairs) if (!found.has(row) && open.delete(other)) found.set(row, other);
  return found;
}

/** Rows that either has added or changed stay, also if the other one has removed them. */
function mergedRows([mine, earlier, now]: Lists, wins: 'mine' | 'theirs') {
  const own = successors(earlier, mine);
  const others = successors(earlier, now);
  const before = new Map([...own].map(([row, changed]) => [changed, row]));
  const kept = mine.flatMap((row) => {
    const known = before.get(row);
    if (!known) return row;
    const other = others.get(known);
    if (other) return mergedParts(row, known, other, wins);
    return isEqual(row, known) ? [] : row;
  });
  const changed = [...others].flatMap(([row, other]) => (own.has(row) || isEqual(row, other) ? [] : other));
  const isKnown = new Set(others.values());
  const added = now.filter(
    (row) => !isKnown.has(row) && !Object.values(row).every(isEmpty) && !mine.some((other) => isEqual(row, other)),
  );
  return [...kept, ...changed, ...added];
}

/** `hasManyAuthors`: also what others change in an address or in a list to which everybody adds rows is kept. */
export function merged(
  { row, fixedRows }: KeyedField,
  [mine, earlier, now]: readonly [mine: any, earlier: any, now: any],
  hasManyAuthors = false,
): Merged {
  const both = (merge: (wins: 'mine' | 'theirs') => unknown): Merged => ({
    value: merge('mine'),
    theirs: merge('theirs'),
  });
  if (!row && isIdList(mine) && isIdList(earlier)) {
    const value = mergedIds(mine, earlier, now);
    return { value, theirs: value };
  }
  if (fixedRows) return both((wins) => mergedPlaces([mine, earlier, now], wins));
  if (hasManyAuthors && row) return both((wins) => mergedRows([mine, earlier, now], wins));
  if (hasManyAuthors && [mine, earlier, now].every(isParts))
    return both((wins) => mergedParts(mine, earlier, now, wins));
  return { value: mine, theirs: isSame(now, earlier) ? mine : now };
}
