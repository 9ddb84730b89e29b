import { satisfyDose } from '../../../core/doses/checks';
import { isValueDose } from '../../../core/doses/dose';
import { medicationDose, medicationStrength } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import type { MedicationSchedule } from '../../../data/entities/records';
import { Column, table } from './blocks';
import { LAST_STEP, lastMar, Task } from './mar-doses';
import { amountContext, amountText, MedicationDetails, titleOf } from './medication-details';
import { ReportContext } from './report-context';

const HOUR = 3_600_000;

/** Doses that were given at another time than scheduled, or whose amount the schedule does not say, or no longer. */
export function exceptions({ at, signed }: ReportContext, tasks: readonly Task[], all: readonly MedicationDetails[]) {
  const isAsPrescribed = (
    { amounts }: Task,
    medication: MedicationDetails,
    { dose, doseMeasurementId }: MedicationSchedule,
  ) =>
    !!dose &&
    isValueDose(dose) &&
    !satisfyDose(amounts, dose, amountContext(medication, doseMeasurementId), { allowEmpty: true });
  const rows = tasks.flatMap((task) => {
    const given = task.currentState === 'pass' ? lastMar(task) : undefined;
    const { medication, schedule } = prescriptionOf(task, all);
    if (!given || !medication) return [];
    const isOffTime = Math.abs(Date.parse(given.performedAt) - Date.parse(task.scheduledFor)) > HOUR;
    const isPlain = !task.amountNotes && schedule && isAsPrescribed(task, medication, schedule);
    return isOffTime || !isPlain ? { task, given, medication, schedule } : [];
  });
  const columns: Column<(typeof rows)[number]>[] = [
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
  return rows.length ? [table('Given at Another Time or Amount', columns, rows)] : [];
}

/** The version of the medication that a dose belongs to, with its schedule. */
function prescriptionOf(task: Task, all: readonly MedicationDetails[]) {
  const medication = all.find(({ id }) => id === task.medicationId);
  return { medication, schedule: medication?.schedules.find(({ id }) => id === task.medicationScheduleId) };
}

export function omissions({ at, signed }: ReportContext, tasks: readonly Task[], all: readonly MedicationDetails[]) {
  const rows = tasks.flatMap((task) => {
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
      ({ omission, medication, schedule }) => {
        if (!medication) return '-';
        const context = amountContext(medication, schedule?.doseMeasurementId);
        const taken = amountText(omission.omittedMedication?.amounts ?? [], context);
        return taken || (schedule ? medicationDose(schedule, medication) : '-');
      },
      50,
    ],
    ['Reason', ({ omission }) => lookupValue('omittedMedicationReasons', omission.omittedMedication?.reasonId), 55],
    ['Notes', ({ omission }) => omission.omittedMedication?.notes],
  ];
  return table('Omitted Medications', columns, rows);
}
