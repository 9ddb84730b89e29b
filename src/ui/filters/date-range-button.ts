import { booleanAttribute, Component, computed, inject, input, model, output } from '@angular/core';
import {
  DateRangeFilterValue,
  getDateRangeFilterLabel,
  normalizeDateRangeFilter,
  StoredDateRange,
} from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { VrmIcon } from '../components/icon';
import { DateRangePickerService } from './date-range-picker.service';

/**
 * Shows the selected date range and lets the user change it. The range is stored in the page's URL, or with
 * `noQueryParams` only in `[(dateRange)]`. With `disableDefaultClick` the page handles the click itself.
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
  /** The range that the page shows, if it doesn't follow from the URL alone: the one chosen last. */
  readonly dateRange = model<StoredDateRange | DateRangeFilterValue>();
  /** The range if nothing was chosen. Use the same one for `recordFilters`. */
  readonly defaultPreset = input<DateRangePresetId>();
  readonly noQueryParams = input(false, { transform: booleanAttribute });
  readonly disableDefaultClick = input(false, { transform: booleanAttribute });
  readonly dateRangeChanged = output<DateRangeFilterValue>();

  private readonly ft = inject(FacilityTimeService);
  private readonly picker = inject(DateRangePickerService);
  private readonly shown = computed(() => {
    const range = this.dateRange();
    const defaultPreset = this.defaultPreset();
    if (!range && !this.noQueryParams()) return this.picker.dateRange(defaultPreset);
    return normalizeDateRangeFilter(range, this.ft, defaultPreset);
  });
  protected readonly label = computed(() => getDateRangeFilterLabel(this.shown()));

  protected async open(event: Event) {
    if (this.disableDefaultClick()) return;
    const question = { dateRange: this.shown(), defaultPreset: this.defaultPreset() };
    const chosen = await this.picker.openPicker(event, question, this.noQueryParams());
    if (!chosen) return;
    if (this.dateRange() || this.noQueryParams()) this.dateRange.set(chosen);
    this.dateRangeChanged.emit(chosen);
  }
}
