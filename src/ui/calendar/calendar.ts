import { Component, input, linkedSignal, output } from '@angular/core';
import type { DateInput } from '../../core/time/facility-time';
import { VrmDateFilterHeaderComponent } from '../filters/date-header';
import { CalendarDay, CalendarRecord } from './calendar-view';
import { VrmDayCalendarComponent } from './day-calendar';
import { VrmMonthCalendarComponent } from './month-calendar';
import { VrmWeekCalendarComponent } from './week-calendar';

export interface CalendarFilters {
  calendarType: 'month' | 'week' | 'day';
  date?: DateInput | null;
}

/** The title of each view, and how far its arrows move. */
const VIEWS = [
  { type: 'month', unit: 'months', format: 'MONTH_YEAR' },
  { type: 'week', unit: 'weeks', format: 'MONTH_YEAR' },
  { type: 'day', unit: 'days', format: 'DAY_LONG_DATE_LONG' },
] as const;

/**
 * Shows dated records by month, week or day, in the facility's time zone. The page provides the records and handles
 * clicks.
 */
@Component({
  selector: 'vrm-calendar',
  imports: [VrmDateFilterHeaderComponent, VrmDayCalendarComponent, VrmMonthCalendarComponent, VrmWeekCalendarComponent],
  template: `
    @let shown = view();
    <div class="card">
      <div class="segment">
        @for (one of VIEWS; track one.type) {
          <button type="button" [attr.aria-pressed]="one === shown" (click)="view.set(one)">{{ one.type }}</button>
        }
      </div>
      <vrm-date-filter-header
        [date]="date()"
        [dateFormat]="shown.format"
        [moveBy]="shown.unit"
        (dateChange)="date.set($event)"
      />
      @switch (shown.type) {
        @case ('month') {
          <vrm-month-calendar
            [date]="date()"
            [records]="records()"
            (dayClicked)="dayClicked.emit($event)"
            (recordClicked)="recordClicked.emit($event)"
          />
        }
        @case ('week') {
          <vrm-week-calendar [date]="date()" [records]="records()" (recordClicked)="recordClicked.emit($event)" />
        }
        @case ('day') {
          <vrm-day-calendar [date]="date()" [records]="records()" (recordClicked)="recordClicked.emit($event)" />
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    .card {
      padding: var(--vrm-2);
    }
    .segment {
      max-width: var(--vrm-column);
      margin: 0 auto var(--vrm-2);
    }
    .segment button {
      text-transform: capitalize;
    }
  `,
})
export class VrmCalendarComponent<Bag = unknown> {
  readonly records = input<readonly CalendarRecord<Bag>[]>([]);
  readonly filters = input<CalendarFilters>({ calendarType: 'month' });
  readonly dayClicked = output<CalendarDay<Bag>>();
  readonly recordClicked = output<CalendarRecord<Bag>>();

  protected readonly VIEWS = VIEWS;
  /** The page sets the first view. After that the user chooses. */
  protected readonly view = linkedSignal<CalendarFilters, (typeof VIEWS)[number]>({
    source: this.filters,
    computation: ({ calendarType }, before) => before?.value ?? VIEWS.find(({ type }) => type === calendarType)!,
  });
  protected readonly date = linkedSignal<DateInput | null | undefined>(() => this.filters().date);
}
