import { Component, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { LogTypeId } from '../../../core/logs/log-types';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { RouterSelectors } from '../../../data/session/router.state';
import { VrmIcon } from '../../../ui/components/icon';
import { ReportOpener } from '../../reports/public/report-opener';

/** Prints the logs of one type: asks for the days, and opens them as a report. For a `page-action` place. */
@Component({
  selector: 'vrm-print-logs-button',
  imports: [VrmIcon],
  template: `
    <button type="button" class="icon-button" aria-label="Print logs" (click)="print($event)">
      <vrm-icon name="printer-outline" />
    </button>
  `,
})
export class VrmPrintLogsButtonComponent {
  readonly logTypeId = input.required<LogTypeId>();
  readonly residentId = input.required<string | undefined>();
  /** The days that are offered first: those of the page. */
  readonly dateRange = input<DateRangeFilterValue>();

  private readonly query = inject(Store).selectSignal(RouterSelectors.selectQueryParams);
  private readonly reports = inject(ReportOpener);

  print(event?: Event) {
    const behaviors = String(this.query()['behaviors'] ?? '')
      .split(',')
      .filter(Boolean);
    const params = { residentId: this.residentId(), logTypeId: this.logTypeId(), activeBehaviorIds: behaviors };
    return this.reports.open('resident-logs', params, { event, dateRange: this.dateRange() });
  }
}
