import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { LogTypeId } from '../../../core/logs/log-types';
import { DateRangeFilterValue, dateRangeFilterToQuery } from '../../../core/time/date-range-filter';
import { RouterSelectors } from '../../../data/session/router.state';
import { VrmIcon } from '../../../ui/components/icon';
import { DateRangePickerService } from '../../../ui/filters/date-range-picker.service';

/** Set this with the report viewer's page: until then, the button would lead nowhere. */
const HAS_REPORT_VIEWER: boolean = false;

/** Prints the logs of one type: asks for the days, and opens them as a report. For a `page-action` place. */
@Component({
  selector: 'vrm-print-logs-button',
  imports: [VrmIcon],
  template: `
    @if (isOffered) {
      <button type="button" class="icon-button" aria-label="Print logs" (click)="print($event)">
        <vrm-icon name="printer-outline" />
      </button>
    }
  `,
})
export class VrmPrintLogsButtonComponent {
  readonly logTypeId = input.required<LogTypeId>();
  readonly residentId = input.required<string | undefined>();
  /** The days that are offered first: those of the page. */
  readonly dateRange = input<DateRangeFilterValue>();

  private readonly picker = inject(DateRangePickerService);
  private readonly query = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  private readonly router = inject(Router);
  protected readonly isOffered = HAS_REPORT_VIEWER;

  async print(event?: Event) {
    const range = await this.picker.openPicker(event, { dateRange: this.dateRange(), submitText: 'View' }, true);
    if (!range) return;
    const { startDate, endDate } = dateRangeFilterToQuery(range);
    const behaviors = String(this.query()['behaviors'] ?? '')
      .split(',')
      .filter(Boolean);
    const queryParams = {
      ...{ reportId: 'resident-logs', residentId: this.residentId(), logTypeId: this.logTypeId() },
      ...{ activeBehaviorIds: behaviors, startDate, endDate },
    };
    await this.router.navigate(['/view-report'], { queryParams });
  }
}
