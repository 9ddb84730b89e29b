/*
 * Says what else has to happen when document templates, packets, library installations, residents,
 * medications or staff change. Rules that lead to new documents or packet contents don't do that
 * work themselves: they hand it to `call.atEnd` under a key with the id of the record it concerns.
 * Actions and removals write at once. Template and packet names are copied into the records made
 * from them, so the code here also carries later changes over to those copies.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { Area } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { isChanged } from '../../records/relations.ts';
import {
  applyCreationRule,
  applyRequirement,
  createForPrn,
  createForResident,
  createForStaff,
  fillPacket,
} from './automatic-documents.ts';
import { fileActions } from './file-actions.ts';
import { removeUnused } from './unused-files.ts';
import { installCollection } from './install-collection.ts';
import { formOfTemplate, personOf } from './versions.ts';

/**
 * A payload with one list of ids under the given name: `Ids<'documentBatchIds'>` is `{
 * documentBatchIds: readonly string[] }`.
 */
type Ids<Name extends string> = Record<Name, readonly string[]>;

/**
 * The actions are taken out of the rest because `moveDocuments` joins them below. Left inside, the
 * later spread of `withFile` would replace the whole `actions` object and drop it.
 */
const { actions, ...withFile } = fileActions('documentTemplates');

/** Moves all documents of a template, also their earlier versions, so that the template can be deleted. */
function moveDocuments(call: Call, from: { id: string }, { toTemplateId }: { toTemplateId: string }) {
  // Both templates are read with the caller's own call, before the patch below goes on as the
  // server.
  const [template, target] = [from.id, toTemplateId].map((id) => call.get('documentTemplates', id)) as [any, any];
  const form = formOfTemplate(call, template);
  // The form counts only if the old template has one: documents without a form may go to a
  // template with a form, but not the other way round. The two configurations are compared by
  // identity, not by content.
  if (template.scope !== target.scope || (form && form !== formOfTemplate(call, target)))
    throw new Conflict('Documents with a form can only be moved to a template with the same form');
  const { id: documentTemplateId, name, code, description } = target;
  const own = { documentTemplateId: template.id };
  // The filter names just the template and not `isCurrentVersion`, so replaced versions move too.
  // The copied name, code and description are those of the target; due dates stay as they are.
  call.asServer().patchAll('documents', own, { documentTemplateId, name, code, description });
}

export default {
  records: {
    documentTemplates: {
      defaults: { requirement: 'optional', scope: 'res', level: 'fac' },
      fixed: ['libraryDocumentTemplateId'],
      // A new name or level alone queues nothing; the requirement and the scope decide who needs
      // the document.
      rule(call, before, after) {
        if (isChanged(before, after, 'requirement', 'scope'))
          call.atEnd(`requirement ${after.id}`, () => applyRequirement(call, after));
      },
      // The template's own reference is the one use that `removeUnused` tolerates. A file that a
      // second record names stays.
      removal: (call, { fileId }) => removeUnused(call, fileId),
      actions: { ...actions, moveDocuments },
      ...withFile,
    },
    documentTemplatePackets: {
      defaults: { creationRule: 'optional' },
      fixed: ['libraryDocumentTemplatePacketId'],
      rule(call, before, after) {
        if (isChanged(before, after, 'creationRule'))
          call.atEnd(`creation rule ${after.id}`, () => applyCreationRule(call, after));
        // a person's packet can't be renamed by itself
        const { id: documentTemplatePacketId, name, description } = after;
        // A new packet template has no packets of people yet, so there is nothing to rename.
        if (before && isChanged(before, after, 'name', 'description'))
          call.patchAll('documentPackets', { documentTemplatePacketId }, { name, description });
      },
      /** The packets that people got from it stay, and are their own from now on. */
      removal: (call, { id }) =>
        call.patchAll('documentPackets', { documentTemplatePacketId: id }, { documentTemplatePacketId: null }),
      actions: {
        // Adds links and nothing else. Packets are filled by `fillPacket` when they are created,
        // so this action by itself puts no document into those that people already have.
        linkDocumentTemplatesToPacket(call, { id }, { documentTemplateIds }: Ids<'documentTemplateIds'>) {
          for (const documentTemplateId of documentTemplateIds)
            call.create('documentTemplatePacketTemplates', { documentTemplatePacketId: id, documentTemplateId });
        },
        unlinkDocumentTemplatesFromPacket(call, { id }, { documentTemplateIds }: Ids<'documentTemplateIds'>) {
          const links = { documentTemplatePacketId: id, documentTemplateId: { $in: documentTemplateIds } };
          call.removeAll('documentTemplatePacketTemplates', links);
        },
        // Takes just the packets without a creator; one that somebody made by hand stays. It has
        // to come before the removal of the packet template, which sets `documentTemplatePacketId`
        // to null, so that this filter would find nothing.
        removeDocumentPackets(call, { id }, isWanted: boolean) {
          if (isWanted) call.removeAll('documentPackets', { documentTemplatePacketId: id, createdBy: null });
        },
      },
    },
    documentTemplatePacketTemplates: { unique: ['documentTemplatePacketId', 'documentTemplateId'] },
    documentPackets: {
      // Only a new packet that comes from a template is filled. Later changes to it add no
      // documents.
      rule(call, before, after) {
        if (!before && after.documentTemplatePacketId) call.atEnd(`packet ${after.id}`, () => fillPacket(call, after));
      },
      actions: {
        linkDocumentsToPacket(call, packet, { documentBatchIds }: Ids<'documentBatchIds'>) {
          // A batch is all versions of one document, and the packet gets the current one: of
          // versions 1, 2 and 3, that is 3. `personOf` sets both ids, the missing one to null, so
          // a batch of another person matches nothing.
          const current = { ...personOf(packet), batchId: { $in: documentBatchIds }, isCurrentVersion: true };
          for (const { id: documentId } of call.list('documents', current))
            call.create('documentPacketDocuments', { documentPacketId: packet.id, documentId });
        },
        unlinkDocumentsFromPacket(call, { id }, { documentBatchIds }: Ids<'documentBatchIds'>) {
          // Looks at the batch and not at one document id, so the link goes whichever version it
          // points to.
          const links = { documentPacketId: id, 'document.batchId': { $in: documentBatchIds } };
          call.removeAll('documentPacketDocuments', links);
        },
      },
    },
    documentPacketDocuments: { unique: ['documentPacketId', 'documentId'] },
    libraryDocumentTemplatePackets: {
      rule({ session }) {
        if (!session.isServer) throw new Forbidden("The library is the same for everybody and can't be changed here");
      },
    },
    installedLibraryCollections: {
      // An empty list counts as no choice, just like a missing one.
      rule(_, _before, { collectionId }, { collectionIds }) {
        if (!collectionId && !collectionIds?.length) throw new BadRequest('Choose a collection');
      },
      body: {
        level: () => undefined,
        /** One record for each collection; the first is the one that answers. */
        collectionIds(call, first, ids) {
          const installed = call.list('installedLibraryCollections', { collectionId: { $in: ids } });
          // The set drops ids that were sent twice, and `difference` those already installed. For
          // A, B, B, C with A installed, `id` is B and `others` is C.
          const [id, ...others] = new Set(ids).difference(new Set(installed.map(({ collectionId }) => collectionId)));
          if (!id) throw new Conflict('These collections are already installed');
          first.collectionId = id;
          installCollection(call, id);
          for (const collectionId of others) {
            call.create('installedLibraryCollections', { collectionId });
            installCollection(call, collectionId);
          }
        },
      },
    },
    residents: {
      rule(call, before, after) {
        // a new resident can change once more within the same call
        const name = `documents of ${before ? '' : 'new '}${after.id}`;
        call.atEnd(name, () => createForResident(call, before, after));
      },
    },
    medications: {
      rule(call, before, after) {
        // Only the step into being an active PRN counts. A medication that goes from `dc` to
        // `active` queues the documents; a new dose for one that was active before does not. The
        // key has the resident's id, because the documents belong to the person and not to the
        // medication.
        const isGiven = ({ isPrn, statusId }: typeof after) => isPrn && statusId === 'active';
        if (isGiven(after) && !(before && isGiven(before)))
          call.atEnd(`documents for PRNs of ${after.residentId}`, () => createForPrn(call, after.residentId));
      },
    },
    facilityUsers: {
      rule(call, before, after) {
        // Works like the rule for PRNs: somebody who becomes active staff, newly or again, gets
        // documents, and other edits of a working person queue nothing.
        const works = ({ employmentStatus, userTypeId }: typeof after) =>
          userTypeId === 'staff' && employmentStatus === 'active';
        if (works(after) && !(before && works(before)))
          call.atEnd(`documents of ${after.id}`, () => createForStaff(call, after.id));
      },
    },
  },
} satisfies Area;
