import { effect, inject, Signal, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { classOf } from '../../../data/server/service';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { CurrentFacility } from '../../../store/session/current-facility';
import type { VrmFormModal } from '../../../ui/forms/form-modal';
import { lastStep, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/**
 * Closes a form whose response was lost, once the store has what it saved after all. Otherwise, the user would be told that
 * the dose is already recorded, by themselves. Pass the returned function to the request as `onError`.
 */
export function closesIfSaved(form: Signal<VrmFormModal<any>>, saved: () => unknown) {
  const isUnsure = signal(false);
  effect(() => {
    const result = isUnsure() && saved();
    if (result) untracked(() => form().close(result));
  });
  return (error: unknown) => isUnsure.set(classOf(error) === 'timeout');
}

/** Whether the user has taken this step of all the doses, as far as the store knows. */
export function isTaken(tasks: () => readonly MedicationTaskGraph[], step: () => StepId) {
  const stored = inject(Store).selectSignal(MedicationTasksSelectors.selectEntities);
  const { me } = inject(CurrentFacility);
  return () =>
    tasks()
      .map(({ id }) => stored()[id])
      .every((task) => task && lastStep(task) === step() && task.updatedBy === me());
}
