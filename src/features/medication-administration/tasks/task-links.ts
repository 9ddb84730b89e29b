import type { MedicationTask } from '../../../data/entities/records';

/** Where more is told about a dose, and about its medication. */
export function taskLinksOf({ id, residentId, medicationBatchId }: MedicationTask) {
  const medication = ['/dashboard/medications/residents', residentId, medicationBatchId];
  return { medication: [...medication, 'info'], details: [...medication, 'tasks', id] };
}
