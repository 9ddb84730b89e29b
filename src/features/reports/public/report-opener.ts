import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { LookupId } from '../../../core/lookups/lookups';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { DateRangePickerService } from '../../../ui/filters/date-range-picker.service';

interface Days {
  /** The click, to show the dates beside it. */
  event?: Event;
  /** The days that are offered first. */
  dateRange?: DateRangeFilterValue;
}

/** Opens the reports of a resident, for the PDF buttons of all pages. */
@Injectable({ providedIn: 'root' })
export class ReportOpener {
  private readonly picker = inject(DateRangePickerService);
  private readonly router = inject(Router);

  /** With `days`, it first asks for the days of the report. */
  async open(reportId: LookupId<'pdfReports'>, params: Record<string, unknown>, days?: Days) {
    const range = days && (await this.picker.openPicker(days.event, { ...days, submitText: 'View' }, true));
    if (days && !range) return;
    const dates = range && { startDate: range.startDate.toISODate(), endDate: range.endDate.toISODate() };
    await this.router.navigate(['/view-report'], { queryParams: { reportId, ...params, ...dates } });
  }
}
