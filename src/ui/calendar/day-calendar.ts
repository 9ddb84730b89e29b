/*
 * Shows one day by giving the hour table a list with a single entry, which makes it leave out the
 * column heads.
 */
import { Component, computed } from '@angular/core';
import { CalendarView } from './calendar-view';
import { VrmCalendarHours } from './hours';

@Component({
  selector: 'vrm-day-calendar',
  imports: [VrmCalendarHours],
  template: `<vrm-calendar-hours [days]="days()" [records]="records()" (recordClicked)="recordClicked.emit($event)" />`,
})
export class VrmDayCalendarComponent<Bag = unknown> extends CalendarView<Bag> {
  protected readonly days = computed(() => [this.shownDay()]);
}
