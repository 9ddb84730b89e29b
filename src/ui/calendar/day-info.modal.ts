/*
 * Lists the records of the day it is given and hands the chosen one back through
 * `frame.close(record)`. The month calendar loads it on demand, waits for that result and emits it
 * as a click on the record. The frame's own close button passes nothing, so the caller must expect
 * undefined.
 */
import { Component, inject, input } from '@angular/core';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmModalFrame } from '../overlay/modal-frame';
import { VerimoModal } from '../overlay/verimo-modal';
import { FacilityDateTimePipe } from '../pipes/date-pipes';
import { CalendarDay, CalendarRecord } from './calendar-view';

/** Lists everything on one day. Closes with the record that was chosen. */
@Component({
  selector: 'vrm-calendar-day-info-modal',
  imports: [FacilityDateTimePipe, VrmModalFrame, VrmPlaceholder],
  template: `
    @let day = dayRecords();
    <vrm-modal-frame [title]="day.date | facilityDateTime: 'DATE_MED_FULL'" (closeClicked)="frame.close()">
      <ul class="rows">
        @for (record of day.records; track $index) {
          <li>
            <button type="button" class="row" (click)="frame.close(record)">
              <span class="row-text">
                <b>{{ record.label }}</b>
                <span>{{ record.date | facilityDateTime: 'TIME_12' }}</span>
              </span>
            </button>
          </li>
        } @empty {
          <li><vrm-placeholder icon="calendar-range" title="No entries for this day" /></li>
        }
      </ul>
    </vrm-modal-frame>
  `,
})
export default class VrmCalendarDayInfoModal {
  /**
   * The month calendar passes this by name, as the key `dayRecords` of its inputs, so both must be
   * renamed together.
   */
  readonly dayRecords = input.required<CalendarDay>();
  protected readonly frame = inject<VerimoModal<CalendarRecord>>(VerimoModal);
}
