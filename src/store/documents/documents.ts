import { createActionGroup, createSelector } from '@ngrx/store';
import { DocumentPacket } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { removeFile, withFile } from '../shared/attached-file';
import { ById, Change, New, search } from '../shared/payloads';
import { countBy, groupBy, selectLinks } from '../shared/selector-helpers';

const documents = entitySelectors('documents');
const packetLinks = entitySelectors('documentPacketDocuments');
const participants = entitySelectors('documentParticipants');
const relations = entitySelectors('documentRelations');
const files = entitySelectors('files');

export const DocumentsSelectors = {
  ...documents,
  /** Without the older versions, which come along with a document's details. */
  selectAllCurrent: createSelector(documents.selectAll, (all) => all.filter((document) => document.isCurrentVersion)),
};
export const DocumentPacketsSelectors = entitySelectors('documentPackets');
export const DocumentPacketDocumentsSelectors = {
  ...packetLinks,
  selectByPacketIdAndDocumentId: selectLinks(packetLinks.selectAll, 'documentPacketId', 'documentId'),
  selectPacketCountByDocumentId: createSelector(packetLinks.selectAll, (all) =>
    countBy(all, ({ documentId }) => documentId),
  ),
};
export const DocumentParticipantsSelectors = {
  ...participants,
  /** Editors fill a document in and do not sign it. */
  selectAllSigners: createSelector(participants.selectAll, (all) => all.filter(({ role }) => role !== 'editor')),
};
export const DocumentRelationsSelectors = {
  ...relations,
  selectAllGroupedByRelationId: createSelector(relations.selectAll, (all) =>
    groupBy(all, ({ relationId }) => relationId),
  ),
};
export const FilesSelectors = {
  ...files,
  selectFile: (id: string) => createSelector(files.selectEntities, (all) => all[id]),
};

type Upload = Change<'documents'> & { file: File };
const create = paramsProps<New<'documents'>>;

/** The documents of one person. */
export const DocumentTrackingPageActions = createActionGroup({
  source: 'Document Tracking Page',
  events: {
    'Load Documents': paramsProps<object>(),
    'Get Document Templates': paramsProps<object>(),
    'Create Document': create(),
    'Create Document From Template': create(),
  },
});
export const DocumentsOverviewPageActions = createActionGroup({
  source: 'Documents Overview Page',
  events: { 'Get Documents': paramsProps<object>(), 'Create Document': create() },
});
export const DocumentDetailsInfoPageActions = createActionGroup({
  source: 'Document Details Info Page',
  events: {
    'Fetch Document': paramsProps<ById>(),
    'Update Document': paramsProps<Change<'documents'>>(),
    'Upload File': paramsProps<Upload>(),
  },
});
export const DocumentDetailsFormPageActions = createActionGroup({
  source: 'Document Details Form Page',
  events: { 'Update Document Form': paramsProps<Change<'documents'>>() },
});
export const DocumentActionMenuActions = createActionGroup({
  source: 'Document Action Menu',
  events: {
    'Upload File': paramsProps<Upload>(),
    'Remove File': removeFile,
    'Renew Document': paramsProps<Change<'documents'>>(),
    'Delete Document': paramsProps<ById>(),
  },
});

export const DocumentPacketsPageActions = createActionGroup({
  source: 'Document Packets Page',
  events: {
    'Get Document Packets': paramsProps<object>(),
    'Get Documents': paramsProps<object>(),
    'Create Document From Template': create(),
    'Delete Document Packet': paramsProps<ById>(),
  },
});
export const DocumentPacketFormPageActions = createActionGroup({
  source: 'Document Packet Form Page',
  events: {
    'Create Document Packet': paramsProps<New<'documentPackets'>>(),
    'Update Document Packet': paramsProps<Change<'documentPackets'>>(),
  },
});
export const CreatePacketFromTemplateModalActions = createActionGroup({
  source: 'Create Packet From Template Modal',
  events: {
    'Get Document Template Packets': paramsProps<object>(),
    'Create Document Packets': paramsProps<{ documentPackets: readonly Partial<DocumentPacket>[] }>(),
  },
});

export const DocumentParticipantManagerPageActions = createActionGroup({
  source: 'Document Participant Manager Page',
  events: {
    /** Who is added, changed, removed and written to stands in the actions of the query. */
    'Update Document Participants': ({ params }: { params: RequestParams }) => ({ id: null, changes: {}, params }),
  },
});

/** People from outside, who come with a link that holds their token. */
export const DocumentsPortalOverviewPageActions = createActionGroup({
  source: 'Documents Portal Overview Page',
  events: {
    'Load Documents': paramsProps<object>(),
    'Upload Document File': paramsProps<Change<'documents'>>(),
  },
});
export const DocumentsPortalFormShellPageActions = createActionGroup({
  source: 'Documents Portal Form Shell Page',
  events: {
    'Fetch Document': paramsProps<ById>(),
    'Update Document Form': paramsProps<Change<'documents'>>(),
    'Upload Document File': paramsProps<Change<'documents'>>(),
  },
});
const portal = { path: 'forms' };

export const documentRequests = [
  ask(DocumentTrackingPageActions.loadDocuments).get('documents', search),
  ask(DocumentTrackingPageActions.getDocumentTemplates).get('documentTemplates', search),
  ask(DocumentTrackingPageActions.createDocument).create('documents'),
  ask(DocumentTrackingPageActions.createDocumentFromTemplate).create('documents'),
  ask(DocumentsOverviewPageActions.getDocuments).get('documents', search),
  ask(DocumentsOverviewPageActions.createDocument).create('documents'),
  ask(DocumentDetailsInfoPageActions.fetchDocument).fetch('documents'),
  ask(DocumentDetailsInfoPageActions.updateDocument).update('documents'),
  ask(DocumentDetailsInfoPageActions.uploadFile).update('documents', withFile),
  ask(DocumentDetailsFormPageActions.updateDocumentForm).update('documents'),
  ask(DocumentActionMenuActions.uploadFile).update('documents', withFile),
  ask(DocumentActionMenuActions.removeFile).update('documents'),
  ask(DocumentActionMenuActions.renewDocument).update('documents'),
  ask(DocumentActionMenuActions.deleteDocument).delete('documents'),

  ask(DocumentPacketsPageActions.getDocumentPackets).get('documentPackets', search),
  ask(DocumentPacketsPageActions.getDocuments).get('documents', search),
  ask(DocumentPacketsPageActions.createDocumentFromTemplate).create('documents'),
  ask(DocumentPacketsPageActions.deleteDocumentPacket).delete('documentPackets'),
  ask(DocumentPacketFormPageActions.createDocumentPacket).create('documentPackets'),
  ask(DocumentPacketFormPageActions.updateDocumentPacket).update('documentPackets'),
  ask(CreatePacketFromTemplateModalActions.getDocumentTemplatePackets).get('documentTemplatePackets', search),
  ask(CreatePacketFromTemplateModalActions.createDocumentPackets).create('documentPackets', {
    fail: '[Document Packets API] Create Document Packets Fail',
  }),
  ask(DocumentParticipantManagerPageActions.updateDocumentParticipants).update('documentParticipants'),

  ask(DocumentsPortalOverviewPageActions.loadDocuments).load('documents', portal),
  ask(DocumentsPortalOverviewPageActions.uploadDocumentFile).update('documents', portal),
  ask(DocumentsPortalFormShellPageActions.fetchDocument).fetch('documents', portal),
  ask(DocumentsPortalFormShellPageActions.updateDocumentForm).update('documents', portal),
  ask(DocumentsPortalFormShellPageActions.uploadDocumentFile).update('documents', portal),
];
