import { createActionGroup, createSelector } from '@ngrx/store';
import { LookupId } from '../../core/lookups/lookups';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { removeFile, withFile } from '../shared/attached-file';
import { ById, Change, New, search } from '../shared/payloads';
import { countBy, groupBy, selectLinks } from '../shared/selector-helpers';

/* The facility's own templates and packets of templates, and the library from which it installs more. */

const packetLinks = entitySelectors('documentTemplatePacketTemplates');
const libraryPacketLinks = entitySelectors('libraryDocumentTemplatePacketTemplates');
const collectionPackets = entitySelectors('libraryCollectionDocumentTemplatePackets');
const collectionTemplates = entitySelectors('libraryCollectionDocumentTemplates');

export const DocumentTemplatesSelectors = entitySelectors('documentTemplates');
export const DocumentTemplatePacketsSelectors = entitySelectors('documentTemplatePackets');
export const DocumentTemplatePacketTemplatesSelectors = {
  ...packetLinks,
  selectByPacketIdAndTemplateId: selectLinks(packetLinks.selectAll, 'documentTemplatePacketId', 'documentTemplateId'),
  selectAllGroupedByTemplatePacketId: createSelector(packetLinks.selectAll, (all) =>
    groupBy(all, ({ documentTemplatePacketId }) => documentTemplatePacketId),
  ),
  selectPacketCountByTemplateId: createSelector(packetLinks.selectAll, (all) =>
    countBy(all, ({ documentTemplateId }) => documentTemplateId),
  ),
};

export const LibraryCollectionsSelectors = entitySelectors('libraryCollections');
export const InstalledLibraryCollectionsSelectors = entitySelectors('installedLibraryCollections');
export const LibraryDocumentTemplatesSelectors = entitySelectors('libraryDocumentTemplates');
export const LibraryDocumentTemplatePacketsSelectors = entitySelectors('libraryDocumentTemplatePackets');
export const LibraryDocumentTemplatePacketTemplatesSelectors = {
  ...libraryPacketLinks,
  selectByPacketIdAndTemplateId: selectLinks(
    libraryPacketLinks.selectAll,
    'libraryDocumentTemplatePacketId',
    'libraryDocumentTemplateId',
  ),
  selectPacketCountByTemplateId: createSelector(libraryPacketLinks.selectAll, (all) =>
    countBy(all, ({ libraryDocumentTemplateId }) => libraryDocumentTemplateId),
  ),
};
export const LibraryCollectionDocumentTemplatePacketsSelectors = {
  ...collectionPackets,
  selectByCollectionIdAndPacketId: selectLinks(
    collectionPackets.selectAll,
    'libraryCollectionId',
    'libraryDocumentTemplatePacketId',
  ),
};
export const LibraryCollectionDocumentTemplatesSelectors = {
  ...collectionTemplates,
  selectByCollectionIdAndTemplateId: selectLinks(
    collectionTemplates.selectAll,
    'libraryCollectionId',
    'libraryDocumentTemplateId',
  ),
};

export const FacilityLibraryPageActions = createActionGroup({
  source: 'Facility Library Page',
  events: {
    'Load Document Templates': paramsProps<object>(),
    'Get Document Template Packets': paramsProps<object>(),
    'Install Library Collections': paramsProps<{
      data: { collectionIds: readonly string[]; level: LookupId<'documentLevels'> };
    }>(),
    'Move Documents To Template': paramsProps<Change<'documentTemplates'>>(),
    'Delete Document Template': paramsProps<ById>(),
    'Delete Document Template Packet': paramsProps<ById>(),
  },
});
export const DocumentTemplateDetailsPageActions = createActionGroup({
  source: 'Document Template Details Page',
  events: {
    'Fetch Document Template': paramsProps<ById>(),
    'Upload File': paramsProps<ById & { file: File }>(),
    'Remove File': removeFile,
    'Delete Document Template': paramsProps<ById>(),
  },
});
export const DocumentTemplateFormPageActions = createActionGroup({
  source: 'Document Template Form Page',
  events: {
    'Create Document Template': paramsProps<New<'documentTemplates'>>(),
    'Update Document Template': paramsProps<Change<'documentTemplates'>>(),
  },
});
export const DocumentTemplatePacketFormPageActions = createActionGroup({
  source: 'Document Template Packet Form Page',
  events: {
    'Create Document Template Packet': paramsProps<New<'documentTemplatePackets'>>(),
    'Update Document Template Packet': paramsProps<Change<'documentTemplatePackets'>>(),
  },
});
export const CreateDocumentFromTemplatePageActions = createActionGroup({
  source: 'Create Document From Template Page',
  events: { 'Get Document Templates': paramsProps<object>() },
});
export const CommunityLibraryModalActions = createActionGroup({
  source: 'Community Library Modal',
  events: {
    'Load Library Collections': paramsProps<object>(),
    'Load Installed Library Collections': paramsProps<object>(),
  },
});

export const documentTemplateRequests = [
  ask(FacilityLibraryPageActions.loadDocumentTemplates).load('documentTemplates'),
  ask(FacilityLibraryPageActions.getDocumentTemplatePackets).get('documentTemplatePackets', search),
  ask(FacilityLibraryPageActions.installLibraryCollections).create('installedLibraryCollections', {
    prepare: ({ data, params }) => ({ installedLibraryCollection: data, params }),
  }),
  ask(FacilityLibraryPageActions.moveDocumentsToTemplate).update('documentTemplates'),
  ask(FacilityLibraryPageActions.deleteDocumentTemplate).delete('documentTemplates'),
  ask(FacilityLibraryPageActions.deleteDocumentTemplatePacket).delete('documentTemplatePackets'),
  ask(DocumentTemplateDetailsPageActions.fetchDocumentTemplate).fetch('documentTemplates'),
  ask(DocumentTemplateDetailsPageActions.uploadFile).update('documentTemplates', withFile),
  ask(DocumentTemplateDetailsPageActions.removeFile).update('documentTemplates'),
  ask(DocumentTemplateDetailsPageActions.deleteDocumentTemplate).delete('documentTemplates'),
  ask(DocumentTemplateFormPageActions.createDocumentTemplate).create('documentTemplates'),
  ask(DocumentTemplateFormPageActions.updateDocumentTemplate).update('documentTemplates'),
  ask(DocumentTemplatePacketFormPageActions.createDocumentTemplatePacket).create('documentTemplatePackets'),
  ask(DocumentTemplatePacketFormPageActions.updateDocumentTemplatePacket).update('documentTemplatePackets'),
  ask(CreateDocumentFromTemplatePageActions.getDocumentTemplates).get('documentTemplates', search),
  ask(CommunityLibraryModalActions.loadLibraryCollections).load('libraryCollections'),
  ask(CommunityLibraryModalActions.loadInstalledLibraryCollections).load('installedLibraryCollections'),
];
