/*
 * Serves the history of whichever log type it is given, with the days as the one filter. Type and
 * range feed two paths: the loader, which requests the logs, and `logs`, which picks the matching
 * ones from the store for display. The range comes from the route, with the past seven days as the
 * default.
 */
import { Component, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { LogId, logActions } from '../../../store/logs/log-events';
import { queryOfDays } from '../../../store/logs/logs-page';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmPrintLogsButtonComponent } from '../public/print-logs-button';
import { VrmLogHistory } from './log-history';
import { logsOfDays } from './logs-of-days';

/** The history page of all types that are filtered only by days. */
@Component({
  selector: 'vrm-log-history-page',
  imports: [VrmDateRangeFilterButtonComponent, VrmLogHistory, VrmPrintLogsButtonComponent],
  host: { class: 'ion-page' },
  template: `
    <vrm-log-history [back]="defaultHref()" [loader]="loader" [logs]="logs()" [type]="type()">
      <vrm-print-logs-button page-action [dateRange]="dateRange()" [logTypeId]="type()" [residentId]="residentId()" />
      <vrm-date-range-filter-button defaultPreset="past7Days" />
    </vrm-log-history>
  `,
  styles: `
    vrm-date-range-filter-button {
      display: block;
      margin-bottom: var(--vrm-3);
    }
  `,
})
export default class VrmLogHistoryPage {
  /**
   * Also the key into `logActions`, so it has to be a type with actions there.
   */
  readonly type = input.required<LogId>();
  readonly defaultHref = input.required<string>();

  private readonly store = inject(Store);
  protected readonly residentId = pageParam('residentId');
  protected readonly dateRange = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault('past7Days'),
  );
  /**
   * Takes the signals themselves and not their values. The list thus follows a change of type or
   * range, and the required input is not read during construction, when it has no value yet and
   * Angular would throw.
   */
  protected readonly logs = logsOfDays(this.type, this.dateRange);
  protected readonly loader = loader('logs', ({ params }) => {
    // Type and range are read when the load runs, so it uses their current values.
    const query = queryOfDays(this.type(), { residentId: params['residentId']!, dateRange: this.dateRange() });
    return logActions[this.type()].get({ params: { query: { ...query, $limit: 100 } } });
  });
}
