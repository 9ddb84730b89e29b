/*
 * Shows the seven days of the shown day's week in the hour table.
 */
import { Component, computed } from '@angular/core';
import { CalendarView } from './calendar-view';
import { VrmCalendarHours } from './hours';

const MONDAY_TO_SUNDAY = [0, 1, 2, 3, 4, 5, 6];

@Component({
  selector: 'vrm-week-calendar',
  imports: [VrmCalendarHours],
  template: `<vrm-calendar-hours [days]="days()" [records]="records()" (recordClicked)="recordClicked.emit($event)" />`,
})
export class VrmWeekCalendarComponent<Bag = unknown> extends CalendarView<Bag> {
  protected readonly days = computed(() => {
    // Luxon's weeks start on Monday in its default setting: Sunday, March 10, 2024 belongs to the
    // week of March 4.
    const monday = this.shownDay().startOf('week');
    return MONDAY_TO_SUNDAY.map((days) => monday.plus({ days }));
  });
}
