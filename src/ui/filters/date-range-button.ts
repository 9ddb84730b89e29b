import { booleanAttribute, Component, computed, inject, input, model, output } from '@angular/core';
import {
  DateRangeFilterValue,
  getDateRangeFilterLabel,
  normalizeDateRangeFilter,
  StoredDateRange,
} from '../../core/time/date-range-filter';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmIcon } from '../components/icon';
import { DateRangePickerService } from './date-range-picker.service';

/**
 * Shows the selected date range and lets the user change it. The range is stored in the page's URL, or in
 * `[(dateRange)]`. With `disableDefaultClick` the page handles the click itself.
 */
@Component({
  selector: 'vrm-date-range-filter-button',
  imports: [VrmIcon],
  template: `
    <button type="button" class="button button-choice" (click)="open($event)">
      <vrm-icon name="calendar-range" />
      {{ label() }}
    </button>
  `,
})
export class VrmDateRangeFilterButtonComponent {
  readonly dateRange = model<StoredDateRange | DateRangeFilterValue>();
  readonly disableDefaultClick = input(false, { transform: booleanAttribute });
  readonly dateRangeChanged = output<DateRangeFilterValue>();

  private readonly ft = inject(FacilityTimeService);
  private readonly picker = inject(DateRangePickerService);
  private readonly own = computed(() => {
    const range = this.dateRange();
    return range && normalizeDateRangeFilter(range, this.ft);
  });
  protected readonly label = computed(() => {
    const own = this.own();
    return own ? getDateRangeFilterLabel(own) : this.picker.label();
  });

  protected async open(event: Event) {
    if (this.disableDefaultClick()) return;
    const own = this.own();
    const chosen = await this.picker.openPicker(event, { dateRange: own }, !!own);
    if (!chosen) return;
    if (own) this.dateRange.set(chosen);
    this.dateRangeChanged.emit(chosen);
  }
}
