/*
 * Builds the document library, installs one collection in the main facility, and creates
 * documents, signers and packets. The order matters: the library comes before the installation,
 * the installation before templates are looked up, schedules before `finish`, and documents before
 * their participants. Single documents go through `add`, which copies the texts of the template
 * and replaces the document that was made automatically.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DIGITAL_FORMS } from '../../src/core/documents/digital-forms.ts';
import type { DocumentSchedule } from '../../src/data/entities/records.ts';
import { everywhere } from '../records/access.ts';
import { keepFile } from '../records/files.ts';
import { pdf } from '../records/pdf.ts';
import type { Body } from '../records/query-types.ts';
import type { Records } from '../records/record-types.ts';
import { cycle, fixedId, type DemoFacility } from './demo-facility.ts';

type Document = Body<'documents'>;

/**
 * The first collection is installed below by its name. A number here has to occur in
 * `DIGITAL_FORMS`: `libraryId` computes an id for any text, so a wrong number would give a link to
 * a template that doesn't exist.
 */
const collections = [
  {
    name: 'Admission Forms',
    description: 'What the state of California asks for when a resident moves in.',
    forms: ['601', '602A', '625', '627C'],
    packet: 'Admission Packet',
  },
  {
    name: 'Care and Incident Forms',
    description: 'Further forms of the state of California, for appraisals, rights, valuables and reports.',
    forms: ['603', '605A', '613', '621', '624', '624A', '9158', '9172'],
  },
];

/** `id('601')` of a library template. They are the same for all facilities. */
const libraryId = (number: string) => fixedId(`library template ${number}`);

function library(facility: DemoFacility) {
  // The library is shared by the facilities, so it is written with access everywhere instead of as
  // this facility's administrator.
  const call = facility.call.as(everywhere);
  for (const { digitalFormId } of DIGITAL_FORMS) {
    // A form called `LIC 601 - Some name` gives the number `601` and the name after the dash. An
    // id of another shape stops the run, as there is no match to take apart.
    const [, number, name] = /LIC (\w+) - (.*)/.exec(digitalFormId)!;
    const template = { code: `LIC ${number}`, name, scope: 'res' as const, digitalFormId };
    call.create('libraryDocumentTemplates', { id: libraryId(number!), ...template } as object);
  }
  for (const { name, description, forms, packet } of collections) {
    const collection = { id: fixedId(`collection ${name}`), name, description, tags: ['us-ca'] };
    const libraryCollectionId = call.create('libraryCollections', collection as object).id;
    for (const form of forms) {
      const link = { libraryCollectionId, libraryDocumentTemplateId: libraryId(form) };
      call.create('libraryCollectionDocumentTemplates', link);
    }
    if (!packet) continue;
    const libraryDocumentTemplatePacketId = call.create('libraryDocumentTemplatePackets', { name: packet }).id;
    call.create('libraryCollectionDocumentTemplatePackets', { libraryCollectionId, libraryDocumentTemplatePacketId });
    // The packet gets the first three forms, so `627C` is in the collection but not in the packet.
    for (const form of forms.slice(0, 3)) {
      const link = { libraryDocumentTemplatePacketId, libraryDocumentTemplateId: libraryId(form) };
      call.create('libraryDocumentTemplatePacketTemplates', link);
    }
  }
}

const yearly = (anchor: DocumentSchedule['anchor']): DocumentSchedule => ({
  renewalInterval: 'annually',
  deadlineInterval: 'twoWeeks',
  anchor,
});
const once: DocumentSchedule = { renewalInterval: 'never', deadlineInterval: 'noDeadline', anchor: null };

const templates: Body<'documentTemplates'>[] = [
  { name: 'Tuberculosis test', scope: 'res', type: 'gov', schedule: yearly('documentCompletion') },
  { name: 'First aid certificate', scope: 'emp', type: 'train', schedule: yearly('documentCompletion') },
  { name: 'Background check', scope: 'emp', type: 'gov', schedule: once, requirement: 'always' },
  { name: 'Emergency disaster plan', scope: 'fac', type: 'company', schedule: once, requirement: 'always' },
];

export const after = ['residents', 'staff', 'contacts', 'medications'];

const emergency = {
  nameOfPersonFillingOutForm: 'Dana Whitlock',
  titleOfPersonFillingOutForm: 'Caregiver',
  emergencyContacts: [
    { name: 'Elena Marsh', address: '400 Grand Avenue', phone: '2135550142', type: 'Physician' },
    { name: 'Linnea Lindqvist', address: '18 Pine Street', phone: '2135550161', type: 'Relative' },
  ],
  medicalPlan: 'Medicare',
  ambulatoryStatus: 'Ambulatory',
};

/** The library with one collection installed, templates, and documents in every state. */
export default (facility: DemoFacility) => {
  const { call, isMain, place } = facility;
  if (!isMain) return;
  library(facility);
  const installed = { collectionIds: [fixedId('collection Admission Forms')], level: 'fac' } as const;
  call.create('installedLibraryCollections', installed);
  for (const template of templates)
    facility.add('documentTemplates', `template ${template.name}`, { level: 'fac', ...template });
  // Templates of the library are found by their code, such as `LIC 601`, the facility's own by
  // their name, since they are created without a code. The map is filled once, so both kinds have
  // to exist by now.
  const templateIds = new Map(call.list('documentTemplates').map(({ id, code, name }) => [code ?? name, id]));
  const templateOf = (name: string) => templateIds.get(name)!;
  // These two schedules are set before `finish`, so they are in place when it brings about the
  // documents.
  call.patch('documentTemplates', templateOf('LIC 602A'), { schedule: yearly('residentAnniversary') });
  call.patch('documentTemplates', templateOf('LIC 625'), { schedule: yearly('documentCompletion') });
  call.finish(); // the documents that everybody needs

  // Gives a person a document made from a template. The template's name, code and description are
  // copied, and `changes` come last, so they can replace even the name. Only a document that is
  // still new and has no creator is removed for it; one that somebody has begun stays.
  const add = (template: string, person: Document, changes: Document = {}) => {
    const own = { ...person, documentTemplateId: templateOf(template) };
    const { name, code, description } = call.get('documentTemplates', own.documentTemplateId);
    // in place of the one that everybody has got
    call.removeAll('documents', { ...own, createdBy: null, status: 'new' });
    return call.create('documents', { ...own, name, code, description, ...changes } as object) as Records['documents'];
  };
  const resident = (index: number) => ({ residentId: facility.idOf(`resident ${index}`) });
  const member = (name: string) => ({ facilityUserId: facility.idOf(`staff ${name}`) });
  // `completed(380, -15)` was completed 380 days ago and expired 15 days ago, at the end of that
  // day. With `null` there is no date of expiry.
  const completed = (days: number, expiresIn: number | null) => ({
    status: 'complete' as const,
    statusChangedAt: facility.at(-days, '11:00'),
    expiresAt: expiresIn === null ? null : facility.at(expiresIn, '23:59'),
  });

  // most physician's reports are there
  call.list('documents', { documentTemplateId: templateOf('LIC 602A') }).forEach(({ id }, index) => {
    // Positions 2 to 7 are completed, the others stay open. The two numbers add up to 365: at
    // position 2, completed 92 days ago and valid for 273 more.
    if (index > 1 && index < 8) call.patch('documents', id, { dueAt: null, ...completed(90 + index, 275 - index) });
  });

  const scan = keepFile(
    call,
    pdf('Tuberculosis test', ['Result: negative']),
    'tuberculosis-test.pdf',
    'application/pdf',
  );
  add('Tuberculosis test', resident(0), { ...completed(380, -15), fileId: scan.id });
  add('Tuberculosis test', resident(1), completed(340, 25));
  add('Tuberculosis test', resident(2), { status: 'review', dueAt: facility.at(-3, '23:59') });
  add('Tuberculosis test', resident(3), completed(20, 345));
  add('LIC 625', resident(1), { status: 'data', dueAt: facility.at(9, '23:59') });
  add('LIC 625', resident(4), { status: 'review' });
  add('First aid certificate', member('caregiver'), completed(400, -35));
  add('First aid certificate', member('alex'), completed(330, 30));
  add('First aid certificate', member('mina'), { status: 'new', dueAt: facility.at(12, '23:59') });

  // two versions, the first one signed a year ago
  const first = add('LIC 625', resident(0), { ...completed(370, -5), isCurrentVersion: false });
  // The shared `batchId` ties the two versions together; the older one is marked as not current
  // above.
  add('LIC 625', resident(0), { status: 'data', batchId: first.batchId, version: 2, dueAt: facility.at(20, '23:59') });

  const consent = add('LIC 627C', resident(0), { status: 'signature' });
  const signed = add('LIC 601', resident(1), {
    id: facility.idOf('signed LIC 601'),
    formData: emergency,
    formSchemaVersion: 1,
    ...completed(60, null),
  });
  // Keeps the order of the two documents, so `relatives[0]` belongs to the consent and
  // `relatives[1]` to the signed form. Each of the two residents needs a primary contact; without
  // one the run stops here.
  const relatives = [consent, signed].map(({ residentId }) => {
    const [contact] = call.list('residentContacts', { residentId, isPrimary: true });
    const { firstName } = contact!;
    const lastName = contact!.lastName!;
    const email = contact!.email!;
    const person = { firstName, lastName, email, userTypeId: 'documentParticipant' } as const;
    // The user comes first, because the facility user below refers to it by id.
    const userId = call.as(everywhere).create('users', { firstName, lastName, email }).id;
    return facility.add('facilityUsers', `relative of ${residentId}`, {
      ...person,
      userId,
      employmentStatus: 'active',
    });
  });
  // Without `signedAt`, the invitation still waits for a signature. The signer's name and email
  // are copied from the facility user into the participant.
  const invite = (document: Document, facilityUserId: string, role: Participant['role'], signedAt: string | null) => {
    const { firstName, lastName, email } = call.get('facilityUsers', facilityUserId);
    const signerIdentity = { firstName, lastName, email: email!, schemaVersion: 1 };
    return call.create('documentParticipants', {
      documentId: document.id!,
      facilityUserId,
      role,
      signerIdentity,
      signedAt,
    });
  };
  invite(consent, relatives[0]!, 'residentRep', null);
  invite(consent, member('medications').facilityUserId, 'editor', null);
  // Signed at 10:30, half an hour before the document counts as complete.
  const { id: signerId } = invite(signed, relatives[1]!, 'residentRep', facility.at(-60, '10:30'));
  const signature = readFileSync(join(import.meta.dirname, 'signature-marcus-voss.png'), 'base64');
  call.patch('documentParticipants', signerId, { signatureImage: `data:image/png;base64,${signature}` });

  // No such packet is created here: it comes with the installed collection, so this line relies on
  // the installation above.
  const packetTemplate = call.list('documentTemplatePackets')[0]!;
  const { id: documentTemplatePacketId, name, description } = packetTemplate;
  for (const index of [0, 4])
    call.create('documentPackets', { ...resident(index), name, description, documentTemplatePacketId });
  call.create('documentPackets', { ...member('alex'), name: 'Training', description: 'Certificates of this year' });

  // a large facility has ten documents for each resident
  const states = ['new', 'data', 'review', 'signature', 'complete'] as const;
  // Starts at 12, so a facility with 12 residents or fewer skips this. The states shift with the
  // resident: number 12 begins with `review`, as 12 % 5 is 2, and number 13 with `signature`.
  for (let index = 12; index < place.residents; index++)
    for (let count = 0; count < 9; count++)
      add(cycle(['LIC 601', 'LIC 625', 'LIC 627C', 'Tuberculosis test'], count), resident(index), {
        name: `Yearly record ${count + 1}`,
        status: cycle(states, index + count),
        dueAt: count % 3 ? null : facility.at(((index * 7 + count) % 120) - 20, '23:59'),
      });
};

type Participant = Records['documentParticipants'];
