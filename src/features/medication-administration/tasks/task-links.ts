import type { MedicationTask } from '../../../data/entities/records';

/** Links to the details of a dose and of its medication. */
export function taskLinksOf({ id, residentId, medicationBatchId }: MedicationTask) {
  const medication = ['/dashboard/medications/residents', residentId, medicationBatchId];
  return { medication: [...medication, 'info'], details: [...medication, 'tasks', id] };
}
