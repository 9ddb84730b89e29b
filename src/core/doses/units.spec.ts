/*
 * Checks the conversion between units, the search for a typed unit and the unit that a medication
 * is counted in. Hand-picked pairs pin the sizes, and loops over the `measurements` lookup cover
 * its other entries, so a new measurement there is tested without a change here.
 */
import { lookupIds, lookups } from '../lookups/lookups';
import { Exact } from './exact';
import { convert, countedIn, findMeasurement, MeasurementId } from './units';

const ids = lookupIds('measurements');
const one = Exact.from('1') as Exact;

// A tbsp of 15 mL over a tsp of 5 mL gives 3. For ml in mg, the sizes come from the volumes, where
// mg has none, so the result is `undefined`.
it.each<[MeasurementId, MeasurementId, string | undefined]>([
  ['g', 'mcg', '1000000'],
  ['mcg', 'mg', '0.001'],
  ['kg', 'ng', '1000000000000'],
  ['lbs', 'oz', '16'],
  ['tsp', 'ml', '5'],
  ['tbsp', 'tsp', '3'],
  ['floz', 'tbsp', '2'],
  // a "unit" can be a tablet or a unit of insulin
  ['unit', 'mg', undefined],
  ['unit', 'iu', undefined],
  ['meq', 'mg', undefined],
  ['ml', 'mg', undefined],
  ['oz', 'floz', undefined],
  ['mgml', 'mg', undefined],
  ['pct', 'mgg', undefined],
])('1 %s in %s: %s', (from, to, expected) => expect(convert(one, from, to)?.toString()).toBe(expected));

it('converts there and back without a loss', () => {
  const amount = Exact.from('12.34') as Exact;
  for (const from of ids)
    for (const to of ids) {
      const there = convert(amount, from, to);
      // Pairs that don't convert have `undefined` on both sides and pass. 12.34 mL are 0.82266…
      // tbsp, so a rounded amount might not come back as 12.34.
      expect(there && convert(there, to, from)?.toString()).toBe(there && '12.34');
    }
});

it('finds a measurement by all its spellings, and only that one', () => {
  // The search returns the first match, so a spelling that two measurements share fails for the
  // later one.
  for (const { id, alternatives, abbreviation } of lookups.measurements)
    expect([...alternatives, abbreviation].map((word) => findMeasurement(word.toUpperCase()))).toEqual(
      [...alternatives, abbreviation].map(() => id),
    );
  expect([findMeasurement('ug'), findMeasurement('µg'), findMeasurement('U/g')]).toEqual(['mcg', 'mcg', 'unitgram']);
  expect([findMeasurement('cup'), findMeasurement('')]).toEqual([undefined, undefined]);
});

it('counts what is drug per volume in the volume', () =>
  expect(ids.filter((id) => countedIn(id) !== id).map((id) => `${id} ${countedIn(id)}`)).toEqual([
    'mcgml ml',
    'mgml ml',
    'gml ml',
    'unitml ml',
    'meql l',
    'meqml ml',
  ]));
