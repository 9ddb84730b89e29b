import { isEqual } from '../helpers/is-equal';
import { sortByFields } from '../helpers/sorting';

/** What a page shows, by the name of each filter: lists of ids, a range of dates, plain values. */
export type FilterSet = Readonly<Record<string, any>>;

interface Sources<Filters> {
  fromDefaults?: Filters;
  /** Of the address. It comes first: whoever follows a link sees what the link says. */
  fromQuery?: Partial<Filters>;
  /** What the user last chose. */
  fromStore?: Partial<Filters> | null;
}

const filled = (value: unknown) => [...new Set(Array.isArray(value) ? value.filter(Boolean) : [])];

function mergeOne(byDefault: unknown, query: unknown, store: unknown) {
  if ([byDefault, query, store].some(Array.isArray))
    return [query, store, byDefault].map(filled).find((list) => list.length);
  if (typeof byDefault === 'object') return { ...byDefault, ...(store as object), ...(query as object) };
  return query ?? store ?? byDefault;
}

/** The filters in force, and how many of them the user has changed. */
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

/** Lists say the same in any order. */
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

/** What a filter offers of a lookup table. */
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
