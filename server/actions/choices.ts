/*
 * Refuses a value that isn't in the lookup table its field is tied to. A map names the table for
 * such fields of a record type, and the export turns it into one rule per type, which compares the
 * record before and after a change. The rule goes through the fields in the order of the map and
 * stops at the first bad one, so an error names a single field.
 */
import { BadRequest } from '@feathersjs/errors';
import { LOOKUPS_BY_ID, type LookupTableName } from '../../src/core/lookups/lookups.ts';
import type { Area, Special } from '../records/areas.ts';
import { labelOf } from '../records/names.ts';
import type { Entry } from '../records/relations.ts';
import type { Key, Records } from '../records/record-types.ts';
import { mayKeepAll } from '../session/session.ts';

/**
 * The keys are tied to the fields of the record type, so a misspelt field in a literal below fails
 * to compile instead of going unchecked.
 */
type Choices<Type extends Key> = { readonly [Field in keyof Records[Type]]?: LookupTableName };
/**
 * Shared by the record types that hold an amount, either alone or spread into a longer list of
 * fields.
 */
const amount = { amountTypeId: 'amountTypes' } as const;

/** Fields whose value comes from a list. Screens that look up another one there would fail or show nothing. */
const choices: { readonly [Type in Key]?: Choices<Type> } = {
  activities: { type: 'activityTypes' },
  allergies: { typeId: 'allergyTypes', levelId: 'allergyLevels' },
  bmLogs: { bmSizeId: 'bmSizes', bmTextureId: 'bmTextures' },
  bodyCheckObservations: {
    bodyPlaneId: 'bodyPlanes',
    bodyPartId: 'bodyParts',
    bodyAbnormalityId: 'bodyAbnormalities',
    severityLevelId: 'severityLevels',
  },
  careTasks: { careTaskOmittedReasonId: 'careTaskOmittedReasons' },
  diagnoses: { levelId: 'diagnosisLevels' },
  documents: { status: 'documentStatuses' },
  facilityUsers: { employmentStatus: 'employmentStatuses' },
  foodLogs: { mealTypeId: 'mealTypes' },
  incidentReports: { status: 'incidentReportStatuses' },
  medicalEvents: { typeId: 'medicalEventTypes' },
  medicalHistories: { categoryId: 'medicalHistoryCategories' },
  medicationDestructionItems: { ...amount, reason: 'medicationDestructionItemReasons' },
  medicationInventoryItems: { ...amount, amountMeasurementId: 'measurements' },
  medicationTaskAmounts: amount,
  medications: {
    formId: 'medicationForms',
    measurementId: 'measurements',
    doseMeasurementId: 'measurements',
    routeId: 'medicationRoutes',
    statusId: 'medicationStatuses',
  },
  moodLogs: { mood: 'moods' },
  omittedAmounts: amount,
  omittedMedications: { reasonId: 'omittedMedicationReasons' },
  pharmacies: { orderingMethod: 'pharmacyOrderingMethods' },
  pharmacyApiMessages: { status: 'pharmacyApiMessageStatuses' },
  positionLogs: {
    fromPositionId: 'positions',
    fromSideId: 'positionSides',
    toPositionId: 'positions',
    toSideId: 'positionSides',
  },
  prnAmounts: amount,
  prns: { response: 'prnResponses' },
  proposedChanges: { status: 'recordChangeStatuses' },
  residents: {
    continenceStatus: 'continenceStatuses',
    dnrStatus: 'dnrStatuses',
    genderId: 'genders',
    mobilityStatus: 'mobilityStatuses',
    statusId: 'residentStatuses',
  },
  sleepLogs: { sleepCheck: 'sleepChecks' },
  temperatureLogs: { temperatureUnit: 'temperatureUnits' },
  urineLogs: { typeId: 'urineLogTypes', measurementId: 'urineMeasurements', color: 'urineColors' },
  weightLogs: { weightUnitId: 'weightUnits' },
};

/**
 * Makes the rule for one record type. `before` is null when the record is being created.
 */
const listed = (fields: Readonly<Record<string, LookupTableName>>): Special => ({
  rule({ session }, before: Entry | null, after: Entry) {
    // A session that may keep everything isn't held to the lists.
    if (mayKeepAll(session)) return;
    for (const [field, table] of Object.entries(fields)) {
      const value = after[field];
      // Null passes, and so does an unchanged value that its table doesn't have, so a record with
      // an old value can still be edited. On creation, a field left undefined equals the missing
      // `before` and passes, too. `Object.hasOwn` keeps inherited names such as "toString" from
      // counting as entries.
      if (value === null || value === before?.[field] || Object.hasOwn(LOOKUPS_BY_ID[table], value)) continue;
      throw new BadRequest(`${labelOf(field)} can't be "${value}"`, { key: field });
    }
  },
});

/**
 * Fields and their tables become rules here, so a new entry in the map needs no other code.
 */
export default {
  records: Object.fromEntries(Object.entries(choices).map(([key, fields]) => [key, listed(fields)])),
} satisfies Area;
