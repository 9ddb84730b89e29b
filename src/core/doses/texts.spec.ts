/*
 * Checks how doses, strengths and medication names are written for people. Tables run the same
 * text through formatDose and formatStrength, because one unit can mean a volume in a dose and a
 * concentration in a strength. Further tests cover pieces such as tablets, the units shown beside
 * a volume of insulin, and doses with options or a range. One test reads the written texts back,
 * so that formatting and parsing can't drift apart.
 */
import { lookupIds, LookupId } from '../lookups/lookups';
import { isSame } from './arithmetic';
import { readDose, readStrength } from './reading';
import {
  formatDose,
  formatDoseByType,
  formatStrength,
  medicationDose,
  medicationName,
  medicationStrength,
} from './texts';

type MeasurementId = LookupId<'measurements'>;
/**
 * Turns the invisible characters into plain ones, so that expected texts can be typed normally.
 * The test below looks at the real ones: a space that doesn't break inside "5 mg", and a permitted
 * break after the slash.
 */
const seen = (text: string) => text.replaceAll('\u00a0', ' ').replaceAll('\u200b', '');

it('ends a line between two parts, never within one', () =>
  expect(formatDose('5/325', 'mg')).toBe('5\u00a0mg/\u200b325\u00a0mg'));

/**
 * The Record type asks for an entry per measurement, so a new one doesn't compile until its dose
 * and strength are written here.
 */
const everyMeasurement: Record<MeasurementId, [dose: string, strength: string]> = {
  ng: ['2.5 ng', '2.5 ng'],
  mcg: ['2.5 mcg', '2.5 mcg'],
  mg: ['2.5 mg', '2.5 mg'],
  g: ['2.5 g', '2.5 g'],
  kg: ['2.5 kg', '2.5 kg'],
  oz: ['2.5 oz', '2.5 oz'],
  lbs: ['2.5 lbs', '2.5 lbs'],
  unit: ['2.5 units', '2.5 units'],
  // spelled out, because IU is easily read as IV, and U as a zero
  iu: ['2.5 international units', '2.5 international units'],
  mgg: ['2.5 mg/g', '2.5 mg/g'],
  unitgram: ['2.5 units/g', '2.5 units/g'],
  ml: ['2.5 mL', '2.5 mL'],
  l: ['2.5 L', '2.5 L'],
  // a dose is measured by volume, a strength by the drug in that volume
  mcgml: ['2.5 mL', '2.5 mcg/mL'],
  mgml: ['2.5 mL', '2.5 mg/mL'],
  gml: ['2.5 mL', '2.5 g/mL'],
  unitml: ['2.5 mL', '2.5 units/mL'],
  meqml: ['2.5 mL', '2.5 mEq/mL'],
  meql: ['2.5 L', '2.5 mEq/L'],
  tsp: ['2.5 tsp', '2.5 tsp'],
  tbsp: ['2.5 Tbsp', '2.5 Tbsp'],
  floz: ['2.5 fl oz', '2.5 fl oz'],
  lmin: ['2.5 L/min', '2.5 L/min'],
  pct: ['2.5%', '2.5%'],
  meq: ['2.5 mEq', '2.5 mEq'],
  mcgact: ['2.5 mcg/act', '2.5 mcg/act'],
};
// The input "2.50" also shows that a trailing zero is dropped.
it.each(lookupIds('measurements'))('writes doses and strengths in %s', (id) =>
  expect([formatDose('2.50', id), formatStrength('2.50', id)].map(seen)).toEqual(everyMeasurement[id]),
);

// A fourth entry is needed only where the strength differs from the dose. "100/1" in mgml keeps
// its 1 as a dose, "100 mg/1 mL", but loses it as a strength, "100 mg/mL".
it.each<[text: string, MeasurementId, dose: string, strength?: string]>([
  ['.5', 'mg', '0.5 mg'],
  ['5.0', 'mg', '5 mg'],
  ['100000', 'unit', '100,000 units'],
  ['1', 'unit', '1 unit'],
  ['1', 'iu', '1 international unit'],
  ['5/325', 'mg', '5 mg/325 mg'],
  [' 5 mg / 325 mg ', 'mg', '5 mg/325 mg'],
  ['5/325 mg', 'g', '5 mg/325 mg'],
  ['5/', 'mg', '5 mg'],
  ['100/5', 'mgml', '100 mg/5 mL'],
  ['100mg/5mL', 'mg', '100 mg/5 mL'],
  ['100/1', 'mgml', '100 mg/1 mL', '100 mg/mL'],
  ['100 units/mL', 'ml', '100 units/1 mL', '100 units/mL'],
  ['400-57/5', 'mgml', '400 mg-57 mg/5 mL'],
  ['160/4.5', 'mcgact', '160/4.5 mcg/act'],
  ['160/4.5 mcg/act', 'mg', '160/4.5 mcg/act'],
  // a unit in the text takes precedence
  ['500 mcg', 'mg', '500 mcg'],
  ['500 µg', 'mg', '500 mcg'],
  ['5 mg', 'mgml', '5 mg', '5 mg/mL'],
  // texts that can't be parsed are shown as they are
  ['1:1000', 'mgml', '1:1000'],
  ['1 g/500', 'mg', '1 g/500'],
  ['1,5', 'mg', '1,5'],
  ['5 10', 'mg', '5 10'],
  ['5/mg', 'mg', '5/mg'],
  ['5-mL', 'mgml', '5-mL'],
  ['5 puffs', 'mg', '5 puffs'],
  ['-5', 'mg', '-5'],
  ['-', 'mg', ''],
  ['', 'mg', ''],
])('shows %o in %s as %o', (text, measurement, dose, strength = dose) => {
  expect(seen(formatDose(text, measurement))).toBe(dose);
  expect(seen(formatStrength(text, measurement))).toBe(strength);
});

it('counts pieces by their name, and units of the drug as such', () => {
  // The measurement is "unit" throughout, so the form alone decides on the word. Forms without a
  // piece of their own, such as a syringe, fall back to "units".
  const dose = (text: string, form: LookupId<'medicationForms'>) => seen(formatDose(text, 'unit', form));
  expect([dose('2', 'tablet'), dose('1', 'capsule'), dose('0.5', 'tablet')]).toEqual([
    '2 Tablets',
    '1 Capsule',
    '0.5 Tablet',
  ]);
  expect([dose('2', 'inhaler'), dose('1', 'eyedrops'), dose('2', 'patch'), dose('1', 'cream')]).toEqual([
    '2 Puffs',
    '1 Drop',
    '2 Patches',
    '1 Application',
  ]);
  expect([dose('10', 'syringe'), dose('10', 'injection')]).toEqual(['10 units', '10 units']);
});

it('shows the units of a volume of insulin, and of no other drug', () => {
  // 100 units in 1 mL: 0.14 mL holds 14 units, and 0.2 mL holds 20.
  const insulin = { strength: '100/1', measurementId: 'unitml', formId: 'injection' } as const;
  const text = (medication: object) =>
    seen(medicationDose({ dose: ['0.14', '0.2'], doseMeasurementId: 'ml' }, medication as never));
  expect(text(insulin)).toBe('0.14 mL (14 units) or 0.2 mL (20 units)');
  // The strength is still a concentration, but its first quantity is in mg, so nothing is added in
  // brackets.
  expect(text({ ...insulin, measurementId: 'mgml' })).toBe('0.14 mL or 0.2 mL');
});

it('writes every kind of dose', () => {
  const text = (dose: Parameters<typeof formatDoseByType>[0]) => seen(formatDoseByType(dose, 'unit', 'tablet'));
  expect(text(['1', '2'])).toBe('1 Tablet or 2 Tablets');
  expect(seen(formatDoseByType(['250', '500', '1000'], 'mg'))).toBe('250 mg, 500 mg or 1,000 mg');
  expect(text({ min: '1', max: '2' })).toBe('1 Tablet to 2 Tablets');
  // A dose with rules has no amount until a log is recorded, so a sentence stands in its place. No
  // dose at all gives an empty text.
  expect(text({ type: 'bp', rules: [] })).toBe('Record log for dose');
  expect(text(null)).toBe('');
});

it('reads back what it shows', () => {
  // "1234567.5" is written with commas, which must be read as separators of thousands, although
  // "1,5" above is not accepted as a number.
  for (const measurement of lookupIds('measurements'))
    for (const text of ['0.25', '5', '1234567.5', '5/325', '100-40/5']) {
      const dose = readDose(text, measurement)!;
      const strength = readStrength(text, measurement)!;
      // The second reading gets "pct" as its measurement on purpose: if the written text lacked
      // its own unit, it would be read as a percentage and differ from the first.
      expect(isSame(dose, readDose(formatDose(text, measurement), 'pct')!), `dose ${text} ${measurement}`).toBe(true);
      const again = readStrength(formatStrength(text, measurement), 'pct')!;
      expect(isSame(strength, again), `strength ${text} ${measurement}`).toBe(true);
    }
});

it('names a medication, its strength and its dose', () => {
  // Names are trimmed, and an empty or null one counts as unknown. The fallback is used only if
  // neither name is left, and without a fallback the call throws.
  expect(medicationName({ brandName: ' Norco ', genericName: 'Hydrocodone' })).toBe('Norco (Hydrocodone)');
  expect(medicationName({ brandName: '', genericName: 'Hydrocodone' }, 'Unknown')).toBe('Hydrocodone');
  expect(medicationName({ brandName: null }, 'Unknown')).toBe('Unknown');
  expect(() => medicationName({})).toThrow('Medication has no name');

  const patch = { measurementId: 'unit', formId: 'patch', strength: '1' } as const;
  expect(seen(medicationStrength(patch))).toBe('1 Patch');
  const syrup = { measurementId: 'mgml', formId: 'liquid', strength: '100/5' } as const;
  expect(seen(medicationStrength(syrup))).toBe('100 mg/5 mL');
  // The unit of the dose wins over that of the medication: "tsp", although the syrup is measured
  // in mgml.
  expect(seen(medicationDose({ dose: { value: '2' }, doseMeasurementId: 'tsp' }, syrup))).toBe('2 tsp');
  // without a unit, only that of a syrup is certain
  const unitless = (medication: object) => seen(medicationDose({ dose: { value: '2' } }, medication));
  const tablet = { measurementId: 'mg', formId: 'tablet', strength: '5' };
  const insulin = { measurementId: 'unitml', formId: 'injection', strength: '100' };
  // The syrup's unit is counted by volume, so 2 means 2 mL, and a patch is counted in pieces. A
  // tablet in mg could mean tablets or milligrams, and insulin units or mL, so both show the bare
  // number.
  expect([syrup, patch, tablet, insulin].map(unitless)).toEqual(['2 mL', '2 Patches', '2', '2']);
});
