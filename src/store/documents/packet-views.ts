/*
 * Builds two lists: the packets of one person, with the documents they hold and the templates
 * still missing, and the facility's own templates with its template packets. Membership is read
 * from link records in both. The links from template packets to templates are used twice: to find
 * what a person's packet still lacks, and to list what a template packet contains.
 */
import { createSelector } from '@ngrx/store';
import { sortByCodeThenName } from '../../core/helpers/sorting';
import { DocumentPacket, DocumentTemplate, DocumentTemplatePacket } from '../../data/entities/records';
import { selectGroups } from '../shared/indexes';
import { countBy } from '../shared/selector-helpers';
import {
  DocumentTemplatePacketsSelectors,
  DocumentTemplatePacketTemplatesSelectors,
  DocumentTemplatesSelectors,
  LibraryDocumentTemplatesSelectors,
} from './document-templates';
import { DocumentPacketDocumentsSelectors, DocumentPacketsSelectors } from './documents';
import { latestDocumentVersions } from './document-groups';
import { DocumentScope, DocumentVM, DocumentVMSelectors, subjectField } from './document-views';

export interface DocumentPacketVM {
  id: string;
  packet: DocumentPacket;
  documents: readonly DocumentVM[];
  /** Templates of the packet that it has no document of yet. */
  templates: readonly DocumentTemplate[];
}

const selectTemplateLinks = selectGroups(
  DocumentTemplatePacketTemplatesSelectors.selectAll,
  'documentTemplatePacketId',
);
const selectDocumentLinks = selectGroups(DocumentPacketDocumentsSelectors.selectAll, 'documentPacketId');

/** The packets of one person. */
export const selectPacketsOf = (scope: DocumentScope, subjectId: string) =>
  createSelector(
    DocumentPacketsSelectors.selectAll,
    selectDocumentLinks,
    DocumentVMSelectors.selectDocumentVMs,
    selectTemplateLinks,
    DocumentTemplatesSelectors.selectEntities,
    (packets, links, documents, templateLinks, templates): DocumentPacketVM[] => {
      // Documents and packets are compared by the same owner field, so scope and subjectId must
      // belong together.
      const field = subjectField(scope);
      // Reduced to one version for each batch and sorted before the packets are handled, so the
      // documents within each packet come out in this order without sorting again.
      const own = sortByCodeThenName(latestDocumentVersions(documents.filter((one) => one[field] === subjectId)));
      return packets
        .filter((packet) => packet[field as keyof DocumentPacket] === subjectId)
        .map((packet) => {
          // A packet without links gives new Set(undefined), which is an empty set, so it simply
          // holds no documents.
          const ids = new Set(links[packet.id]?.map(({ documentId }) => documentId));
          const held = own.filter(({ id }) => ids.has(id));
          const used = new Set(held.map(({ documentTemplateId }) => documentTemplateId));
          // Returning an empty array drops an entry, while a template is kept. If the links name
          // t1, t2 and t3, a document of t1 is held and t3 isn't loaded, just t2 is left. A packet
          // that wasn't made from a template packet has no links here and so lacks nothing.
          const wanted = (templateLinks[packet.documentTemplatePacketId ?? ''] ?? []).flatMap(
            ({ documentTemplateId: id }) => (used.has(id) ? [] : (templates[id] ?? [])),
          );
          return { id: packet.id, packet, documents: held, templates: sortByCodeThenName(wanted) };
        });
    },
  );

export interface TemplateItem extends DocumentTemplate {
  /**
   * Counts link records, so a template in no packet has 0.
   */
  packetCount: number;
  source: 'Custom' | 'Community Library' | 'Organization Library';
}
export interface TemplatePacketItem extends DocumentTemplatePacket {
  templates: readonly TemplateItem[];
}

const selectTemplateItems = createSelector(
  DocumentTemplatesSelectors.selectAll,
  DocumentTemplatePacketTemplatesSelectors.selectAll,
  LibraryDocumentTemplatesSelectors.selectEntities,
  (templates, links, library): TemplateItem[] => {
    // Counted in one pass over the links instead of once for each template.
    const counts = countBy(links, ({ documentTemplateId }) => documentTemplateId);
    return sortByCodeThenName(templates).map((template) => {
      const origin = library[template.libraryDocumentTemplateId ?? ''];
      // "Custom" covers a template without a library id as well as one whose library template
      // isn't loaded, so the source can change when the library arrives.
      const source = !origin ? 'Custom' : origin.orgId ? 'Organization Library' : 'Community Library';
      return { ...template, packetCount: counts[template.id] ?? 0, source };
    });
  },
);

/** The facility's own templates, and its packets of them. */
export const selectFacilityLibraryResources = createSelector(
  selectTemplateItems,
  DocumentTemplatePacketsSelectors.selectAll,
  selectTemplateLinks,
  (templates, packets, links) => ({
    templates,
    packets: packets.map((packet): TemplatePacketItem => {
      // The filter runs over the sorted items, so a packet's templates keep that order, whatever
      // the order of the links. Links to templates that aren't loaded are skipped.
      const ids = new Set(links[packet.id]?.map(({ documentTemplateId }) => documentTemplateId));
      return { ...packet, templates: templates.filter(({ id }) => ids.has(id)) };
    }),
  }),
);
