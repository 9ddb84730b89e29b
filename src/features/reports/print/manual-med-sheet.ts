/*
 * Prints sheets on which staff record doses by hand: a calendar for each routine medication, and
 * an empty table for each one given as needed. Medications are loaded once and handed to both
 * sections. The routine part merges the doses on record with those computed from the prescriptions
 * for later days, then marks each cell. The as-needed part works out which versions are in force
 * from now on, and prints their dose, hold and limits above blank rows.
 */
import { DateTime } from 'luxon';
import { isLogDependencyDose } from '../../../core/doses/dose';
import { doseLines, holdText } from '../../../core/doses/dose-lines';
import { instructedStrength } from '../../../core/doses/package-strength';
import { isEndedAt, isHeldAt } from '../../../core/doses/pauses';
import { givenOf, plannedDoses } from '../../../core/doses/replaced';
import { versionsInForce } from '../../../core/doses/versions-in-force';
import { Block, Column, fact, facts, heading, headline, none, table, together } from './blocks';
import { calendars, doseToTake, rowsOf } from './calendar';
import { about, record } from './mar';
import { loadDoses, Task } from './mar-doses';
import { loadMedications, MedicationDetails, medicationTitle, versionsOf } from './medication-details';
import { givenLately, limitsOf } from './prn-limits';
import { Report, ReportContext, reportHead } from './report-context';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';

const EMPTY_ROWS = 5;

type Section = (
  context: ReportContext,
  medications: readonly MedicationDetails[],
  section: ResidentReportConfigVM,
  config: ResidentReportConfigVM,
) => Promise<Block[]>;

/** A sheet to fill in by hand, also for days whose doses are not planned yet: it follows the prescriptions. */
export const manualMedSheet: Report = async (context, config) => {
  const sections = config.activeSubReports;
  // Without a chosen section nothing is loaded and only the head is printed. The instructions are
  // extended here so that both sections show the same text.
  const medications = (sections.length ? await loadMedications(context, {}) : []).map(withOwnTablets);
  const draw: Partial<Record<string, Section>> = { routineManualMeds: routine, prnManualMeds: asNeeded };
  const drawn = await Promise.all(sections.map((one) => draw[one.id]?.(context, medications, one, config) ?? []));
  return [...reportHead(context, 'MANUAL MED SHEET', config), ...drawn.flat()];
};

/** "With packages of 10 mg: One tablet", if those at hand have 5 mg. */
function withOwnTablets(medication: MedicationDetails): MedicationDetails {
  // Without such a strength the medication stays as it is; otherwise a copy is returned and the
  // loaded one isn't changed.
  const strength = instructedStrength(medication, [{ strength: medication.strengthAtHand }]);
  return strength
    ? { ...medication, instructions: `With packages of ${strength}: ${medication.instructions}` }
    : medication;
}

/**
 * The doses of a prescription. Where the server has planned them, nothing else is due: it knows what was given before a
 * change, and when the resident was away.
 */
function dosesOf(
  versions: readonly MedicationDetails[],
  all: readonly Task[],
  since: DateTime,
  until: DateTime,
  now: DateTime,
) {
  const tasks = all.filter(({ medicationId }) => versions.some(({ id }) => id === medicationId));
  // Computed doses count only after this moment: the end of today or the last dose on record,
  // whichever is later. If today is the 10th and the last task is on the 14th at 20:00, computed
  // doses up to then are dropped and the later ones added. With no tasks, they start on the 11th.
  const plannedUntil = Math.max(+now.endOf('day'), ...tasks.map(({ scheduledFor }) => Date.parse(scheduledFor)));
  // These look like tasks in the state "created" but have no mars or amounts. Code that reads the
  // entries of a dose, such as cellOf, must not be given one.
  const later = plannedDoses(versions, since, until, givenOf(versions, tasks)).flatMap(
    ({ scheduledFor, schedule, version }) =>
      Date.parse(scheduledFor) > plannedUntil
        ? {
            medicationId: version.id,
            medicationScheduleId: schedule.id,
            scheduledFor,
            currentState: 'created' as const,
          }
        : [],
  );
  return [...tasks, ...later];
}

const routine: Section = async (context, medications, section, { dateRange }) => {
  const { startDate, endDate } = dateRange!;
  // whoever fills in the sheet must see what was given already
  const { tasks, cellOf, performers } = await loadDoses(context, dateRange!);
  const all = [...versionsOf(medications).values()].flatMap((versions) =>
    dosesOf(versions, tasks, startDate, endDate, context.now),
  );
  // Doses are matched to the exact version they belong to, and a version without any in these days
  // gets no calendar.
  const due = medications.flatMap((medication) => {
    const doses = all.filter(({ medicationId }) => medicationId === medication.id);
    return doses.length ? { medication, doses } : [];
  });
  return [
    heading('Routine Medications'),
    headline({ text: 'Blank: due     X: not due     G: given     P: prepared     O: omitted     H: on hold' }),
    ...(due.length ? [] : [none('No routine medications are due on these days')]),
    ...due.flatMap(({ medication, doses }) => {
      // A dose that is still open is left blank for writing, even if its time has passed, or shows
      // H if it was on hold at that time. Testing for "created" first also keeps the computed
      // doses away from cellOf.
      const rows = rowsOf(medication, doses, context, (dose) =>
        dose.currentState === 'created'
          ? { text: isHeldAt(medication, dose.scheduledFor) ? 'H' : '\n ' }
          : cellOf(dose, medication),
      );
      // Only doses on record are used for the initials, since the computed ones have no entries to
      // look through.
      const own = tasks.filter(({ medicationId }) => medicationId === medication.id);
      const isSimplified = section.getOptionValue('showSimplified');
      return record(
        context,
        medication,
        isSimplified,
        calendars(medication, rows, dateRange!, doseToTake),
        performers(own),
      );
    }),
  ];
};

const asNeeded: Section = async (context, medications, section, { dateRange }) => {
  const titles = ['Given At', 'Given By', 'Reason', 'Response', 'Response At', 'Response By', 'Response Notes'];
  const columns = titles.map((name): Column<null> => [name, () => '\n ']);
  const { startDate, endDate } = dateRange!;
  // what another version has replaced by now can't be given any more
  const begins = DateTime.min(DateTime.max(startDate, context.now), endDate);
  const all = [...versionsOf(medications).values()].flatMap((versions) =>
    versionsInForce(versions, +begins, +endDate).flatMap(({ version: medication, from }) => {
      // The later of begins and the start of this version. A version that began earlier gives a
      // negative difference, which is raised to 0; one that starts two days after begins moves it
      // by those two days.
      const since = begins.plus(Math.max(0, from - +begins));
      if (!medication.isPrn || isEndedAt(medication, +since)) return [];
      const hold = holdText(medication, since);
      // also until when: nothing else on paper stops it once it is taken daily
      const { today, later } = doseLines(versions, since);
      // The hold is printed in bold above the facts, so its line is taken out here, or it would
      // appear twice.
      const doses = [...today, ...later].filter((line) => line !== hold).join('\n');
      return { medication, versions, hold: hold.replace('on hold', 'ON HOLD'), doses };
    }),
  );
  // Promise.all keeps the order, so given[index] below belongs to the same medication as
  // all[index].
  const given = await Promise.all(all.map(({ medication, versions }) => givenLately(context, medication, versions)));
  return [
    heading('PRN Medications'),
    ...(all.length ? [] : [none('No PRN Medications')]),
    ...all.map(({ medication, hold, doses }, index) => {
      // fill is needed because array methods such as map skip the holes of a bare Array(5), and
      // the blank rows would have no cells.
      const { table: drawn } = table('', columns, Array<null>(EMPTY_ROWS).fill(null));
      // The first row of the body is cut off, and headerRows is set to 1 to fit what remains.
      const empty = { table: { ...drawn, headerRows: 1, body: drawn.body.slice(1) }, layout: 'grid' };
      // rules stand one below the other, across the page
      const dose = fact('Dose', doses.replaceAll('; ', ';\n'));
      const limits = [fact('Limits', limitsOf(medication)), fact('Last Given', given[index])];
      const said = isLogDependencyDose(medication.dose) ? [dose, facts(3, limits)] : [facts(3, [dose, ...limits])];
      const details = about(context, medication, section.getOptionValue('showSimplified'));
      const held = hold ? [{ text: hold, bold: true, fontSize: 10, margin: [0, 0, 0, 2] }] : [];
      return together(medicationTitle(medication), ...held, ...said, ...details, empty);
    }),
  ];
};
