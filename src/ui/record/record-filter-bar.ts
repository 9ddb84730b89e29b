/*
 * Puts a filter button beside a label for the chosen days. It keeps no filters of its own: the
 * parent supplies them and responds to `asked`.
 */
import { Component, computed, input, output } from '@angular/core';
import { DateRangeFilterValue, getDateRangeFilterLabel } from '../../core/time/date-range-filter';
import { VrmFilterButtonComponent } from '../filters/filter-button';

/** Shows the date range of the record and opens the filters. */
@Component({
  selector: 'vrm-record-filter-bar',
  imports: [VrmFilterButtonComponent],
  template: `
    <vrm-filter-button [defaultFilters]="defaults()" [filters]="filters()" (click)="asked.emit($event)" />
    <span class="soft">{{ days() }}</span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
      margin-bottom: var(--vrm-3);
    }
  `,
})
export class VrmRecordFilterBar {
  readonly filters = input.required<{ dateRange: DateRangeFilterValue }>();
  readonly defaults = input.required<object>();
  readonly asked = output<Event>();

  /**
   * Derived from `filters`, so the label changes as soon as the parent passes another range.
   */
  protected readonly days = computed(() => getDateRangeFilterLabel(this.filters().dateRange));
}
