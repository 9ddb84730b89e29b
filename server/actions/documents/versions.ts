import { Conflict } from '@feathersjs/errors';
import { getDigitalFormConfig } from '../../../src/core/documents/digital-forms.ts';
import { isFormLocked } from '../../../src/core/documents/signing.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import { datesOf } from './dates.ts';

type Document = Records['documents'];
type Template = Records['documentTemplates'];

export const formOfTemplate = (call: Call, template: Template | undefined) => {
  const id = template?.libraryDocumentTemplateId;
  return id ? getDigitalFormConfig(call.list('libraryDocumentTemplates', { id })[0]?.digitalFormId) : undefined;
};

export const templateOf = (call: Call, { documentTemplateId: id }: Document) =>
  id ? call.list('documentTemplates', { id })[0] : undefined;

export const formOf = (call: Call, document: Document) => formOfTemplate(call, templateOf(call, document));

/** Whether the last signature is there. */
export const isLocked = (call: Call, document: Document) =>
  isFormLocked(formOf(call, document), call.list('documentParticipants', { documentId: document.id }));

/** Refuses changes to a form that others rely on. */
export function checkOpen(call: Call, document: Document) {
  if (document.status === 'complete') throw new Conflict("This document is complete. Its form can't be changed.");
  if (isLocked(call, document)) throw new Conflict('Everyone has signed this form. It can no longer be changed.');
}

/** Refuses answers and signatures that nobody would find any more. */
export function checkCurrent({ isCurrentVersion }: Document) {
  if (!isCurrentVersion) throw new Conflict('A newer version has replaced this document.');
}

type Person = Partial<Pick<Document, 'residentId' | 'facilityUserId'>>;
export const personOf = ({ residentId = null, facilityUserId = null }: Person) => ({ residentId, facilityUserId });

/** Gives a new document what its template says, and its place in the person's packets. */
export function fillFromTemplate(call: Call, document: Document, template: Template) {
  const { name, code, description } = template;
  const person = personOf(document);
  const packets = call.list('documentPackets', {
    ...person,
    'documentTemplatePacket:packetTemplates.documentTemplateId': template.id,
  });
  const own = { documentTemplateId: template.id, name, code, description };
  call.patch('documents', document.id, { ...own, ...datesOf(call, person, template) });
  for (const { id } of packets)
    call.create('documentPacketDocuments', { documentPacketId: id, documentId: document.id });
}

/** The packets that hold one version hold the other one from now on. */
function moveToVersion(call: Call, from: Document, to: Document) {
  for (const link of call.list('documentPacketDocuments', { documentId: from.id }))
    call.patch('documentPacketDocuments', link.id, { documentId: to.id });
}

const versionsOf = (call: Call, { batchId }: Document) => call.list('documents', { batchId, $sort: { version: 1 } });

/** A new version to be filled in and signed again. It has neither the file nor the participants of the one before. */
export function renew(caller: Call, document: Document, copyFormData: boolean) {
  const call = caller.asServer();
  const latest = versionsOf(call, document).at(-1)!;
  const template = templateOf(call, document);
  const { name, code, description, documentTemplateId, batchId, formData, formSchemaVersion, formSsn } = document;
  call.patch('documents', latest.id, { isCurrentVersion: false });
  const next = call.create('documents', {
    ...personOf(document),
    name,
    code,
    description,
    documentTemplateId,
    batchId,
    ...(copyFormData && { formData, formSchemaVersion, formSsn }),
    ...(template && datesOf(call, document, template)),
    version: latest.version + 1,
  });
  moveToVersion(call, latest, next);
  return next;
}

/** Without its newest version, a document is what it was before. */
export function restorePrevious(caller: Call, removed: Document) {
  if (!removed.isCurrentVersion) return;
  const call = caller.asServer();
  const previous = versionsOf(call, removed).findLast(({ id }) => id !== removed.id);
  if (!previous) return;
  call.patch('documents', previous.id, { isCurrentVersion: true });
  moveToVersion(call, removed, previous);
}
