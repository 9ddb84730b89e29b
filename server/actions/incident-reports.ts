/*
 * Saves unusual incident reports and keeps their residents, approval, documents and mail to the
 * licensing agency in step. Saving a report runs its rule, which checks who may change it, settles
 * approval and resident links, and queues describe for the end of the call. describe names the
 * linked documents and has print renew their PDFs where needed. Mail and PDF both take their
 * wording from answersOf, so they give the same answers. A change to a resident's details reaches
 * the reports through describe as well.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { getDigitalFormByStateAndUseFor } from '../../src/core/documents/digital-forms.ts';
import { fullName } from '../../src/core/helpers/person-names.ts';
import { incidentReportNotificationRecipientTypes, incidentTypes } from '../../src/core/lookups/care.ts';
import { FacilityTime } from '../../src/core/time/facility-time.ts';
import { formatDateTime } from '../../src/core/time/formats.ts';
import { ownerOf } from '../../src/features/reports/print/report-context.ts';
import { dayOf, textFormatters } from '../../src/ui/pipes/formatters.ts';
import { INCIDENT_FORM, rightFor } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { merged } from '../../src/core/helpers/merged.ts';
import { pdf } from '../records/pdf.ts';
import type { Records } from '../records/record-types.ts';
import { isChanged } from '../records/relations.ts';
import { checkApproval } from './incident-reports/approval.ts';
import { aboutFacility, aboutResident } from './forms/facts.ts';

type Report = Records['incidentReports'];

/**
 * Falls back to the number as entered when the formatter returns nothing for it, so that it still
 * reaches the report.
 */
const phone = (number: string | null | undefined) => textFormatters.phoneNumber(number) || number;

const residentsOf = (call: Call, { id: incidentReportId }: Report) =>
  call
    .list('incidentReportResidents', { incidentReportId, $eager: { resident: true } })
    .flatMap(({ resident }) => resident?.id ?? []);

/** What the agency gets to read. The summary and the internal notes stay in the facility. */
function answersOf(caller: Call, report: Report) {
  const call = caller.asServer();
  const facility = aboutFacility(call, report.facilityId);
  const ft = new FacilityTime(call.now().zoneName!);
  // A missing date stays null, so its part falls out of the resident's line: without an admission
  // date there is no dangling "admitted".
  const day = (date: string | null) => date && formatDateTime(dayOf(date, ft), 'MMM d, yyyy');
  const residents = residentsOf(call, report).map((id) => {
    const facts = aboutResident(call, id);
    const [born, admitted] = [day(facts.resident_birthDate), day(facts.resident_admissionDate)];
    const details = [born && `born ${born}`, facts.resident_sex, admitted && `admitted ${admitted}`];
    return [facts.resident_name, ...details].filter(Boolean).join(', ');
  });
  const time = (moment: string | null) => moment && call.inZone(moment).toFormat("MMM d, yyyy 'at' h:mm a");
  const person = (id: string | null) => {
    const [found] = id ? call.list('facilityUsers', { id }) : [];
    return fullName(found);
  };
  // Falsy if no treatment was needed, and spreading that adds nothing, so these three lines appear
  // just for a report with treatment.
  const treatment = report.medicalTreatmentNeeded && {
    'Nature of treatment': report.medicalTreatmentDescription,
    'Where administered': report.medicalTreatmentLocation,
    'Administered by': report.medicalTreatmentGivenBy,
  };
  const answers = {
    Facility: facility.facility_name,
    'License number': facility.facility_number,
    Address: facility.facility_address,
    Telephone: phone(facility.facility_phone),
    'Residents involved': residents.join('; '),
    Occurred: time(report.occurredAt),
    'Type of incident': (report.incidentTypes ?? []).map((type) => incidentTypes[type].name).join(', '),
    'Other type': report.incidentTypes?.includes('other') && report.incidentTypeOther,
    Description: report.description,
    'Observed by': report.witnesses,
    'Immediate action': report.immediateAction,
    'Medical treatment necessary': report.medicalTreatmentNeeded ? 'Yes' : 'No',
    ...treatment,
    'Follow-up treatment': report.medicalTreatmentFollowup,
    'Action taken or planned': report.actionTaken,
    'Licensee/supervisor comments': report.licenseeComments,
    'Attending physician': report.attendingPhysician,
    Notified: (report.notificationRecipients ?? [])
      .map(({ type, name, phoneNumber }) =>
        [incidentReportNotificationRecipientTypes[type]?.name, name, phone(phoneNumber)].filter(Boolean).join(', '),
      )
      .join('; '),
    'Recorded by': [person(report.recordedBy), report.editedBy && `edited by ${person(report.editedBy)}`]
      .filter(Boolean)
      .join(', '),
    'Approved by': [person(report.approvedBy), time(report.approvedAt)].filter(Boolean).join(', '),
  };
  // Lines without an answer are left out, empty strings included. Whether treatment was necessary
  // is spelled out as Yes or No above, so a No is still reported.
  return Object.entries(answers).flatMap(([name, answer]) => (answer ? { question: `${name}:`, answer } : []));
}

/**
 * The document starts without a file and under a general name. It has to be linked to the report,
 * because describe and generatePdf find it through documentRelations.
 */
function addDocument(call: Call, report: Report) {
  const document = call.create('documents', { name: 'Unusual Incident/Injury Report', code: INCIDENT_FORM });
  call.create('documentRelations', { documentId: document.id, relationId: report.id });
  return document;
}

/** Replaces the PDF of a report by a new one. */
function print(call: Call, report: Report, { id, fileId: earlier }: Records['documents']) {
  const ft = new FacilityTime(call.now().zoneName!);
  const involved = call
    .asServer()
    .list('residents', { id: { $in: residentsOf(call, report) }, $eager: { room: true } });
  const about = involved.map((resident) => ownerOf(resident, ft)).join('; ');
  const title = `Unusual Incident/Injury Report: ${facilityName(call, report)}`;
  const bytes = pdf(title, answersOf(call, report), about);
  const fileId = keepFile(call, bytes, `LIC-624.pdf`, 'application/pdf', rightFor({ code: INCIDENT_FORM })).id;
  // Setting both ids to the new file is what marks it as a print. If a scan is put in fileId
  // later, the two differ and isPrint turns false.
  call.patch('documents', id, { fileId, printedFileId: fileId });
  // Comes after the patch, when the document already points to the new file. A first print has no
  // earlier one.
  if (earlier) call.removeAll('files', { id: earlier });
}

/** A scan, such as of the signed report, is never replaced. */
const isPrint = ({ fileId, printedFileId }: Records['documents']) => !!fileId && fileId === printedFileId;
const hasForm = (call: Call, { facilityId }: Report) =>
  !!getDigitalFormByStateAndUseFor(call.get('facilities', facilityId).state, 'incident-report');

/**
 * Lists have a document for each report: its name tells them apart, it is complete when the report is, and its PDF is that
 * of the latest words.
 */
function describe(caller: Call, report: Report, isRewritten = true) {
  const call = caller.asServer();
  const names = residentsOf(call, report)
    .map((id) => fullName(call.get('residents', id)))
    .join(', ');
  const day = call.inZone(report.occurredAt).toFormat('MMM d, yyyy');
  // With residents A and B the name ends in "(A, B)"; without residents the brackets go too.
  const name = `Unusual Incident/Injury Report, ${day}${names && ` (${names})`}`;
  const isComplete = report.status === 'complete';
  for (const { documentId } of call.list('documentRelations', { relationId: report.id })) {
    const document = call.patch('documents', documentId, { name, status: isComplete ? 'complete' : 'data' });
    // A complete report without a file gets its first PDF here, provided that the facility's state
    // has a digital form for incident reports.
    const isMissing = isComplete && !document.fileId && hasForm(call, report);
    // A scan fits neither case, so it stays. With isRewritten false, name and status have still
    // changed above, but the PDF is left alone.
    if (isRewritten && (isPrint(document) || isMissing)) print(call, report, document);
  }
}

const facilityName = (call: Call, { facilityId }: Report) => call.get('facilities', facilityId).name;

export default {
  records: {
    incidentReports: {
      refusesRivals: true,
      defaults: { status: 'new' },
      past: ['occurredAt', 'approvedAt'],
      fixed: ['submittedAt'],
      rule(call, before, after) {
        // Without the general right to update, people may change a report that they recorded,
        // until somebody else approves it. Their own approval doesn't lock them out.
        if (before && !call.may('document.incidentReports.update')) {
          if (before.recordedBy !== call.author)
            throw new Forbidden('You can only change incident reports that you have recorded yourself');
          if (before.approvedBy && before.approvedBy !== call.author)
            throw new Forbidden('This report has been approved. Ask who approved it to change it.');
        }
        const now = new Date().toISOString();
        after.recordedBy ??= before?.recordedBy ?? call.author;
        after.occurredAt ??= now;
        // Undefined means that the request says nothing about residents, and the stored links
        // stay. A list, even an empty one, is a new selection.
        const { residents: sent }: { residents?: string[] } = call.options.$relations ?? {};
        const links = { incidentReportId: after.id };
        const stored = call.list('incidentReportResidents', links).map(({ residentId }) => residentId);
        const was = call.options.$was?.residents;
        // If the sender also tells which residents it started from, the stored list counts too.
        // Without that, the sent list replaces the stored one.
        const residents = sent && was ? merged(was, sent, stored) : (sent ?? stored);
        // Has to run before approvedAt is settled, because it may clear approvedBy and reopen the
        // report. Residents are compared as well, as part of what was approved.
        if (before) checkApproval(call, [before, stored], [after, residents]);
        // The time follows the approver: without one it is cleared, a time that is set is kept,
        // and an approval without a time gets the present moment.
        after.approvedAt = after.approvedBy && (after.approvedAt ?? now);
        if (sent) {
          if (!residents.length) throw new BadRequest('At least one resident must be selected');
          if (residents.length > 4) throw new BadRequest('A report can involve up to 4 residents');
          // Drops the links that are no longer wanted. The loop then names the kept residents
          // again along with the new ones, which leans on the pair being declared unique below.
          call.removeAll('incidentReportResidents', { ...links, residentId: { $nin: residents } });
          for (const residentId of residents) call.create('incidentReportResidents', { ...links, residentId });
        }
        if (!before) addDocument(call, after);
        // Waits for the end of the call, when the links and the document made above are in place.
        // The residents rule uses the same key for the same report.
        call.atEnd(`document of ${after.id}`, () => describe(call, after));
      },
      removal(call, { id }) {
        for (const { documentId } of call.list('documentRelations', { relationId: id }))
          call.remove('documents', documentId);
      },
      actions: {
        submitToLicensing(call, report, isWanted: boolean) {
          if (!isWanted) return;
          if (!call.may('document.settings.shareWithAgencies'))
            throw new Forbidden("You don't have permission to share reports with agencies");
          // Both refusals come before anything is written, so a failed attempt leaves neither an
          // outbox entry nor a submission time.
          const to = call.setting('general.communication.incidentReportSubmissionEmail')?.value;
          if (!to) throw new Conflict('The facility settings have no email address for the licensing agency');
          const subject = `Incident report: ${facilityName(call, report)}`;
          const lines = answersOf(call, report).map(({ question, answer }) => `${question} ${answer}`);
          call.create('outbox', { to, subject, text: lines.join('\n') });
          call.asServer().patch('incidentReports', report.id, { submittedAt: new Date().toISOString() });
        },
        /** The report's one document, with a PDF. That of a complete report stays as it was completed. */
        generatePdf(caller, report, isWanted: boolean) {
          if (!isWanted) return;
          // Asking for the PDF may create a document, store a file and patch the document, so that
          // work runs on this call. The caller's own is used again for what is returned.
          const call = caller.evenReading().asServer();
          const [relation] = call.list('documentRelations', { relationId: report.id });
          const document = relation ? call.get('documents', relation.documentId) : addDocument(call, report);
          // A print of an open report is made anew on each request, as its text may have moved on.
          // A scan is kept, and so is the print of a complete report.
          const isOutdated = isPrint(document) && report.status !== 'complete';
          if (!document.fileId || isOutdated) print(call, report, document);
          return { ...report, documents: [caller.shown.get('documents', document.id)] };
        },
      },
    },
    residents: {
      rule(call, before, after) {
        // Changes to other fields leave the reports alone, and a new resident isn't on a report
        // yet.
        if (!before || !isChanged(before, after, 'firstName', 'lastName', 'birthDate', 'genderId', 'admissionDate'))
          return;
        const links = { residentId: after.id, $eager: { incidentReport: true } };
        for (const { incidentReport: report } of call.asServer().list('incidentReportResidents', links))
          if (report)
            call.atEnd(`document of ${report.id}`, () => describe(call, report, report.status !== 'complete'));
      },
    },
    incidentReportResidents: { unique: ['incidentReportId', 'residentId'] },
    medicalEvents: {
      past: ['occurredAt'],
      rule: (_, _before, after) => void (after.occurredAt ??= new Date().toISOString()),
    },
  },
} satisfies Area;
