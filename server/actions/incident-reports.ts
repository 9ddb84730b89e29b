import { Conflict, Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';

export default {
  records: {
    incidentReports: {
      defaults: { status: 'new' },
      rule(call, before, after) {
        if (!before) after.recordedBy ??= call.author;
        const { residents }: { residents?: string[] } = call.options.$relations ?? {};
        if (!residents) return;
        const links = { incidentReportId: after.id };
        call.removeAll('incidentReportResidents', { ...links, residentId: { $nin: residents } });
        for (const residentId of residents) call.create('incidentReportResidents', { ...links, residentId });
      },
      actions: {
        submitToLicensing(call, report, isWanted: boolean) {
          if (!isWanted) return;
          if (!call.may('document.settings.shareWithAgencies'))
            throw new Forbidden("You don't have permission to share reports with agencies");
          const to = call.setting('general.communication.incidentReportSubmissionEmail')?.value;
          if (!to) throw new Conflict('The facility settings have no email address for the licensing agency');
          const { summary, description } = report;
          call.create('outbox', { to, subject: `Incident report: ${summary}`, text: description ?? '' });
          call.patch('incidentReports', report.id, { submittedAt: new Date().toISOString() });
        },
      },
    },
    incidentReportResidents: { unique: ['incidentReportId', 'residentId'] },
  },
} satisfies Area;
