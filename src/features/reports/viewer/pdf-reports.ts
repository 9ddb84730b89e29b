/*
 * Describes the PDF reports that are opened through a URL: which query parameters go to the server
 * for each, and how the title and the file name are made. `isPdfReport` narrows an id from outside
 * to a known one, which can then be used as a key of `PDF_REPORT_PARAMS`. The functions there pick
 * named parameters, so anything else in the query is not passed on.
 */
import { logger } from '../../../core/logging/logger';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import { StateConfig, stateLabel } from '../../../core/states/state-configs';

export type PdfReportId = LookupId<'pdfReports'>;
type QueryParams = Readonly<Record<string, string | string[] | undefined>>;

/** The dates of reports travel as `2026-01-31`. */
export function assertReportDate(value: unknown) {
  // Tests the shape of the whole text: `2026-1-5` fails for its missing zeros, and so does a date
  // followed by a time.
  logger.assert(typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value), 'Invalid date format', { value });
  return value;
}

const ofResident = ({ residentId }: QueryParams) => ({ residentId });
const ofDays = (query: QueryParams) => ({
  ...ofResident(query),
  startDate: assertReportDate(query['startDate']),
  endDate: assertReportDate(query['endDate']),
});

/** What the server gets to know for each report, from the query of the page's URL. */
export const PDF_REPORT_PARAMS: Readonly<Record<PdfReportId, (query: QueryParams) => object>> = {
  'resident-facesheet': ofResident,
  'manual-med-sheet': ofDays,
  'simplified-medication-list': ofResident,
  'mar-report': ofDays,
  'simplified-mar-report': ofDays,
  'centrally-stored-report': ofDays,
  'prn-report': ofDays,
  'care-task-report': (query) => {
    const { carePlanItemId, missedCareTasksOnly } = query;
    return { ...ofDays(query), carePlanItemId, missedCareTasksOnly };
  },
  'resident-logs': (query) => {
    // Without any behaviors in the query, the server gets an empty list.
    const { logTypeId, activeBehaviorIds = [] } = query;
    return { ...ofDays(query), logTypeId, activeBehaviorIds };
  },
  'resident-events': (query) => ({ ...ofDays(query), eventsFilters: query['eventsFilters'] }),
};
/**
 * `hasOwn` keeps out inherited names such as `toString`, which `in` would accept.
 */
export const isPdfReport = (id: unknown): id is PdfReportId =>
  typeof id === 'string' && Object.hasOwn(PDF_REPORT_PARAMS, id);

/** "Simplified MOR Report - Harold Lindqvist, Room 104": the state names the administration record. */
export const reportTitle = (id: PdfReportId, resident: string, state: StateConfig) =>
  `${lookupValue('pdfReports', id)!.replace('MAR', stateLabel(state, 'mar', 'abbreviation'))} - ${resident}`;

/** `mar_report-Harold-Lindqvist-Room-104-2026-01-31.pdf` */
export function generateFileName(id: PdfReportId, resident: string, today: string) {
  // Keeps the lookup's own name, so unlike the title it does not vary with the state.
  const name = lookupValue('pdfReports', id)!.toLowerCase().replaceAll(' ', '_');
  // A run of separators counts as one: "Room 104, B" gives `Room-104-B`.
  return `${[name, ...resident.split(/[\s,/\\]+/), today].join('-')}.pdf`;
}
