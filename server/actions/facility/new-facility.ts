/*
 * Defines what a facility starts with (roles and their rights, settings, report templates) and
 * creates it all along with the facility. `createFacility` picks the id first, because the call
 * that makes the other records already has to work inside the new facility. No user is added here,
 * so afterwards somebody still has to be given access. The values in the settings also fix which
 * kind each part keeps when users change it later.
 */
import { randomUUID } from 'node:crypto';
import type { FacilityRecord } from '../../../src/data/entities/records.ts';
import { featureFlags } from '../../../src/core/lookups/feature-flags.ts';
import type { DateRangePresetId } from '../../../src/core/time/date-ranges.ts';
import { serverIn } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import type { Body } from '../../records/query-types.ts';
import { ownersRights } from '../../session/rights.ts';

/**
 * Taken from the owner's rights, so a new right that ends in `.view` reaches all roles below
 * without a change here.
 */
const views = ownersRights.filter((right) => right.endsWith('.view'));
/**
 * The added dot makes whole parts match: `care` takes `care.tasks.update`, but nothing that merely
 * begins with the same letters. An area may have several parts, such as `notebook.logs`.
 */
const all = (...areas: string[]) => ownersRights.filter((right) => areas.some((area) => right.startsWith(`${area}.`)));

/** The roles that every facility starts with. */
export const firstRoles: Readonly<Record<string, { description: string; rights: readonly string[] }>> = {
  Administrator: { description: 'Sets up the facility, its staff and their roles.', rights: ownersRights },
  'Medication manager': {
    description: 'Keeps prescriptions, inventory and orders up to date.',
    rights: [
      ...views,
      // what they enter by mistake, such as an allergy or the physician of a resident, they can also remove
      ...all('medication', 'document', 'care', 'notebook', 'resident.medical', 'facility.contacts'),
      'resident.residents.update',
      'resident.residents.viewPrivate',
      'facilityUser.general.overrideRecordedBy',
    ],
  },
  Caregiver: {
    description: 'Gives medications and care, and records both.',
    rights: [
      ...views,
      ...all('notebook.logs'),
      'medication.tasks.create',
      'medication.tasks.delete',
      // somebody spits out half a tablet, and the record has to be true
      'medication.tasks.overrideAmounts',
      'medication.narcotic.create',
      'medication.narcotic.update',
      'medication.prn.create',
      'medication.prn.update',
      'medication.orders.flag',
      'care.tasks.update',
      'document.incidentReports.create',
    ],
  },
};

/** Has every code, because the app changes settings and never creates one. */
export function firstSettings(timezone: string): Record<string, object> {
  // With null in `enabledOn`, an alert is off; switched on, it holds a time. `recipients` is there
  // from the start, so that a change is checked against a list.
  const off = { enabledOn: null, recipients: [] };
  // The same object serves three alerts, and others below are shared likewise. They are meant to
  // be stored, so don't change one in place: the others would change with it.
  const missed = { enabledOn: null, rules: [{ recipients: [], minutes: 60 }] };
  const reminder = { enabledOn: null, rule: { recipients: [], minutes: 15 } };
  // Used as it is for giving, and with `startOfDay` added for preparing. Both are off at first,
  // with 60 minutes on each side already filled in.
  const window = { enabled: false, minutesBefore: 60, minutesAfter: 60 };
  return {
    'general.featureFlags': Object.fromEntries(
      Object.entries(featureFlags).map(([flag, { defaultValue }]) => [flag, defaultValue]),
    ),
    'general.location.timezone': { value: timezone },
    'general.location.geofence': { point: { latitude: 0, longitude: 0 }, radius: 200, enabledOn: null },
    'general.medication.daysNew': { value: 3 },
    'general.log.daysSinceLastBowelMovement': { value: 3 },
    'general.medication.showBulkButtons': { value: true },
    'general.medication.inventoryCount': { value: true, timeBetween: 480, timeComplete: 30 },
    'general.medication.prepTimeRestrictions': { ...window, startOfDay: false },
    'general.medication.givenTimeRestrictions': window,
    'general.medication.timeConsideredMissed': { hours: 1 },
    'general.careTask.timeConsideredMissed': { hours: 2 },
    'general.communication.incidentReportSubmissionEmail': { value: '' },
    'general.communication.deathReportSubmissionEmail': { value: '' },
    'general.document.weeksUntilToDisplayUpcomingDocuments': { weeks: 4 },
    'notification.medication.missedMedicationAlert': missed,
    'notification.medication.missedPrnResponseAlert': missed,
    'notification.care.missedCareTaskAlert': missed,
    'notification.medication.omittedMedicationAlert': off,
    'notification.care.omittedCareTaskAlert': off,
    'notification.notebook.refusedFoodAlert': off,
    'notification.notebook.refusedWaterAlert': off,
    'notification.notebook.noBowelMovementAlert': { ...off, days: 3 },
    'notification.medication.reminder': reminder,
    'notification.medication.prnReminder': reminder,
    'notification.care.careTaskReminder': reminder,
  };
}

/**
 * Short for parts that need no options: `on('note')` is `[{ id: 'note', isActive: true }]`.
 */
const on = (...ids: string[]) => ids.map((id) => ({ id, isActive: true }));
/**
 * Keeps the name of the range and no dates. A template with fixed dates would show the day on
 * which the facility was created.
 */
const dated = (preset: DateRangePresetId) => ({ dateRange: { type: 'preset', preset } });
/**
 * The eleven parts of the facesheet, all switched on. They are listed one by one, so a part that
 * is added to the facesheet elsewhere has to be added here too.
 */
const facesheet = on(
  ...['bio', 'capabilities', 'medicalServices', 'insuranceInfo', 'groups', 'diagnoses', 'allergies', 'medicalHistory'],
  ...['familyAndFriends', 'medicalProfessionals', 'diets'],
);

/** The report templates that every facility starts with: in an emergency, nobody can set one up first. */
export const firstReports: readonly Body<'residentReports'>[] = [
  {
    name: 'Emergency Papers',
    description: "Facesheet, medication list and today's sheet to fill in by hand",
    configs: [
      { id: 'facesheet', isActive: true, subReports: facesheet },
      { id: 'medicationList', isActive: true },
      {
        id: 'manualMedSheet',
        isActive: true,
        options: dated('today'),
        subReports: on('routineManualMeds', 'prnManualMeds'),
      },
    ],
  },
  {
    name: 'Notes and Events',
    description: 'Shift notes, appointments, medical events and incident reports',
    configs: [
      { id: 'logs', isActive: true, options: dated('past7Days'), subReports: on('note') },
      {
        id: 'events',
        isActive: true,
        options: dated('past7Days'),
        // medical events of all types
        subReports: [
          { id: 'medicalEvents', isActive: true, options: { types: {} } },
          ...on('incidentReports', 'appointments'),
        ],
      },
    ],
  },
];

/**
 * The time zone is asked for together with the facility's fields but kept in a setting, so it is
 * taken out before the record is created.
 */
type NewFacility = Pick<FacilityRecord, 'name' | 'type' | 'state' | 'capacity' | 'orgId'> & { timezone: string };

/** Creates a facility that somebody can enter and set up. */
export function createFacility(caller: Call, { timezone, orgId, ...facility }: NewFacility) {
  const id = randomUUID();
  // Everything below is created with this call and not with the caller's. That is why settings,
  // roles and reports are given no facility id, and why `orgId` is not among the fields of the
  // facility either.
  const call = caller.as(serverIn(orgId, id));
  // The fields of the caller come last and would win over the fixed ones above them; the type
  // leaves no overlap.
  const created = call.create('facilities', {
    id,
    country: 'US',
    isActive: true,
    isDiscounted: false,
    ...facility,
  } as object);
  // One record for each code. A code that is missing in `firstSettings` would be missing in the
  // facility for good, as the app only changes settings.
  for (const [code, jsonValue] of Object.entries(firstSettings(timezone)))
    call.create('facilitySettings', { code, jsonValue });
  // The role has to exist before its rights, which refer to it by the id it has just got.
  for (const [name, { description, rights }] of Object.entries(firstRoles)) {
    const { id: roleId } = call.create('roles', { name, description });
    for (const permissionId of rights) call.create('rolePermissions', { roleId, permissionId });
  }
  for (const template of firstReports) call.create('residentReports', template);
  return created;
}
