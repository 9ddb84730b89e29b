import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import {
  DateRangeFilterValue,
  dateRangeFilterToQuery,
  normalizeDateRangeFilter,
} from '../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../core/time/date-ranges';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { FilterPopover } from './filter-popover';
import { RouteDateSelectors } from './route-dates';

/** Reads the date range in the page's URL, formats it, and lets the user change it. */
@Injectable({ providedIn: 'root' })
export class DateRangePickerService {
  private readonly filters = inject(FilterPopover);
  private readonly ft = inject(FacilityTimeService);
  private readonly router = inject(Router);
  private readonly params = inject(Store).selectSignal(RouteDateSelectors.selectDateRangePickerParams);

  /** The range in the URL. Without one, it is the page's default. */
  dateRange(defaultPreset?: DateRangePresetId) {
    return normalizeDateRangeFilter(this.params(), this.ft, defaultPreset);
  }

  /** Resolves to the chosen range. It is also written to the URL, unless the caller opts out. */
  async openPicker(
    event: Event | undefined,
    {
      defaultPreset,
      dateRange = this.dateRange(defaultPreset),
      submitText = 'Submit',
    }: { defaultPreset?: DateRangePresetId; dateRange?: DateRangeFilterValue; submitText?: string } = {},
    skipNavigation = false,
  ) {
    const sections = { dateRange: { defaultPreset } };
    const answer = await this.filters.ask(event, { title: 'Date Range', sections, filters: { dateRange }, submitText });
    // "Past 7 Days" are others if midnight has passed meanwhile
    const chosen = answer && normalizeDateRangeFilter(answer.dateRange, this.ft, defaultPreset);
    if (chosen && !skipNavigation) {
      const queryParams = dateRangeFilterToQuery(chosen);
      const path = this.router.url.replace(/[?#].*/, '');
      this.router
        .navigate([path], { queryParams })
        .catch((error) => logger.error('Failed to put the date range into the URL', { error }));
    }
    return chosen;
  }

  /** For links to pages that show the same days: "type=preset&preset=past30Days&..." */
  getQueryString(dateRange = this.dateRange()) {
    const params = Object.entries(dateRangeFilterToQuery(dateRange));
    return params.map(([name, value]) => `${name}=${value}`).join('&');
  }
}
