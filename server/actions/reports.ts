import { FeathersError } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { offerFile } from '../records/files.ts';
import type { Fields } from '../records/relations.ts';

async function render(call: Call, reportName: string, params: Fields) {
  // loaded with the first report: the library for PDF files is large
  const { printReport } = await import('./reports/print-report.ts');
  try {
    const bytes = await printReport(call, reportName, params);
    return { pdfPath: offerFile(call, { bytes, name: `${reportName}.pdf`, contentType: 'application/pdf' }) };
  } catch (error) {
    // a missing permission is told as such, whichever report needs it
    const { cause } = error as Error;
    throw cause instanceof FeathersError ? cause : error;
  }
}

export default {
  services: {
    reports: {
      find:
        (call, { query: { reportName, params = {} } }) =>
        () =>
          render(call, String(reportName), params),
    },
  },
} satisfies Area;
