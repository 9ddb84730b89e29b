import { Component, computed, input, linkedSignal, output } from '@angular/core';
import type { DateInput } from '../../core/time/facility-time';
import { VrmSegment } from '../components/segments';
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
  { id: 'month', name: 'Month', unit: 'months', format: 'MONTH_YEAR' },
  { id: 'week', name: 'Week', unit: 'weeks', format: 'MONTH_YEAR' },
  { id: 'day', name: 'Day', unit: 'days', format: 'DAY_LONG_DATE_LONG' },
] as const;

/**
 * Shows dated records by month, week or day, in the facility's time zone. The page provides the records and handles
 * clicks.
 */
@Component({
  selector: 'vrm-calendar',
  imports: [
    VrmDateFilterHeaderComponent,
    VrmDayCalendarComponent,
    VrmMonthCalendarComponent,
    VrmSegment,
    VrmWeekCalendarComponent,
  ],
  template: `
    @let shown = view();
    <div class="card">
      <vrm-segment label="View" [options]="VIEWS" [(value)]="type" />
      <vrm-date-filter-header
        [date]="date()"
        [dateFormat]="shown.format"
        [moveBy]="shown.unit"
        (dateChange)="date.set($event)"
      />
      @switch (type()) {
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
    vrm-segment {
      max-width: var(--vrm-column);
      margin: 0 auto var(--vrm-2);
    }
  `,
})
export class VrmCalendarComponent<Bag = unknown> {
  readonly records = input<readonly CalendarRecord<Bag>[]>([]);
  readonly filters = input<CalendarFilters>({ calendarType: 'month' });
  /**
   * Comes from the month view only; the week and day views have no click on a whole day.
   */
  readonly dayClicked = output<CalendarDay<Bag>>();
  readonly recordClicked = output<CalendarRecord<Bag>>();

  protected readonly VIEWS = VIEWS;
  /** The page sets the first view. After that the user chooses. */
  protected readonly type = linkedSignal<CalendarFilters, CalendarFilters['calendarType']>({
    source: this.filters,
    // `before` is undefined only at the first computation. If the user has chosen 'week' and the
    // page then sends filters with 'month', the value stays 'week'.
    computation: ({ calendarType }, before) => before?.value ?? calendarType,
  });
  /**
   * The ids in VIEWS cover each possible type, so the search can't come up empty. A new type needs
   * an entry there and a case in the template.
   */
  protected readonly view = computed(() => VIEWS.find(({ id }) => id === this.type())!);
  /**
   * Unlike the view, this starts over with each new `filters` object, even one with the same date,
   * and the user's moves are dropped.
   */
  protected readonly date = linkedSignal<DateInput | null | undefined>(() => this.filters().date);
}
