/*
 * Declares what each document page can request, and the basic selectors for documents, packets,
 * participants and relations. Several pages make the same request under their own name, so an
 * action also tells where it came from. Options such as payload, path and failureType adapt single
 * requests, and file uploads and removals are updates of the document rather than operations of
 * their own.
 */
import { createSelector } from '@ngrx/store';
import { DocumentPacket } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, Change } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { removeFile, withFile } from '../shared/attached-file';
import { groupBy } from '../shared/selector-helpers';

const documents = entitySelectors('documents');
const relations = entitySelectors('documentRelations');

/**
 * The spread keeps selectAll, which still contains older versions once they are loaded. Views are
 * built from selectAll, so a list that wants one entry per document has to reduce the versions
 * itself.
 */
export const DocumentsSelectors = {
  ...documents,
  /** Without older versions, which the details of a document load. */
  selectAllCurrent: createSelector(documents.selectAll, (all) => all.filter((document) => document.isCurrentVersion)),
};
export const DocumentPacketsSelectors = entitySelectors('documentPackets');
export const DocumentPacketDocumentsSelectors = entitySelectors('documentPacketDocuments');
export const DocumentParticipantsSelectors = entitySelectors('documentParticipants');
/**
 * The grouping is kept until the relations change, so finding everything that shares a relationId
 * is a single lookup.
 */
export const DocumentRelationsSelectors = {
  ...relations,
  selectAllGroupedByRelationId: createSelector(relations.selectAll, (all) =>
    groupBy(all, ({ relationId }) => relationId),
  ),
};

/**
 * The file travels together with an ordinary change, so other fields of the document can be saved
 * in the same request.
 */
type Upload = Change<'documents'> & { file: File };

/** The documents of one person. */
export const DocumentTrackingPageActions = pageEvents('Document Tracking Page', {
  'Load Documents': ask.search('documents'),
  'Get Document Templates': ask.search('documentTemplates'),
  'Create Document': ask.create('documents'),
  'Create Document From Template': ask.create('documents'),
});
export const DocumentsOverviewPageActions = pageEvents('Documents Overview Page', {
  'Get Documents': ask.search('documents'),
  'Get Document Templates': ask.search('documentTemplates'),
  'Create Document': ask.create('documents'),
});
export const DocumentDetailsInfoPageActions = pageEvents('Document Details Info Page', {
  'Fetch Document': ask.fetch('documents'),
  'Update Document': ask.update('documents'),
  'Upload File': ask.update('documents', { payload: paramsProps<Upload>(), ...withFile }),
});
export const DocumentDetailsFormPageActions = pageEvents('Document Details Form Page', {
  'Update Document Form': ask.update('documents'),
});
/**
 * Renewing is an update of the existing document, not a creation, so it takes the id of that
 * document.
 */
export const DocumentActionMenuActions = pageEvents('Document Action Menu', {
  'Upload File': ask.update('documents', { payload: paramsProps<Upload>(), ...withFile }),
  'Remove File': ask.update('documents', { payload: removeFile }),
  'Renew Document': ask.update('documents'),
  'Delete Document': ask.delete('documents'),
});

/**
 * Packets and documents are requested separately because the selectors join them afterwards
 * through link records.
 */
export const DocumentPacketsPageActions = pageEvents('Document Packets Page', {
  'Get Document Packets': ask.search('documentPackets'),
  'Get Documents': ask.search('documents'),
  'Create Document From Template': ask.create('documents'),
  'Delete Document Packet': ask.delete('documentPackets'),
});
export const DocumentPacketFormPageActions = pageEvents('Document Packet Form Page', {
  'Create Document Packet': ask.create('documentPackets'),
  'Update Document Packet': ask.update('documentPackets'),
});
/**
 * One request creates several packets, so the payload is a list of partial packets instead of one
 * entity. The failure type is spelled out, and whatever listens for this failure must match the
 * string exactly.
 */
export const CreatePacketFromTemplateModalActions = pageEvents('Create Packet From Template Modal', {
  'Get Document Template Packets': ask.search('documentTemplatePackets'),
  'Create Document Packets': ask.create('documentPackets', {
    payload: paramsProps<{ documentPackets: readonly Partial<DocumentPacket>[] }>(),
    failureType: '[Document Packets API] Create Document Packets Fail',
  }),
});

export const DocumentParticipantManagerPageActions = pageEvents('Document Participant Manager Page', {
  'Load Document Templates': ask.load('documentTemplates'),
  /** The query's actions add, change, remove and invite participants. */
  'Update Document Participants': ask.update('documentParticipants', {
    // One request can affect several participants, so there is no single id and no set of changes
    // to name. Both are filled with neutral values, and the params carry the whole instruction.
    payload: ({ params }: { params: RequestParams }) => ({ id: null, changes: {}, params }),
  }),
});

/**
 * Every request of the two portal groups spreads this in. A new portal request needs it too, or it
 * would be made like those of the signed-in pages.
 */
const portal = { path: 'forms' };
/** For people from outside, whose link contains a token. */
export const DocumentsPortalOverviewPageActions = pageEvents('Documents Portal Overview Page', {
  'Load Documents': ask.load('documents', { ...portal, replaceAll: true }),
  'Upload Document File': ask.update('documents', { ...portal }),
});
export const DocumentsPortalFormShellPageActions = pageEvents('Documents Portal Form Shell Page', {
  'Fetch Document': ask.fetch('documents', { ...portal }),
  'Update Document Form': ask.update('documents', { ...portal }),
  'Upload Document File': ask.update('documents', { ...portal }),
});
