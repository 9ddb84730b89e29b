import { doseLines } from '../../../core/doses/dose-lines';
import { isHeldAt } from '../../../core/doses/pauses';
import { plannedDoses } from '../../../core/doses/replaced';
import { versionsInForce } from '../../../core/doses/versions-in-force';
import { Block, Column, fact, heading, headline, note, table, together } from './blocks';
import { calendars, rowsOf } from './calendar';
import { about, record } from './mar';
import { loadDoses } from './mar-doses';
import { loadMedications, MedicationDetails, medicationTitle, versionsOf } from './medication-details';
import { Report, ReportContext, reportHead } from './report-context';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

/** All versions, because a change may be planned for one of the days. Those on hold have their doses marked. */
const prescribed = { statusId: { $in: ['active', 'hold'] } };
const EMPTY_ROWS = 5;

/** A sheet to fill in by hand, also for days whose doses are not planned yet: it follows the prescriptions. */
export const manualMedSheet: Report = async (context, config) => {
  const sections = config.activeSubReports;
  const medications = sections.length ? await loadMedications(context, prescribed) : [];
  // whoever fills in the sheet must see what was given already
  const doses = await loadDoses(context, config.dateRange!, { currentState: { $ne: 'created' } });
  const draw = { routineManualMeds: routine(doses), prnManualMeds: asNeeded };
  return [
    ...reportHead(context, 'MANUAL MED SHEET', config),
    ...sections.flatMap((section) =>
      (draw[section.id as keyof typeof draw] ?? (() => []))(context, medications, section, config),
    ),
  ];
};

const routine =
  ({ tasks, cellOf, performers }: Awaited<ReturnType<typeof loadDoses>>): typeof asNeeded =>
  (context, medications, section, { dateRange }) => {
    const { startDate, endDate } = dateRange!;
    const idOf = (dose: { medicationScheduleId: string; scheduledFor: string }) =>
      `${dose.medicationScheduleId} ${Date.parse(dose.scheduledFor)}`;
    const recorded = new Map(tasks.map((task) => [idOf(task), task]));
    const planned = [...versionsOf(medications).values()].flatMap((versions) =>
      plannedDoses(versions, startDate, endDate).map(({ scheduledFor, schedule, version }) => ({
        medicationScheduleId: schedule.id,
        scheduledFor,
        medicationId: version.id,
      })),
    );
    const isPlanned = new Set(planned.map(idOf));
    const all = [...planned, ...tasks.filter((task) => !isPlanned.has(idOf(task)))];
    const due = medications.flatMap((medication) => {
      const doses = all.filter(({ medicationId }) => medicationId === medication.id);
      return doses.length ? { medication, doses } : [];
    });
    return [
      heading('Routine Medications'),
      headline({ text: 'Blank: due     X: not due     G: given     P: prepared     O: omitted     H: on hold' }),
      ...(due.length ? [] : [note('No routine medications are due on these days')]),
      ...due.flatMap(({ medication, doses }) => {
        const rows = rowsOf(medication, doses, context, (dose) => {
          const task = recorded.get(idOf(dose));
          return task ? cellOf(task) : { text: isHeldAt(medication, dose.scheduledFor) ? 'H' : '\n ' };
        });
        const own = tasks.filter(({ medicationId }) => medicationId === medication.id);
        const isSimplified = section.getOptionValue('showSimplified');
        return record(context, medication, isSimplified, calendars(medication, rows, dateRange!), performers(own));
      }),
    ];
  };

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
    versionsInForce(versions, +startDate, +endDate).flatMap(({ version: medication, from }) => {
      if (!medication.isPrn) return [];
      // also until when: nothing else on paper stops it once it is taken daily
      const { today, later } = doseLines(versions, startDate.plus(Math.max(0, from - +startDate)));
      return { medication, doses: [...today, ...later].join('\n') };
    }),
  );
  return [
    heading('PRN Medications'),
    ...(all.length ? [] : [note('No PRN Medications')]),
    ...all.map(({ medication, doses }) => {
      const { table: drawn } = table('', columns, Array<null>(EMPTY_ROWS).fill(null));
      const empty = { table: { ...drawn, headerRows: 1, body: drawn.body.slice(1) }, layout: 'grid' };
      const details = about(context, medication, section.getOptionValue('showSimplified'));
      return together(medicationTitle(medication), fact('Dose', doses), ...details, empty);
    }),
  ];
}
