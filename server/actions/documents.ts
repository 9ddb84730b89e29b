import { randomUUID } from 'node:crypto';
import { Conflict } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import { isChanged } from '../records/relations.ts';
import { fileActions } from './documents/file-actions.ts';
import participants from './documents/participants.ts';
import templates from './documents/templates.ts';
import { removeUnused } from './documents/unused-files.ts';
import { checkOpen, fillFromTemplate, formOf, renew, restorePrevious } from './documents/versions.ts';

const { actions, ...withFile } = fileActions('documents');

const documents = {
  records: {
    documents: {
      defaults: { status: 'new', name: '', version: 1, isCurrentVersion: true },
      rule(call, before, after, changes) {
        after.batchId ??= randomUUID();
        if (isChanged(before, after, 'status') && !changes.statusChangedAt)
          after.statusChangedAt = new Date().toISOString();
        if (call.session.isServer) return;
        // versions and signatures come from actions only
        const { batchId = randomUUID(), version = 1, isCurrentVersion = true, signedAt = null } = before ?? {};
        Object.assign(after, { batchId, version, isCurrentVersion, signedAt });
        if (!before) return;
        if (isChanged(before, after, 'formData', 'formSchemaVersion')) checkOpen(call, before);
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
          if (isWanted) call.patch('documents', id, { status: 'complete', statusChangedAt: now });
        },
      },
      ...withFile,
    },
  },
} satisfies Area;

export default [participants, templates, documents];
