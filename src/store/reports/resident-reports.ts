/*
 * Declares what the report pages ask the server for: the list of resident reports and changes to
 * it, and the resident whose report is viewed.
 */
import { ResidentReport } from '../../data/entities/records';
import { ask, pageEvents, paramsProps } from '../../data/requests/page-events';

export const ResidentReportsPageActions = pageEvents('Resident Reports Page', {
  'Load Resident Reports': ask.load('residentReports'),
  'Create Resident Report': ask.create('residentReports', {
    payload: paramsProps<{ data: Partial<ResidentReport> }>(),
    // The page passes the new report as `data`, but the request takes it as `residentReport`, so
    // it is renamed here and `params` go along unchanged.
    prepare: ({ data, params }) => ({ residentReport: data, params }),
  }),
  'Update Resident Report': ask.update('residentReports'),
  'Delete Resident Report': ask.delete('residentReports'),
});

export const ViewReportPageActions = pageEvents('View Report Page', { 'Fetch Resident': ask.fetch('residents') });
