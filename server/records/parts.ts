import type { Key } from './record-types.ts';

type Relations = Partial<Record<Key, Readonly<Record<string, string>>>>;

/** Lists in the body of a record whose entries are records of their own, and the relation that holds them. */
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

export const listsOf = (key: Key): Readonly<Record<string, string>> => (lists as Relations)[key] ?? {};

/** Further relations whose records mean nothing without this one: they go when it goes. */
export const followers: Partial<Record<Key, readonly string[]>> = {
  roles: ['rolePermissions', 'facilityUserRoles'],
  facilityUserGroups: ['members'],
  residentGroups: ['members'],
  medicalProfessionals: ['residentMedicalProfessionals'],
  announcements: ['acknowledgements', 'replies'],
  activityLogs: ['activityResidents'],
  behaviors: ['behaviorLogs'],
  incidentReports: ['incidentReportResidents', 'documentRelations'],
  medicationInventoryItems: ['counts'],
  medicationOrders: ['medicationOrderItems'],
};
