/*
 * Checks which maximum doses are refused for a tablet and how the message names both amounts. A
 * row without a message expects `undefined`, also where the maximum or the dose is empty.
 */
import type { Dose } from '../schemas/dose.schema';
import { impossibleMaximum } from './max-dose';
import type { Measurement } from './reading';

/**
 * Rules without conditions suffice, because amounts are collected from all rules whatever a log
 * says: 8 mg passes for 10 and 5, since 5 fits.
 */
const ofLog = (...amounts: string[]) => {
  const rules = amounts.map((value) => ({ conditions: [], action: { type: 'give', dose: { value } } }));
  return { type: 'bp', rules } as unknown as Dose;
};

// The upper bound is 50 times the largest amount: for 1 to 2 tablets, 60 passes but 101 exceeds
// 100.
it.each<[maxDose: string, dose: Dose, Measurement, error?: string]>([
  ['3000', { value: '1' }, 'unit', '3,000 Tablets, but a dose is 1 Tablet'],
  ['50', { value: '1' }, 'unit'],
  ['60', { min: '1', max: '2' }, 'unit'],
  ['101', { min: '1', max: '2' }, 'unit', '101 Tablets, but a dose is 2 Tablets'],
  ['250', { value: '500' }, 'mg', '250 mg, but a dose is 500 mg'],
  ['500', ['1000', '500'], 'mg'],
  ['400', ['1000', '500'], 'mg', '400 mg, but a dose is 500 mg'],
  ['10/650', { value: '5/325' }, 'mg'],
  ['5/100', { value: '5/325' }, 'mg', '5 mg/100 mg, but a dose is 5 mg/325 mg'],
  ['8', ofLog('10', '5'), 'mg'],
  ['8', { value: '' }, 'mg'],
  ['', { value: '5' }, 'mg'],
])('a maximum of %s for %o in %s is possible, or names both', (maxDose, dose, doseMeasurementId, error) => {
  const found = impossibleMaximum({ maxDose, dose, doseMeasurementId, formId: 'tablet' });
  expect(found?.replaceAll('\u00a0', ' ').replaceAll('\u200b', '')).toBe(error && `The maximum is ${error}`);
});
