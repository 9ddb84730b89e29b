/** Texts without regard to case; people by first and last name, all else by its name. */
export { compareByName as byName, sortByFields as byText } from '../../core/helpers/sorting';

/**
 * How lists are sorted. Whatever a record lacks, nothing here throws: an error inside a reducer would stop the store
 * until the page is loaded anew. A record is placed by the first listed field that it has; one with none stands last.
 */
export type Order<T> = (a: T, b: T) => number;
type Having<Field extends string> = { readonly [F in Field]?: unknown };

const numerals = new Intl.Collator('en', { sensitivity: 'base', numeric: true });
/** Moments arrive as UTC texts of one form: comparing them as plain texts is right, and ten times as fast. */
const plain = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

function ordered<T>(placeOf: (record: T) => unknown, compare: (a: string, b: string) => number): Order<T> {
  return (a, b) => {
    const [x, y] = [placeOf(a) ?? '', placeOf(b) ?? ''];
    if (x === '' || y === '') return x === y ? 0 : x === '' ? 1 : -1;
    return compare(String(x), String(y));
  };
}

const firstOf =
  <F extends string>(fields: readonly F[]) =>
  (record: Having<F>) =>
    fields.map((field) => record[field]).find((value) => value !== null && value !== undefined && value !== '');

export const oldestFirst = <F extends string>(...fields: F[]): Order<Having<F>> => ordered(firstOf(fields), plain);
export const newestFirst = <F extends string>(...fields: F[]): Order<Having<F>> =>
  ordered(firstOf(fields), (a, b) => plain(b, a));
/** Room 2 stands before room 10. */
export const byNumber = <F extends string>(...fields: F[]): Order<Having<F>> =>
  ordered(firstOf(fields), numerals.compare);
