import { computed, Signal } from '@angular/core';
import { loader, Loader } from '../../../data/loading/loader';
import { ResidentMedicationTasksPageActions } from '../../../store/medication-administration/medication-pass';
import type { MedicationTaskGraph } from './task';

const isComplete = ({ medication, begun }: MedicationTaskGraph) => !!medication && !!begun;

/**
 * The doses that a page can show. The medication rounds load them without medications and schedules, so a page shows
 * none before it has loaded these. Not one by one either: rows must not move under a finger.
 *
 * A dose whose preparation is undone belongs to the newest version of its prescription, which had perhaps no dose here
 * before. So this loads what is still missing when the page is ready.
 */
export function completeDoses(
  doses: () => readonly MedicationTaskGraph[],
  { state }: Loader,
): Signal<readonly MedicationTaskGraph[]> {
  loader('medications', () => {
    const missing = state() === 'ready' ? doses().filter((dose) => !isComplete(dose)) : [];
    const $in = [...new Set(missing.map(({ medicationId }) => medicationId))].sort();
    const query = { id: { $in }, $eager: { schedules: true } };
    return $in.length ? ResidentMedicationTasksPageActions.getMedications({ params: { query } }) : [];
  });
  return computed(() => (state() === 'ready' || doses().every(isComplete) ? doses() : []));
}
