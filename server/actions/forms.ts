/*
 * Guards every write to a document and offers three actions on its form: reading it with its known
 * answers, signing it, and sending a death report. The rule edits the incoming record in place: it
 * refuses changes to finished papers, splits off the social security number, drops answers the
 * records already give, and ends signatures that no longer fit. Only then does it act on a change
 * of status, freezing the facts on completion or reopening the form. Printing, deleting an old
 * print and mailing wait in atEnd callbacks, because they depend on what the call has stored by
 * then.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Records } from '../records/record-types.ts';
import { isChanged } from '../records/relations.ts';
import { formOf, isLocked } from './documents/versions.ts';
import { endOutdatedSignatures } from './forms/outdated-signatures.ts';
import { checkAnswered, initialData, ownAnswers, settled } from './forms/initial-data.ts';
import portal from './forms/portal.ts';
import { printForm } from './forms/print.ts';
import { sign, signaturesOf, type Signature } from './forms/signing.ts';
import { formItems } from './forms/state-forms.ts';

/**
 * Needed both to receive the number and to clear it.
 */
const seesNumbers = 'resident.residents.viewPrivate';

type Document = Records['documents'];
/** The file is what was signed or sent: a scan, or the print, which only the server replaces. */
const hasOtherFile = (before: Document, after: Document) =>
  after.fileId !== before.fileId && after.printedFileId === before.printedFileId;

const LONGEST = 100_000;
/** To print a text that nobody could have typed would stop the server for a minute. */
function checkLength(answer: unknown) {
  // Each text is measured alone, at any depth: 100,000 characters pass, 100,001 do not.
  if (typeof answer === 'string' && answer.length > LONGEST)
    throw new BadRequest(`An answer is too long. Shorten it to ${LONGEST.toLocaleString('en-US')} characters.`);
  if (answer && typeof answer === 'object') Object.values(answer).forEach(checkLength);
}

const isSigned = (call: Call, { id: documentId }: Document) =>
  call.asServer().count('documentParticipants', { documentId, signedAt: { $null: false } }) > 0;

/** A form that is open again follows the records again, and has no print before it is completed once more. */
function reopen(call: Call, document: Document) {
  const { fileId, printedFileId } = document;
  // One remaining signature is enough to keep the frozen facts, since they are what that person
  // signed.
  if (!isSigned(call, document)) document.formFacts = null;
  // Only a print is dropped. With fileId 8 and printedFileId 7 the file is a scan, and both fields
  // stay.
  if (!fileId || fileId !== printedFileId) return;
  Object.assign(document, { fileId: null, printedFileId: null });
  call.atEnd(`earlier print ${fileId}`, () => call.asServer().removeAll('files', { id: fileId }));
}

const forms = {
  records: {
    documents: {
      rule(call, before, after) {
        // A new print changes fileId and printedFileId together, so hasOtherFile lets it through
        // even on a locked form.
        if (before?.status === 'complete' && (after.status !== 'complete' || hasOtherFile(before, after))) {
          if (before.reportedAt)
            throw new Conflict('This report was sent to the agency. Renew the document to send a corrected one.');
          if (isLocked(call, before))
            throw new Conflict(
              'Everyone has signed this form. Renew the document to have it changed and signed again.',
            );
        }
        if (after.formData && (typeof after.formData !== 'object' || Array.isArray(after.formData)))
          throw new BadRequest('Invalid answers');
        // Measured before ownAnswers compares the texts, and only when answers changed, so an
        // older long text doesn't block other edits.
        if (isChanged(before, after, 'formData')) checkLength(after.formData);
        // the social security number is kept apart from the answers, which more people may see
        if (after.formData && 'resident_ssn' in after.formData) {
          // The number must leave the answers before they are compared and stored below, or it
          // would end up in formData.
          const { resident_ssn: ssn, ...formData } = after.formData;
          after.formData = formData;
          // whoever can't see the number sends none, and doesn't mean to delete it
          if (ssn || call.may(seesNumbers)) after.formSsn = ssn || '';
        }
        // An answer equal to the known fact is dropped, and initialData supplies it again on
        // reading. If the records say Reno and the form sends Reno, nothing is stored, and a later
        // correction of the record shows up in the form.
        if (after.formData && isChanged(before, after, 'formData'))
          after.formData = ownAnswers(call, after, after.formData);
        // Has to come before settled: it may clear formFacts, and settled leaves facts that are
        // already frozen alone.
        if (before && isChanged(before, after, 'formData', 'formSsn', 'fileId'))
          endOutdatedSignatures(call, before, after);
        if (!isChanged(before, after, 'status')) return;
        // The check waits for the end because a scan makes fileId differ from printedFileId, and
        // checkAnswered then accepts blanks.
        if (after.status === 'complete') {
          // a scan may come along
          if (!call.session.isServer)
            call.atEnd(`answers of ${after.id}`, () => checkAnswered(call, call.asServer().get('documents', after.id)));
          Object.assign(after, settled(call, after));
          call.atEnd(`print ${after.id}`, () => printForm(call.asServer(), after.id));
        } else if (before?.status === 'complete' && formItems(call, after)) reopen(call, after);
      },
      actions: {
        resolveFormData(call, document, isWanted: boolean) {
          if (!isWanted) return;
          // Read again as the server, for the facts and the number; the caller still gets only
          // their own copy of the document, spread below.
          const stored = call.asServer().get('documents', document.id);
          const { formSsn, residentId } = stored;
          // Only a missing formSsn falls back to the resident's record; a number cleared on the
          // form stays cleared.
          const ssn = formSsn ?? (residentId && call.asServer().get('residents', residentId).ssn);
          return {
            ...document,
            initialFormData: { ...initialData(call, stored), ...(call.may(seesNumbers) && { resident_ssn: ssn }) },
            signatures: signaturesOf(call, document.id),
          };
        },
        signDocumentForm(call, document, signature: Signature) {
          sign(call, document, call.author, signature);
        },
        submitToLicensingForDeathReport(call, { id }, isWanted: boolean) {
          if (!isWanted) return;
          if (!call.may('document.settings.shareWithAgencies'))
            throw new Forbidden("You don't have permission to share reports with agencies");
          const document = call.get('documents', id);
          if (formOf(call, document)?.useFor !== 'death-report') throw new Conflict('This is not a death report');
          if (document.status === 'complete') throw new Conflict('This report is complete and was already sent');
          if (!call.get('facilities', document.facilityId).state)
            throw new Conflict("The facility's address has no state");
          const to = call.setting('general.communication.deathReportSubmissionEmail')?.value;
          if (!to) throw new Conflict('The facility settings have no email address for death reports');
          // Checked here because the patch below runs as the server, for which the rule skips this
          // check.
          checkAnswered(call, document);
          // what was sent stays as it was sent
          call.asServer().patch('documents', id, { status: 'complete', reportedAt: new Date().toISOString() });
          // Queued after the patch, whose rule queues the print. The fileId is read inside the
          // callback, since the document fetched above predates that print.
          call.atEnd(`send ${id}`, () => {
            const { fileId } = call.get('documents', id);
            // not the resident: others may read a subject on a screen or in a list
            const subject = `Death report: ${call.get('facilities', document.facilityId).name}`;
            call.create('outbox', { to, subject, text: 'The report is attached.', fileId });
          });
        },
      },
    },
  },
} satisfies Area;

export default [portal, forms];
