/*
 * Lists the schedules of a care plan item with their frequency, times, start and end. The
 * schedules come in from the parent, and the template turns each one into text through the helpers
 * for frequency and times and the date pipe of the facility. Weekday schedules also get a row of
 * seven letters with the chosen days filled.
 */
import { Component, input } from '@angular/core';
import { WEEKDAYS } from '../../../core/time/weekdays';
import type { CarePlanItemSchedule } from '../../../data/entities/records';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { frequencyOf, timesOf } from './schedule-texts';

/** When the tasks of a care plan item are due. */
@Component({
  selector: 'vrm-care-schedules-card',
  imports: [FacilityDateTimePipe, VrmCalloutComponent, VrmInfoCardComponent, VrmInfoCardItemComponent],
  template: `
    <vrm-info-card [title]="schedules().length === 1 ? 'Schedule' : 'Schedules'">
      @for (schedule of schedules(); track schedule.id; let index = $index) {
        @if (schedules().length > 1) {
          <h3>Schedule {{ index + 1 }}</h3>
        }
        <vrm-info-card-item label="Frequency">
          @if (schedule.frequencyTypeId === 'weekdays') {
            <span class="days">
              @for (day of days; track day.id) {
                <span aria-hidden="true" [class.on]="schedule[day.id]">{{ day.name.charAt(0) }}</span>
                @if (schedule[day.id]) {
                  <span class="unseen">{{ day.long }} </span>
                }
              }
            </span>
          }
          {{ frequencyOf(schedule) }}
        </vrm-info-card-item>
        <vrm-info-card-item label="Times">
          @for (time of timesOf(schedule); track time) {
            <div>{{ time }}</div>
          }
        </vrm-info-card-item>
        <vrm-info-card-item label="Start Date">
          {{ schedule.dtstart | facilityDateTime: 'DATE_MED' }}
        </vrm-info-card-item>
        <vrm-info-card-item label="End Date">{{ schedule.until | facilityDateTime: 'DATE_MED' }}</vrm-info-card-item>
      } @empty {
        <vrm-callout>Without a schedule, no tasks are created.</vrm-callout>
      }
    </vrm-info-card>
  `,
  styles: `
    h3 {
      padding: var(--vrm-3) var(--vrm-4) var(--vrm-2);
      font: var(--vrm-label);
    }
    .days {
      display: grid;
      grid-template-columns: repeat(7, minmax(0, 32px));
    }
    [aria-hidden] {
      display: grid;
      place-items: center;
      width: min(100%, 28px);
      aspect-ratio: 1;
      border-radius: 50%;
      color: var(--vrm-text-soft);
    }
    .on {
      background: var(--vrm-text-soft);
      color: var(--vrm-card);
      font-weight: 650;
    }
  `,
})
export class VrmCareSchedulesCard {
  /**
   * An empty list is a valid input and shows the callout. With a single schedule the title is
   * singular and the numbered headings are left out. The id serves as the track key, so it has to
   * be unique within the list.
   */
  readonly schedules = input.required<readonly CarePlanItemSchedule[]>();
  /**
   * The id of each day is also the name of its flag on the schedule, so schedule[day.id] tells
   * whether the day is chosen. The single letters are hidden from screen readers, which get the
   * long names of the chosen days instead.
   */
  protected readonly days = WEEKDAYS;
  /**
   * Templates can reach nothing but members of the class, so the imported functions are made
   * available here and below.
   */
  protected readonly frequencyOf = frequencyOf;
  protected readonly timesOf = timesOf;
}
