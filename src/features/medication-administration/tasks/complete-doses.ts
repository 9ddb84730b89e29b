import { computed, Signal } from '@angular/core';
import { loader, Loader } from '../../../data/loading/loader';
import { ResidentMedicationTasksPageActions } from '../../../store/medication-administration/medication-pass';
import type { MedicationTaskGraph } from './task';

const isComplete = ({ medication, prescribedFrom: begun }: MedicationTaskGraph) => !!medication && !!begun;
/** A newer version may have replaced what was prepared. */
const isOld = ({ medication, currentState }: MedicationTaskGraph) => currentState === 'pop' && !medication?.active;

/**
 * The doses that a page can show. The medication rounds load them without medications and schedules, so a page shows
 * none before it has loaded these. Not one by one either: rows must not move under a finger.
 *
 * The newest version of a prescription has perhaps no dose here yet, but one that was prepared before belongs to it as soon
 * as that is undone. So this loads all versions where they matter.
 */
export function completeDoses(
  doses: () => readonly MedicationTaskGraph[],
  { state }: Loader,
): Signal<readonly MedicationTaskGraph[]> {
  loader('medications', () => {
    const changed = state() === 'ready' ? doses().filter((dose) => !isComplete(dose) || isOld(dose)) : [];
    const $in = [...new Set(changed.map(({ medicationBatchId }) => medicationBatchId))].sort();
    const query = { batchId: { $in }, $eager: { schedules: true } };
    return $in.length ? ResidentMedicationTasksPageActions.getMedications({ params: { query } }) : [];
  });
  return computed(() => (state() === 'ready' || doses().every(isComplete) ? doses() : []));
}
