/*
 * Checks that strengths and amounts keep their meaning once they are stored with their units, even
 * if the prescription changes to another unit. Texts are stored under one measurement and read
 * under others, then recorded doses go through the totals and the dose limit. An amount has to be
 * recorded in the context it was given in, and can be read in a later one.
 */
import { lookupIds } from '../lookups/lookups';
import { amountOf } from './amount-rows';
import { type Amount, type AmountContext, readAmount, totalOf, toQuantityString, toTotalString } from './amounts';
import { isSame } from './arithmetic';
import { maxDoseForPeriod } from './checks';
import { readOwnStrength, readStrength } from './reading';
import { hasUnits, strengthWithUnit, withUnits } from './with-units';

/**
 * Formatted texts contain no-break and zero-width spaces, which would make a comparison with typed
 * text fail.
 */
const seen = (text: string) => text.replaceAll('\u00a0', ' ').replaceAll('\u200b', '');

it('stores a strength so that it means the same under every other measurement', () => {
  const ids = lookupIds('measurements');
  for (const id of ids)
    for (const text of ['.5', '1', '100000', '5/325', '400-57/5']) {
      const meant = readStrength(text, id)!;
      const stored = strengthWithUnit(text, id);
      const read = ids.map((other) => readOwnStrength(stored, other));
      expect([stored, read.every((one) => one && isSame(one, meant))]).toEqual([stored, true]);
      // Storing twice changes nothing: the unit in the text wins over the measurement passed
      // along, here kg.
      expect(strengthWithUnit(stored, 'kg')).toBe(stored);
    }
});

it.each([
  ['.5', 'mg', '0.5 mg'],
  ['5/325', 'mg', '5 mg/325 mg'],
  ['100/5', 'mgml', '100 mg/5 mL'],
  ['100,000', 'unitgram', '100000 units/g'],
  ['160/4.5', 'mcgact', '160/4.5 mcg/act'],
  ['1:1000', 'mgml', '1:1000'],
  ['', 'mg', ''],
  [null, 'mg', null],
] as const)('%s in %s is stored as %s', (text, measurement, stored) =>
  expect(strengthWithUnit(text, measurement)).toBe(stored),
);

describe('a patch of 0.05 mg that is prescribed as 50 mcg from now on', () => {
  const item = { id: 'a', strength: '0.05 mg', amountMeasurementId: 'mg' as const };
  const prescribed = (strength: string, measurementId: 'mg' | 'mcg'): AmountContext => ({
    medication: { strength, measurementId, formId: 'patch' },
    doseMeasurementId: measurementId,
    inventoryItemsById: { a: item },
  });
  // Both contexts share the package of 0.05 mg. Only the prescription's strength and units differ.
  const [before, now] = [prescribed('0.05', 'mg'), prescribed('50', 'mcg')];
  const amount = (amountTypeId: 'qty' | 'total', text: string): Amount => ({
    amountTypeId,
    amount: text,
    strength: '0.05',
    medicationInventoryItemId: null,
  });

  it('is one patch from the package that was bought before', () => {
    // 50 mcg are 0.05 mg, which is one patch. The strength shown is that of the package, not the
    // prescribed 50 mcg.
    const proposed = amountOf({ value: '50' }, 'qty', item, now);
    expect([proposed.amount, seen(toQuantityString(proposed as Amount, now))]).toEqual(['1', '1 x 0.05 mg']);
  });

  it.each([amount('qty', '1'), amount('total', '0.05')])('counts what was given before', (given) => {
    // Recorded with `before`, 0.05 becomes "0.05 mg". With `now`, the same text would become "0.05
    // mcg", a thousandth of the dose.
    const recorded = withUnits(given, before);
    expect([hasUnits(given), hasUnits(recorded)]).toEqual([false, true]);
    expect(seen(toTotalString([recorded], now))).toBe('50 mcg');
    const limits = { maxDose: '75', maxDosePeriodHours: 24 };
    const next = [withUnits({ ...amount('qty', '1'), strength: '50' }, now)];
    // 50 mcg earlier and 50 mcg next make 100, over the limit of 75. Neither dose exceeds it
    // alone, so the warning shows that the earlier one counts in full.
    expect(maxDoseForPeriod(next, limits, { earlier: [totalOf([recorded], now)] }, now)?.kind).toBe('maxDoseForPeriod');
  });
});

it('a rounded total is still the exact dose when it has its unit', () => {
  const syrup = {
    medication: { strength: '15/5', measurementId: 'mgml', formId: 'liquid' },
    doseMeasurementId: 'mg',
  } as const;
  const supply = { id: 'a', strength: '15 mg/5 mL', amountMeasurementId: 'ml' as const };
  const context = { ...syrup, inventoryItemsById: { a: supply } };
  const recorded = withUnits(amountOf({ value: '10' }, 'total', supply, context) as Amount, context);
  // 10 mg of 15 mg/5 mL are 10 / 15 × 5 = 3.3333… mL. Milliliters don't convert to the dose's mg,
  // so the total keeps mL.
  expect([recorded.amount, recorded.strength]).toEqual(['3.3333 mL', '15 mg/5 mL']);
  // Multiplied out, 3.3333 mL × 3 mg/mL is only 9.9999 mg, yet the recorded amount must still
  // count as 10 mg.
  expect(isSame(readAmount(recorded, context)!, readStrength('10', 'mg')!)).toBe(true);
});
