import { Forbidden } from '@feathersjs/errors';
import type { Session } from '../records/access.ts';
import { wordsOf } from '../records/names.ts';
import type { Key } from '../records/table.ts';

/** Each area has four rights (`resident.medical.view`, `.create`, `.update`, `.delete`) over these records. */
const areas: Record<string, string> = {
  'general.tasks': '',
  'resident.reportConfigs': 'residentReports',
  'resident.residents': 'residents residentInsurances',
  'resident.medical': 'allergies diagnoses medicalEvents medicalHistories residentDiets',
  'resident.contacts': 'residentContacts residentContactPhones',
  'resident.groups': 'residentGroups residentGroupMembers',
  'resident.appointments': 'appointments',
  'medication.tasks': 'medicationMars', // and see below
  'medication.prn': 'prns prnAmounts',
  'medication.orders': 'medicationOrders medicationOrderItems',
  'medication.medications': 'medications medicationSchedules',
  'medication.inventory': 'medicationInventoryItems',
  'medication.destructions': 'medicationDestructions medicationDestructionItems',
  'medication.narcotic': 'medicationInventoryItemCounts',
  'care.tasks': 'careTasks',
  'care.items': 'carePlanItems carePlanItemSchedules',
  'notebook.settings': '',
  'notebook.logs': `activityLogs activityResidents behaviorLogs behaviors bloodPressureLogs bloodSugarLogs bmLogs
    bodyCheckLogs bodyCheckObservations foodLogs moodLogs oxygenLogs positionLogs seizureLogs seizureLogSymptoms
    shiftNotes showerLogs sleepLogs temperatureLogs urineLogs waterLogs weightLogs`,
  'document.documents': `documents documentParticipants documentRelations documentPackets documentPacketDocuments
    documentTemplates documentTemplatePackets documentTemplatePacketTemplates installedLibraryCollections`,
  'document.incidentReports': 'incidentReports incidentReportResidents',
  'facilityUser.facilityUsers': 'facilityUsers facilityUserPhones',
  'facilityUser.groups': 'facilityUserGroups facilityUserGroupMembers',
  'facility.facilities': 'facilities facilityPhones rooms',
  'facility.settings': 'facilitySettings',
  'facility.lists': 'activities destructionMethods diets symptoms',
  'facility.roles': 'roles rolePermissions facilityUserRoles',
  'facility.contacts': `medicalProfessionals medicalProfessionalPhones pharmacies pharmacyPhones
    residentMedicalProfessionals`,
  'communication.announcements': 'announcements announcementReplies',
};

const doses = 'medicationTasks medicationTaskAmounts omittedMedications omittedAmounts';

/** Rights that stand alone, and what some rights allow beyond their area. */
const others: Record<string, string[]> = {
  'verimo.admin.adminPage': [],
  'verimo.admin.manageFacilitiesAndOrganizations': [],
  'resident.residents.viewPrivate': ['view residents residentInsurances'],
  // to give a dose is to change its task; the right to update is for entries already made
  'medication.tasks.view': [`view ${doses}`],
  'medication.tasks.create': [`create ${doses}`, `update ${doses}`],
  'medication.tasks.delete': [`delete ${doses}`],
  'medication.tasks.overrideAmounts': [],
  'medication.tasks.overrideTimeRestrictions': [],
  'medication.prn.overrideAmounts': [],
  'medication.orders.flag': [],
  'medication.medications.view': ['view medicationInventoryItems pharmacyApiMessages proposedChanges'],
  'medication.inventory.update': ['update pharmacyApiMessages proposedChanges'],
  'medication.narcotic.resolve': ['update medicationInventoryItemCounts'],
  'notebook.settings.update': ['create residentLogTypes', 'delete residentLogTypes'],
  'notebook.logs.view': ['view residentLogTypes'],
  'notebook.logs.update': ['create seizureLogSymptoms', 'delete seizureLogSymptoms'],
  'document.settings.shareWithAgencies': [],
  'document.documents.view': [
    `view libraryCollections libraryCollectionDocumentTemplates libraryCollectionDocumentTemplatePackets
    libraryDocumentTemplates libraryDocumentTemplatePackets libraryDocumentTemplatePacketTemplates`,
  ],
  'document.documents.update': ['update libraryDocumentTemplatePackets'],
  'facilityUser.facilityUsers.viewPrivate': ['view facilityUsers'],
  'facilityUser.general.overrideRecordedBy': [],
  'communication.announcements.view': [
    'view acknowledgements',
    'update announcementReplies',
    'create announcementReplies',
    'delete announcementReplies',
  ],
};

/** No right is needed for these: who asks only reaches what is theirs, or what every page shows. */
const free = ['view organizations files users notifications', 'update users notifications acknowledgements'];
/**
 * The app has no switch for these, so no new role would ever hold them. But every page needs names, rooms, lists and
 * settings: whoever works in a facility has them.
 */
const everyones = ['facilityUsers', 'groups'].map((name) => `facilityUser.${name}.view`);
everyones.push(...['facilities', 'settings', 'lists', 'roles'].map((name) => `facility.${name}.view`));

const verbs = ['view', 'create', 'update', 'delete'];
const granting = new Map<string, Set<string>>();
const grant = (right: string, verb: string, keys: string) => {
  for (const key of keys.split(/\s+/)) {
    const named = `${verb} ${key}`;
    granting.set(named, (granting.get(named) ?? new Set()).add(right));
  }
};
for (const [area, keys] of Object.entries(areas)) for (const verb of verbs) grant(`${area}.${verb}`, verb, keys);
for (const [right, lines] of [...Object.entries(others), ['free', free] as const])
  for (const line of lines) grant(right, line.split(' ', 1)[0]!, line.slice(line.indexOf(' ') + 1));

export const allRights: readonly string[] = [
  ...new Set([...Object.keys(areas).flatMap((area) => verbs.map((verb) => `${area}.${verb}`)), ...Object.keys(others)]),
];

/** What a member of a facility may do there. */
export const rightsOf = (granted: string[], isOwner: boolean): ReadonlySet<string> =>
  new Set(isOwner ? allRights : [...everyones, ...granted]);

const verbOf: Record<string, string> = { find: 'view', get: 'view', patch: 'update', remove: 'delete' };

export function checkRight(session: Session, method: string, key: Key) {
  const verb = verbOf[method] ?? method;
  const enough = granting.get(`${verb} ${key}`);
  if (!enough?.has('free') && !enough?.intersection(session.rights).size)
    throw new Forbidden(`None of your roles lets you ${verb} ${wordsOf(key)}`);
}
