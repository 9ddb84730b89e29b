import { lists } from '../records/parts.ts';
import type { Key } from '../records/record-types.ts';
import { relation } from '../records/relations.ts';

export type Write = 'create' | 'update' | 'delete';

/**
 * Records that follow from others, or that nobody may lose. Clients change them along with those others, whose rules and
 * permissions apply, and by themselves only in these ways: a dose comes from its prescription, and can't be deleted.
 */
const limited: Partial<Record<Key, readonly Write[]>> = {
  // from a prescription, a care plan or a pharmacy
  medicationTasks: ['update'],
  medicationMars: ['update'],
  omittedMedications: [],
  medicationInventoryMovements: [],
  medicationOrderItems: ['update', 'delete'],
  pharmacyApiMessages: ['update'],
  proposedChanges: ['update'],
  careTasks: ['update'],

  // links
  activityResidents: [],
  documentPacketDocuments: [],
  documentParticipants: ['update'],
  documentRelations: [],
  documentTemplatePacketTemplates: [],
  facilityUserGroupMembers: ['create', 'delete'],
  facilityUserRoles: [],
  incidentReportResidents: [],
  installedLibraryCollections: ['create'],
  libraryDocumentTemplatePackets: [],
  residentGroupMembers: ['create', 'delete'],
  rolePermissions: ['create', 'delete'],

  // kept for good
  carePlanItems: ['create', 'update'],
  facilities: ['create', 'update'],
  facilitySettings: ['update'],
  facilityUsers: ['create', 'update'],
  medicalProfessionals: ['create', 'update'],
  residents: ['create', 'update'],
};
/** Parts of a record: with the permission to add a phone number, somebody could change contacts that they may not. */
const parts = new Set(
  Object.entries(lists).flatMap(([key, own]) =>
    Object.values(own).flatMap((name) => {
      const found = relation(key as Key, name);
      return typeof found === 'string' ? [] : found.to;
    }),
  ),
);

/** How clients can change records of a type by themselves. `undefined`: in every way that their permissions allow. */
export const ownWrites = (key: Key): readonly Write[] | undefined => limited[key] ?? (parts.has(key) ? [] : undefined);
