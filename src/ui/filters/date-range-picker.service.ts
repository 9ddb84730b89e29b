import { computed, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import {
  DateRangeFilterValue,
  dateRangeFilterToQuery,
  getDateRangeFilterLabel,
  normalizeDateRangeFilter,
} from '../../core/time/date-range-filter';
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

  readonly dateRange = computed(() => normalizeDateRangeFilter(this.params(), this.ft));
  readonly label = computed(() => getDateRangeFilterLabel(this.dateRange()));

  /** Resolves to the chosen range. It is also written to the URL, unless the caller opts out. */
  async openPicker(
    event: Event | undefined,
    {
      dateRange = this.dateRange(),
      submitText = 'Submit',
    }: { dateRange?: DateRangeFilterValue; submitText?: string } = {},
    skipNavigation = false,
  ) {
    const sections = { dateRange: {} };
    const chosen = await this.filters.ask(event, { title: 'Date Range', sections, filters: { dateRange }, submitText });
    if (chosen && !skipNavigation) {
      const queryParams = dateRangeFilterToQuery(chosen.dateRange);
      const path = this.router.url.replace(/[?#].*/, '');
      this.router
        .navigate([path], { queryParams })
        .catch((error) => logger.error('Failed to put the date range into the URL', { error }));
    }
    return chosen?.dateRange;
  }

  /** For links to pages that show the same days: "type=preset&preset=past30Days&..." */
  getQueryString() {
    const params = Object.entries(dateRangeFilterToQuery(this.dateRange()));
    return params.map(([name, value]) => `${name}=${value}`).join('&');
  }
}
