/*
 * Builds one cell for each day of the shown month and opens a list of the day when a cell is
 * pressed. `days` pairs each date with all its records; the template cuts them to what fits, while
 * the list receives the full set. A record can't be pressed in the cell itself, so `recordClicked`
 * fires only after the user has picked one in the list.
 */
import { Component, computed, inject, output } from '@angular/core';
import { BREAKPOINT_QUERIES } from '../../core/constants/breakpoints';
import { counted } from '../../core/helpers/plural';
import { OverlayService } from '../overlay/overlay.service';
import { CalendarDay, CalendarRecord, CalendarView } from './calendar-view';

/** The most records that fit into a cell. The day view shows all. */
const MOST = 3;

/** Shows a month. Its first day is in the first column. */
@Component({
  selector: 'vrm-month-calendar',
  template: `
    @for (day of days().slice(0, 7); track $index) {
      <div class="weekday" aria-hidden="true">
        <span class="wide">{{ day.date.toFormat('EEE') }}</span>
        <span class="narrow">{{ day.date.toFormat('EEEEE') }}</span>
      </div>
    }
    @for (day of days(); track $index) {
      <button
        type="button"
        [attr.aria-current]="isToday(day.date) ? 'date' : null"
        [attr.aria-label]="day.date.toFormat('EEEE, MMMM d') + ', ' + counted(day.records.length, 'record')"
        (click)="open(day)"
      >
        <span class="number">{{ day.date.day }}</span>
        @for (record of day.records.slice(0, MOST); track $index) {
          <span class="chip wide" [class]="record.color || 'plain'">{{ record.label }}</span>
        }
        @if (day.records.length > MOST) {
          <span class="more wide">{{ day.records.length - MOST }} more</span>
        }
        @if (day.records.length) {
          <i class="narrow"></i>
        }
      </button>
    }
  `,
  styleUrls: ['./chip.css', './month-calendar.css'],
})
export class VrmMonthCalendarComponent<Bag = unknown> extends CalendarView<Bag> {
  readonly dayClicked = output<CalendarDay<Bag>>();
  private readonly overlays = inject(OverlayService);
  protected readonly MOST = MOST;
  protected readonly counted = counted;

  protected readonly days = computed((): CalendarDay<Bag>[] => {
    const first = this.shownDay().startOf('month');
    // There are no cells for neighboring months: March gives indexes 0 to 30 and so the 1st to the
    // 31st.
    return Array.from({ length: first.daysInMonth! }, (_, index) => {
      // Luxon adds calendar days, not 24 hours, so each date stays at the start of its day when
      // the clocks change within the month.
      const date = first.plus({ days: index });
      return { date, records: this.recordsOn(date) };
    });
  });

  /**
   * Tells the page about the day first, without waiting for the list to open or close.
   */
  protected async open(day: CalendarDay<Bag>) {
    this.dayClicked.emit(day);
    const load = () => import('./day-info.modal');
    const inputs = { dayRecords: day };
    // Decided at each press, so a resized window gets the form that suits it then: a small modal
    // if the `md` query matches, otherwise a sheet.
    const record = matchMedia(BREAKPOINT_QUERIES.md).matches
      ? await this.overlays.showModalSingleton<CalendarRecord<Bag>>(load, inputs, { size: 'sm' })
      : await this.overlays.showSheetModal<CalendarRecord<Bag>>(load, inputs);
    // Closing the list without a choice gives no record and so no event.
    if (record) this.recordClicked.emit(record);
  }
}
