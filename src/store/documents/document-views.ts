/*
 * Joins each document with its template, owner, files and participants into one view object. Data
 * passes through two stages: participants first get their person and the isUser flag, then
 * selectDocumentVMs looks up the records around each document by id and hands them to vmOf, which
 * builds the view with joined. Both stages go through viewOf, which reuses a view while the values
 * given to it are the same. Whatever is handed over must therefore keep its identity between runs.
 */
import { createSelector } from '@ngrx/store';
import { getDigitalFormConfig } from '../../core/documents/digital-forms';
import { documentName } from '../../core/documents/document-name';
import { countSignatures, isFormLocked, signerRolesOf } from '../../core/documents/signing';
import { sortByCodeThenName } from '../../core/helpers/sorting';
import { documentScopes } from '../../core/lookups/documents';
import { LookupId } from '../../core/lookups/lookups';
import {
  DocumentParticipant,
  DocumentRecord,
  DocumentTemplate,
  FacilityRecord,
  FacilityUser,
  LibraryDocumentTemplate,
  Resident,
  StoredFile,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ResidentsSelectors } from '../residents/residents';
import { selectGroups } from '../shared/indexes';
import { selectViewerId } from '../session/portal-visitor';
import { fullName } from '../../core/helpers/person-names';
import { selectParam } from '../shared/route-selectors';
import { viewOf } from '../shared/selector-helpers';
import { DocumentParticipantsSelectors, DocumentsSelectors } from './documents';

const people = entitySelectors('facilityUsers').selectEntities;

export interface DocumentParticipantVM extends DocumentParticipant {
  facilityUser?: FacilityUser;
  /** Whether this is the signed-in user, or in the portal the visitor. */
  isUser: boolean;
  hasSigned: boolean;
}

/**
 * The check for a userId is needed: without it, an unknown viewer would match a participant whose
 * person isn't loaded, since both sides would be undefined. The second argument is a new object on
 * each run, so reuse depends on the values inside it.
 */
const participantOf = viewOf(
  (
    participant: DocumentParticipant,
    { facilityUser, userId }: { facilityUser: FacilityUser | undefined; userId: string | undefined },
  ): DocumentParticipantVM => ({
    ...participant,
    facilityUser,
    isUser: !!userId && facilityUser?.userId === userId,
    hasSigned: !!participant.signedAt,
  }),
);
/**
 * A participant whose person isn't loaded stays in the list, with facilityUser undefined.
 */
const selectParticipants = createSelector(
  DocumentParticipantsSelectors.selectAll,
  people,
  selectViewerId,
  (all, peopleById, userId) =>
    all.map((participant) =>
      participantOf(participant, { facilityUser: peopleById[participant.facilityUserId], userId }),
    ),
);

/**
 * Each field is optional because a lookup can miss, either because the document has no such id or
 * because the record isn't loaded.
 */
interface Surroundings {
  template?: DocumentTemplate;
  libraryDocumentTemplate?: LibraryDocumentTemplate;
  facility?: FacilityRecord;
  resident?: Resident;
  /** With the room if somebody else has the same name. */
  residentName?: string;
  facilityUser?: FacilityUser;
  file?: StoredFile;
  /** The blank file of the template. */
  templateFile?: StoredFile;
}

/** The person or facility that the document belongs to. */
export interface DocumentSubject {
  id: string | null;
  name: string;
  /**
   * Absent when the document belongs to the facility itself; there is no person then either.
   */
  type?: 'employee' | 'resident';
  person?: Resident | FacilityUser;
}

/**
 * The order of the checks decides: an employee's id wins over a resident's, and the facility is
 * what remains. The id comes from the document and not from the person, so documents can be
 * grouped by owner even before the person is loaded.
 */
function subjectOf(
  document: DocumentRecord,
  { facilityUser, resident, residentName = '', facility }: Surroundings,
): DocumentSubject {
  const { facilityUserId, residentId, facilityId } = document;
  if (facilityUserId)
    return { id: facilityUserId, name: fullName(facilityUser), type: 'employee', person: facilityUser };
  if (residentId) return { id: residentId, name: residentName, type: 'resident', person: resident };
  return { id: facilityId, name: facility?.displayName || facility?.name || '' };
}

/**
 * The surroundings are spread after the document, so they win on a shared key, and the computed
 * fields win over both.
 */
function joined(document: DocumentRecord, around: Surroundings, participants: readonly DocumentParticipantVM[]) {
  const formConfig = getDigitalFormConfig(around.libraryDocumentTemplate?.digitalFormId);
  // A role missing from this list gets index -1 and so sorts first. With the roles ['resident',
  // 'nurse'], an editor has -1, the resident 0 and the nurse 1. toSorted makes a copy, which
  // matters because the array passed in belongs to a selector's result.
  const roles: readonly string[] = signerRolesOf(formConfig);
  return {
    ...document,
    ...around,
    formConfig,
    documentTemplateFileId: around.template?.fileId ?? around.libraryDocumentTemplate?.fileId ?? null,
    displayName: documentName(document),
    subject: subjectOf(document, around),
    /** Editors first, then signers in the order of the form. */
    participants: roles.length
      ? participants.toSorted((a, b) => roles.indexOf(a.role) - roles.indexOf(b.role))
      : participants,
    signedCount: formConfig && countSignatures(formConfig, participants),
    isLocked: isFormLocked(formConfig, participants),
  };
}
/**
 * Derived from joined, so a field added there is part of the type at once.
 */
export type DocumentVM = ReturnType<typeof joined>;

/**
 * Used inside the view function rather than by its caller. For a document without participants
 * viewOf thus sees undefined each time, where a fresh empty array would look like a change.
 */
const none: readonly DocumentParticipantVM[] = [];
const vmOf = viewOf(
  (
    document: DocumentRecord,
    {
      participants,
      ...around
    }: {
      /**
       * The keys are required, though their values may be undefined, so leaving out a lookup in
       * selectDocumentVMs is a type error.
       */
      template: DocumentTemplate | undefined;
      libraryDocumentTemplate: LibraryDocumentTemplate | undefined;
      facility: FacilityRecord | undefined;
      resident: Resident | undefined;
      residentName: string;
      facilityUser: FacilityUser | undefined;
      file: StoredFile | undefined;
      templateFile: StoredFile | undefined;
      participants: readonly DocumentParticipantVM[] | undefined;
    },
  ) => joined(document, around, participants ?? none),
);

/**
 * Bundles two inputs into one for selectDocumentVMs. The pair is a new object whenever either part
 * changes, but it never reaches the views: only the resident and the name read from it do.
 */
const selectResidents = createSelector(
  ResidentsSelectors.selectEntities,
  ResidentsSelectors.selectNameOf,
  (byId, nameOf) => ({ byId, nameOf }),
);

/**
 * A change in any of these inputs runs the loop over all documents again. The cost stays low for
 * consumers because vmOf returns the existing view wherever nothing relevant has changed.
 */
const selectDocumentVMs = createSelector(
  DocumentsSelectors.selectAll,
  entitySelectors('documentTemplates').selectEntities,
  entitySelectors('libraryDocumentTemplates').selectEntities,
  entitySelectors('facilities').selectEntities,
  selectResidents,
  people,
  entitySelectors('files').selectEntities,
  selectGroups(selectParticipants, 'documentId'),
  (all, templates, libraryTemplates, facilities, residents, peopleById, files, participants): readonly DocumentVM[] =>
    all.map((document) => {
      // Ids can be missing, and the fallback key then simply finds no record. The library template
      // is reached through the facility's template, so this lookup has to come first.
      const template = templates[document.documentTemplateId ?? ''];
      const libraryTemplate = libraryTemplates[template?.libraryDocumentTemplateId ?? ''];
      const resident = residents.byId[document.residentId ?? ''];
      // Pass only stored records, strings and arrays that are kept between runs. An object or
      // array created here would make every view new on every run.
      return vmOf(document, {
        template,
        libraryDocumentTemplate: libraryTemplate,
        facility: facilities[document.facilityId],
        resident,
        residentName: residents.nameOf(resident),
        facilityUser: peopleById[document.facilityUserId ?? ''],
        file: files[document.fileId ?? ''],
        templateFile: files[template?.fileId ?? libraryTemplate?.fileId ?? ''],
        participants: participants[document.id],
      });
    }),
);

export type DocumentScope = LookupId<'documentScopes'>;
/** The field with the id of the owner. */
export const subjectField = (scope: DocumentScope) => documentScopes[scope].field;

/** Documents with all that belongs to them. A view stays the same object until one of its records changes. */
export const DocumentVMSelectors = {
  selectDocumentVMs,
  /** The document that the URL names, and all its versions. */
  selectDocumentDetails: createSelector(selectDocumentVMs, selectParam('documentId'), (all, id) => {
    // This is the document named in the URL, which can be an older version, and not necessarily
    // the one marked isCurrentVersion.
    const currentDocument = all.find((document) => document.id === id);
    // Includes the document itself. Until it is loaded, the list is empty rather than undefined.
    const versions = currentDocument ? all.filter(({ batchId }) => batchId === currentDocument.batchId) : [];
    return { currentDocument, versions: versions.toSorted((a, b) => a.version - b.version) };
  }),
  /** Templates of which the person has no document yet. */
  selectUnusedDocumentTemplates: (scope: DocumentScope, subjectId: string) =>
    createSelector(
      entitySelectors('documentTemplates').selectAll,
      DocumentsSelectors.selectAll,
      (templates, documents) => {
        const own = documents.filter((document) => document[subjectField(scope)] === subjectId);
        // Built from documents of all versions, so a template counts as used even if just an older
        // version refers to it.
        const used = new Set(own.map(({ documentTemplateId }) => documentTemplateId));
        return sortByCodeThenName(templates.filter((template) => template.scope === scope && !used.has(template.id)));
      },
    ),
};
