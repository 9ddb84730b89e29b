/*
 * Checks what an unchanged dose means after its strength changes. Doses by drug are told as what
 * is taken in the hand, others as the drug they contain, and each row lists the dose, its new
 * meaning and its old one. `undefined` in place of the list means that nothing changed or nothing
 * can be told: 5 mL of 10/5 and of 2/1 are both 10 mg.
 */
import { reinterpreted } from './new-strength';

const of = (strength: string, measurementId: string, formId: string) => ({ strength, measurementId, formId }) as never;
/**
 * Passes `undefined` through, as 5/325 to 10/325 leaves no tablet count for 10/650.
 */
const plain = (text?: string) => text?.replaceAll('\u00a0', ' ').replaceAll('\u200b', '');

// dose, unit, form, unit of the strength, before, now, what the same dose is
it.each([
  ['5', 'ml', 'liquid', 'mgml', '10/5', '20/1', ['5 mL', '100 mg', '10 mg']],
  ['5', 'ml', 'liquid', 'mgml', '10/5', '2/1', undefined],
  ['10', 'mg', 'liquid', 'mgml', '10/5', '20/1', ['10 mg', '0.5 mL', '5 mL']],
  ['0.5', 'unit', 'tablet', 'mg', '25', '12.5', ['0.5 Tablet', '6.25 mg', '12.5 mg']],
  ['50', 'mg', 'tablet', 'mg', '50', '100', ['50 mg', 'half a tablet', '1']],
  ['50', 'mg', 'tablet', 'mg', '100', '50', ['50 mg', '1 tablet', 'half a tablet']],
  ['75', 'mcg', 'tablet', 'mcg', '75', '88', ['75 mcg', '0.8523 of a tablet', '1']],
  ['2', 'unit', 'inhaler', 'mcgact', '100', '200', ['2 Puffs', '400 mcg', '200 mcg']],
  ['10/650', 'mg', 'tablet', 'mg', '5/325', '10/325', ['10 mg/650 mg', undefined, '2']],
  ['1', 'unit', 'tablet', 'mg', '5/325', '10/325', ['1 Tablet', '10 mg/325 mg', '5 mg/325 mg']],
  // the pen shows units, whatever is in a milliliter
  ['12', 'unit', 'injection', 'unitml', '100', '200', undefined],
  ['1', 'unit', 'cream', 'pct', '1', '2.5', undefined],
  ['5', 'mg', 'tablet', 'mg', '', '5', undefined],
] as const)('%s %s of a %s in %s: %s → %s', (dose, unit, form, measurement, before, now, expected) => {
  const found = reinterpreted(dose, unit, of(before, measurement, form), of(now, measurement, form));
  expect(found && [found.dose, found.now, found.was].map(plain)).toEqual(expected);
});

// The old strength is read with the new form, so both sides name the same piece and only a
// different amount would count as a change.
it('has nothing to say about a dose whose tablets became capsules', () => {
  expect(reinterpreted('25', 'mg', of('25', 'mg', 'tablet'), of('25', 'mg', 'capsule'))).toBeUndefined();
});
