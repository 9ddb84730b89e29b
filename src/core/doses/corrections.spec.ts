import { isOtherStrength, ofCorrectedStrength } from './corrections';

it.each([
  ['qty', '2', '2.5 mg', '5 mg', '2'],
  ['total', '10 mg', '2.5 mg', '5 mg', '20 mg'],
  ['total', '2500 mcg', '2.5 mg', '5 mg', '5000 mcg'],
  ['total', '10 mg/650 mg', '5 mg/325 mg', '5 mg/300 mg', '10 mg/600 mg'],
  ['total', '5 mL', '100 mg/5 mL', '100 mg/1 mL', '5 mL'],
  ['total', '10 units', '100 units/1 mL', '200 units/1 mL', '10 units'],
  // the unit was wrong
  ['total', '25 mg', '50 mg', '50 mcg', '25 mcg'],
  ['total', '50 mcg', '50 mg', '50 mcg', '50 mcg'],
  ['total', '5 mg', '20 mg', '20 mg/1 mL', '5 mg'],
  ['total', '2 drops', '1:1000', '5 mg', '2 drops'],
] as const)('%s of %s, taken of "%s" that was %s, is %s', (amountTypeId, amount, strength, corrected, expected) => {
  const taken = { amountTypeId, amount, strength };
  expect(ofCorrectedStrength(taken, corrected)).toEqual({ ...taken, strength: corrected, amount: expected });
});

it.each([
  ['0.05 mg', '50 mcg', false],
  ['50 mg', '50 mcg', true],
  ['20 mg', '20 mg/1 mL', true],
])('from %s to %s', (before, after, isOther) => expect(isOtherStrength(before, after)).toBe(isOther));
