/*
 * Runs sample values through the schemas and through the two ways of checking them. `validate`
 * reports a mismatch and returns `undefined`, while `assertValid` reports and throws. The tables
 * of right and wrong values go through `holds`, which turns the first into a yes or no.
 */
import type { TSchema } from 'typebox';
import { logger } from '../logging/logger';
import { DoseSchema } from './dose.schema';
import { FacilitySchema } from './facility.schema';
import { MedicationSchema } from './medication.schema';
import * as SchemaBuilder from './schema-builder';
import { assertValid, validate } from './validate';

/**
 * The "Id" row turns the first "-4", the version digit, into "-1" to get a wrong id.
 */
const id = '3f2c8a1e-5b7d-4c9a-8e1f-2a3b4c5d6e7f';
const report = vi.fn();
/**
 * Passes its own `report`, so that expected mismatches don't reach the logger.
 */
const holds = (schema: TSchema, value: unknown) => validate(schema, value, {}, report) !== undefined;

describe('schemas', () => {
  beforeEach(() => report.mockReset());

  // An empty duration is right because each unit is optional; two units are wrong because each
  // alternative refuses foreign fields.
  it.each([
    ['Id', SchemaBuilder.Id(), [id, id.toUpperCase()], [`${id}0`, id.replace('-4', '-1'), 7]],
    ['Duration', SchemaBuilder.Duration(), [{}, { days: 365 }], [{ days: 366 }, { days: 1, hours: 1 }]],
    ['Url', SchemaBuilder.Url({ flavor: 'web' }), ['example.org'], ['data:image/png;base64,AAAA']],
    ['OpaqueToken', SchemaBuilder.OpaqueToken(), ['0a1b2c3d.x+/_-9'], ['0a1b2c3d.', '0a1b2c3.x', '0a1b2c3d.x y']],
    [
      'TableEntity without a field',
      SchemaBuilder.TableEntity({ createdBy: false, name: SchemaBuilder.String() }),
      [{ id, orgId: id, facilityId: id, createdAt: '2026-03-01T08:00:00.000Z', name: '', deletedBy: null }],
      [{ id, orgId: id, facilityId: id, createdAt: '2026-03-01T08:00:00.000Z', name: '', createdBy: id }],
    ],
    [
      'Dose',
      DoseSchema,
      [
        { value: '5' },
        ['5', '10'],
        {
          type: 'bp',
          rules: [{ conditions: [{ field: 'systolic', operator: '≥', value: 90 }], action: { type: 'hold' } }],
        },
      ],
      [{ value: 5 }, { value: '5', min: '1' }, { type: 'pulse', rules: [] }],
    ],
  ])('%s tells right from wrong', (_, schema: TSchema, right, wrong) => {
    // Comparing the misfits with an empty list makes a failure show the values themselves.
    expect(right.filter((value) => !holds(schema, value))).toEqual([]);
    expect(wrong.filter((value) => holds(schema, value))).toEqual([]);
  });

  it('ask more of what creates a record than of a stored one', () => {
    const { table, api } = FacilitySchema;
    const stored = {
      id,
      orgId: id,
      name: 'Alder House',
      type: 'rcfe',
      capacity: 6,
      isActive: true,
      displayName: null,
      state: 'US-CA',
      country: 'US',
      createdAt: '2026-03-01T08:00:00.000Z',
      geofence: {},
    };
    // The unknown `geofence` passes, as the table's schema is a loose object.
    expect(holds(table, stored)).toBe(true);
    // Optional, but not nullable: the field may be absent, not `null`.
    expect(holds(table, { ...stored, isDiscounted: null })).toBe(false);
    expect(holds(api.create, { name: 'Alder House', capacity: 6, displayName: null })).toBe(true);
    expect(holds(api.create, { name: 'Alder House' })).toBe(false);
    expect(holds(api.create, { name: null, capacity: 6 })).toBe(false);
    // `setRequired` builds a strict object even from a loose table.
    expect(holds(api.create, { name: 'Alder House', capacity: 6, geofence: {} })).toBe(false);
    // A patch keeps the table's own options, so it stays loose here, while the medication's patch
    // below refuses an unknown field.
    expect(holds(api.patch, { geofence: {} })).toBe(true);

    const flags = { hasBlackBoxWarning: false, isPrn: false, isNarcotic: false, isCrush: false, isCycle: false };
    const medication = { residentId: id, statusId: 'active', measurementId: 'mg', strength: '5/325', ...flags };
    const { create, patch } = MedicationSchema.api;
    expect(holds(create, { ...medication, formId: 'tablet', instructions: '' })).toBe(true);
    // Creating refuses the `null` that a patch accepts for the same field.
    expect(holds(create, { ...medication, formId: null, instructions: '' })).toBe(false);
    expect(holds(patch, { formId: null })).toBe(true);
    expect(holds(patch, { form: 'tablet' })).toBe(false);
  });

  it('report a mismatch once, and throw it where it must not pass', () => {
    const error = vi.spyOn(logger, 'error').mockReturnValue();
    const schema = SchemaBuilder.StrictObject({ name: SchemaBuilder.String() });
    expect(validate(schema, { name: 5 }, { of: 'reply' })).toBeUndefined();
    expect(error).toHaveBeenCalledWith(
      'Value does not match schema',
      expect.objectContaining({ of: 'reply', value: { name: 5 }, errors: [expect.objectContaining({})] }),
    );
    // Forgets the first report, so that the count below covers `assertValid` alone.
    error.mockClear();
    expect(() => assertValid(schema, {})).toThrow('Value does not match schema');
    expect(error).toHaveBeenCalledTimes(1);
    expect(assertValid(schema, { name: 'Ada' })).toEqual({ name: 'Ada' });
  });

  // Only the source of a pattern is kept: without its flag, `/a/i` would no longer match "A".
  it('refuse patterns whose flags would be lost', () => {
    expect(() => SchemaBuilder.PatternString(/a/i)).toThrow('RegExp flags are not supported');
  });
});
