import { occurrences } from '../../../core/time/occurrences';
import { Block, Column, heading, note, table, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import { about } from './mar';
import { loadMedications, MedicationDetails, medicationTitle } from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

/** Prescribed now. Those on hold have their doses marked. */
const prescribed = { active: true, statusId: { $in: ['active', 'hold'] } };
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
  const due = medications.flatMap((medication) => {
    const doses = medication.schedules
      .filter(({ isActive }) => isActive)
      .flatMap((schedule) =>
        occurrences(schedule, startDate, endDate).map((scheduledFor) => ({
          medicationScheduleId: schedule.id,
          scheduledFor,
        })),
      );
    return doses.length ? { medication, doses } : [];
  });
  return [
    heading('Routine Medications'),
    { text: 'Blank: due     X: not due     H: on hold' },
    ...(due.length ? [] : [note('No routine medications are due on these days')]),
    ...due.flatMap(({ medication, doses }) => {
      const rows = rowsOf(medication, doses, context, ({ scheduledFor }) => ({
        text: isHeld(medication, scheduledFor) ? 'H' : '\n ',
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

const isHeld = ({ statusId, holdTill }: MedicationDetails, moment: string) =>
  statusId === 'hold' && (!holdTill || moment < holdTill);

function asNeeded(
  context: ReportContext,
  medications: readonly MedicationDetails[],
  section: ResidentReportConfigVM,
): Block[] {
  const titles = ['Given At', 'Given By', 'Reason', 'Response', 'Response At', 'Response By', 'Response Notes'];
  const columns = titles.map((name): Column<null> => [name, () => '\n ']);
  const all = medications.filter(({ isPrn }) => isPrn);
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
