import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Records } from '../records/record-types.ts';
import { isChanged } from '../records/relations.ts';
import { formOf, isLocked } from './documents/versions.ts';
import { initialData } from './forms/initial-data.ts';
import portal from './forms/portal.ts';
import { printForm } from './forms/print.ts';
import { sign, signaturesOf } from './forms/signing.ts';

const seesNumbers = 'resident.residents.viewPrivate';

type Document = Records['documents'];
/** The printed form is what was signed or sent, so only the server replaces it, with a new print. */
const losesPrint = (before: Document, after: Document) =>
  !!before.fileId &&
  before.fileId === before.printedFileId &&
  after.fileId !== before.fileId &&
  after.printedFileId === before.printedFileId;

const forms = {
  records: {
    documents: {
      rule(call, before, after) {
        if (before?.status === 'complete' && (after.status !== 'complete' || losesPrint(before, after))) {
          if (before.reportedAt)
            throw new Conflict('This report was sent to the agency. Renew the document to send a corrected one.');
          if (isLocked(call, before))
            throw new Conflict(
              'Everyone has signed this form. Renew the document to have it changed and signed again.',
            );
        }
        if (after.formData && (typeof after.formData !== 'object' || Array.isArray(after.formData)))
          throw new BadRequest('Invalid answers');
        // the social security number is kept apart from the answers, which more people may see
        if (after.formData && 'resident_ssn' in after.formData) {
          const { resident_ssn: ssn, ...formData } = after.formData;
          after.formData = formData;
          // whoever can't see the number sends none, and doesn't mean to delete it
          if (ssn || call.may(seesNumbers)) after.formSsn = ssn || '';
        }
        if (after.status === 'complete' && isChanged(before, after, 'status'))
          call.atEnd(`print ${after.id}`, () => printForm(call.asServer(), after.id));
      },
      actions: {
        resolveFormData(call, document, isWanted: boolean) {
          if (!isWanted) return;
          const { formSsn, residentId } = call.asServer().get('documents', document.id);
          const ssn = formSsn ?? (residentId && call.asServer().get('residents', residentId).ssn);
          return {
            ...document,
            initialFormData: { ...initialData(call, document), ...(call.may(seesNumbers) && { resident_ssn: ssn }) },
            signatures: signaturesOf(call, document.id),
          };
        },
        signDocumentForm(call, document, { signatureImage }: { signatureImage: unknown }) {
          sign(call, document, call.author, signatureImage);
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
          // what was sent stays as it was sent
          call.asServer().patch('documents', id, { status: 'complete', reportedAt: new Date().toISOString() });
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
