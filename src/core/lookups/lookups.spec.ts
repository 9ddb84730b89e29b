/*
 * Checks the lookup tables as the rest of the program sees them, built from the real data and not
 * from samples. The first cases cover reading: a field by table and id, the type and order of ids,
 * and lookups that find nothing. The others guard rules between rows and tables that the compiler
 * doesn't enforce, so an edit to the data alone can make them fail.
 */
import { LOOKUPS_BY_ID, lookupIds, lookups, lookupValue } from './lookups';

describe('lookups', () => {
  // A null field and a missing entry give different results: softgel exists and its unit is null,
  // while a null id finds no entry and gives undefined.
  it('reads a field of an entry, and nothing where there is none', () => {
    expect(lookupValue('genders', 'male')).toBe('Male');
    expect(lookupValue('phoneTypes', 'fax', 'icon')).toBe('fax');
    expect(lookupValue('featureFlags', 'experiments', 'defaultValue')).toBe(false);
    expect(lookupValue('severityLevels', 3)).toBe('Moderate');
    expect(lookupValue('severityLevels', '3')).toBe('Moderate');
    expect(lookupValue('medicationForms', 'softgel', 'measurementId')).toBeNull();
    expect(lookupValue('genders', null)).toBeUndefined();
    // a newer server may send ids that this version doesn't know
    for (const id of ['unknown', '', 'constructor']) expect(LOOKUPS_BY_ID.genders[id]).toBeUndefined();
  });

  it('keeps the kind and the order of the ids', () => {
    // Ids made only of digits become numbers, so '1' in place of 1 would fail here.
    expect(lookupIds('severityLevels')).toEqual([1, 2, 3, 4, 5]);
    expect(lookupIds('medicationTaskStates')).toEqual(['created', 'pop', 'pass', 'popOmitted', 'passOmitted', 'omit']);
    expect(lookupIds('states').at(-1)).toBe('US-DC');
  });

  it('names each measurement by spellings of its own', () => {
    const spellings = lookups.measurements.flatMap(({ id, alternatives }) => alternatives.map((text) => [text, id]));
    // A set drops duplicates, so its size equals the number of spellings only if none occurs
    // twice.
    expect(new Set(spellings.map(([text]) => text)).size).toBe(spellings.length);
    expect(spellings.filter(([text]) => text !== text!.toLowerCase())).toEqual([]);
    expect(Object.fromEntries(spellings)).toMatchObject({
      ug: 'mcg',
      gm: 'g',
      u: 'unit',
      '%': 'pct',
      tablespoon: 'tbsp',
    });
  });

  it('refers only to entries that exist', () => {
    // Null belongs to the set because a form may have no default unit.
    const units = new Set<string | null>([null, ...lookupIds('measurements')]);
    expect(lookups.medicationForms.filter(({ measurementId }) => !units.has(measurementId))).toEqual([]);
    const options = lookups.logDetails.flatMap(({ comparisonFields = [] }) => comparisonFields);
    // Comparing the offending rows with an empty list makes a failure print them.
    expect(options.filter((field) => 'options' in field && !lookups[field.options])).toEqual([]);
  });

  it('offers the parts of the body that the chosen side shows', () => {
    // A part without a side is shown on both.
    const shown = (side: string) => lookups.bodyParts.filter(({ frontal }) => !frontal || frontal === side);
    expect(shown('back')).toHaveLength(36);
    expect(shown('front').map(({ id }) => id)).toContain('palm');
    expect(shown('front').map(({ id }) => id)).not.toContain('hand');
  });

  it('leads from a type of log to its pages and its records', () => {
    const { bodyCheck, seizure, note } = LOOKUPS_BY_ID.logDetails;
    expect(bodyCheck!.getResidentUrl('7')).toBe('/residents/7/notebook/body-checks');
    expect(bodyCheck!.getDashboardUrl('7')).toBe('/dashboard/notebook/body-check/7');
    expect(seizure!.eager).toEqual({ seizureLog: { symptoms: { symptom: true } } });
    expect(note).toMatchObject({ service: 'shift-notes', displayLabel: 'Shift Notes' });
    // The filter keeps table order, so moving a log type also changes this list.
    const forDoses = lookups.logDetails.filter((type) => type.isMedicationTaskDependency).map(({ id }) => id);
    expect(forDoses).toEqual(['bp', 'bs', 'bm', 'food', 'mood', 'temp', 'weight']);
  });
});
