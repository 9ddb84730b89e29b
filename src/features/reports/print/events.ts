/*
 * Draws the sections that are active in the configuration, in their order there, below a common
 * head. The requests of all sections start together, and each section goes through `permitted`
 * with its name. Appointments and medical events are printed as tables, whereas incident reports
 * are only counted here, by a query that is exported so that others can find the same ones.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { Appointment, IncidentReport, MedicalEvent } from '../../../data/entities/records';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';
import { Block, Column, heading, none, table } from './blocks';
import { permitted, Report, ReportContext, reportHead, Source } from './report-context';

/** Appointments, medical events and incident reports. Only what prints is requested. */
export const events: Report = async (context, config) => {
  const range = { $between: utcTexts(config.dateRange!) };
  // Functions rather than promises: a request starts only when its section is called for. The keys
  // must match the ids of the sections; one without an entry here prints nothing.
  const draw: Record<string, (section: ResidentReportConfigVM) => Promise<Block[]>> = {
    appointments: () => appointments(context, range),
    medicalEvents: (section) => medicalEvents(context, range, section),
    incidentReports: () => incidentReports(context, config),
  };
  // Calling `draw` starts the request at once, without waiting for the section before.
  // `Promise.all` still returns the results in the order of the sections, whichever request ends
  // first.
  const sections = config.activeSubReports.flatMap((section) => {
    const blocks = draw[section.id]?.(section);
    return blocks ? permitted(section.name, blocks) : [];
  });
  return [...reportHead(context, 'EVENTS REPORT', config), ...(await Promise.all(sections)).flat()];
};

/**
 * The parameter is named after the field it filters, so it goes into the query as it is. The
 * newest appointment comes first.
 */
async function appointments(context: ReportContext, startAt: object) {
  const { at } = context;
  const found = await context.own<Appointment>('appointments', { startAt, $sort: { startAt: -1 } });
  const columns: Column<Appointment>[] = [
    ['Title', ({ title }) => title],
    ['Start Time', (one) => at(one.startAt), 110],
    ['End Time', ({ endAt }) => at(endAt), 110],
    ['Description', ({ description }) => description],
  ];
  return [table('Appointments', columns, found)];
}

async function medicalEvents(context: ReportContext, occurredAt: object, section: ResidentReportConfigVM) {
  const { at, day, staffName } = context;
  // The option holds a flag for each type id, such as `{ a: true, b: false }`, which becomes `$in:
  // ['a']`.
  const types = Object.entries<boolean>(section.getOptionValue('types') ?? {});
  const typeId = { $in: types.filter(([, isChecked]) => isChecked).map(([id]) => id) };
  // With no type checked nothing is requested, and the table prints its line for no records.
  const found = typeId.$in.length
    ? await context.own<MedicalEvent>('medicalEvents', { occurredAt, typeId, $sort: { occurredAt: -1 } })
    : [];
  const columns: Column<MedicalEvent>[] = [
    ['Title', ({ name }) => name],
    ['Type', (one) => lookupValue('medicalEventTypes', one.typeId)],
    ['Date Occurred', (one) => at(one.occurredAt)],
    ['Date Returned', ({ dateReturned }) => day(dateReturned)],
    ['Observed By', ({ observerId }) => staffName(observerId)],
    ['Description', ({ notes }) => notes],
  ];
  return [table('Medical Events', columns, found)];
}

/**
 * What happened to a resident in the range of the events, whenever it was written up. Those that are counted are attached.
 */
export const findIncidentReports = (source: Source, residentId: string, { dateRange }: ResidentReportConfigVM) =>
  source.find<IncidentReport>('incidentReports', {
    $joinRelation: { incidentReportResidents: true },
    'incidentReportResidents.residentId': residentId,
    occurredAt: { $between: utcTexts(dateRange!) },
    $sort: { occurredAt: 1 },
  });

async function incidentReports({ source, resident, isWithFiles }: ReportContext, config: ResidentReportConfigVM) {
  // Only the number is used; the contents of the reports aren't printed here.
  const { length } = await findIncidentReports(source, resident.id, config);
  const where = isWithFiles ? 'See Attached.' : 'Not included here.';
  const found = `${length} ${length > 1 ? 'Incident Reports' : 'Incident Report'} found. ${where}`;
  // `none` marks the section as empty for `isEmpty`, while a count is plain text and makes the
  // sheet worth printing. One report reads "1 Incident Report found.", followed by where to look.
  return [heading('Incident Reports'), length ? { text: found } : none('No incident reports found.')];
}
