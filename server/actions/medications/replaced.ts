import { replacementOf as replacementAmong, type Replacement as Of } from '../../../src/core/doses/replaced.ts';
import type { MedicationSchedule, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';

export type Replacement = Of<MedicationSchedule>;

/** How a later version of the prescription replaces a dose that was planned by an earlier one. */
export function replacementOf(call: Call, task: MedicationTask): Replacement | undefined {
  const { medicationId, medicationBatchId: batchId, scheduledFor } = task;
  const $eager = { schedules: true } as const;
  const [own] = call.list('medications', { id: medicationId, $eager });
  if (!own || own.active) return undefined;
  const later = call.list('medications', { batchId, version: { $gt: own.version }, $eager });
  return replacementAmong(scheduledFor, own, later, call.now().zoneName!);
}
