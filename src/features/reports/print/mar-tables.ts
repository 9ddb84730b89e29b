/*
 * Builds the tables that stand beside the calendars: doses given in an unusual way, amounts that a
 * range or a reading decided, and omissions. Each dose is first joined with its last entry and
 * with the version and schedule it was prescribed by. Given doses are then compared with the
 * prescribed time and amount, for which the linked readings have to be loaded first. Omissions
 * need no such comparison and go straight into their rows.
 */
import { satisfyDose } from '../../../core/doses/checks';
import { isLogDependencyDose, isValueDose } from '../../../core/doses/dose';
import { doseInForce } from '../../../core/doses/dose-in-force';
import { medicationDose, medicationStrength } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { logDetails, type LogTypeId } from '../../../core/logs/log-types';
import type { MedicationSchedule, ResidentLog } from '../../../data/entities/records';
import { Column, table } from './blocks';
import { byReading } from './calendar';
import { LAST_STEP, lastMar, Task } from './mar-doses';
import { amountContext, amountText, MedicationDetails, titleOf } from './medication-details';
import { ifPermitted, ReportContext } from './report-context';

const HOUR = 3_600_000;

/** The readings that doses were given by. A corrected one may say another dose. */
async function readingsFor(context: ReportContext, given: readonly { task: Task; schedule?: MedicationSchedule }[]) {
  // Each log type has a table of its own, so the task ids are grouped by type and each type takes
  // one query. Doses that don't depend on a reading are left out.
  const idsByType = new Map<LogTypeId, string[]>();
  for (const { task, schedule } of given)
    if (isLogDependencyDose(schedule?.dose))
      idsByType.set(schedule.dose.type, [...(idsByType.get(schedule.dose.type) ?? []), task.id]);
  const found = await Promise.all(
    [...idsByType].map(([type, ids]) =>
      ifPermitted(context.own<ResidentLog>(logDetails[type].table, { medicationTaskId: { $in: ids } })),
    ),
  );
  // Readings the user may not see count as absent. If several logs point to the same task, the
  // last one in the results is kept.
  return new Map(found.flatMap((logs) => logs ?? []).map((log) => [log.medicationTaskId, log]));
}

/**
 * Doses that were given at another time than scheduled, or whose amount isn't the prescribed one, or no longer. Where the
 * prescription leaves the amount to a range or a reading, a table of its own names it.
 */
export async function exceptions(context: ReportContext, tasks: readonly Task[], all: readonly MedicationDetails[]) {
  const { at, signed } = context;
  const given = tasks.flatMap((task) => {
    // Only doses in the state "pass" count as given. One without its entry, or whose medication
    // isn't in the list, appears in neither table.
    const entry = task.currentState === 'pass' ? lastMar(task) : undefined;
    const { medication, schedule } = prescriptionOf(task, all);
    return entry && medication ? { task, given: entry, medication, schedule } : [];
  });
  const readings = await readingsFor(context, given);
  const isAsPrescribed = ({ task, given: { performedAt }, medication, schedule }: (typeof given)[number]) => {
    // A note on the amount is enough to make a dose an exception. The hour applies both ways and
    // includes its end: for 08:00, 07:00 and 09:00 are on time, 09:01 is not.
    if (task.amountNotes || Math.abs(Date.parse(performedAt) - Date.parse(task.scheduledFor)) > HOUR) return false;
    // The status is overridden because the medication may have another one by now, while the
    // question is what was prescribed for this dose.
    const { dose } = doseInForce(schedule, { ...medication, statusId: 'active' }, readings.get(task.id));
    const allowEmpty = isFixed(schedule);
    // With no dose in force there is nothing to compare with, so the dose goes to the exceptions.
    // A result from satisfyDose means that the amounts don't fit.
    return (
      !!dose && !satisfyDose(task.amounts, dose, amountContext(medication, schedule?.doseMeasurementId), { allowEmpty })
    );
  };
  const usual = given.filter(isAsPrescribed);
  const columns: Column<(typeof given)[number]>[] = [
    ['Scheduled For', ({ task }) => at(task.scheduledFor), 100],
    ['Given At', ({ given }) => at(given.performedAt), 100],
    ['Given By', ({ given }) => signed(given.performedBy, null, given.editedBy), 90],
    ['Medication', ({ medication }) => ({ text: titleOf(medication), bold: true })],
    [
      'Amount',
      ({ task, medication, schedule }) =>
        amountText(task.amounts, amountContext(medication, schedule?.doseMeasurementId)),
      65,
    ],
    ['Notes', ({ task }) => task.amountNotes],
  ];
  // The two tables never share a dose, and one that was given as prescribed with a fixed amount is
  // in neither.
  const tables = {
    'Given at Another Time or Amount': given.filter((one) => !usual.includes(one)),
    'Amounts Given by Range or Reading': usual.filter(({ schedule }) => !isFixed(schedule)),
  };
  return Object.entries(tables).flatMap(([name, rows]) => (rows.length ? table(name, columns, rows) : []));
}
/**
 * Also false if there is no schedule or it has no dose.
 */
const isFixed = (schedule: MedicationSchedule | undefined) => !!schedule?.dose && isValueDose(schedule.dose);

/** The version of the medication that a dose belongs to, with its schedule. */
function prescriptionOf(task: Task, all: readonly MedicationDetails[]) {
  // If no version matches, both parts are undefined. Given doses are then skipped, but omissions
  // keep their row, with a dash for the medication and the dose.
  const medication = all.find(({ id }) => id === task.medicationId);
  return { medication, schedule: medication?.schedules.find(({ id }) => id === task.medicationScheduleId) };
}

export function omissions({ at, signed }: ReportContext, tasks: readonly Task[], all: readonly MedicationDetails[]) {
  const rows = tasks.flatMap((task) => {
    // Covers doses omitted outright as well as those omitted in part, since LAST_STEP leads all
    // three states to "omit".
    const omission = LAST_STEP[task.currentState] === 'omit' ? lastMar(task) : undefined;
    return omission ? { task, omission, ...prescriptionOf(task, all) } : [];
  });
  const columns: Column<(typeof rows)[number]>[] = [
    ['Task Date', ({ task }) => at(task.scheduledFor), 62],
    ['Omitted Date', ({ omission }) => at(omission.performedAt), 62],
    ['Omitted By', ({ omission }) => signed(omission.performedBy, null, omission.editedBy), 62],
    ['Medication', ({ medication }) => ({ text: medication ? titleOf(medication) : '-', bold: true })],
    ['Strength', ({ medication }) => medication && medicationStrength(medication), 50],
    [
      'Dose',
      ({ task, omission, medication, schedule }) => {
        if (!medication) return '-';
        const context = amountContext(medication, schedule?.doseMeasurementId);
        const omitted = amountText(omission.omittedMedication?.amounts ?? [], context);
        // With 1 tablet omitted and 2 tablets on the task, the cell reads "1 tablet of 2 tablets".
        // If both texts are the same, the whole dose was omitted and the amount stands alone.
        const taken = amountText(task.amounts, context);
        // the rest was swallowed
        if (omitted && taken && omitted !== taken) return `${omitted} of ${taken}`;
        // Without a recorded omitted amount, the prescribed dose is shown instead, and a dash if
        // there is no schedule to take it from.
        if (omitted || !schedule) return omitted || '-';
        return isLogDependencyDose(schedule.dose) ? byReading(schedule.dose) : medicationDose(schedule, medication);
      },
      50,
    ],
    ['Reason', ({ omission }) => lookupValue('omittedMedicationReasons', omission.omittedMedication?.reasonId), 55],
    ['Notes', ({ omission }) => omission.omittedMedication?.notes],
  ];
  return table('Omitted Medications', columns, rows);
}
