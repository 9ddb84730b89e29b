/**
 * Comparators for lists. A record that has none of the fields comes last. They never throw, because an error inside a
 * reducer would stop the store until the page is reloaded.
 */
type Comparator<T> = (a: T, b: T) => number;
type Has<Field extends string> = { [F in Field]?: unknown };

const words = new Intl.Collator('en', { sensitivity: 'base' });

function compare(a: string | number, b: string | number) {
  if (typeof a === 'string' && typeof b === 'string') return words.compare(a, b);
  return typeof a === typeof b ? Math.sign(Number(a) - Number(b)) : typeof a === 'number' ? -1 : 1;
}

const isPlace = (value: unknown): value is string | number =>
  typeof value === 'string' ? value !== '' : typeof value === 'number' && !Number.isNaN(value);

/** Compares two places in a list. Whoever has none comes last. */
export const comparePlaces = (a: unknown, b: unknown) =>
  isPlace(a) && isPlace(b) ? compare(a, b) : Number(!isPlace(a)) - Number(!isPlace(b));

const by =
  <T>(placeOf: (record: T) => unknown): Comparator<T> =>
  (a, b) =>
    comparePlaces(placeOf(a), placeOf(b));

/** The first of these fields that the record has. */
export const firstOf =
  <F extends string>(fields: readonly F[]) =>
  (record: Has<F>) => {
    for (const field of fields) if (isPlace(record[field])) return record[field];
    return undefined;
  };

/** Sorts by the first field that a record has: a medication by its brand name, or else by its generic name. */
export const sortByFields = <F extends string>(...fields: F[]) => by(firstOf(fields));

/** Sorts by the first field, and records that are equal there by the next: people by first, then by last name. */
export const sortByEach =
  <F extends string>(...fields: F[]): Comparator<Has<F>> =>
  (a, b) => {
    for (const field of fields) {
      const order = comparePlaces(a[field], b[field]);
      if (order) return order;
    }
    return 0;
  };

/** What people and things are listed by. */
export const sortingName = ({ name, firstName, lastName }: Has<'name' | 'firstName' | 'lastName'>) =>
  name || `${firstName ?? ''}${lastName ?? ''}`;
export const compareByName = by(sortingName);

const numerals = new Intl.Collator('en', { sensitivity: 'base', numeric: true });

/** Sorts documents: official forms first, LIC 9 before LIC 602, then those without a code. */
export const sortByCodeThenName = <T extends { code?: string | null; name?: string | null }>(items: readonly T[]) =>
  [...items].sort(
    (a, b) =>
      Number(!a.code) - Number(!b.code) ||
      numerals.compare(a.code ?? '', b.code ?? '') ||
      numerals.compare(a.name ?? '', b.name ?? ''),
  );

/** Sorts allergies and diagnoses by severity, severe ones first. */
export const sortByLevel = <T extends { name?: unknown; levelId?: unknown }>(items: readonly T[]): T[] =>
  ['severe', 'moderate', 'mild'].flatMap((level) =>
    items.filter(({ levelId }) => levelId === level).sort(compareByName),
  );
