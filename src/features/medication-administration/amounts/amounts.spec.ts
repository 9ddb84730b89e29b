import { expect, it } from 'vitest';
import { dose } from '../testing/doses';
import { amountsOf } from './amounts';

const drops = { formId: 'eyedrops' as const, measurementId: 'pct' as const, strength: '0.5' };

it.each([
  ['one drop', drops, { value: '1' }, 'ml', ['1', null]],
  ['one or two drops', drops, { min: '1', max: '2' }, 'ml', ['', null]],
  ['one or two tablets', {}, { min: '10', max: '20' }, 'mg', ['', 'item']],
] as const)(
  '%s are not asked for in the milliliters of a bottle',
  (_, medication, amount, amountMeasurementId, first) => {
    const doseMeasurementId = amountMeasurementId === 'ml' ? 'unit' : 'mg';
    const items = [{ id: 'item', strength: amountMeasurementId === 'ml' ? '0.5' : '10', amountMeasurementId }];
    const [row] = amountsOf(dose({ medication, schedule: { dose: amount, doseMeasurementId }, items })).amounts;
    expect([row!.amount, row!.medicationInventoryItemId]).toEqual(first);
  },
);

it('a dose without a unit is entered by whoever gives it', () => {
  const unitless = dose({ schedule: { dose: { value: '1' }, doseMeasurementId: null } });
  expect([unitless.doseString, amountsOf(unitless).amounts[0]!.amount]).toEqual(['1', '']);
});
