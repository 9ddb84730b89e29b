import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { nameAndStrength } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { now } from '../../../core/time/clock';
import {
  MedicationMarsSelectors,
  MedicationTasksSelectors,
} from '../../../store/medication-administration/medication-tasks';
import { CurrentFacility } from '../../../store/session/current-facility';
import { html } from '../../../ui/components/html';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { STEPS } from './changes';
import { dueOf } from '../../../core/time/due';
import { FacilityRulesService } from './facility-rules';
import { lastStep, refusalOf, REFUSALS, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';
import { MedicationTaskVMSelectors } from './task.selectors';

const DID: Record<StepId, string> = { prep: 'prepared', give: 'gave', omit: 'omitted' };

/**
 * Detects changes by colleagues while the user answers a question about doses. Call the returned function when the
 * question opens, and its result when the user has answered. It reports what has changed, and resolves to the doses
 * that haven't. With a step, it also leaves out doses for which that step is no longer possible.
 */
export function concurrentChanges() {
  const store = inject(Store);
  const stored = store.selectSignal(MedicationTasksSelectors.selectEntities);
  const mars = store.selectSignal(MedicationMarsSelectors.selectMarsByTaskId);
  const join = store.selectSignal(MedicationTaskVMSelectors.selectJoin);
  const facility = inject(CurrentFacility);
  const ft = inject(FacilityTimeService);
  const overlay = inject(OverlayService);
  const rules = inject(FacilityRulesService);

  function newsOf({ id, medication }: MedicationTaskGraph, found: ReturnType<typeof stored>, step?: StepId) {
    const present = stored()[id];
    const name = nameAndStrength(medication, 'This medication');
    if (present?.currentState === found[id]?.currentState) {
      const refusal = present && step && refusalOf(join()(present), step, rules.at(now()));
      return refusal && html`${name}: ${REFUSALS[refusal]}.`;
    }
    const last = present && lastStep(present);
    const entry = last && mars()[id]?.[STEPS[last].state];
    const who = entry && facility.staff().find((colleague) => colleague.id === entry.performedBy)?.name;
    return who
      ? html`${who} ${DID[last]} ${name} at ${dueOf(entry.performedAt, ft).time}.`
      : html`${name} has changed in the meantime. Check it before you continue.`;
  }

  return () => {
    const found = stored();
    return async <Task extends MedicationTaskGraph>(tasks: readonly Task[], title: string, step?: StepId) => {
      const news = tasks.map((task) => newsOf(task, found, step));
      const told = news.filter((one) => !!one);
      if (told.length) await overlay.showAlert(told.join(' '), title);
      return tasks.filter((_, at) => !news[at]);
    };
  };
}
