/*
 * Declares the requests of the template and library pages, and the selectors for the records that
 * they bring into the store. An action names its entity and its operation through ask, and
 * pageEvents groups the actions by the page that dispatches them. The selectors here are plain
 * ones for single entities; joining packets with their templates is left to selectors built on top
 * of them.
 */
import { LookupId } from '../../core/lookups/lookups';
import { entitySelectors } from '../../data/entities/slice';
import { removeFile, withFile } from '../shared/attached-file';
import { ask, paramsProps, pageEvents, ById } from '../../data/requests/page-events';

/* The facility's own templates and packets of templates, and the library from which it installs more. */

export const DocumentTemplatesSelectors = entitySelectors('documentTemplates');
export const DocumentTemplatePacketsSelectors = entitySelectors('documentTemplatePackets');
/**
 * Link records between packets and templates. A template can be in several packets, so neither
 * side holds the connection itself.
 */
export const DocumentTemplatePacketTemplatesSelectors = entitySelectors('documentTemplatePacketTemplates');
export const LibraryDocumentTemplatesSelectors = entitySelectors('libraryDocumentTemplates');

export const FacilityLibraryPageActions = pageEvents('Facility Library Page', {
  'Load Document Templates': ask.load('documentTemplates'),
  'Get Document Template Packets': ask.search('documentTemplatePackets'),
  'Install Library Collections': ask.create('installedLibraryCollections', {
    payload: paramsProps<{
      data: { collectionIds: readonly string[]; level: LookupId<'documentLevels'> };
    }>(),
    // One request installs several collections at one level, so the payload isn't a single entity.
    // It is placed under its own key here, and the params pass through unchanged.
    prepare: ({ data, params }) => ({ installedLibraryCollection: data, params }),
  }),
  'Move Documents To Template': ask.update('documentTemplates'),
  'Delete Document Template': ask.delete('documentTemplates'),
  'Delete Document Template Packet': ask.delete('documentTemplatePackets'),
});
/**
 * Adding and removing a file are both updates of the template. withFile is spread after payload,
 * so a key that both define is taken from withFile.
 */
export const DocumentTemplateDetailsPageActions = pageEvents('Document Template Details Page', {
  'Fetch Document Template': ask.fetch('documentTemplates'),
  'Upload File': ask.update('documentTemplates', { payload: paramsProps<ById & { file: File }>(), ...withFile }),
  'Remove File': ask.update('documentTemplates', { payload: removeFile }),
  'Delete Document Template': ask.delete('documentTemplates'),
});
export const DocumentTemplateFormPageActions = pageEvents('Document Template Form Page', {
  'Create Document Template': ask.create('documentTemplates'),
  'Update Document Template': ask.update('documentTemplates'),
});
export const DocumentTemplatePacketFormPageActions = pageEvents('Document Template Packet Form Page', {
  'Create Document Template Packet': ask.create('documentTemplatePackets'),
  'Update Document Template Packet': ask.update('documentTemplatePackets'),
});
/**
 * Both lists are needed to show what is installed, as that is worked out by comparing the
 * collections with the installation records.
 */
export const CommunityLibraryModalActions = pageEvents('Community Library Modal', {
  'Load Library Collections': ask.load('libraryCollections'),
  'Load Installed Library Collections': ask.load('installedLibraryCollections'),
});
