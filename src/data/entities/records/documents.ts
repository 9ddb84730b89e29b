/*
 * Describes the records of documents, the templates they refer to and the library that templates
 * can refer to in turn, and maps each key to its record in `DocumentRecords`. Documents, templates
 * and library templates follow one pattern: an item, a packet and a link record that joins the two
 * by id. References run from the specific to the general: a document names its template, and the
 * template names its library template. Library records extend `TableEntity`, while those of
 * documents and templates extend `FacilityEntity`.
 */
import { LookupId } from '../../../core/lookups/lookups';
import { FacilityEntity, Id, Moment, TableEntity } from './table-entity';

/** One version of a document; all versions share the `batchId`. It belongs to a resident, an employee or neither. */
export interface DocumentRecord extends FacilityEntity {
  residentId: Id | null;
  facilityUserId: Id | null;
  documentTemplateId: Id | null;
  fileId: Id | null;
  name: string;
  code: string | null;
  description: string | null;
  status: LookupId<'documentStatuses'>;
  statusChangedAt: Moment | null;
  dueAt: Moment | null;
  expiresAt: Moment | null;
  signedAt: Moment | null;
  batchId: Id;
  version: number;
  /**
   * Each version is a record of its own, so a document with three versions appears three times
   * under one `batchId`. Lists that should show it once have to filter by this flag.
   */
  isCurrentVersion: boolean;
  /**
   * The type says nothing about the keys or values, so code that reads an answer must check that
   * it is there and has the expected form.
   */
  formData: Record<string, any> | null;
  formSchemaVersion: number | null;
  /** Initial answers of a form. Only in replies to `resolveFormData`. */
  initialFormData?: Record<string, any>;
  /** Images of the signatures, by participant. Only in replies to `resolveFormData`. */
  signatures?: Record<Id, string>;
}

export interface DocumentParticipant extends FacilityEntity {
  documentId: Id;
  facilityUserId: Id;
  role: LookupId<'documentParticipantRoles'>;
  /** The person's name and email address when they were added. */
  signerIdentity: { firstName: string; lastName: string; email: string; schemaVersion: number };
  /**
   * Kept for each participant, apart from the document's own `signedAt`: with two participants,
   * one can be set while the other is still `null`.
   */
  signedAt: Moment | null;
  /**
   * A `Moment` in spite of its name, so it must not be handled as a `Day`.
   */
  signingTokenExpirationDate: Moment | null;
}

export interface DocumentRelation extends FacilityEntity {
  documentId: Id;
  /** The id of an incident report. */
  relationId: Id;
}

/**
 * Holds no list of its documents. They are found through the `DocumentPacketDocument` records with
 * this packet's id.
 */
export interface DocumentPacket extends FacilityEntity {
  name: string;
  description: string | null;
  residentId: Id | null;
  facilityUserId: Id | null;
  documentTemplatePacketId: Id | null;
}

export interface DocumentPacketDocument extends FacilityEntity {
  documentPacketId: Id;
  documentId: Id;
}

export interface DocumentTemplate extends FacilityEntity {
  name: string;
  description: string | null;
  code: string | null;
  level: LookupId<'documentLevels'> | null;
  type: LookupId<'documentTypes'> | null;
  scope: LookupId<'documentScopes'>;
  schedule: DocumentSchedule | null;
  requirement: LookupId<'documentRequirements'> | null;
  recommendedRequirement: LookupId<'documentRequirements'> | null;
  residentStage: LookupId<'residentStages'> | null;
  fileId: Id | null;
  libraryDocumentTemplateId: Id | null;
}

/**
 * Part of a template and not an entity: it has no key in `DocumentRecords` and is reached only
 * through `DocumentTemplate.schedule`.
 */
export interface DocumentSchedule {
  renewalInterval: LookupId<'documentRenewalIntervals'>;
  deadlineInterval: LookupId<'documentDeadlineIntervals'>;
  anchor: LookupId<'documentScheduleAnchors'> | null;
}

export interface DocumentTemplatePacket extends FacilityEntity {
  name: string;
  description: string | null;
  scope: LookupId<'documentScopes'>;
  creationRule: LookupId<'documentTemplatePacketCreationRules'>;
  libraryDocumentTemplatePacketId: Id | null;
}

export interface DocumentTemplatePacketTemplate extends FacilityEntity {
  documentTemplatePacketId: Id;
  documentTemplateId: Id;
}

/** Forms that organizations can install. Without `orgId`, all of them can. */
export interface LibraryCollection extends TableEntity {
  name: string;
  description: string | null;
  /** The states that it is for: "us-ca". */
  tags: string[];
}

export interface LibraryDocumentTemplate extends TableEntity {
  code: string | null;
  name: string;
  scope: LookupId<'documentScopes'>;
  fileId: Id | null;
  /** The form that can be filled in on screen, if there is one. */
  digitalFormId: string | null;
}

export interface LibraryDocumentTemplatePacket extends TableEntity {
  name: string;
}

export interface LibraryCollectionDocumentTemplate extends TableEntity {
  libraryCollectionId: Id;
  libraryDocumentTemplateId: Id;
}

export interface LibraryCollectionDocumentTemplatePacket extends TableEntity {
  libraryCollectionId: Id;
  libraryDocumentTemplatePacketId: Id;
}

export interface LibraryDocumentTemplatePacketTemplate extends TableEntity {
  libraryDocumentTemplatePacketId: Id;
  libraryDocumentTemplateId: Id;
}

/**
 * Its field is `collectionId`, whereas the link records above call the same reference
 * `libraryCollectionId`.
 */
export interface InstalledLibraryCollection extends TableEntity {
  collectionId: Id;
}

/**
 * `RecordTypes` extends this interface, so a key added here becomes valid for `RecordOf`:
 * `RecordOf<'documents'>` is `DocumentRecord`.
 */
export interface DocumentRecords {
  documentPacketDocuments: DocumentPacketDocument;
  documentPackets: DocumentPacket;
  documentParticipants: DocumentParticipant;
  documentRelations: DocumentRelation;
  documentTemplatePacketTemplates: DocumentTemplatePacketTemplate;
  documentTemplatePackets: DocumentTemplatePacket;
  documentTemplates: DocumentTemplate;
  documents: DocumentRecord;
  installedLibraryCollections: InstalledLibraryCollection;
  libraryCollectionDocumentTemplatePackets: LibraryCollectionDocumentTemplatePacket;
  libraryCollectionDocumentTemplates: LibraryCollectionDocumentTemplate;
  libraryCollections: LibraryCollection;
  libraryDocumentTemplatePacketTemplates: LibraryDocumentTemplatePacketTemplate;
  libraryDocumentTemplatePackets: LibraryDocumentTemplatePacket;
  libraryDocumentTemplates: LibraryDocumentTemplate;
}
