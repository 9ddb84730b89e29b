/*
 * Checks which source wins when a page's filters are merged from the URL, the stored choice and
 * the defaults, how many filters then count as modified, and which rows of a lookup table are
 * offered as options.
 */
import { DateTime } from 'luxon';
import { lookups } from '../lookups/lookups';
import { buildFilterOptions, countModifiedFilters, mergeFilters } from './merge-filters';

const range = { preset: 'past30Days', startDate: DateTime.utc(2024, 1, 2) };
/**
 * Equal in content to `range`, but with its own date object and another order of keys, so
 * comparing by identity or by serialized text would not do.
 */
const sameRange = { startDate: DateTime.utc(2024, 1, 2), preset: 'past30Days' };

// The columns are the case, the defaults, the query, the store, the merged filters and the count.
// A range is merged field by field but counts as one filter: a, b and c come from three sources,
// and the count is 1.
it.each<[string, object, object | undefined, object | undefined, object, number]>([
  ['the store', { s: ['active', 'hold'] }, { s: [] }, { s: ['dc'] }, { s: ['dc'] }, 1],
  ['the address', { s: ['active', 'hold'] }, { s: ['hold', 'active'] }, { s: ['dc'] }, { s: ['hold', 'active'] }, 0],
  ['no empty text', { s: ['active'] }, { s: [''] }, undefined, { s: ['active'] }, 0],
  ['no repeats', { s: ['a'] }, { s: ['b', 'b', null] }, undefined, { s: ['b'] }, 1],
  ['a single value', { missed: false }, { missed: true }, { missed: false }, { missed: true }, 1],
  [
    'each day by itself',
    { r: { a: 1, b: 1, c: 1 } },
    { r: { c: 3 } },
    { r: { b: 2, c: 2 } },
    { r: { a: 1, b: 2, c: 3 } },
    1,
  ],
  ['the same range', { r: range }, { r: sameRange }, undefined, { r: range }, 0],
  ['no defaults', {}, { s: ['a'] }, undefined, { s: ['a'] }, 0],
])('takes %s', (_, fromDefaults, fromQuery, fromStore, filters, modifiedCount) => {
  expect(mergeFilters<object>({ fromDefaults, fromQuery, fromStore })).toMatchObject({ filters, modifiedCount });
});

it('counts what an emptied list and a value without a default change', () => {
  // `a` lost its default and `b` has none, so both count. `c` is empty on both sides and doesn't.
  expect(countModifiedFilters({ filters: { a: [], b: 'x', c: [] }, defaults: { a: ['y'], c: [] } })).toBe(2);
});

it('offers the entries that a table has for filters, in their order', () => {
  const offered = buildFilterOptions(lookups.medicalEventTypes).map(({ name }) => name);
  expect(offered).toEqual(['Accident', 'Emergency Call', 'Hospital Visit', 'Medical Procedure', 'Medical Visit']);
  const table = [
    { id: 'b', name: 'B' },
    { id: 'x', name: 'X', filterOptions: {} },
    { id: 'a', name: 'A' },
  ];
  // `x` has `filterOptions` without `isVisible` and is left out. The others have no position, so
  // their names decide.
  expect(buildFilterOptions(table).map(({ id }) => id)).toEqual(['a', 'b']);
});
