/*
 * Tells which related records are handled along with a record of some kind. In `lists`, the name
 * in a request body leads to the name of its relation, and the two can differ: `phones` of
 * `facilities` are found under `phoneNumbers`.
 */
import type { Key } from './record-types.ts';

type Relations = Partial<Record<Key, Readonly<Record<string, string>>>>;

/** Lists in a request body that are stored as records of their own, each with its relation. */
export const lists = {
  facilities: { phones: 'phoneNumbers' },
  pharmacies: { phones: 'pharmacyPhones' },
  medicalProfessionals: { phones: 'phones' },
  residentContacts: { phones: 'phones' },
  medications: { schedules: 'schedules' },
  carePlanItems: { schedules: 'carePlanItemSchedules' },
  medicationTasks: { amounts: 'amounts' },
  omittedMedications: { amounts: 'amounts' },
  prns: { amounts: 'amounts' },
  bodyCheckLogs: { observations: 'observations' },
  seizureLogs: { symptoms: 'symptoms' },
} as const satisfies Relations;

/**
 * A key without lists gives an empty object, so `nameEditor` and `withOthers` can look up names or
 * loop without a check. The cast is needed because the literal type of `lists` has no property for
 * keys such as `roles`.
 */
export const listsOf = (key: Key): Readonly<Record<string, string>> => (lists as Relations)[key] ?? {};

/** Relations whose records are removed along with this one, besides those lists. */
export const followers: Partial<Record<Key, readonly string[]>> = {
  roles: ['rolePermissions', 'facilityUserRoles'],
  facilityUserGroups: ['members'],
  residentGroups: ['members'],
  medicalProfessionals: ['residentMedicalProfessionals'],
  announcements: ['acknowledgements', 'replies'],
  activityLogs: ['activityResidents'],
  behaviors: ['behaviorLogs'],
  documents: ['participants', 'documentPacketDocuments', 'documentRelations'],
  documentPackets: ['documentPacketDocuments'],
  documentTemplates: ['packetTemplates'],
  documentTemplatePackets: ['packetTemplates'],
  incidentReports: ['incidentReportResidents', 'documentRelations'],
  medicationInventoryItems: ['counts', 'medicationInventoryMovements'],
  medicationOrders: ['medicationOrderItems'],
};
