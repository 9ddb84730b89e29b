/*
 * Checks amounts against the dose that the schedule and its latest log entry call for now, using
 * the app's own dose arithmetic. Amounts come from the caller or, without them, from what is
 * stored for the task. Nothing is returned: a dose that passes just lets the caller go on, and a
 * refusal is a Conflict.
 */
import { Conflict } from '@feathersjs/errors';
import { logDetails } from '../../../src/core/logs/log-types.ts';
import type { MedicationTask, MedicationTaskAmount } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { doseInForce, isLogDependencyDose, satisfyDose } from './dose-arithmetic.ts';
import { nameOf } from './names.ts';

/**
 * Refuses a dose that its log doesn't allow any more: a colleague may have measured again since the giver's phone last
 * heard of it. An amount with a note differs on purpose.
 */
export function checkLog(call: Call, task: MedicationTask, given?: readonly MedicationTaskAmount[]) {
  const { id: medicationTaskId, medicationId, medicationBatchId, medicationScheduleId } = task;
  const [schedule] = call.list('medicationSchedules', { id: medicationScheduleId });
  if (!schedule || !isLogDependencyDose(schedule.dose)) return;
  const { name, table } = logDetails[schedule.dose.type];
  const [log] = call.list(table, { medicationTaskId, $sort: { recordAt: -1 }, $limit: 1 });
  const medication = call.get('medications', medicationId);
  // Decided as if the medication were active, so its own status has no say here. A hold that
  // follows from the log is refused before amountNotes are looked at, so a note can't override it.
  const { status, dose, omitNotes } = doseInForce(schedule, { ...medication, statusId: 'active' }, log);
  if (omitNotes) throw new Conflict(`Hold ${nameOf(medication)}. ${omitNotes}.`);
  const packages = call.list('medicationInventoryItems', { medicationBatchId });
  const context = {
    ...{ medication, doseMeasurementId: schedule.doseMeasurementId },
    inventoryItemsById: Object.fromEntries(packages.map((item) => [item.id, item])),
  };
  const amounts = given ?? call.list('medicationTaskAmounts', { medicationTaskId });
  // A result of satisfyDose is an objection, so nothing returned means that the amounts fit.
  if (status === 'give' && dose && (task.amountNotes || !satisfyDose(amounts, dose, context))) return;
  const why = log ? 'was changed' : 'is missing';
  throw new Conflict(`The ${name.toLowerCase()} for ${nameOf(medication)} ${why}. Check the dose again.`);
}
