import { computed, Directive, inject, input, output } from '@angular/core';
import type { DateTime } from 'luxon';
import type { DateInput } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';

/** Something that happens at a certain time. `id` and `bag` are for the page, which gets them back on a click. */
export interface CalendarRecord<Bag = unknown> {
  label: string;
  date: DateInput;
  /** Class names for its ground and its text, such as `state-given` of `pieces.css`. */
  color?: string;
  id?: string;
  bag?: Bag;
}
export interface CalendarDay<Bag = unknown> {
  /** The first moment of the day in the facility. */
  date: DateTime;
  records: readonly CalendarRecord<Bag>[];
}

const slotOf = (day: DateTime, hour: number) => `${day.toISODate()} ${hour}`;

/** What all views share: which day they show, and which records belong to which day and hour of the facility. */
@Directive()
export abstract class CalendarView<Bag = unknown> {
  readonly records = input<readonly CalendarRecord<Bag>[]>([]);
  /** Read as the header reads it. Without one it is today. */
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
      // by what the clock shows: one night of the year has an hour twice, another one lacks it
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
