import { computed, Signal } from '@angular/core';
import { loader, Loader } from '../../../data/loading/loader';
import { ResidentMedicationTasksPageActions } from '../../../store/medication-administration/medication-pass';
import { isCompleted } from './dose-steps';
import type { MedicationTaskGraph } from './task';

const isComplete = ({ medication, prescribedFrom: begun }: MedicationTaskGraph) => !!medication && !!begun;
/** A newer version may have replaced what is still to be given. */
const isOld = (dose: MedicationTaskGraph) => !isCompleted(dose) && !dose.medication?.active;

/**
 * The doses that a page can show. The medication rounds load them without medications and schedules. These are loaded here,
 * and then all doses appear at once, so that rows don't move under a finger.
 *
 * For open doses of an earlier version, this loads all versions of their prescription: a newer one may have changed them.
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
