/*
 * Draws a table with a row for each hour and a column for each day, and fills each cell with the
 * records that `recordsOn` finds for that day and hour. The number of days decides the form:
 * several get column heads and a mark on today's column, a single one gets a mark on the current
 * hour's row. The day and week calendars supply the days and pass the clicks on.
 */
import { Component, computed, input } from '@angular/core';
import { DateTime } from 'luxon';
import { CalendarView } from './calendar-view';

/** Always 24 hours, even on days when the clocks change. */
const HOURS = Array.from({ length: 24 }, (_, hour) => ({
  hour,
  label: DateTime.utc(2000, 1, 1, hour).toFormat('h a'),
}));

/** Shows one or more days side by side, hour by hour. */
@Component({
  selector: 'vrm-calendar-hours',
  template: `
    <table [class.week]="isWeek()">
      @if (isWeek()) {
        <thead>
          <tr>
            <th scope="col"><span class="unseen">Hour</span></th>
            @for (day of days(); track $index) {
              <th scope="col" [class.now]="isToday(day)">
                <span class="wide">{{ day.toFormat('EEE') }}</span>
                <span class="narrow">{{ day.toFormat('EEEEE') }}</span>
                <b>{{ day.day }}</b>
              </th>
            }
          </tr>
        </thead>
      }
      <tbody>
        @for (row of HOURS; track row.hour) {
          <tr [class.now]="!isWeek() && isNow(row.hour)">
            <th scope="row">{{ row.label }}</th>
            @for (day of days(); track $index) {
              <td [class.now]="isWeek() && isToday(day)">
                <div class="slot">
                  @for (record of recordsOn(day, row.hour); track $index) {
                    <button
                      type="button"
                      class="chip"
                      [class]="record.color || 'plain'"
                      (click)="recordClicked.emit(record)"
                    >
                      {{ record.label }}
                    </button>
                  }
                </div>
              </td>
            }
          </tr>
        }
      </tbody>
    </table>
  `,
  styleUrls: ['./chip.css', './hours.css'],
})
export class VrmCalendarHours<Bag = unknown> extends CalendarView<Bag> {
  /**
   * Must not be empty, because `isNow` reads the first entry without a check.
   */
  readonly days = input.required<readonly DateTime[]>();
  protected readonly isWeek = computed(() => this.days().length > 1);
  protected readonly HOURS = HOURS;

  /**
   * Called from the template for a single day only, so the first day is the one shown. The date
   * has to match as well, or the same hour would be marked on other days.
   */
  protected isNow(hour: number) {
    // The value isn't used. Reading the signal makes the template depend on it, which reading the
    // time alone would not do.
    this.ft.minute(); // the mark moves with the clock
    return this.isToday(this.days()[0]!) && this.ft.createDateTime().hour === hour;
  }
}
