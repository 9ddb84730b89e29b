/*
 * Shows the name, time and instructions of a care task above a form, with a notice if the
 * instructions have changed. The input identifies the task and the store supplies its latest
 * version, so an open form doesn't go on showing outdated instructions. The template and the
 * notice both read that joined version.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { CareTaskGraph, CareTasksSelectors } from '../../../store/care/care';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { newInstructions } from '../public/new-instructions';

/** The care task, shown above the forms that record it. */
@Component({
  selector: 'vrm-care-task-summary-card',
  imports: [FacilityDateTimePipe, VrmCalloutComponent],
  template: `
    @let task = current();
    <b>{{ task.carePlanItem?.name }}</b>
    <span class="soft">
      {{ task.scheduledFor | facilityDateTime: (task.isAllDay ? 'DAY_DATE' : 'DAY_DATE_TIME') }}
      @if (task.isAllDay) {
        (All Day)
      }
    </span>
    @if (hasNewInstructions(task)) {
      <vrm-callout type="info">The instructions have changed since you opened this form.</vrm-callout>
    }
    @if (task.carePlanItem?.instructions; as instructions) {
      <p class="prose-plain">{{ instructions }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-1);
      overflow-wrap: anywhere;
    }
    b {
      font: var(--vrm-label);
    }
  `,
})
export class VrmCareTaskSummaryCardComponent {
  readonly careTask = input.required<CareTaskGraph>();

  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectEntities);
  private readonly join = this.store.selectSignal(CareTasksSelectors.selectGraphOf);
  /** With instructions that a colleague has changed since the form opened. */
  protected readonly current = computed(() => {
    const stored = this.tasks()[this.careTask().id];
    // `join` is read inside the computed so that a new join function also refreshes the card, even
    // if the task entity itself is unchanged. A task that the store doesn't hold is shown as it
    // was passed in.
    return stored ? this.join()(stored) : this.careTask();
  });
  /**
   * Functions are passed instead of values because the required input can't be read yet while the
   * fields are initialised.
   */
  protected readonly hasNewInstructions = newInstructions(
    () => [this.current()],
    () => 'form',
  );
}
