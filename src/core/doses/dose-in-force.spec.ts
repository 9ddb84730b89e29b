/*
 * Checks which dose is to be given now, from a fixed dose or from rules applied to a recorded log.
 * The first cases go through doseInForce, which turns failures into a status and a text. The last
 * table calls getValidAction directly, where the same kind of failure is thrown.
 */
import type { ConcreteDose, LogDependencyDose } from '../schemas/dose.schema';
import { doseInForce } from './dose-in-force';
import { generateOmitNotes, getValidAction } from './log-dependency';

const give = (dose: ConcreteDose) => ({ type: 'give', doseTypeId: 'value', dose }) as const;
/**
 * The first rule that holds wins, and all of its conditions must hold. Systolic 120 fits the last
 * two rules and gets 5. Systolic 170 with pulse 50 misses "below 50", so it falls through to 10.
 */
const pressure: LogDependencyDose = {
  type: 'bp',
  rules: [
    {
      conditions: [
        { field: 'systolic', operator: '>', value: 160 },
        { field: 'pulse', operator: '<', value: '50' },
      ],
      action: { type: 'hold' },
    },
    { conditions: [{ field: 'systolic', operator: '=', value: '120' }], action: give({ value: '5' }) },
    { conditions: [{ field: 'systolic', operator: '>=', value: 100 }], action: give({ value: '10' }) },
  ],
};
const medication = { measurementId: 'mg', formId: 'tablet', strength: '5', statusId: 'active' } as const;
/**
 * Takes an unknown dose and casts it, so that malformed values can be tried.
 */
const holder = (dose: unknown) => ({ dose: dose as ConcreteDose, doseMeasurementId: 'mg' }) as const;
const held = { ...medication, statusId: 'hold' } as const;

// Without a log the dose waits for one. A log that lacks the field makes the rules throw, which is
// caught and shown as N/A, while a log that fits no rule gets the longer text.
it.each<[string, unknown, object | undefined, string, string]>([
  ['a plain dose', { value: '5' }, undefined, 'give', '5 mg'],
  ['a dose that waits for its log', pressure, undefined, 'log', 'Record log for dose'],
  ['the first rule that holds', pressure, { systolic: 120, pulse: 70 }, 'give', '5 mg'],
  ['a later rule', pressure, { systolic: 170, pulse: 50 }, 'give', '10 mg'],
  ['a rule to hold', pressure, { systolic: 170, pulse: 48 }, 'hold', 'HOLD'],
  [
    'no rule',
    pressure,
    { systolic: 90, pulse: 70 },
    'unknown',
    "Can't determine dose. The log dependency rules may be configured incorrectly.",
  ],
  ['a log without the field', pressure, { level: 90 }, 'unknown', 'N/A'],
  ['a rule without a dose', { type: 'bp', rules: [{ action: { type: 'give' } }] }, {}, 'unknown', 'N/A'],
  ['no dose at all', null, undefined, 'unknown', 'N/A'],
  ['an empty text', { value: ' ' }, undefined, 'unknown', 'N/A'],
  ['half a range', { min: '5', max: null }, undefined, 'unknown', 'N/A'],
  ['no options', [], undefined, 'unknown', 'N/A'],
  ['something else', { amount: 5 }, undefined, 'unknown', 'N/A'],
])('finds the dose for %s', (_, dose, log, status, text) => {
  const found = doseInForce(holder(dose), medication, log);
  expect([found.status, found.text.replaceAll('\u00a0', ' ').replaceAll('\u200b', '')]).toEqual([status, text]);
  // In this table a dose comes back only with the status to give it.
  expect(!!found.dose).toBe(status === 'give');
});

// The status of the medication overrides the status and text that were found, but leaves the dose
// in place.
it('holds a held medication, whose earlier doses can still be corrected', () => {
  expect(doseInForce(holder({ value: '5' }), held)).toEqual({ status: 'hold', text: 'HOLD', dose: { value: '5' } });
  expect([doseInForce(undefined, medication).status, doseInForce(holder({ value: '5' }), undefined).status]).toEqual([
    'unknown',
    'unknown',
  ]);
});

// The notes list the conditions of the rule that held, and are empty if none did.
it('says why a dose was held', () => {
  const log = { systolic: 170, pulse: 48 };
  const notes = 'Blood Pressure Log: Systolic > 160, Pulse < 50';
  expect([generateOmitNotes(pressure, log), doseInForce(holder(pressure), medication, log).omitNotes]).toEqual([
    notes,
    notes,
  ]);
  expect(generateOmitNotes(pressure, { systolic: 90, pulse: 70 })).toBe('');
});

// A boolean tells whether an action is found, a text is the error expected. Numbers are compared
// by value, so 5.5 and "5.50" are equal, and a logged 0 is a valid value.
it.each<[string, unknown, string, unknown, string | boolean]>([
  ['bmSizeId', 'lg', '=', 'lg', true],
  ['bmSizeId', 'lg', '', 'sm', false],
  ['refused', true, '=', 'true', true],
  ['amount', 0, '=', 0, true],
  ['level', 5.5, '!=', '5.50', false],
  [
    'bmSizeId',
    'lg',
    '>',
    'sm',
    'Log field value is of type string which can only be used with the following operators: =, !=',
  ],
  [
    'refused',
    true,
    '≥',
    true,
    'Log field value is of type boolean which can only be used with the following operators: =, !=',
  ],
  ['level', undefined, '<', 5, 'Log field value is of type undefined which is not supported'],
  ['level', 5, '~', 5, "The operator '~' is not a valid operator"],
  ['level', 5, '<', null, 'property "value" must have a truthy value'],
  ['', 5, '<', 5, 'property "field" must have a truthy value'],
])('asks whether %s %o %s %o', (field, logged, operator, value, expected) => {
  const rules = [{ conditions: [{ field, operator, value }], action: give({ value: '1' }) }];
  // Stays a function because toThrow has to make the call itself.
  const ask = () => !!getValidAction({ type: 'bm', rules } as LogDependencyDose, { [field]: logged });
  if (typeof expected === 'string') expect(ask).toThrow(expected);
  else expect(ask()).toBe(expected);
});
