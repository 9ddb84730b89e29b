import type { Key } from './table.ts';

/** Lists in the body of a record whose entries are records of their own, and the relation that holds them. */
export const lists: Partial<Record<Key, Record<string, string>>> = {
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
};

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
