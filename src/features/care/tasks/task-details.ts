/*
 * Presents a single care task by deriving its display values from the input: time, state label,
 * signature label, omission reason and whether it was missed. These are computed signals, so they
 * follow when the parent passes a newer task. Unlike the summary card of the forms, it doesn't
 * look up the task in the store; the parent has to keep the input current. The possible states and
 * their labels come from `CareTaskManager`.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { CareTaskGraph, isMissed } from '../../../store/care/care';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmRecordEntry } from '../../../ui/record/record-entry';
import { VrmRecordResident } from '../../../ui/record/record-resident';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmStateButtonComponent } from '../../../ui/states/state-button';
import { VrmLogCardComponent } from '../../logs/public/log-card';
import { CareTaskManager, CareTaskState } from '../public/care-task-manager';
import { newInstructions } from '../public/new-instructions';
import { timeOf } from './care-task-time';

/**
 * Has one entry for each state, so the lookup in `by` needs no fallback. An open task has nobody
 * to name and gets an empty label.
 */
const BY = { scheduled: '', completed: 'Completed By', omitted: 'Omitted By' };

/** One care task: what is to be done, its state, its logs, and who did it. */
@Component({
  selector: 'vrm-care-task-details',
  imports: [
    FacilityDateTimePipe,
    VrmCalloutComponent,
    VrmInfoBlockComponent,
    VrmLogCardComponent,
    VrmRecordEntry,
    VrmRecordResident,
    VrmStateButtonComponent,
  ],
  templateUrl: './task-details.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vrm-2) var(--vrm-4);
    }
    .about {
      flex: 1 1 14rem;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    h2 {
      font: var(--vrm-title);
    }
    vrm-info-block {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
  `,
})
export class VrmCareTaskDetails {
  readonly task = input.required<CareTaskGraph>();
  /**
   * Hands a state to the parent. The class has no method of its own that changes the task.
   */
  readonly stateChange = output<CareTaskState>();

  protected readonly manager = inject(CareTaskManager);
  private readonly ft = inject(FacilityTimeService);
  /**
   * The second function returns the id of the task, which changes if the parent passes another
   * task to the same component.
   */
  protected readonly hasNewInstructions = newInstructions(
    () => [this.task()],
    () => this.task().id,
  );
  protected readonly isMissed = computed(() => isMissed(this.task(), this.ft));
  protected readonly states = computed(() => this.manager.getButtonStates(this.task()));
  /**
   * The label is taken from the button states, so the two can't differ in wording. It is undefined
   * if no button state has the id of the current state.
   */
  protected readonly state = computed(() => this.states().find(({ id }) => id === this.task().currentState)?.label);
  /**
   * An all-day task stored at 12:02 AM facility time reads 'All Day, Task 2' if its schedule has
   * several times, and otherwise 'All Day'.
   */
  protected readonly time = computed(() => timeOf(this.task(), this.ft));
  protected readonly by = computed(() => BY[this.task().currentState]);
  protected readonly reason = computed(() =>
    lookupValue('careTaskOmittedReasons', this.task().careTaskOmittedReasonId),
  );
}
