import { Conflict, Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';

export default {
  records: {
    incidentReports: {
      rule(call, before, after) {
        if (!after) return;
        after['status'] ??= 'new';
        if (!before) after['recordedBy'] ??= call.session.facilityUserId;
        const { residents }: { residents?: string[] } = call.options['$relations'] ?? {};
        if (!residents) return;
        const links = { incidentReportId: after.id };
        for (const { id } of call.list('incidentReportResidents', { ...links, residentId: { $nin: residents } }))
          call.remove('incidentReportResidents', id);
        for (const residentId of residents) call.create('incidentReportResidents', { ...links, residentId });
      },
      actions: {
        submitToLicensing(call, report, isWanted: boolean) {
          if (!isWanted) return;
          if (!call.session.rights.has('document.settings.shareWithAgencies'))
            throw new Forbidden('None of your roles lets you share reports with agencies');
          const code = 'general.communication.incidentReportSubmissionEmail';
          const to = call.list('facilitySettings', { code })[0]?.['jsonValue'].value;
          if (!to) throw new Conflict('The settings of the facility name no address of the licensing agency');
          const { summary, description } = report;
          call.create('outbox', { to, subject: `Incident report: ${summary}`, text: description });
          call.patch('incidentReports', report.id, { submittedAt: new Date().toISOString() });
        },
      },
    },
    incidentReportResidents: { unique: ['incidentReportId', 'residentId'] },
  },
} satisfies Area;
