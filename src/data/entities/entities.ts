/*
 * Holds one table that says how types of records are sorted, which other records they carry and
 * which fields guard their changes. `table` checks the rows while compiling and then gives them
 * one common shape, so that general code can read them alike. `log` and `anyLog` supply what many
 * rows share: the first builds the rows of resident logs, the second lists the logs that tasks and
 * as-needed doses may carry. The keys of the table become the type `EntityKey` and the list behind
 * `forEveryEntity`, through which other modules derive their own values for each type.
 */
import { Singular } from './names';
import { byName, byNumber, byText, newestFirst, oldestFirst, Order } from './order';
import { RecordTypes, TableEntity } from './records';

/**
 * How one type of record differs from the others. Everything else follows from its key: action types, service, live
 * events, slice and selectors.
 */
interface Row<Key extends string, T> {
  /** The order of its lists. Without one, records stay in the order in which they arrived. */
  order?: Order<T>;
  /**
   * Fields in which the server nests records of other types. These go to their own slices. The name of a type is enough
   * (`room`, `rooms`), other names need theirs: `{ recorder: 'facilityUsers' }`. `null`: the app doesn't keep these
   * records.
   */
  nested?: readonly (Key | Singular<Key> | Readonly<Record<string, Key | null>>)[];
  /**
   * Fields that users rely on when they change such a record. Each change sends their values as the screen showed them,
   * and the server refuses it if a colleague has changed one of them since.
   */
  seen?: readonly (keyof T & string)[];
}

/** Makes the compiler check every name in a row: types of records, their fields, the fields of an order. */
const table = <Key extends string>(rows: { [K in Key]: Row<NoInfer<Key>, RecordTypes[K & keyof RecordTypes]> }) =>
  rows as Record<Key, Row<Key, TableEntity>>;

/** All resident logs nest who recorded them, and the task or dose that they were recorded for. */
const log = <const Nested extends readonly unknown[]>(...nested: Nested) => ({
  order: newestFirst('recordAt'),
  nested: ['facilityUser', 'medicationTask', 'careTask', 'prn', { recorder: 'facilityUsers' }, ...nested] as const,
});

/** Logs that can be recorded along with a task or an as-needed dose. */
const anyLog = [
  'behaviorLog',
  'bloodPressureLog',
  'bloodSugarLog',
  'bodyCheckLog',
  'bmLog',
  'foodLog',
  'moodLog',
  'oxygenLog',
  'positionLog',
  'seizureLog',
  'showerLog',
  'sleepLog',
  'temperatureLog',
  'urineLog',
  'waterLog',
  'weightLog',
] as const;

/**
 * The rows refer to each other in circles: `rooms` nest `residents`, which nest `room`, and
 * `documents` nest further documents as `history`. Code that follows `nested` can't treat it as a
 * tree. Several fields may lead to one slice, as `tasks` and `batchMedicationTasks` of a
 * medication both hold `medicationTasks`. A field whose name isn't that of a type needs a mapping:
 * `giver` of a `prns` record goes to `facilityUsers`. An empty row such as `diets` still counts:
 * it gives the type its key, with records kept in order of arrival. Names are taken from the row
 * keys alone, so a misspelt nested one fails to compile.
 */
export const entities = table({
  acknowledgements: { nested: ['facilityUser', 'announcement'] },
  activities: { order: byName, nested: ['activityLogs'] },
  activityLogs: log('activity', 'activityResidents'),
  activityResidents: { nested: ['activityLog', 'resident'] },
  allergies: { order: byName },
  announcementReplies: { order: oldestFirst('createdAt'), nested: ['announcement', 'facilityUser'] },
  announcements: {
    order: oldestFirst('createdAt'),
    nested: [
      'facilityUser',
      'acknowledgements',
      {
        recipients: null,
        groupRecipients: 'facilityUserGroups',
        userRecipients: 'facilityUsers',
        replies: 'announcementReplies',
      },
    ],
  },
  appointments: { order: oldestFirst('startAt'), nested: ['resident'] },
  behaviorLogs: log('behavior'),
  behaviors: { order: byName, nested: ['behaviorLogs'] },
  bloodPressureLogs: log(),
  bloodSugarLogs: log(),
  bmLogs: log('resident'),
  bodyCheckLogs: log({ observations: 'bodyCheckObservations' }),
  bodyCheckObservations: { nested: ['bodyCheckLog', 'facilityUser'] },
  carePlanItemSchedules: { order: oldestFirst('createdAt'), nested: ['careTasks'] },
  carePlanItems: { nested: ['carePlanItemSchedules'] },
  careTasks: {
    nested: ['resident', 'carePlanItem', 'carePlanItemSchedule', 'activityLogs', 'shiftNote', ...anyLog],
    seen: ['currentState'],
  },
  destructionMethods: { order: byName },
  diagnoses: { order: byName },
  diets: {},
  documentPacketDocuments: { nested: ['document', { packet: 'documentPackets' }] },
  documentPackets: { order: byName, nested: ['documentTemplatePacket', 'documentPacketDocuments', 'documents'] },
  documentParticipants: { nested: ['document', 'facilityUser', 'facility'] },
  documentRelations: { nested: ['document', 'incidentReport'] },
  documentTemplatePacketTemplates: { nested: [{ packet: 'documentTemplatePackets', template: 'documentTemplates' }] },
  documentTemplatePackets: {
    order: byName,
    nested: [
      'libraryDocumentTemplatePacket',
      {
        packetTemplates: 'documentTemplatePacketTemplates',
        templates: 'documentTemplates',
      },
    ],
  },
  documentTemplates: {
    nested: [
      'libraryDocumentTemplate',
      'file',
      'documents',
      {
        packetTemplates: 'documentTemplatePacketTemplates',
        packets: 'documentTemplatePackets',
      },
    ],
  },
  documents: {
    nested: [
      'facility',
      'resident',
      'facilityUser',
      'file',
      'documentPacketDocuments',
      {
        template: 'documentTemplates',
        participants: 'documentParticipants',
        history: 'documents',
        batchDocuments: 'documents',
      },
    ],
  },
  facilities: {
    order: byName,
    nested: [
      'rooms',
      'residents',
      'pharmacies',
      'medicalProfessionals',
      'installedLibraryCollections',
      {
        settings: 'facilitySettings',
        phoneNumbers: 'facilityPhones',
      },
    ],
  },
  facilityPhones: {},
  facilitySettings: {},
  facilityUserGroupMembers: { nested: ['facilityUserGroup', 'facilityUser'] },
  facilityUserGroups: { nested: [{ members: 'facilityUserGroupMembers' }] },
  facilityUserPhones: {},
  facilityUserRoles: { nested: [{ facilityRole: 'roles' }] },
  facilityUsers: {
    order: byName,
    nested: [
      'facilityUserPhones',
      'facilityUserGroupMembers',
      'announcements',
      'acknowledgements',
      'facility',
      'organization',
      { roles: 'facilityUserRoles', supervisor: 'facilityUsers' },
    ],
  },
  files: { nested: ['facility'] },
  foodLogs: log(),
  incidentReportResidents: { nested: ['incidentReport', 'resident'] },
  incidentReports: {
    nested: [
      'facilityUser',
      'documentRelations',
      'documents',
      'incidentReportResidents',
      'residents',
      {
        recorder: 'facilityUsers',
        approver: 'facilityUsers',
      },
    ],
  },
  installedLibraryCollections: { nested: ['libraryCollection', 'facility', 'organization'] },
  libraryCollectionDocumentTemplatePackets: {
    nested: [{ collection: 'libraryCollections', documentTemplatePacket: 'libraryDocumentTemplatePackets' }],
  },
  libraryCollectionDocumentTemplates: {
    nested: [{ collection: 'libraryCollections', documentTemplate: 'libraryDocumentTemplates' }],
  },
  libraryCollections: {
    order: byName,
    nested: [
      'libraryDocumentTemplatePackets',
      'libraryDocumentTemplates',
      {
        collectionDocumentTemplatePackets: 'libraryCollectionDocumentTemplatePackets',
        collectionDocumentTemplates: 'libraryCollectionDocumentTemplates',
      },
    ],
  },
  libraryDocumentTemplatePacketTemplates: {
    nested: [{ packet: 'libraryDocumentTemplatePackets', template: 'libraryDocumentTemplates' }],
  },
  libraryDocumentTemplatePackets: {
    order: byName,
    nested: [
      {
        collections: 'libraryCollections',
        templates: 'libraryDocumentTemplates',
        collectionDocumentTemplatePackets: 'libraryCollectionDocumentTemplatePackets',
        packetTemplates: 'libraryDocumentTemplatePacketTemplates',
      },
    ],
  },
  libraryDocumentTemplates: {
    nested: [
      'file',
      {
        collections: 'libraryCollections',
        packets: 'libraryDocumentTemplatePackets',
        collectionDocumentTemplates: 'libraryCollectionDocumentTemplates',
        packetTemplates: 'libraryDocumentTemplatePacketTemplates',
      },
    ],
  },
  medicalEvents: { order: newestFirst('occurredAt') },
  medicalHistories: { order: oldestFirst('createdAt') },
  medicalProfessionalPhones: {},
  medicalProfessionals: {
    order: byName,
    nested: ['residents', 'residentMedicalProfessionals', { phones: 'medicalProfessionalPhones' }],
  },
  medicationDestructionItems: {
    order: newestFirst('createdAt'),
    nested: ['medicationDestruction', 'medicationInventoryItem', 'medication', 'omittedMedication'],
  },
  medicationDestructions: {
    order: newestFirst('performedAt'),
    nested: ['medicationDestructionItems', 'medication'],
    seen: ['status', 'method'],
  },
  medicationInventoryItemCounts: {
    order: oldestFirst('createdAt'),
    seen: ['countedQuantity', 'witnessedQuantity', 'resolvedQuantity'],
    nested: [
      'resident',
      'medication',
      'medicationInventoryItem',
      {
        counter: 'facilityUsers',
        witness: 'facilityUsers',
        resolver: 'facilityUsers',
      },
    ],
  },
  medicationInventoryItems: {
    order: byNumber('itemNumber'),
    nested: [
      'medication',
      'pharmacy',
      'facilityUser',
      'facility',
      'medicationTaskAmounts',
      'prnAmounts',
      'pharmacyApiMessages',
      'proposedChanges',
      'medicationOrderItem',
      'medicationDestructionItems',
      'medicationInventoryMovements',
      { prescriber: 'medicalProfessionals', counts: 'medicationInventoryItemCounts' },
    ],
  },
  medicationInventoryMovements: {},
  medicationMars: {
    order: oldestFirst('performedAt'),
    nested: ['medicationTasks', 'omittedMedication', 'facilityUser', { performer: 'facilityUsers' }],
  },
  medicationOrderItems: {
    order: oldestFirst('createdAt'),
    nested: ['medicationOrder', 'medication', 'medicationInventoryItem'],
    seen: ['status'],
  },
  medicationOrders: {
    nested: ['medicationOrderItems', 'facilityUser', 'pharmacy', 'file', { faxes: null }],
    seen: ['status'],
  },
  medicationSchedules: {},
  medicationTaskAmounts: { order: oldestFirst('createdAt'), nested: ['medicationTask', 'medicationInventoryItem'] },
  medicationTasks: {
    order: oldestFirst('scheduledFor'),
    // after it was undone and prepared again, a dose has the same state but maybe other amounts
    seen: ['currentState', 'updatedAt'],
    nested: [
      'medication',
      'resident',
      ...anyLog,
      {
        amounts: 'medicationTaskAmounts',
        schedule: 'medicationSchedules',
        mars: 'medicationMars',
      },
    ],
  },
  medications: {
    order: byText('brandName', 'genericName'),
    nested: [
      'resident',
      'medicationMars',
      'prns',
      'omittedMedications',
      'pharmacy',
      'pharmacyApiMessages',
      'proposedChanges',
      {
        prescriber: 'medicalProfessionals',
        schedules: 'medicationSchedules',
        tasks: 'medicationTasks',
        batchMedicationTasks: 'medicationTasks',
        inventoryItems: 'medicationInventoryItems',
        batchInventoryItems: 'medicationInventoryItems',
        batchMedicationMars: 'medicationMars',
        batchPrns: 'prns',
        batchOmittedMedications: 'omittedMedications',
        orderItems: 'medicationOrderItems',
        batchPharmacyApiMessages: 'pharmacyApiMessages',
      },
    ],
  },
  moodLogs: log(),
  notifications: {},
  omittedAmounts: { nested: ['omittedMedication', 'medicationInventoryItem'] },
  omittedMedications: {
    order: oldestFirst('createdAt'),
    nested: ['medication', { amounts: 'omittedAmounts', task: 'medicationTasks' }],
  },
  organizations: { nested: ['facilities', 'installedLibraryCollections'] },
  oxygenLogs: log(),
  pharmacies: {
    order: byText('name'),
    nested: ['pharmacyPhones', 'pharmacyApiMessages', 'facility', { residentPharmacies: null }],
  },
  pharmacyApiMessages: {
    nested: ['proposedChanges', 'facility', 'pharmacy', 'resident', 'medication', 'medicalProfessional'],
    seen: ['status', 'residentId', 'medicationId'],
  },
  pharmacyPhones: { order: oldestFirst('createdAt') },
  positionLogs: log(),
  prnAmounts: { order: oldestFirst('createdAt'), nested: ['prn', 'medicationInventoryItem'] },
  prns: {
    order: oldestFirst('givenAt'),
    seen: ['response', 'responseNotes'],
    nested: [
      'medication',
      'resident',
      ...anyLog,
      {
        amounts: 'prnAmounts',
        giver: 'facilityUsers',
        responder: 'facilityUsers',
      },
    ],
  },
  proposedChanges: {
    nested: [
      'pharmacyApiMessage',
      'medication',
      'medicationInventoryItem',
      'pharmacy',
      'medicalProfessional',
      'resident',
    ],
    seen: ['status', 'modifiedChanges'],
  },
  residentContactPhones: {},
  residentContacts: { order: byName, nested: [{ phones: 'residentContactPhones' }] },
  residentDiets: { nested: ['resident', 'diet'] },
  residentGroupMembers: { nested: ['residentGroup', 'resident'] },
  residentGroups: { nested: [{ members: 'residentGroupMembers' }] },
  residentInsurances: { order: byName },
  residentLogTypes: {},
  residentMedicalProfessionals: { nested: ['resident', 'medicalProfessional'] },
  residentReports: { order: newestFirst('createdAt') },
  residents: {
    order: byName,
    nested: [
      'facility',
      'medications',
      'medicationTasks',
      'room',
      'allergies',
      'diagnoses',
      'medicalEvents',
      'medicalHistories',
      'carePlanItems',
      'residentMedicalProfessionals',
      'medicalProfessionals',
      'residentDiets',
      'residentGroupMembers',
      'residentGroups',
      'residentLogTypes',
      'documents',
      'documentPackets',
      'pharmacyApiMessages',
      {
        contacts: 'residentContacts',
        insurances: 'residentInsurances',
        preferredPharmacy: 'pharmacies',
        residentPharmacies: null,
      },
    ],
  },
  rolePermissions: { order: byText('permissionId') },
  roles: { order: byName, nested: ['rolePermissions', 'facilityUserRoles'] },
  rooms: { order: byNumber('identifier'), nested: ['residents'] },
  seizureLogSymptoms: { nested: ['symptom'] },
  seizureLogs: log({ symptoms: 'seizureLogSymptoms' }),
  shiftNotes: { order: newestFirst('recordAt'), nested: ['facilityUser'] },
  showerLogs: log(),
  sleepLogs: log(),
  symptoms: {},
  temperatureLogs: log(),
  urineLogs: log(),
  waterLogs: log(),
  weightLogs: log(),
});

/**
 * Follows from the rows, so a new row extends this union, and with it the results of
 * `forEveryEntity` and the action types built from it. A row that is renamed changes the names of
 * its action creators too, because these are put together from the key: `rooms` gives
 * `loadRoomsSuccess` and `roomsPatched`.
 */
export type EntityKey = keyof typeof entities;
/**
 * In the order of the table, read once when the module loads. `Object.keys` is typed as plain
 * strings, hence the cast; it holds because the table has no keys besides its rows. Modules that
 * call `forEveryEntity` while they load, as the action types do, need this list to be ready by
 * then, so an import from here back to such a module could make it run too early.
 */
export const entityKeys = Object.keys(entities) as EntityKey[];

/** Makes an object with one value for each type of record. */
export const forEveryEntity = <Thing>(make: (key: EntityKey) => Thing) =>
  Object.fromEntries(entityKeys.map((key) => [key, make(key)])) as Record<EntityKey, Thing>;
