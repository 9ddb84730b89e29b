/*
 * Lets people who hold a signing link read, fill in and sign documents without an account.
 * `visitorOf` turns the token of a request into the participations it opens and a call in that
 * person's name, and the rest works with that call. Documents go out through `shown`, which cuts
 * away what visitors may not see. A change is checked against the link, the state of the document
 * and the list of accepted fields, then stored, and the requested actions run after it in their
 * given order.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { onlyQuestions } from '../../../src/core/documents/signing.ts';
import { serverIn } from '../../records/access.ts';
import type { Area, Request } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { checkYears } from '../../records/client-checks.ts';
import { signFile, storeFile } from '../../records/files.ts';
import { checkSeen } from '../../records/outdated.ts';
import type { Records } from '../../records/record-types.ts';
import { only, without, type Entry, type Fields } from '../../records/relations.ts';
import { openSigningLink } from '../documents/signing-links.ts';
import { checkCurrent, checkOpen, formOf } from '../documents/versions.ts';
import { initialData } from './initial-data.ts';
import { sign, signaturesOf } from './signing.ts';

type Document = Records['documents'];
type Actions = readonly [name: string, payload: any][];

const NEWEST = 'Open the newest link from your email, or ask the facility for a new one.';

/** As which of its participants somebody works on a document. They may have been removed from it, or the document deleted. */
function participationIn(invited: readonly Records['documentParticipants'][], id: unknown) {
  // A link may open several documents, so the id of the request has to be among its
  // participations. Somebody can have more than one role in a document, which is why a list comes
  // back.
  const own = invited.filter(({ documentId }) => documentId === id);
  if (!own.length) throw new Forbidden(`This link doesn't open this document. ${NEWEST}`);
  return own;
}

/** Who has come with a link, and the documents that wait for them. `call` works in their facility and their name. */
function visitorOf(caller: Call, { accessToken }: Fields) {
  const invited = openSigningLink(caller, accessToken);
  // Organization, facility and person are taken from the first participation and stand for the
  // whole link.
  const [first] = invited;
  if (!first) throw new Forbidden(`This link has expired or was replaced. ${NEWEST}`);
  const { orgId, facilityId, facilityUserId } = first;
  // The session is built anew from the participation; the server's address is all that is taken
  // over from the caller's.
  const call = caller.as({ ...serverIn(orgId!, facilityId, facilityUserId), serverUrl: caller.session.serverUrl });
  return { call, facilityUserId, invited };
}

const documentRelations = {
  facility: true,
  resident: true,
  facilityUser: true,
  file: true,
  participants: { facilityUser: true },
  template: { file: true, libraryDocumentTemplate: { file: true } },
} as const;
/**
 * For people and places the allowed fields are named, so a field added to the records stays hidden
 * until it is listed here.
 */
const person = ['id', 'orgId', 'facilityId', 'userId', 'firstName', 'lastName'];
const place = ['id', 'orgId', 'name', 'displayName', 'type', 'state'];

/** What a visitor may know of a document and the people around it. */
function shown(call: Call, document: Entry): Entry {
  const signed = (file: Entry | null) => file && signFile(call, file);
  const { facility, resident, facilityUser, file, participants, template } = document;
  const library = template?.libraryDocumentTemplate;
  // The document itself works the other way round: its fields go out unless they are left out
  // here, so a new internal field has to be added to this list.
  return {
    ...without(document, ['formFacts', 'formSsn', 'printedFileId', 'reportedAt']),
    facility: { ...only(facility, place), timezone: call.now().zoneName },
    resident: resident && only(resident, [...person, 'genderId', 'statusId']),
    facilityUser: facilityUser && only(facilityUser, person),
    file: signed(file),
    participants: participants.map(({ facilityUser, signerIdentity, ...one }: Fields) => ({
      ...without(one, ['signatureImage', 'endedWith']),
      signerIdentity: without(signerIdentity, ['email']),
      facilityUser: only(facilityUser, person),
    })),
    template: template && {
      ...template,
      file: signed(template.file),
      libraryDocumentTemplate: library && { ...library, file: signed(library.file) },
    },
  } as unknown as Entry;
}

const accepted = ['formData', 'formSchemaVersion', 'status', 'statusChangedAt'];

/** Answers, their version and what they are ready for, and nothing else. */
function changesOf(call: Call, document: Document, own: readonly Records['documentParticipants'][], data: Fields) {
  // One unknown field refuses the whole change, so nothing is dropped silently.
  const unknown = Object.keys(data).find((name) => !accepted.includes(name));
  if (unknown) throw new BadRequest(`"${unknown}" can't be changed here`, { key: unknown });
  // The later statuses, `signature` and `complete`, come from `sign` and can't be set by hand.
  if (data.status && !['data', 'review'].includes(data.status)) throw new BadRequest('Invalid status');
  const { formData } = data;
  if (formData === undefined) return data;
  const form = formOf(call, document);
  if (!form || typeof formData !== 'object' || !formData) throw new BadRequest('This document has no form');
  // A list means that this visitor may answer just these questions, and an empty one that their
  // answers are ignored. Without a list the whole form is theirs.
  const questions = onlyQuestions(form, own);
  if (questions && !questions.length) return without(data, ['formData']);
  // The permitted answers are laid over the stored ones. With { a: 1, b: 2 } stored, `b` permitted
  // and { a: 9, b: 3 } sent, the result is { a: 1, b: 3 }.
  if (questions) return { ...data, formData: { ...document.formData, ...only(formData, questions) } };
  // visitors don't see the number: without a new one it stays
  return formData.resident_ssn ? data : { ...data, formData: without(formData, ['resident_ssn']) };
}

function change(caller: Call, { id, data, query }: Request, actions: Actions) {
  const { call, facilityUserId, invited } = visitorOf(caller, query);
  const own = participationIn(invited, id);
  // `$seen` is keyed by document, and a visitor could name others there, even ones outside the
  // link.
  if (Object.keys(query.$seen ?? {}).some((other) => other !== id))
    throw new BadRequest('Only this document can be changed here');
  // a refusal brings the document along, which is read without the rights of the server
  const rights = new Set(['document.documents.view']); // of those that the link opens
  checkSeen(call.as({ ...call.session, isServer: undefined, rights }), 'documents');
  const document = call.get('documents', id);
  checkOpen(call, document);
  checkCurrent(document);
  checkYears(data, () => document);
  // Answers are stored before the actions run, because `sign` reads the document again and checks
  // what is in it. In the other order it would judge the old answers.
  call.patch('documents', document.id, changesOf(call, document, own, data ?? {}));
  for (const [name, payload] of actions) {
    if (name === 'signDocumentForm') sign(call, document, facilityUserId, payload ?? {});
    else if (name === 'uploadDocumentFile') {
      // The payload names its document itself, so it has to agree with the one that the link was
      // checked for.
      if (payload?.documentId !== id) throw new Conflict('This file is for another document');
      checkOpen(call, call.get('documents', id)); // the last signature may have come with the file
      call.patch('documents', document.id, { fileId: storeFile(call, payload.url, String(payload.filename)).id });
    } else throw new BadRequest(`Unknown action "${name}"`, { key: name });
  }
  // Read once more, since the actions may have changed status, file and participants.
  return shown(call, call.get('documents', id, { $eager: documentRelations }));
}

/** For people from outside, who have a link and no account. It opens what they were asked to fill in and sign. */
export default {
  services: {
    forms: {
      open: visitorOf,
      find(caller, { query }, actions) {
        const { call, facilityUserId, invited } = visitorOf(caller, query);
        // This answer is a plain array with one person, not a page of documents.
        if (actions.some(([name]) => name === 'getUserOnly')) {
          const { userId, firstName, lastName, email } = call.get('facilityUsers', facilityUserId);
          return [{ id: userId, firstName, lastName, email }];
        }
        // Somebody with two roles in a document appears twice among the participations, but the
        // document is to be listed once.
        const ids = [...new Set(invited.map(({ documentId }) => documentId))];
        // Paging and sorting are all that is taken from the visitor's query. Which documents are
        // found depends on the link alone.
        const part = only(query, ['$limit', '$skip', '$sort']);
        const which = { id: { $in: ids }, isCurrentVersion: true };
        const page = call.page('documents', { ...part, ...which, $eager: documentRelations });
        return { ...page, data: page.data.map((document) => shown(call, document)) };
      },
      get(caller, { id, query }, actions) {
        const { call, invited } = visitorOf(caller, query);
        // Called for its refusal; the roles it returns aren't needed for reading.
        participationIn(invited, id);
        const document = call.get('documents', id, { $eager: documentRelations });
        const answer = shown(call, document as unknown as Entry);
        // `shown` strips the signature images from the participants, so they are added here on
        // request. `initialData` gets the document as it was read, before the cuts.
        return actions.some(([name]) => name === 'resolveFormData')
          ? { ...answer, initialFormData: initialData(call, document), signatures: signaturesOf(call, document.id) }
          : answer;
      },
      patch: change,
    },
  },
} satisfies Area;
