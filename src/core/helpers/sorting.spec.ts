/*
 * Checks the order that the sorting helpers give to records with missing, mixed or differently
 * typed fields. Most tests sort a small list through `named` and compare the ids; one compares all
 * pairs and triples of values, since a comparator that contradicts itself gives results that
 * depend on the input order.
 */
import { compareByName, sortByCodeThenName, sortByEach, sortByFields, sortByLevel } from './sorting';

/**
 * Sorts a copy, so the list of a test keeps its order.
 */
const named = (list: object[], order: (a: any, b: any) => number) => [...list].sort(order).map((one: any) => one.id);

it('places a record by the first field that it has, and one with none last', () => {
  const list = [
    { id: 'none' },
    { id: 'empty', brand: '', generic: null },
    { id: 'tylenol', brand: 'Tylenol', generic: 'acetaminophen' },
    { id: 'aspirin', brand: '', generic: 'aspirin' },
    { id: 'édecrin', brand: 'Édecrin' },
  ];
  // An empty brand counts as missing, so aspirin is placed by its generic name. É sorts as E. The
  // last two are equal and keep the order of the list, because `sort` is stable.
  expect(named(list, sortByFields('brand', 'generic'))).toEqual(['aspirin', 'édecrin', 'tylenol', 'none', 'empty']);
});

it('sorts what is equal in one field by the next', () => {
  const list = [
    { id: 'c', first: 'Bo' },
    { id: 'b', first: 'ann', last: 'Yu' },
    { id: 'a', first: 'Ann', last: 'Lee' },
    { id: 'd', last: 'Abel' },
  ];
  // "ann" and "Ann" are equal, so Lee and Yu decide between them. Abel comes last for want of a
  // first name.
  expect(named(list, sortByEach('first', 'last')).join('')).toBe('abcd');
});

it('orders numbers by value, also 0 and negative ones', () => {
  const list = [{ id: 'b', n: 0 }, { id: 'd', n: 10 }, { id: 'e' }, { id: 'a', n: -2 }, { id: 'c', n: 9 }];
  expect(named(list, sortByFields('n')).join('')).toBe('abcde');
});

it('gives one order whatever the list was before', () => {
  // Numbers come first, then texts. The other values, including '' and NaN, count as no place and
  // are equal to each other.
  const values = [undefined, null, '', 'b', 'a', 0, -1, 5, NaN, true, {}];
  const list = values.map((value) => ({ value }));
  const order = sortByFields('value');
  for (const a of list)
    for (const b of list) {
      // Swapping the two must reverse the sign, or give 0 both times.
      expect(order(a, b) + order(b, a)).toBe(0);
      // If a is not after b and b not after c, then a must not be after c.
      for (const c of list) if (order(a, b) <= 0 && order(b, c) <= 0) expect(order(a, c)).toBeLessThanOrEqual(0);
    }
});

it('orders people by name, and finds Ann Lee whatever her case', () => {
  expect(compareByName({ firstName: 'Ann', lastName: 'Lee' }, { firstName: 'ann', lastName: 'lee' })).toBe(0);
  const list = [{ id: 'x' }, { id: 'c', firstName: 'Cy' }, { id: 'a', name: 'Al' }, { id: 'b', lastName: 'Bo' }];
  expect(named(list, compareByName)).toEqual(['a', 'b', 'c', 'x']);
});

it('shows severe allergies first and leaves the frozen list of the store as it is', () => {
  // Sorting a frozen array in place would throw a TypeError.
  const list = Object.freeze([
    { name: 'Nuts', levelId: 'mild' },
    { name: 'Wasps', levelId: 'severe' },
    { name: 'Dust' },
    { name: 'eggs', levelId: 'severe' },
  ]);
  expect(sortByLevel(list).map(({ name }) => name)).toEqual(['eggs', 'Wasps', 'Nuts']);
});

it('lists documents by code, then by name', () => {
  const documents = [
    { name: 'Zoo consent' },
    { code: 'LIC 602', name: 'Report' },
    { code: null, name: 'admission' },
    { code: 'lic 9', name: 'Notice 10' },
    { code: 'LIC 9', name: 'Notice 2' },
  ];
  // "lic 9" and "LIC 9" are one code, so the names decide, with 2 before 10 by value.
  const names = sortByCodeThenName(documents).map(({ name }) => name);
  expect(names).toEqual(['Notice 2', 'Notice 10', 'Report', 'admission', 'Zoo consent']);
});
