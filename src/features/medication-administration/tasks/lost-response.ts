import { effect, inject, Signal, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { classOf } from '../../../data/server/service';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { CurrentFacility } from '../../../store/session/current-facility';
import type { VrmFormModal } from '../../../ui/forms/form-modal';
import { lastStep, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/**
 * Closes a form whose response was lost, once the store shows that it was saved after all. Otherwise, the user would be told
 * that the dose is already recorded, by themselves. Pass the returned function to the request as `onError`.
 */
export function closesOnce(form: Signal<VrmFormModal<any>>, isSaved: () => boolean) {
  const isUnsure = signal(false);
  effect(() => {
    if (isUnsure() && isSaved()) untracked(() => form().close(true));
  });
  return (error: unknown) => isUnsure.set(classOf(error) === 'timeout');
}

/** The same for a step of scheduled doses. */
export function closesIfSaved(
  form: Signal<VrmFormModal<any>>,
  tasks: () => readonly MedicationTaskGraph[],
  step: () => StepId,
) {
  const stored = inject(Store).selectSignal(MedicationTasksSelectors.selectEntities);
  const { me } = inject(CurrentFacility);
  return closesOnce(form, () =>
    tasks().every(({ id }) => {
      const task = stored()[id];
      return task && lastStep(task) === step() && task.updatedBy === me();
    }),
  );
}
