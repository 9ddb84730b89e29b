/*
 * Shows a help text about schedules that is fixed except for the name and abbreviation of the
 * record that a medication's tasks make up. These two come from the configuration of the state
 * that the current facility is in, so the text changes with the facility.
 */
import { Component, computed, inject } from '@angular/core';
import { stateConfigOf } from '../../../core/states/state-configs';
import { CurrentFacility } from '../../../store/session/current-facility';

/** Explains schedules, and when to use more than one. */
@Component({
  selector: 'vrm-schedule-help',
  host: { class: 'prose' },
  template: `
    <h3>Configuring Schedules</h3>
    <p>
      Schedules set up the routine of a medication: they decide when its tasks are created. You find the tasks on the
      dashboard under Meds, Routine. All tasks of a medication together make up its {{ mar().name }} ({{
        mar().abbreviation
      }}).
    </p>
    <p>A schedule has three groups of options: when it recurs, at what times of day, and how much is given.</p>
    <h3>Recurrence Rules</h3>
    <p>Every day, on some weekdays, or every few days. Each schedule has a start date. An end date is optional.</p>
    <h3>Times of Day</h3>
    <p>Add as many as you need. Each of them creates a task on every day of the schedule.</p>
    <h3>Dose Information</h3>
    <p>
      How much is given at each time: one value, a range, one of several options, or what follows from a log. A log
      dependency names the log to record first, and rules for when and how much to give: say, 4 units when the blood
      sugar is above 150, and hold it otherwise.
    </p>
    <h3>When to use more than one schedule?</h3>
    <p>
      One is enough most of the time. You need more when the dose, the days, the times or the period change: one dose in
      the first week and another from the second week on are two schedules, one after the other.
    </p>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmScheduleHelp {
  /**
   * Holds the signal and not its present value: reading it here once would tie the text to the
   * facility that was current when the help was opened.
   */
  private readonly facility = inject(CurrentFacility).record;
  /**
   * The state is undefined as long as there is no facility record, and the lookup is made even
   * then. The template reads name and abbreviation without a check, so the lookup has to return a
   * label in that case too.
   */
  protected readonly mar = computed(() => stateConfigOf(this.facility()?.state).mar.label);
}
