/*
 * Shows the schedules of a medication one below the other, numbered from 1, with days, times, dose
 * and period. The template walks through the medication's schedules and calls daysOf and doseOf
 * for the texts that need more than a pipe. It reads from its input and changes nothing, and a
 * medication without schedules gets a callout instead.
 */
import { Component, input } from '@angular/core';
import { medicationDose } from '../../../core/doses/texts';
import { counted } from '../../../core/helpers/plural';
import { WEEKDAYS } from '../../../core/time/weekdays';
import { MedicationSchedule } from '../../../data/entities/records';
import { MedicationVM } from '../../../store/medications/medication-views';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { ConvertFrom24To12FormatPipe, FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';

/** "Every day", "Every 2 weeks" */
const every = (interval: number | null, unit: string) =>
  `Every ${(interval ?? 1) > 1 ? counted(interval!, unit) : unit}`;

/** The schedules of a medication with their doses. */
@Component({
  selector: 'vrm-schedules-card',
  imports: [
    ConvertFrom24To12FormatPipe,
    FacilityDateTimePipe,
    LookupPipe,
    VrmCalloutComponent,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
  ],
  template: `
    <vrm-info-card title="Schedules">
      @for (schedule of medication().schedules; track schedule.id; let index = $index) {
        <h3>Schedule {{ index + 1 }}</h3>
        <vrm-info-card-item label="Days">{{ daysOf(schedule) }}</vrm-info-card-item>
        <vrm-info-card-item label="Times">
          @for (entry of schedule.times; track entry.time) {
            <b class="time">{{ entry.time | convertFrom24To12Format }}</b>
          }
        </vrm-info-card-item>
        <vrm-info-card-item label="Dose Type">{{ schedule.doseTypeId | lookup: 'doseTypes' }}</vrm-info-card-item>
        <vrm-info-card-item label="Dose Amount">
          <b class="dose">
            {{ doseOf(schedule, medication()) || 'N/A' }}
          </b>
        </vrm-info-card-item>
        <vrm-info-card-item label="Start Date & Time">
          {{ schedule.dtstart | facilityDateTime: 'TIMESTAMP' }}
        </vrm-info-card-item>
        <vrm-info-card-item label="End Date & Time">
          {{ (schedule.until | facilityDateTime: 'TIMESTAMP') || 'N/A' }}
        </vrm-info-card-item>
      } @empty {
        <vrm-callout>This medication has no schedule</vrm-callout>
      }
    </vrm-info-card>
  `,
  styles: `
    h3 {
      padding: var(--vrm-3) var(--vrm-4) var(--vrm-2);
      font: var(--vrm-label);
    }
    .time {
      display: inline-block;
      margin-right: var(--vrm-3);
      white-space: nowrap;
    }
    .dose {
      font: var(--vrm-medication);
    }
  `,
})
export class VrmSchedulesCard {
  readonly medication = input.required<MedicationVM>();

  /**
   * Makes the imported function reachable from the template, which can only call members of the
   * class. An empty dose text is shown there as 'N/A'.
   */
  protected readonly doseOf = medicationDose;

  protected daysOf(schedule: MedicationSchedule) {
    // The frequency type decides which fields matter: a daily schedule ignores both intervals, an
    // interval schedule reads dayInterval, and what remains is treated as weekly.
    const { frequencyTypeId, weekInterval, dayInterval } = schedule;
    if (frequencyTypeId === 'daily') return 'Daily';
    // A dayInterval of 3 gives 'Every 3 days', while 1 or null gives 'Every day'.
    if (frequencyTypeId === 'interval') return every(dayInterval, 'day');
    // The schedule carries a flag under each weekday's id. Filtering WEEKDAYS keeps the days in
    // that list's order.
    const days = WEEKDAYS.filter(({ id }) => schedule[id]).map(({ name }) => name);
    // Days and rhythm go on separate lines. With two days flagged and a weekInterval of 2, the
    // first line names both days and the second reads 'Every 2 weeks'.
    return `${days.join(', ')}\n${every(weekInterval, 'week')}`;
  }
}
