import { isHeldAt } from '../../../core/doses/pauses';
import { plannedDoses } from '../../../core/doses/replaced';
import { versionsInForce } from '../../../core/doses/versions-in-force';
import { Block, Column, heading, note, table, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import { about } from './mar';
import { loadMedications, MedicationDetails, medicationTitle } from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

/** All versions, because a change may be planned for one of the days. Those on hold have their doses marked. */
const prescribed = { statusId: { $in: ['active', 'hold'] } };
const EMPTY_ROWS = 5;

/** A sheet to fill in by hand, also for days whose doses are not planned yet: it follows the prescriptions. */
export const manualMedSheet: Report = async (context, config) => {
  const sections = config.activeSubReports;
  const medications = sections.length ? await loadMedications(context, prescribed) : [];
  const draw = { routineManualMeds: routine, prnManualMeds: asNeeded };
  return [
    ...reportHead(context, 'MANUAL MED SHEET', config),
    ...sections.flatMap((section) =>
      (draw[section.id as keyof typeof draw] ?? (() => []))(context, medications, section, config),
    ),
  ];
};

function routine(
  context: ReportContext,
  medications: readonly MedicationDetails[],
  section: ResidentReportConfigVM,
  { dateRange }: ResidentReportConfigVM,
): Block[] {
  const { startDate, endDate } = dateRange!;
  const planned = [...versionsOf(medications).values()].flatMap((versions) =>
    plannedDoses(versions, startDate, endDate).map(({ scheduledFor, schedule, version }) => ({
      ...{ medicationScheduleId: schedule.id, scheduledFor, version },
    })),
  );
  const due = medications.flatMap((medication) => {
    const doses = planned.filter(({ version }) => version === medication);
    return doses.length ? { medication, doses } : [];
  });
  return [
    heading('Routine Medications'),
    { text: 'Blank: due     X: not due     H: on hold' },
    ...(due.length ? [] : [note('No routine medications are due on these days')]),
    ...due.flatMap(({ medication, doses }) => {
      const rows = rowsOf(medication, doses, context, ({ scheduledFor }) => ({
        text: isHeldAt(medication, scheduledFor) ? 'H' : '\n ',
      }));
      const [first, ...others] = calendars(medication, rows, dateRange!);
      const details = about(context, medication, section.getOptionValue('showSimplified'));
      return [
        together(medicationTitle(medication), ...details, first),
        ...others.map((block) => together(medicationTitle(medication), block)),
      ];
    }),
  ];
}

function versionsOf(medications: readonly MedicationDetails[]) {
  const byBatch = new Map<string, MedicationDetails[]>();
  for (const one of medications) byBatch.set(one.batchId, [...(byBatch.get(one.batchId) ?? []), one]);
  return byBatch;
}

function asNeeded(
  context: ReportContext,
  medications: readonly MedicationDetails[],
  section: ResidentReportConfigVM,
  { dateRange }: ResidentReportConfigVM,
): Block[] {
  const titles = ['Given At', 'Given By', 'Reason', 'Response', 'Response At', 'Response By', 'Response Notes'];
  const columns = titles.map((name): Column<null> => [name, () => '\n ']);
  const { startDate, endDate } = dateRange!;
  const all = [...versionsOf(medications).values()].flatMap((versions) =>
    versionsInForce(versions, +startDate, +endDate).flatMap(({ version }) => (version.isPrn ? version : [])),
  );
  return [
    heading('PRN Medications'),
    ...(all.length ? [] : [note('No PRN Medications')]),
    ...all.map((medication) => {
      const { table: drawn } = table('', columns, Array<null>(EMPTY_ROWS).fill(null));
      const empty = { table: { ...drawn, headerRows: 1, body: drawn.body.slice(1) }, layout: 'grid' };
      const details = about(context, medication, section.getOptionValue('showSimplified'));
      return together(medicationTitle(medication), ...details, empty);
    }),
  ];
}
