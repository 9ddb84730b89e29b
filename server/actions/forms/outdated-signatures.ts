import { endedSignatures } from '../../../src/core/documents/signing.ts';
import { changedQuestions } from '../../../src/features/state-forms/answers.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import { emailSigningLink, giveTime, isOver, windowOf } from '../documents/signing-links.ts';
import { formOf } from '../documents/versions.ts';
import { initialData } from './initial-data.ts';
import { formItems } from './state-forms.ts';

type Document = Records['documents'];

const digits = (text: string | null | undefined) => (text ?? '').replace(/\D/g, '');

const hasResidentLeft = (call: Call, { residentId }: Document) =>
  !!residentId && call.get('residents', residentId).statusId !== 'active';

/** The address of somebody from outside may have been removed since. That keeps nobody from correcting an answer. */
function isReachable(call: Call, facilityUserId: string) {
  const { email, userTypeId } = call.get('facilityUsers', facilityUserId);
  return !!email || userTypeId !== 'documentParticipant';
}

/** What somebody has added in place of the answers: the server prints them only if there is none. */
const scanOf = ({ fileId, printedFileId }: Document) => (fileId === printedFileId ? null : fileId);

/** Nobody has signed answers or a scan that came later. Whoever signed the earlier ones is asked to sign again. */
export function endOutdatedSignatures(caller: Call, before: Document, after: Document) {
  const call = caller.asServer();
  const participants = call.list('documentParticipants', { documentId: after.id });
  const signed = participants.filter(({ signedAt }) => signedAt);
  const items = signed.length && formItems(call, after);
  if (!items) return;
  const filledIn = (document: Document) => ({
    ...document,
    initialFormData: initialData(call, document),
    participants,
  });
  const changed = changedQuestions(items, filledIn(before), filledIn(after));
  const numberOf = ({ formSsn, residentId }: Document) =>
    digits(formSsn ?? (residentId && call.get('residents', residentId).ssn));
  if (numberOf(before) !== numberOf(after)) changed.push('resident_ssn');

  if (scanOf(before) !== scanOf(after)) changed.push('scan');

  const ended = endedSignatures(formOf(call, after), participants, changed);
  const window = windowOf(call)!;
  for (const one of ended) {
    const { id, facilityUserId, signingTokenExpirationDate: end } = one;
    call.patch('documentParticipants', id, { signedAt: null, signatureImage: null });
    // after a death or a move, nobody is asked again, and nobody can sign what is complete
    if (after.status === 'complete' || (isOver(one) && hasResidentLeft(call, after))) continue;
    if (isOver(one)) giveTime(call, one, window);
    else if (end! < window) call.patch('documentParticipants', id, { signingTokenExpirationDate: window });
    if (facilityUserId !== caller.author && isReachable(call, facilityUserId))
      emailSigningLink(
        call,
        facilityUserId,
        'a document was changed after you had signed it. Read it, and sign again here.',
      );
  }
  // without a signature, the form follows the records again
  if (after.status !== 'complete' && ended.length && ended.length === signed.length) after.formFacts = null;
}
