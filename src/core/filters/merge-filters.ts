import { isEqual } from '../helpers/is-equal';
import { sortByFields } from '../helpers/sorting';

/** The filters of a page by name: lists of ids, a date range, plain values. */
export type FilterSet = Readonly<Record<string, any>>;

interface Sources<Filters> {
  fromDefaults?: Filters;
  /** From the URL. These win, so that a link shows the same to everybody. */
  fromQuery?: Partial<Filters>;
  /** The user's last choice. */
  fromStore?: Partial<Filters> | null;
}

const filled = (value: unknown) => [...new Set(Array.isArray(value) ? value.filter(Boolean) : [])];

function mergeOne(byDefault: unknown, query: unknown, store: unknown) {
  if ([byDefault, query, store].some(Array.isArray))
    return [query, store, byDefault].map(filled).find((list) => list.length);
  if (typeof byDefault === 'object') return { ...byDefault, ...(store as object), ...(query as object) };
  return query ?? store ?? byDefault;
}

/** The filters in force, and how many of them differ from the default. */
export function mergeFilters<Filters extends object>({ fromDefaults, fromQuery, fromStore }: Sources<Filters>) {
  const [byDefault, query, store] = [fromDefaults, fromQuery, fromStore].map((set) => (set ?? {}) as FilterSet) as [
    FilterSet,
    FilterSet,
    FilterSet,
  ];
  const names = Object.keys({ ...byDefault, ...query, ...store });
  const filters = Object.fromEntries(names.map((name) => [name, mergeOne(byDefault[name], query[name], store[name])]));
  const defaults = Object.keys(byDefault).length ? fromDefaults : undefined;
  return { filters: filters as Filters, defaults, modifiedCount: countModifiedFilters({ filters, defaults }) };
}

const isPlain = (value: unknown) => value != null && typeof value !== 'object';

/** The order of a list doesn't matter. */
export function isModified(value: unknown, byDefault: unknown) {
  if (!Array.isArray(value)) return !isEqual(value, byDefault);
  const other = Array.isArray(byDefault) ? byDefault : [];
  return (isPlain(value[0]) || isPlain(other[0])) && !isEqual(value.toSorted(), other.toSorted());
}

export function countModifiedFilters({ filters, defaults }: { filters: object; defaults?: object }) {
  if (!defaults) return 0;
  return Object.entries(filters).filter(([name, value]) => isModified(value, (defaults as FilterSet)[name])).length;
}

interface Row {
  id: string | number;
  name: string;
  description?: string;
  filterOptions?: { isVisible?: boolean; position?: number; label?: string };
}

/** The options that a filter offers for a lookup table. */
export const buildFilterOptions = <T extends Row>(table: readonly T[]) =>
  table
    .filter(({ filterOptions }) => !filterOptions || filterOptions.isVisible)
    .map(({ id, name, description, filterOptions }) => ({
      id: id as T['id'],
      name: filterOptions?.label ?? name,
      description,
      position: filterOptions?.position,
    }))
    .sort((a, b) => sortByFields('position')(a, b) || sortByFields('name')(a, b));
