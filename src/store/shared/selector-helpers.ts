import { createSelector, Selector } from '@ngrx/store';
import { UserSelectors } from '../../data/session/user.state';

/** The records of the current facility. */
export const selectAllHere = <T extends { facilityId: string | null }>(records: Selector<object, readonly T[]>) =>
  createSelector(records, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ facilityId }) => facilityId === here),
  );

/**
 * Caches how a record is joined with others, until one of them changes. After a live event about one of 5,000 tasks,
 * the views of all others are the same objects, and the screen draws only one again.
 */
export function viewOf<T extends object, Parts extends object, View>(join: (record: T, parts: Parts) => View) {
  const known = new WeakMap<T, { parts: Parts; view: View }>();
  return (record: T, parts: Parts): View => {
    const before = known.get(record);
    if (before && isSame(parts, before.parts)) return before.view;
    const view = join(record, parts);
    known.set(record, { parts, view });
    return view;
  };
}

/** The parts of a view always have the same names. */
function isSame<Parts extends object>(parts: Parts, before: Parts) {
  for (const name in parts) if (parts[name] !== before[name]) return false;
  return true;
}

type ByKey<T> = Readonly<Partial<Record<string, T>>>;
type KeyOf<T> = (record: T) => string;

/** If two records have the same key, the later one is kept. */
export function keyBy<T>(records: readonly T[], keyOf: KeyOf<T>): ByKey<T> {
  const byKey: Record<string, T> = {};
  for (const record of records) byKey[keyOf(record)] = record;
  return byKey;
}

export function groupBy<T>(records: readonly T[], keyOf: KeyOf<T>): ByKey<readonly T[]> {
  const groups: Record<string, T[]> = {};
  for (const record of records) (groups[keyOf(record)] ??= []).push(record);
  return groups;
}

export function countBy<T>(records: readonly T[], keyOf: KeyOf<T>): ByKey<number> {
  const counts: Record<string, number> = {};
  for (const key of records.map(keyOf)) counts[key] = (counts[key] ?? 0) + 1;
  return counts;
}
