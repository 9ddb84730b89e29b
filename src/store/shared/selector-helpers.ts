import { createSelector, Selector } from '@ngrx/store';
import { UserSelectors } from '../../data/session/user.state';

/** The records of the facility where the user is signed in. */
export const selectAllHere = <T extends { facilityId: string | null }>(records: Selector<object, readonly T[]>) =>
  createSelector(records, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ facilityId }) => facilityId === here),
  );

/**
 * Joins a record with what it belongs to, and does it again only when one of them has changed. After a live event about
 * one of 5,000 tasks, the others stay the same objects, and nothing on the screen is drawn again for them.
 */
export function viewOf<T extends object, Parts extends readonly unknown[], View>(
  join: (record: T, ...parts: Parts) => View,
) {
  const known = new WeakMap<T, { parts: Parts; view: View }>();
  return (record: T, ...parts: Parts): View => {
    const before = known.get(record);
    if (before && same(parts, before.parts)) return before.view;
    const view = join(record, ...parts);
    known.set(record, { parts, view });
    return view;
  };
}

function same(a: readonly unknown[], b: readonly unknown[]) {
  for (let at = 0; at < a.length; at++) if (a[at] !== b[at]) return false;
  return true;
}

type ByKey<T> = Readonly<Partial<Record<string, T>>>;
type KeyOf<T> = (record: T) => string;

/** Of two with one key the later counts. */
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
