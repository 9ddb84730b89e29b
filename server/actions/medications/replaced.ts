import { replacementOf as replacementAmong, type Replacement as Of } from '../../../src/core/doses/replaced.ts';
import type { MedicationSchedule, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { versionsOf } from './in-force.ts';

export type Replacement = Of<MedicationSchedule>;

/** How a later version of the prescription replaces a dose that was planned by an earlier one. */
export function replacementOf(call: Call, task: MedicationTask): Replacement | undefined {
  const versions = versionsOf(call, task.medicationBatchId);
  const own = versions.find(({ id }) => id === task.medicationId);
  return own && replacementAmong(task.scheduledFor, own, versions, call.now().zoneName!, task.medicationScheduleId);
}
