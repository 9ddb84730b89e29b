/*
 * Joins the library's collections with their templates, packets and installation records into one
 * list for the current facility. Packets are first resolved to their templates, once for all
 * collections. Then the collections are filtered by the facility's state, and link records pick
 * the templates and packets of each one that remains.
 */
import { createSelector } from '@ngrx/store';
import { LibraryCollection, LibraryDocumentTemplate, LibraryDocumentTemplatePacket } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { FacilitiesSelectors } from '../facility/facilities';

export interface CollectionItem extends LibraryCollection {
  /**
   * True if an installation record matches both the collection and the current facility, so a
   * record of another facility doesn't count.
   */
  isInstalled: boolean;
  templates: readonly LibraryDocumentTemplate[];
  packets: readonly (LibraryDocumentTemplatePacket & { templates: readonly LibraryDocumentTemplate[] })[];
}

/** Whether a collection is offered in a state. Forms of one state are only offered there. */
export const isCollectionForFacilityState = (
  { tags }: Pick<LibraryCollection, 'tags'>,
  state: string | null | undefined,
) => !tags?.some((tag) => tag.startsWith('us-')) || tags.includes(state?.toLowerCase() ?? '');

/** The collections that the library offers to this facility. */
export const selectDocumentCollections = createSelector(
  entitySelectors('libraryCollections').selectAll,
  entitySelectors('libraryCollectionDocumentTemplates').selectAll,
  entitySelectors('libraryCollectionDocumentTemplatePackets').selectAll,
  entitySelectors('libraryDocumentTemplates').selectAll,
  entitySelectors('libraryDocumentTemplatePackets').selectAll,
  entitySelectors('libraryDocumentTemplatePacketTemplates').selectAll,
  entitySelectors('installedLibraryCollections').selectAll,
  FacilitiesSelectors.selectCurrentFacility,
  (
    collections,
    templateLinks,
    packetLinks,
    templates,
    packets,
    packetTemplates,
    installed,
    facility,
  ): CollectionItem[] => {
    // Filtering the templates, rather than mapping the ids, keeps the order of the store, lists a
    // template once even if its id occurs twice, and skips ids whose template isn't loaded.
    const templatesIn = (ids: readonly string[]) => templates.filter(({ id }) => ids.includes(id));
    const packetItems = packets.map((packet) => {
      const own = packetTemplates.filter((link) => link.libraryDocumentTemplatePacketId === packet.id);
      return { ...packet, templates: templatesIn(own.map((link) => link.libraryDocumentTemplateId)) };
    });
    // The facility's state is lowercased before it is compared with the tags: a collection tagged
    // 'us-ca' stays for 'US-CA' and is dropped for 'US-NV'. It is also dropped while there is no
    // current facility, whereas collections without a 'us-' tag stay.
    return collections
      .filter((collection) => isCollectionForFacilityState(collection, facility?.state))
      .map((collection) => {
        // Works for template links and packet links alike, since both carry the id of their
        // collection.
        const isOwn = (link: { libraryCollectionId: string }) => link.libraryCollectionId === collection.id;
        const packetIds = packetLinks.filter(isOwn).map((link) => link.libraryDocumentTemplatePacketId);
        return {
          ...collection,
          isInstalled: installed.some(
            ({ collectionId, facilityId }) => collectionId === collection.id && facilityId === facility?.id,
          ),
          templates: templatesIn(templateLinks.filter(isOwn).map((link) => link.libraryDocumentTemplateId)),
          packets: packetItems.filter(({ id }) => packetIds.includes(id)),
        };
      });
  },
);
