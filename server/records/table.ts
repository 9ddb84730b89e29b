import type { TableEntity } from '../../src/data/entities/records.ts';
import type { Key, Records } from './record-types.ts';

/**
 * One type of record: its fields, and the relations that don't follow from them. Most do (`relations.ts`): an allergy has
 * a `residentId`, so it has a `resident`, and residents have `allergies`. The compiler compares the fields with the type
 * of the record (`record-types.ts`).
 */
export interface Row<in out Field extends string = any, Own = Relations> {
  fields: readonly Field[];
  relations: Own;
}
type None = Record<never, never>;
type Relations = Readonly<Record<string, Relation | Through>>;

/** The records of `to` whose field `foreign` equals the field `key` of this record. */
export interface Relation<To extends Key = Key, Many extends boolean = boolean, Field = string> {
  to: To;
  key: Field;
  /** By default the id of this type of record, such as `residentId`. */
  foreign?: string;
  many: Many;
}

/** Two relations in one step: `residentGroupMembers:residentGroup` are the groups, without the links between. */
export type Through = `${string}:${string}`;

type Split<Text extends string, By extends string> = Text extends `${infer First}${By}${infer Rest}`
  ? First | Split<Rest, By>
  : Text;
type Words<Text extends string> = Exclude<Split<Split<Text, '\n'>, ' '>, ''>;

const record = <const Text extends string, const Own extends Relations = None>(fields: Text, relations = {} as Own) =>
  ({ fields: fields.trim().split(/\s+/), relations }) as unknown as Row<Words<Text>, NoInfer<Own>>;
const one = <To extends Key, const Field extends string>(to: To, key: Field): Relation<To, false, Field> => ({
  to,
  key,
  foreign: 'id',
  many: false,
});
const many = <To extends Key, const Field extends string = 'id'>(
  to: To,
  foreign?: keyof Records[To] & string,
  key = 'id' as Field,
): Relation<To, true, NoInfer<Field>> => ({ to, key, foreign, many: true });
/** Who did something. Nobody can enter a colleague here without the permission to record for others (`access.ts`). */
const person = <const Field extends string>(key: Field) => one('facilityUsers', key);

/** Fields that a row has to list: all stored ones except those that every record has. */
type StoredField<Type extends Key, Stored = Omit<Records[Type], keyof TableEntity>> = keyof {
  [Field in keyof Stored as None extends Pick<Stored, Field> ? never : Field & string]: true;
};

const address = 'address1 address2 city state postalCode country';
const phone = 'number label type isPrimary';
const weekdays = 'su mo tu we th fr sa';

/** A log about a resident, written by itself or along with a task or an as-needed dose. */
const log = <const Text extends string = '', const Own extends Relations = None>(
  fields = '' as Text,
  relations = {} as Own,
) =>
  record(`residentId recordAt recordedBy notes careTaskId medicationTaskId prnId editedBy ${fields}`, {
    facilityUser: person('recordedBy'),
    recorder: person('recordedBy'),
    editor: person('editedBy'),
    ...relations,
  });

export const table = {
  // organization, staff, settings
  organizations: record('name displayName', {
    facilities: many('facilities', 'orgId'),
    installedLibraryCollections: many('installedLibraryCollections', 'orgId'),
  }),
  facilities: record(
    `name displayName type facilityNumber licenseeName licenseePhone capacity isActive isDiscounted regionalOffice
    logoFileId ${address}`,
    {
      organization: one('organizations', 'orgId'),
      settings: many('facilitySettings'),
      phoneNumbers: many('facilityPhones'),
    },
  ),
  facilityPhones: record(phone),
  facilitySettings: record('code jsonValue'),
  users: record(
    `email firstName middleName lastName password passwordChangedAt keptSession endedSessions wrongPasswords
    wrongCurrentPasswords knownDevices lastFacilityId receivePushNotifications fcmDevices`,
    {
      facilities: 'facilityUsers:facility',
      organizations: 'facilityUsers:organization',
    },
  ),
  facilityUsers: record(
    `userId firstName middleName lastName displayName email genderId jobTitle statusId birthDate hireDate ssn
    licensingId supervisorId employmentStatus isOwner isPendingSignup userTypeId imageFileId linksSince ${address}`,
    {
      organization: one('organizations', 'orgId'),
      roles: many('facilityUserRoles'),
      supervisor: person('supervisorId'),
      announcements: many('announcements', 'createdBy'),
    },
  ),
  facilityUserPhones: record(`facilityUserId ${phone}`),
  facilityUserGroups: record('name description', { members: many('facilityUserGroupMembers') }),
  facilityUserGroupMembers: record('facilityUserGroupId facilityUserId'),
  facilityUserRoles: record('facilityUserId roleId', { facilityRole: one('roles', 'roleId') }),
  roles: record('name description geofence'),
  rolePermissions: record('roleId permissionId'),
  rooms: record('identifier description capacity hasBath'),
  files: record('path contentType neededRight'),
  notifications: record('facilityUserId eventName data status'),
  announcements: record('subject body editedBy editedAt', {
    facilityUser: person('createdBy'),
    editor: person('editedBy'),
    replies: many('announcementReplies'),
  }),
  announcementReplies: record('announcementId body editedBy editedAt', {
    facilityUser: person('createdBy'),
    editor: person('editedBy'),
  }),
  acknowledgements: record('announcementId facilityUserId isRead'),
  residentReports: record('name description configs'),
  activities: record('name type description'),
  symptoms: record('name description seizure'),
  destructionMethods: record('name description'),
  diets: record('name notes archived'),

  // residents
  residents: record(
    `firstName middleName lastName genderId birthDate ssn religion primaryLanguage phone eyeColorId heightUnitId height
    biography imageFileId roomId admissionDate statusId dischargedAt deceasedAt dnrStatus onHospice hospiceAgency
    onHomeHealth homeHealthAgency preferredHospital preferredPharmacyId mortuary mortuaryPhone isVerbal
    canFollowInstructions continenceStatus mobilityStatus`,
    {
      contacts: many('residentContacts'),
      insurances: many('residentInsurances'),
      preferredPharmacy: one('pharmacies', 'preferredPharmacyId'),
      residentGroups: 'residentGroupMembers:residentGroup',
      medicalProfessionals: 'residentMedicalProfessionals:medicalProfessional',
    },
  ),
  allergies: record('residentId name typeId levelId notes'),
  diagnoses: record('residentId name levelId notes'),
  medicalHistories: record('residentId symptom categoryId notes'),
  medicalEvents: record('residentId name typeId occurredAt dateReturned notes observerId', {
    observer: person('observerId'),
  }),
  appointments: record('residentId title description startAt endAt'),
  residentContacts: record(
    `residentId relationshipId firstName lastName email isPrimary isEmergency isPowerOfAttorney isConservator notes
    ${address}`,
    { phones: many('residentContactPhones', 'contactId') },
  ),
  residentContactPhones: record(`contactId ${phone}`),
  residentInsurances: record('residentId name memberId groupNumber phoneNumber'),
  residentDiets: record('residentId dietId notes'),
  residentGroups: record('name description', { members: many('residentGroupMembers') }),
  residentGroupMembers: record('residentGroupId residentId'),
  residentLogTypes: record('residentId logTypeId'),
  medicalProfessionals: record(`firstName lastName typeId specialty email npi notes archivedAt ${address}`, {
    phones: many('medicalProfessionalPhones'),
    residents: 'residentMedicalProfessionals:resident',
  }),
  medicalProfessionalPhones: record(`medicalProfessionalId ${phone}`),
  residentMedicalProfessionals: record('residentId medicalProfessionalId isPrimary'),
  incidentReports: record(
    `status recordedBy occurredAt approvedBy approvedAt summary incidentTypes incidentTypeOther description witnesses
    immediateAction medicalTreatmentNeeded medicalTreatmentDescription medicalTreatmentLocation medicalTreatmentGivenBy
    medicalTreatmentFollowup actionTaken licenseeComments notes attendingPhysician notificationRecipients submittedAt
    correctedAt editedBy`,
    {
      editor: person('editedBy'),
      recorder: person('recordedBy'),
      approver: person('approvedBy'),
      facilityUser: person('createdBy'),
      documentRelations: many('documentRelations', 'relationId'),
      documents: 'documentRelations:document',
      residents: 'incidentReportResidents:resident',
    },
  ),
  incidentReportResidents: record('incidentReportId residentId'),

  // logs
  activityLogs: log('activityId batchId otherValue startAt endAt'),
  activityResidents: record('activityLogId residentId'),
  behaviors: record(
    `residentId name description requireDuration requireAntecedent requireConsequence requireNotes
    requiredSeverityRatingScale archivedAt`,
  ),
  behaviorLogs: log('behaviorId occurrences duration antecedent consequence severityRating'),
  bloodPressureLogs: log('systolic diastolic pulse'),
  bloodSugarLogs: log('level'),
  bmLogs: log('bmSizeId bmTextureId'),
  bodyCheckLogs: log('', { observations: many('bodyCheckObservations') }),
  bodyCheckObservations: record(
    'bodyCheckLogId bodyPlaneId bodyPartId bodyAbnormalityId severityLevelId size isNew notes',
    { facilityUser: person('createdBy') },
  ),
  foodLogs: log('refused mealTypeId amount'),
  moodLogs: log('mood'),
  oxygenLogs: log('level pulse'),
  positionLogs: log('fromPositionId toPositionId fromSideId toSideId'),
  seizureLogs: log('duration', { symptoms: many('seizureLogSymptoms') }),
  seizureLogSymptoms: record('seizureLogId symptomId'),
  shiftNotes: log(),
  showerLogs: log('wasGiven'),
  sleepLogs: log('sleepCheck hoursAsleep hoursAwake timesUp'),
  temperatureLogs: log('temperature temperatureUnit'),
  urineLogs: log('typeId amount measurementId color'),
  waterLogs: log('refused amount'),
  weightLogs: log('weight weightUnitId'),

  // care plan
  carePlanItems: record(
    'residentId name instructions carePlanIssuerId residentContactId medicalProfessionalId logDependency isActive',
  ),
  carePlanItemSchedules: record(
    `carePlanItemId isActive typeId frequencyTypeId ${weekdays} interval byMonthDay dtstart until times
    seriesId ownUntil`,
  ),
  careTasks: record(
    `residentId carePlanItemId carePlanItemScheduleId scheduledFor currentState completedBy completedAt
    careTaskOmittedReasonId omittedNotes editedBy`,
    { completer: person('completedBy'), editor: person('editedBy') },
  ),

  // medications
  medications: record(
    `residentId medicalProfessionalId pharmacyId batchId version parentId active statusId heldAt holdTill discontinuedAt
    changeReason brandName genericName rxNormName displayName ndc11 rxcui typeId formId measurementId strength routeId
    foodRequirementId doseTypeId doseMeasurementId dose doseIntervalHours maxDose maxDosePeriodHours instructions
    sideEffects hasBlackBoxWarning isCrush isCycle isNarcotic isPrn needsOrdering trackInventory scriptImageFileId
    startDate givenElsewhere movedFrom changedAt changedBy heldBy holdReason`,
    {
      prescriber: one('medicalProfessionals', 'medicalProfessionalId'),
      editor: person('changedBy'),
      holder: person('heldBy'),
      schedules: many('medicationSchedules'),
      inventoryItems: many('medicationInventoryItems'),
      tasks: many('medicationTasks'),
      orderItems: many('medicationOrderItems'),
      // each change of a medication creates a new version; what belongs to all versions refers to their batch
      batchInventoryItems: many('medicationInventoryItems', 'medicationBatchId', 'batchId'),
      batchMedicationTasks: many('medicationTasks', 'medicationBatchId', 'batchId'),
      batchMedicationMars: many('medicationMars', 'medicationBatchId', 'batchId'),
      batchPrns: many('prns', 'medicationBatchId', 'batchId'),
      batchOmittedMedications: many('omittedMedications', 'medicationBatchId', 'batchId'),
      batchPharmacyApiMessages: many('pharmacyApiMessages', 'medicationBatchId', 'batchId'),
    },
  ),
  medicationSchedules: record(
    `medicationId isActive dtstart until frequencyTypeId ${weekdays} weekInterval dayInterval doseTypeId
    doseMeasurementId dose times correctedAt`,
    { tasks: many('medicationTasks') },
  ),
  medicationTasks: record(
    `residentId medicationId medicationBatchId medicationScheduleId scheduledFor currentState amount amountNotes`,
    {
      amounts: many('medicationTaskAmounts'),
      mars: many('medicationMars'),
      schedule: one('medicationSchedules', 'medicationScheduleId'),
    },
  ),
  medicationTaskAmounts: record('medicationTaskId medicationInventoryItemId amountTypeId amount strength'),
  medicationMars: record(
    `medicationTaskId state performedBy performedAt omittedMedicationId residentId medicationId medicationBatchId
    editedBy`,
    {
      editor: person('editedBy'),
      medicationTasks: one('medicationTasks', 'medicationTaskId'), // a single task, despite the name
      performer: person('performedBy'),
      facilityUser: person('performedBy'),
    },
  ),
  omittedMedications: record('medicationId medicationBatchId medicationTaskId residentId reasonId notes', {
    amounts: many('omittedAmounts'),
    task: one('medicationTasks', 'medicationTaskId'),
  }),
  omittedAmounts: record('omittedMedicationId medicationInventoryItemId amountTypeId amount strength'),
  prns: record(
    `residentId medicationId medicationBatchId reason givenAt givenBy amountNotes response responseNotes responseAt
    responseBy editedBy`,
    {
      amounts: many('prnAmounts'),
      giver: person('givenBy'),
      responder: person('responseBy'),
      editor: person('editedBy'),
    },
  ),
  prnAmounts: record('prnId medicationInventoryItemId amountTypeId amount strength'),
  medicationInventoryItems: record(
    `medicationId medicationBatchId itemNumber isOTC isCurrent isEmpty emptyOn pharmacyId rxNumber medicalProfessionalId
    amountTypeId amount amountMeasurementId strength refills fillDate expireDate startDate endDate
    medicationOrderItemId dispensedAmount endedNeed hasPrescribedStrength correctedAt editedBy editedAt`,
    {
      editor: person('editedBy'),
      prescriber: one('medicalProfessionals', 'medicalProfessionalId'),
      facilityUser: person('createdBy'),
      counts: many('medicationInventoryItemCounts'),
      pharmacyApiMessages: 'proposedChanges:pharmacyApiMessage',
    },
  ),
  medicationInventoryItemCounts: record(
    `residentId medicationId medicationBatchId medicationInventoryItemId countedAt countedBy countedQuantity expectedQuantity witnessedAt
    witnessedBy witnessedQuantity recordedQuantity resolvedAt resolvedBy resolvedQuantity notes editedBy`,
    {
      counter: person('countedBy'),
      witness: person('witnessedBy'),
      resolver: person('resolvedBy'),
      editor: person('editedBy'),
    },
  ),
  medicationInventoryMovements: record('medicationInventoryItemId movedAt quantity undone explained'),
  medicationDestructionItems: record(
    `residentId medicationId medicationBatchId medicationInventoryItemId residentDetails medicationDetails amountTypeId
    amount strength measurementId reason notes emptyOnDestroy status medicationDestructionId omittedMedicationId editedBy
    editedAt`,
    { editor: person('editedBy') },
  ),
  medicationDestructions: record('status method performedAt performedBy witnessedAt witnessedBy', {
    medication: one('medications', 'id'), // always null: the medications are those of its items
    performer: person('performedBy'),
    witness: person('witnessedBy'),
  }),
  medicationOrders: record('orderNumber status statusMessage pharmacyId orderingMethod fileId', {
    facilityUser: person('createdBy'),
  }),
  medicationOrderItems: record(
    'medicationOrderId medicationId medicationBatchId residentId pharmacyId status receivedAt prescription',
  ),
  pharmacies: record(`name isPrimary email orderingMethod softwareVendorId storeId ${address}`),
  pharmacyPhones: record(`pharmacyId ${phone}`),
  pharmacyApiMessages: record(
    'type status payload residentId medicationId medicationBatchId pharmacyId medicalProfessionalId',
  ),
  proposedChanges: record(
    `pharmacyApiMessageId recordType action status changes modifiedChanges rejectionReason residentId medicationId
    medicationInventoryItemId pharmacyId medicalProfessionalId`,
  ),

  // documents
  documents: record(
    `residentId facilityUserId documentTemplateId fileId name code description status statusChangedAt dueAt expiresAt
    signedAt batchId version isCurrentVersion formData formSchemaVersion formFacts formSsn
    printedFileId reportedAt`,
    {
      template: one('documentTemplates', 'documentTemplateId'),
      participants: many('documentParticipants'),
      history: many('documents', 'batchId', 'batchId'),
      batchDocuments: many('documents', 'batchId', 'batchId'),
    },
  ),
  documentParticipants: record(
    'documentId facilityUserId role signerIdentity signedAt signingTokenExpirationDate endedWith signatureImage',
  ),
  documentRelations: record('documentId relationId', { incidentReport: one('incidentReports', 'relationId') }),
  documentPackets: record('name description residentId facilityUserId documentTemplatePacketId', {
    documents: 'documentPacketDocuments:document',
  }),
  documentPacketDocuments: record('documentPacketId documentId', {
    packet: one('documentPackets', 'documentPacketId'),
  }),
  documentTemplates: record(
    `name description code level type scope schedule requirement recommendedRequirement residentStage fileId
    libraryDocumentTemplateId`,
    { packetTemplates: many('documentTemplatePacketTemplates'), packets: 'packetTemplates:packet' },
  ),
  documentTemplatePackets: record('name description scope creationRule libraryDocumentTemplatePacketId', {
    packetTemplates: many('documentTemplatePacketTemplates'),
    templates: 'packetTemplates:template',
  }),
  documentTemplatePacketTemplates: record('documentTemplatePacketId documentTemplateId', {
    packet: one('documentTemplatePackets', 'documentTemplatePacketId'),
    template: one('documentTemplates', 'documentTemplateId'),
  }),

  // the library, shared by all organizations
  installedLibraryCollections: record('collectionId', {
    libraryCollection: one('libraryCollections', 'collectionId'),
    organization: one('organizations', 'orgId'),
  }),
  libraryCollections: record('name description tags', {
    collectionDocumentTemplates: many('libraryCollectionDocumentTemplates'),
    collectionDocumentTemplatePackets: many('libraryCollectionDocumentTemplatePackets'),
    libraryDocumentTemplates: 'collectionDocumentTemplates:documentTemplate',
    libraryDocumentTemplatePackets: 'collectionDocumentTemplatePackets:documentTemplatePacket',
  }),
  libraryCollectionDocumentTemplates: record('libraryCollectionId libraryDocumentTemplateId', {
    collection: one('libraryCollections', 'libraryCollectionId'),
    documentTemplate: one('libraryDocumentTemplates', 'libraryDocumentTemplateId'),
  }),
  libraryCollectionDocumentTemplatePackets: record('libraryCollectionId libraryDocumentTemplatePacketId', {
    collection: one('libraryCollections', 'libraryCollectionId'),
    documentTemplatePacket: one('libraryDocumentTemplatePackets', 'libraryDocumentTemplatePacketId'),
  }),
  libraryDocumentTemplates: record('code name scope fileId digitalFormId', {
    collectionDocumentTemplates: many('libraryCollectionDocumentTemplates'),
    packetTemplates: many('libraryDocumentTemplatePacketTemplates'),
    collections: 'collectionDocumentTemplates:collection',
    packets: 'packetTemplates:packet',
  }),
  libraryDocumentTemplatePackets: record('name', {
    collectionDocumentTemplatePackets: many('libraryCollectionDocumentTemplatePackets'),
    packetTemplates: many('libraryDocumentTemplatePacketTemplates'),
    collections: 'collectionDocumentTemplatePackets:collection',
    templates: 'packetTemplates:template',
  }),
  libraryDocumentTemplatePacketTemplates: record('libraryDocumentTemplatePacketId libraryDocumentTemplateId', {
    packet: one('libraryDocumentTemplatePackets', 'libraryDocumentTemplatePacketId'),
    template: one('libraryDocumentTemplates', 'libraryDocumentTemplateId'),
  }),

  // internal: emails, the one-time links in them, and what requests have saved
  outbox: record('to subject text link fileId'),
  links: record('userId purpose code secret expiresAt'),
  savedRequests: record('requestId kind content answer was sent recordIds'),
  residentAbsences: record('residentId leftAt returnedAt'),
  dosesElsewhere: record('medicationId medicationBatchId medicationScheduleId scheduledFor'),
} satisfies {
  [Type in Key]: Row<
    StoredField<Type>,
    Readonly<Record<string, Relation<Key, boolean, keyof Records[Type]> | Through>>
  >;
};

type KeyOf<Own> = { [Name in keyof Own]: Own[Name] extends { key: infer Field } ? Field : never }[keyof Own];
type Unsigned<Type extends Key> = Exclude<
  Extract<(typeof table)[Type]['fields'][number], `${string}By`>,
  KeyOf<(typeof table)[Type]['relations']>
>;
type Signed<Missing extends 'medicalTreatmentGivenBy'> = Missing;
/** The compiler refuses a field such as `fittedBy` without its `person(…)`. Only the one above is a text. */
export type Signatures = Signed<{ [Type in Key]: Unsigned<Type> }[Key]>;

type Composed = {
  [Type in Key]: {
    [Field in StoredField<Type> & keyof Records[Type]]: NonNullable<Records[Type][Field]> extends object
      ? Field
      : never;
  }[StoredField<Type> & keyof Records[Type]];
}[Key];
/** Fields that hold a list or an object. All others hold one value: a name that is a list shows nobody's name. */
export const composed: Readonly<Record<string, true>> = {
  answer: true,
  changes: true,
  configs: true,
  data: true,
  dose: true,
  endedSessions: true,
  fcmDevices: true,
  formData: true,
  formFacts: true,
  givenElsewhere: true,
  incidentTypes: true,
  jsonValue: true,
  knownDevices: true,
  medicationDetails: true,
  modifiedChanges: true,
  notificationRecipients: true,
  payload: true,
  recordIds: true,
  residentDetails: true,
  schedule: true,
  sent: true,
  signerIdentity: true,
  tags: true,
  times: true,
  was: true,
  wrongCurrentPasswords: true,
  wrongPasswords: true,
} satisfies Record<Composed, true>;

export const keys = Object.keys(table) as Key[];

/** Types that clients can't access. */
export const internal: readonly Key[] = ['outbox', 'links', 'savedRequests', 'residentAbsences', 'dosesElsewhere'];

/** Whether a field holds a time, by its name: `recordAt`, `birthDate`, `until`. */
export const isTimeField = (field: string) => /(At|On|Date|Till|Since|Returned)$|^(dtstart|until)$/.test(field);
