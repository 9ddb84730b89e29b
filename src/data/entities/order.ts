import { comparePlaces, firstOf, sortingName } from '../../core/helpers/sorting';

/**
 * How a slice is sorted: by a place, which is computed once per record and not at each comparison. Whatever a record
 * lacks, nothing here throws: an error inside a reducer would stop the store until the page is loaded again. A record
 * that has none of the fields comes last.
 */
export interface Order<T> {
  placeOf(record: T): unknown;
  compare(a: unknown, b: unknown): number;
}
type Having<Field extends string> = { readonly [F in Field]?: unknown };

const numerals = new Intl.Collator('en', { sensitivity: 'base', numeric: true });
/** Moments arrive as UTC texts of one form: comparing them as plain texts is right, and ten times as fast. */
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
/** Texts regardless of case. */
export const byText = <F extends string>(...fields: F[]): Order<Having<F>> => ({
  placeOf: firstOf(fields),
  compare: comparePlaces,
});
/** People by first and last name, all else by its name. */
export const byName: Order<Having<'name' | 'firstName' | 'lastName'>> = {
  placeOf: sortingName,
  compare: comparePlaces,
};
