/*
 * Lists a resident's behavior logs, with the filters kept in the query parameters of the URL and
 * not in the component. The parameters are read into signals from which the list and the filter
 * bar are computed, and the answer of the popover is written back by navigating. The loader
 * requests the logs of the chosen days along with the resident's behaviors, which serve as the
 * popover's options and as the default choice.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { dateRangeFilterToQuery } from '../../../core/time/date-range-filter';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import type { BehaviorLog } from '../../../data/entities/records';
import { BehaviorsSelectors, ResidentBehaviorLogPageActions } from '../../../store/logs/behaviors';
import { logActions } from '../../../store/logs/log-events';
import { queryOfDays } from '../../../store/logs/logs-page';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { VrmPrintLogsButtonComponent } from '../public/print-logs-button';
import { VrmLogHistory } from './log-history';
import { logsOfDays } from './logs-of-days';

/** A resident's behavior logs: of all behaviors, or of those in the URL. */
@Component({
  selector: 'vrm-behavior-log-page',
  imports: [VrmLogHistory, VrmPrintLogsButtonComponent, VrmRecordFilterBar],
  host: { class: 'ion-page' },
  template: `
    <vrm-log-history
      empty="No behavior logs for the provided filters."
      type="behavior"
      [back]="defaultHref()"
      [loader]="loader"
      [logs]="logs()"
    >
      <vrm-print-logs-button page-action logTypeId="behavior" [dateRange]="dateRange()" [residentId]="residentId()" />
      <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="filter($event)" />
    </vrm-log-history>
  `,
})
export default class VrmBehaviorLogPage {
  readonly defaultHref = input.required<string>();

  private readonly popover = inject(FilterPopover);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(BehaviorsSelectors.selectResidentBehaviors);
  private readonly query = this.store.selectSignal(RouterSelectors.selectQueryParams);
  protected readonly residentId = pageParam('residentId');
  protected readonly dateRange = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault('past7Days'),
  );
  /** By id. Without the parameter, all of them. */
  private readonly named = computed(() => {
    // No parameter gives undefined, which means no restriction, and "a,b" gives [a, b]. A
    // parameter without a value gives [], which matches no log; the filter is needed for this,
    // since splitting an empty text yields one empty entry.
    const { behaviors } = this.query();
    return behaviors === undefined ? undefined : String(behaviors).split(',').filter(Boolean);
  });

  /**
   * The date range is the one in force, so the defaults can differ from the filters in the
   * behaviors alone.
   */
  protected readonly defaults = computed(() => ({
    behaviors: this.all().map(({ id }) => id),
    dateRange: this.dateRange(),
  }));
  /**
   * A missing parameter falls back to the full list, while an empty list from the URL is kept as a
   * choice of its own.
   */
  protected readonly filters = computed(() => ({
    ...this.defaults(),
    behaviors: this.named() ?? this.defaults().behaviors,
  }));

  private readonly ofDays = logsOfDays(() => 'behavior', this.dateRange);
  /**
   * Tests against `named` and not against `filters`, whose fallback is the list of known
   * behaviors. Otherwise, without the parameter, a log would vanish while that list is still
   * loading, or if its behavior is not in it.
   */
  protected readonly logs = computed(() => {
    const named = this.named();
    return named
      ? (this.ofDays() as readonly BehaviorLog[]).filter(({ behaviorId }) => named.includes(behaviorId))
      : this.ofDays();
  });
  protected readonly loader = loader('behavior logs', ({ params }) => {
    const residentId = params['residentId']!;
    // The query has no condition on the behaviors; that choice is applied in `logs`.
    const query = queryOfDays('behavior', { residentId, dateRange: this.dateRange() });
    return [
      logActions.behavior.get({ params: { query: { ...query, $limit: 100 } } }),
      ResidentBehaviorLogPageActions.getBehaviors({ params: { query: { residentId } } }),
    ];
  });

  protected async filter(event: Event) {
    // Built anew at each click, so the text for an empty list fits the loader's state at that
    // moment: that no behaviors were found is said only once loading is done.
    const sections = {
      behaviors: {
        title: 'Active Behaviors',
        options: () => this.all().map(({ id, name }) => ({ id, name })),
        noOptionsText: this.loader.state() === 'ready' ? 'No behaviors found' : '',
      },
      dateRange: { title: 'Date Range Filters', defaultPreset: 'past7Days' },
    } as const;
    const chosen = await this.popover.ask(event, { sections, filters: this.filters() });
    if (!chosen) return;
    // Joins [a, b] to "a,b", the form that `named` splits again, so an id must not contain a
    // comma.
    const queryParams = { behaviors: chosen.behaviors.join(','), ...dateRangeFilterToQuery(chosen.dateRange) };
    // The empty list of commands keeps the current path, so just the query parameters change.
    await this.router.navigate([], { queryParams });
  }
}
