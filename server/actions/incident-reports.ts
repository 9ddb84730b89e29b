import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { incidentReportNotificationRecipientTypes, incidentTypes } from '../../src/core/lookups/care.ts';
import { INCIDENT_FORM, rightFor } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { merged } from '../../src/core/helpers/merged.ts';
import { pdf } from '../records/pdf.ts';
import type { Records } from '../records/record-types.ts';

type Report = Records['incidentReports'];

/** What the agency gets to read. The summary and the internal notes stay in the facility. */
function answersOf(call: Call, report: Report) {
  const links = call.list('incidentReportResidents', { incidentReportId: report.id, $eager: { resident: true } });
  const time = (moment: string | null) => moment && call.inZone(moment).toFormat("MMM d, yyyy 'at' h:mm a");
  const person = (id: string | null) => {
    const [found] = id ? call.list('facilityUsers', { id }) : [];
    return found && `${found.firstName} ${found.lastName}`;
  };
  const treatment = report.medicalTreatmentNeeded && {
    'Nature of treatment': report.medicalTreatmentDescription,
    'Where administered': report.medicalTreatmentLocation,
    'Administered by': report.medicalTreatmentGivenBy,
  };
  const answers = {
    'Residents involved': links.map(({ resident }) => `${resident?.firstName} ${resident?.lastName}`).join(', '),
    Occurred: time(report.occurredAt),
    'Type of incident': (report.incidentTypes ?? []).map((type) => incidentTypes[type].name).join(', '),
    'Other type': report.incidentTypeOther,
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
        [incidentReportNotificationRecipientTypes[type]?.name, name, phoneNumber].filter(Boolean).join(', '),
      )
      .join('; '),
    'Recorded by': person(report.recordedBy),
    'Approved by': [person(report.approvedBy), time(report.approvedAt)].filter(Boolean).join(', '),
  };
  return Object.entries(answers).flatMap(([name, answer]) => (answer ? { question: `${name}:`, answer } : []));
}

function addDocument(call: Call, report: Report) {
  const document = call.create('documents', { name: 'Unusual Incident/Injury Report', code: INCIDENT_FORM });
  call.create('documentRelations', { documentId: document.id, relationId: report.id });
  return document;
}

/** Lists have a document for each report: its name tells them apart, and it is complete when the report is. */
function describe(caller: Call, report: Report) {
  const call = caller.asServer();
  const links = call.list('incidentReportResidents', { incidentReportId: report.id, $eager: { resident: true } });
  const names = links.map(({ resident }) => `${resident?.firstName} ${resident?.lastName}`).join(', ');
  const day = call.inZone(report.occurredAt).toFormat('MMM d, yyyy');
  const name = `Unusual Incident/Injury Report, ${day}${names && ` (${names})`}`;
  const status = report.status === 'complete' ? 'complete' : 'data';
  for (const { documentId } of call.list('documentRelations', { relationId: report.id }))
    call.patch('documents', documentId, { name, status });
}

const facilityName = (call: Call, { facilityId }: Report) => call.get('facilities', facilityId).name;

export default {
  records: {
    incidentReports: {
      defaults: { status: 'new' },
      past: ['occurredAt', 'approvedAt'],
      rule(call, before, after) {
        if (before && before.recordedBy !== call.author && !call.may('document.incidentReports.update'))
          throw new Forbidden('You can only change incident reports that you have recorded yourself');
        const now = new Date().toISOString();
        after.recordedBy ??= before?.recordedBy ?? call.author;
        after.occurredAt ??= now;
        if (after.approvedBy) after.approvedAt ??= now;
        const { residents: sent }: { residents?: string[] } = call.options.$relations ?? {};
        const links = { incidentReportId: after.id };
        if (sent) {
          const stored = call.list('incidentReportResidents', links).map(({ residentId }) => residentId);
          const was = call.options.$was?.residents;
          const residents = was ? merged(was, sent, stored) : sent;
          if (!residents.length) throw new BadRequest('At least one resident must be selected');
          if (residents.length > 4) throw new BadRequest('A report can involve up to 4 residents');
          call.removeAll('incidentReportResidents', { ...links, residentId: { $nin: residents } });
          for (const residentId of residents) call.create('incidentReportResidents', { ...links, residentId });
        }
        if (!before) addDocument(call, after);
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
          const to = call.setting('general.communication.incidentReportSubmissionEmail')?.value;
          if (!to) throw new Conflict('The facility settings have no email address for the licensing agency');
          const subject = `Incident report: ${facilityName(call, report)}`;
          const lines = answersOf(call, report).map(({ question, answer }) => `${question} ${answer}`);
          call.create('outbox', { to, subject, text: lines.join('\n') });
          call.patch('incidentReports', report.id, { submittedAt: new Date().toISOString() });
        },
        /** Fills in the report's one document anew. */
        generatePdf(caller, report, isWanted: boolean) {
          if (!isWanted) return;
          const call = caller.evenReading().asServer();
          const [relation] = call.list('documentRelations', { relationId: report.id });
          const document = relation ? call.get('documents', relation.documentId) : addDocument(call, report);
          const { id, fileId: earlier, printedFileId } = document;
          // a scan, such as of the signed report, stays
          if (earlier && earlier !== printedFileId)
            return { ...report, documents: [caller.shown.get('documents', id)] };
          const bytes = pdf(`Unusual Incident/Injury Report: ${facilityName(call, report)}`, answersOf(call, report));
          const right = rightFor({ code: INCIDENT_FORM });
          const fileId = keepFile(call, bytes, `LIC-624.pdf`, 'application/pdf', right).id;
          call.patch('documents', id, { fileId, printedFileId: fileId });
          if (earlier) call.removeAll('files', { id: earlier });
          return { ...report, documents: [caller.shown.get('documents', id)] };
        },
      },
    },
    incidentReportResidents: { unique: ['incidentReportId', 'residentId'] },
    medicalEvents: {
      past: ['occurredAt'],
      rule: (_, _before, after) => void (after.occurredAt ??= new Date().toISOString()),
    },
  },
} satisfies Area;
