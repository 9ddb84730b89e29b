import { computed, Directive, inject, input, output } from '@angular/core';
import type { DateTime } from 'luxon';
import type { DateInput } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';

/** An event with a time. `id` and `bag` are passed back to the page on a click. */
export interface CalendarRecord<Bag = unknown> {
  label: string;
  date: DateInput;
  /** Class names for its background and text, such as `state-given` of `pieces.css`. */
  color?: string;
  id?: string;
  bag?: Bag;
}
export interface CalendarDay<Bag = unknown> {
  /** The start of the day in the facility's time zone. */
  date: DateTime;
  records: readonly CalendarRecord<Bag>[];
}

const slotOf = (day: DateTime, hour: number) => `${day.toISODate()} ${hour}`;

/** What all calendar views share: the day they show, and the records of each day and hour. */
@Directive()
export abstract class CalendarView<Bag = unknown> {
  readonly records = input<readonly CalendarRecord<Bag>[]>([]);
  /** Parsed like the date in the header. Defaults to today. */
  readonly date = input<DateInput | null>();
  readonly recordClicked = output<CalendarRecord<Bag>>();

  protected readonly ft = inject(FacilityTimeService);
  protected readonly shownDay = computed(() => this.ft.createDate(this.date()));

  private readonly placed = computed(() => {
    const placed = new Map<string, CalendarRecord<Bag>[]>();
    const place = (slot: string, record: CalendarRecord<Bag>) =>
      placed.set(slot, [...(placed.get(slot) ?? []), record]);
    for (const record of this.records()) {
      const here = this.ft.convertDateTime(record.date);
      place(here.toISODate()!, record);
      // by clock time, because one night of the year has an hour twice and another one lacks it
      place(slotOf(here, here.hour), record);
    }
    return placed;
  });

  protected recordsOn(day: DateTime, hour?: number) {
    return this.placed().get(hour === undefined ? day.toISODate()! : slotOf(day, hour)) ?? [];
  }

  protected isToday(day: DateTime) {
    return day.toISODate() === this.ft.today();
  }
}
