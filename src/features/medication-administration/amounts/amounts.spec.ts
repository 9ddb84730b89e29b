/*
 * Pins down which amount is filled in before anybody types. Each case builds a dose with the
 * testing helper and looks at the first row that amountsOf suggests. An empty amount means that
 * the person giving the dose has to enter it.
 */
import { expect, it } from 'vitest';
import { dose } from '../testing/doses';
import { amountsOf, prescribedAmount } from './amounts';

const drops = { formId: 'eyedrops' as const, measurementId: 'pct' as const, strength: '0.5' };

it.each([
  ['one drop', drops, { value: '1' }, 'ml', ['1', null]],
  ['one or two drops', drops, { min: '1', max: '2' }, 'ml', ['', null]],
  ['one or two tablets', {}, { min: '10', max: '20' }, 'mg', ['', 'item']],
] as const)(
  '%s are not asked for in the milliliters of a bottle',
  (_, medication, amount, amountMeasurementId, first) => {
    // The drops are prescribed in units although the bottle is measured in milliliters. The
    // tablets are prescribed as 10 to 20 mg with 10 mg each: the range leaves the amount open, but
    // the package is still chosen.
    const doseMeasurementId = amountMeasurementId === 'ml' ? 'unit' : 'mg';
    const items = [{ id: 'item', strength: amountMeasurementId === 'ml' ? '0.5' : '10', amountMeasurementId }];
    const [row] = amountsOf(dose({ medication, schedule: { dose: amount, doseMeasurementId }, items })).amounts;
    expect([row!.amount, row!.medicationInventoryItemId]).toEqual(first);
  },
);

// The text still shows the bare 1, but it does not say 1 of what, so it is not suggested as an
// amount.
it('a dose without a unit is entered by whoever gives it', () => {
  const unitless = dose({ schedule: { dose: { value: '1' }, doseMeasurementId: null } });
  expect([unitless.doseString, amountsOf(unitless).amounts[0]!.amount]).toEqual(['1', '']);
});

const tablets = { formId: 'tablet', strength: '12.5' } as const;
const capsules = { formId: 'capsule', strength: '60' } as const;
// Half of 12.5 mg is 6.25 mg, which is 0.25 of a 25 mg tablet. For 60 mg, capsules of 20 mg make
// 3, but 40 mg would take 1.5 and 120 mg a half. Capsules are not split, so those two suggest
// nothing.
it.each([
  ['half a tablet of the prescribed strength', tablets, '0.5', 'unit', '12.5', '0.5 Tablet', '0.5 x 12.5 mg', '0.5'],
  ['of twice that strength', tablets, '0.5', 'unit', '25', '6.25 mg', '0.25 x 25 mg', '0.25'],
  ['a capsule of the dose', capsules, '60', 'mg', '60', '60 mg', '1 x 60 mg', '1'],
  ['two or three of them', capsules, '60', 'mg', '20', '60 mg', '3 x 20 mg', '3'],
  ['a capsule and a half', capsules, '60', 'mg', '40', '60 mg', '', ''],
  ['a capsule that is too strong', capsules, '1', 'unit', '120', '60 mg', '', ''],
] as const)('%s', (_, medication, value, doseMeasurementId, strength, text, quantity, amount) => {
  const found = dose({
    medication,
    schedule: { dose: { value }, doseMeasurementId },
    items: [{ id: 'item', strength }],
  });
  // The texts contain non-breaking spaces, which are replaced so that the table can use plain
  // ones.
  const texts = [found.doseString, found.quantityString].map((one) => one.replaceAll('\u00a0', ' '));
  expect([...texts, amountsOf(found).amounts[0]!.amount]).toEqual([text, quantity, amount]);
  // one tap records a total
  expect(!!prescribedAmount(found, { value }, 'total').amount).toBe(!!amount);
});
