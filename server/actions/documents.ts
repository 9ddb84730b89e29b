/*
 * Sets what may happen to a document when it is saved, removed or acted on, and exports this
 * together with the areas for participants and templates. Each save passes through `rule`, which
 * lets server calls through early and holds clients to the stored version and signature. Versions,
 * forms and files are left to the imported helpers.
 */
import { randomUUID } from 'node:crypto';
import { Conflict, Forbidden } from '@feathersjs/errors';
import { onlyQuestions } from '../../src/core/documents/signing.ts';
import type { Records } from '../records/record-types.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { isChanged, only } from '../records/relations.ts';
import { fileActions } from './documents/file-actions.ts';
import participants from './documents/participants.ts';
import templates from './documents/templates.ts';
import { removeUnused } from './documents/unused-files.ts';
import { checkOpen, fillFromTemplate, formOf, renew, restorePrevious } from './documents/versions.ts';

type Document = Records['documents'];
const answers = ['formData', 'formSchemaVersion', 'status'] as const;

/** Staff who are invited fill in and sign a form as they could through their link. */
function checkInvited(call: Call, before: Document, after: Document) {
  if (call.may('document.documents.update')) return;
  const own = call.list('documentParticipants', { documentId: before.id, facilityUserId: call.author });
  // Moving from 'new' to 'data' or 'review' is fine, while 'new' to 'complete' counts as ready and
  // is refused.
  const isReady = after.status !== before.status && !['data', 'review'].includes(after.status);
  const questions = onlyQuestions(formOf(call, before), own);
  if (!own.length || isReady || questions?.length === 0)
    throw new Forbidden("You don't have permission to change this document");
  // Stored answers to other questions stay: with `{ a: 1, b: 2 }` stored, `{ a: 5, b: 9 }` sent
  // and only `a` allowed, the result is `{ a: 5, b: 2 }`.
  if (questions) after.formData = { ...before.formData, ...only(after.formData ?? {}, questions) };
}

const { actions, ...withFile } = fileActions('documents');

const documents = {
  records: {
    documents: {
      defaults: { status: 'new', name: '', version: 1, isCurrentVersion: true },
      // also without the permission to change documents: for who is invited
      permissions: Object.fromEntries(
        [...answers, 'signDocumentForm'].map((name) => [name, 'document.documents.view']),
      ),
      rule(call, before, after, changes) {
        after.batchId ??= randomUUID();
        // A time that comes with the change is kept, as in `completeDocument`.
        if (isChanged(before, after, 'status') && !changes.statusChangedAt)
          after.statusChangedAt = new Date().toISOString();
        // Signing and versioning run as the server and must be able to write the fields reset
        // below.
        if (call.session.isServer) return;
        // versions and signatures come from actions only
        const { batchId = randomUUID(), version = 1, isCurrentVersion = true, signedAt = null } = before ?? {};
        Object.assign(after, { batchId, version, isCurrentVersion, signedAt });
        if (!before) return;
        // This comes first because it can cut down `formData`, and the next check should see what
        // remains.
        if (isChanged(before, after, ...answers)) checkInvited(call, before, after);
        if (isChanged(before, after, 'formData', 'formSchemaVersion')) checkOpen(call, before);
        // Without a form before, or with the same template, there is nothing to compare.
        const form = isChanged(before, after, 'documentTemplateId') && formOf(call, before);
        if (form && form !== formOf(call, after))
          throw new Conflict('This document has a form, and can only use a template with the same form');
      },
      removal(call, document) {
        restorePrevious(call, document);
        // signed participants can only go together with their document
        call.asServer().removeAll('documentParticipants', { documentId: document.id });
        removeUnused(call, document.fileId);
      },
      actions: {
        ...actions,
        createDocumentFromTemplate(call, document, { templateId }: { templateId: string }) {
          fillFromTemplate(call, document, call.get('documentTemplates', templateId));
        },
        renewDocument: (call, document, { copyFormData }: { copyFormData?: boolean }) =>
          renew(call, document, !!copyFormData),
        completeDocument(call, { id }, isWanted: boolean) {
          const now = new Date().toISOString();
          // A false value does nothing; it doesn't reopen the document.
          if (isWanted) call.patch('documents', id, { status: 'complete', statusChangedAt: now });
        },
      },
      ...withFile,
    },
  },
} satisfies Area;

export default [participants, templates, documents];
