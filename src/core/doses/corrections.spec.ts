/*
 * Corrects the strength of recorded amounts and compares the whole record, so that fields other
 * than the strength and the amount must come back unchanged. The last table asks whether two
 * written strengths really differ.
 */
import { isOtherStrength, ofCorrectedStrength } from './corrections';

it.each([
  ['qty', '2', '2.5 mg', '5 mg', '2'],
  ['total', '10 mg', '2.5 mg', '5 mg', '20 mg'],
  ['total', '2500 mcg', '2.5 mg', '5 mg', '5000 mcg'],
  ['total', '10 mg/650 mg', '5 mg/325 mg', '5 mg/300 mg', '10 mg/600 mg'],
  ['total', '5 mL', '100 mg/5 mL', '100 mg/1 mL', '5 mL'],
  ['total', '5 mg', '10 mg/5 mL', '2 mg/1 mL', '5 mg'],
  ['total', '5 mg', '10 mg/5 mL', '20 mg/1 mL', '50 mg'],
  ['qty', '0.5', '10 mg/5 mL', '2 mg/1 mL', '2.5'],
  ['total', '5 mL', '10000 units/1 mL', '100000 units/1 mL', '5 mL'],
  ['total', '50000 units', '10000 units/1 mL', '100000 units/1 mL', '500000 units'],
  // the unit was wrong
  ['total', '25 mg', '50 mg', '50 mcg', '25 mcg'],
  ['total', '50 mcg', '50 mg', '50 mcg', '50 mcg'],
  ['total', '5 mg', '20 mg', '20 mg/1 mL', '5 mg'],
  ['total', '2 drops', '1:1000', '5 mg', '2 drops'],
] as const)('%s of %s, taken of "%s" that was %s, is %s', (amountTypeId, amount, strength, corrected, expected) => {
  const taken = { amountTypeId, amount, strength };
  expect(ofCorrectedStrength(taken, corrected)).toEqual({ ...taken, strength: corrected, amount: expected });
});

// Units of insulin stay: 0.14 mL at 100 units/mL were 14 units, and 0.15 were 15 units, which are
// 0.05 of 300.
it.each([
  ['injection', 'total', '10 units', '100 units/1 mL', '200 units/1 mL', '10 units'],
  ['injection', 'total', '0.14 mL', '100 units/1 mL', '300 units/1 mL', '14 units'],
  ['injection', 'qty', '0.15', '100 units/1 mL', '300 units/1 mL', '0.05'],
  ['injection', 'total', '2 mL', '50 mg/1 mL', '100 mg/1 mL', '2 mL'],
  // each syringe is one, whatever is in it
  ['syringe', 'total', '40 mg', '40 mg/0.4 mL', '80 mg/0.8 mL', '80 mg'],
  ['syringe', 'qty', '1', '40 mg/0.4 mL', '80 mg/0.8 mL', '1'],
] as const)(
  '%s: %s of %s, taken of "%s" that was %s, is %s',
  (form, amountTypeId, amount, strength, corrected, expected) => {
    const taken = { amountTypeId, amount, strength };
    expect(ofCorrectedStrength(taken, corrected, form)).toEqual({ ...taken, strength: corrected, amount: expected });
  },
);

// 0.05 mg equals 50 mcg, so only the writing changed. A volume makes a difference even beside the
// same number.
it.each([
  ['0.05 mg', '50 mcg', false],
  ['50 mg', '50 mcg', true],
  ['20 mg', '20 mg/1 mL', true],
])('from %s to %s', (before, after, isOther) => expect(isOtherStrength(before, after)).toBe(isOther));
