/*
 * Shows the states a dose can be put into as buttons and closes the modal with the id of the
 * chosen one. The list is computed from the task and the current facility rules, so it follows
 * changes to either while the picker is open. Nothing is recorded here: whoever opened the modal
 * gets the id and has to act on it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { FacilityRulesService } from './facility-rules';
import { REFUSALS, StateChoice, statesOf } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/** Lists the states of a dose, with the reason if one isn't possible. Closes with the id of the chosen one. */
@Component({
  selector: 'vrm-medication-task-state-picker',
  imports: [VrmIcon],
  template: `
    @for (state of states(); track state.id) {
      <button
        type="button"
        [attr.aria-current]="state.isCurrent || null"
        [class]="'step step-' + state.step"
        [class.done]="state.isCurrent"
        [disabled]="!!state.refusal"
        (click)="choose(state)"
      >
        @if (state.isCurrent) {
          <vrm-icon name="check" />
        }
        <span>
          {{ state.label }}
          @if (state.refusal; as refusal) {
            <small>{{ reasons[refusal] }}</small>
          }
        </span>
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-2);
      padding: var(--vrm-4);
    }
    span {
      text-transform: uppercase;
    }
    small {
      display: block;
      font: var(--vrm-small);
      text-transform: none;
    }
  `,
})
export default class VrmMedicationTaskStatePickerComponent {
  readonly task = input.required<MedicationTaskGraph>();
  private readonly rules = inject(FacilityRulesService).current;
  private readonly shown = inject<VerimoModal<StateChoice['id']>>(VerimoModal);
  /**
   * Makes the texts available to the template, which looks them up by the refusal of a state.
   */
  protected readonly reasons = REFUSALS;
  protected readonly states = computed(() => statesOf(this.task(), this.rules()));

  constructor() {
    this.shown.nameBy(() => 'Change state');
  }

  /** The current state can't be chosen, but a recorded log can be removed. */
  protected choose({ id, isCurrent }: StateChoice) {
    // A refused state needs no check here because its button is disabled. Tapping "Given" on a
    // given dose does nothing, while a current log closes with `log`, which then stands for its
    // removal.
    if (!isCurrent || id === 'log') this.shown.close(id);
  }
}
