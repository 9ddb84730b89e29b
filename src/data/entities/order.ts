import { comparePlaces, firstOf, sortingName } from '../../core/helpers/sorting';

/**
 * The order of a slice. `placeOf` is called once for each record, not at each comparison. Nothing here throws, whatever
 * a record lacks: an error in a reducer would stop the store until the page is reloaded. Records without any of the
 * fields come last.
 */
export interface Order<T> {
  placeOf(record: T): unknown;
  compare(a: unknown, b: unknown): number;
}
type Having<Field extends string> = { readonly [F in Field]?: unknown };

const numerals = new Intl.Collator('en', { sensitivity: 'base', numeric: true });
/** Times are UTC texts of one format. Comparing them as plain texts is correct, and ten times as fast. */
const plain = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

const ordered =
  (compare: (a: string, b: string) => number) =>
  <F extends string>(...fields: F[]): Order<Having<F>> => {
    const first = firstOf(fields);
    return {
      placeOf: (record) => String(first(record) ?? ''),
      compare: (a, b) => (a && b ? compare(a as string, b as string) : Number(!a) - Number(!b)),
    };
  };

export const oldestFirst = ordered(plain);
export const newestFirst = ordered((a, b) => plain(b, a));
/** Room 2 comes before room 10. */
export const byNumber = ordered(numerals.compare);
/** Ignores case. */
export const byText = <F extends string>(...fields: F[]): Order<Having<F>> => ({
  placeOf: firstOf(fields),
  compare: comparePlaces,
});
/** People by first and last name, everything else by its name. */
export const byName: Order<Having<'name' | 'firstName' | 'lastName'>> = {
  placeOf: sortingName,
  compare: comparePlaces,
};
