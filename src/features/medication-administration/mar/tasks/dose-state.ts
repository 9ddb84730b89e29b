/*
 * A button that shows the recorded state of a dose and lets the user pick another. A click opens
 * the state picker of the task manager, and the chosen state goes to `DoseMover`, which asks,
 * checks and sends. The component doesn't change the task itself: the status is derived from the
 * `task` input and the facility's current time.
 */
import { booleanAttribute, Component, computed, inject, input, signal } from '@angular/core';
import { VrmIcon } from '../../../../ui/components/icon';
import { FacilityRulesService } from '../../tasks/facility-rules';
import { MedicationTaskManager } from '../../tasks/medication-task-manager';
import type { MedicationTaskGraph } from '../../tasks/task';
import { DoseMover, RecordPage } from './dose-mover';
import { recordedStatusOf } from './task-history';

/** Shows the state of a dose and lets the user correct it. */
@Component({
  selector: 'vrm-dose-state',
  imports: [VrmIcon],
  template: `
    <button
      type="button"
      [attr.aria-busy]="isMoving() || null"
      [attr.aria-label]="status().text + '. Change state'"
      (click)="ask($event)"
    >
      <span class="state" [class]="'state-' + status().state" [class.round]="!showLabel()">
        <vrm-icon [name]="status().icon" />
        @if (showLabel()) {
          {{ status().text }}
        }
      </span>
    </button>
  `,
  styles: `
    button {
      display: grid;
      place-items: center;
      min-width: var(--vrm-target);
      min-height: var(--vrm-target);
      padding: 0;
      border: 0;
      border-radius: var(--vrm-round-full);
      background: none;
      cursor: pointer;
    }
    button[aria-busy] {
      opacity: 0.5;
    }
    .state {
      align-items: center;
      min-height: 40px;
      padding: 0 var(--vrm-4) 0 var(--vrm-3);
      border-radius: var(--vrm-round-full);
      font: var(--vrm-label);
    }
    .round {
      justify-content: center;
      width: 40px;
      padding: 0;
    }
  `,
})
export class VrmDoseState {
  readonly task = input.required<MedicationTaskGraph>();
  /** The page that it is used on. */
  readonly page = input.required<RecordPage>();
  /**
   * Without the label only the icon is visible, but the button's aria-label still names the state.
   */
  readonly showLabel = input(false, { transform: booleanAttribute });

  private readonly manager = inject(MedicationTaskManager);
  private readonly mover = inject(DoseMover);
  private readonly rules = inject(FacilityRulesService).current;
  /**
   * True from the choice until the move has ended, including its dialogs. It dims the button and
   * marks it as busy.
   */
  protected readonly isMoving = signal(false);
  /**
   * Depends on the time as well as on the task, so it is derived again when `now` moves on.
   */
  protected readonly status = computed(() => recordedStatusOf(this.task(), this.rules().now));

  protected async ask(event: Event) {
    // Kept before waiting, so the choice applies to the dose that the picker was opened for, even
    // if the input changes meanwhile.
    const task = this.task();
    const state = await this.manager.openStatePicker(task, event);
    // Checked after the picker, because the button stays clickable during a move. A second choice
    // made then is dropped.
    if (!state || this.isMoving()) return;
    this.isMoving.set(true);
    // `finally` releases the button after a failed or cancelled move too.
    await this.mover.move(task, state, this.page()).finally(() => this.isMoving.set(false));
  }
}
