/*
 * Shows a resident's activity logs, narrowed by days, activity types and single activities. The
 * date range goes into the query of the loader and also cuts the logs in the store; types and
 * activities are applied here afterwards, to the logs that are left. The popover works on a copy
 * of the filters, and its answer is dispatched as one action instead of being kept in the
 * component.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { buildFilterOptions } from '../../../core/filters/merge-filters';
import { lookupIds, lookups, lookupValue } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import { loader } from '../../../data/loading/loader';
import { ActivitiesSelectors } from '../../../store/logs/activities';
import { logActions } from '../../../store/logs/log-events';
import type { LogVM } from '../../../store/logs/log-selectors';
import {
  ActivityLogsFilterModalActions,
  ActivityLogsFilters,
  uiActivityLogsPageFeature,
} from '../../../store/shared/page-filters';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { recordFilters } from '../../../ui/record/record-filters';
import { VrmLogHistory } from './log-history';
import { logsOfDays } from './logs-of-days';

/** The activities and outings that a resident took part in. */
@Component({
  selector: 'vrm-activity-log-page',
  imports: [VrmLogHistory, VrmRecordFilterBar],
  host: { class: 'ion-page' },
  template: `
    <vrm-log-history
      empty="No activity logs for the provided filters."
      type="activity"
      [back]="defaultHref()"
      [loader]="loader"
      [logs]="logs()"
    >
      <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="filter($event)" />
    </vrm-log-history>
  `,
})
export default class VrmActivityLogPage {
  readonly defaultHref = input.required<string>();

  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly activities = this.store.selectSignal(ActivitiesSelectors.selectAll);
  /** An empty list of activities means all, including those that the facility has deleted. */
  private readonly inForce = recordFilters<ActivityLogsFilters>(
    uiActivityLogsPageFeature.selectFilters,
    { types: lookupIds('activityTypes'), activities: [] },
    'past7Days',
  );
  protected readonly defaults = this.inForce.defaults;
  /**
   * A missing `activities` becomes an empty list here, so the code below can read its length
   * without a check of its own.
   */
  protected readonly filters = computed(() => {
    const { activities = [], ...filters } = this.inForce.filters();
    return { ...filters, activities };
  });

  private readonly ofDays = logsOfDays(
    () => 'activity',
    () => this.filters().dateRange,
  );
  /**
   * A log whose activity is not at hand passes the type test, because its type cannot be told.
   * With types [a] and no activities chosen, a log of type b is dropped, while one without its
   * activity stays. The casts change nothing at runtime; they give the filter the fields of an
   * activity log.
   */
  protected readonly logs = computed(() => {
    const { types, activities } = this.filters();
    return (this.ofDays() as readonly unknown[] as readonly LogVM<'activity'>[]).filter(
      ({ activity, activityId }) =>
        (!activity || types.includes(activity.type)) && (!activities.length || activities.includes(activityId ?? '')),
    ) as readonly unknown[] as ReturnType<typeof this.ofDays>;
  });

  protected readonly loader = loader('activity logs', ({ params }) => {
    // The join is what lets the condition on `activityResidents.residentId` work. Sorting by start
    // in descending order matters together with the limit: if the range holds 130 logs, the 100
    // latest are fetched.
    const query = {
      startAt: { $between: utcTexts(this.filters().dateRange) },
      'activityResidents.residentId': params['residentId'],
      $joinRelation: { activityResidents: true },
      $eager: { facilityUser: true, activityResidents: { resident: true } },
      $sort: { startAt: -1 as const },
      $limit: 100,
    };
    return logActions.activity.get({ params: { query } });
  });

  protected async filter(event: Event) {
    const sections = {
      types: { title: 'Filter by Type', options: buildFilterOptions(lookups.activityTypes) },
      activities: {
        title: 'Filter by Name',
        // The type label follows the name, so activities that share a name can be told apart:
        // Bingo of a type labelled Games reads "Bingo (Games)".
        options: () =>
          this.activities()
            .filter(({ type }) => this.filters().types.includes(type))
            .map(({ id, name, type }) => ({ id, name: `${name} (${lookupValue('activityTypes', type)})` })),
      },
      dateRange: {
        title: 'Filter by Date Range',
        defaultPreset: 'past7Days',
        excludePresets: ['next7Days', 'tomorrow', 'nextMonth'],
      },
    } as const;
    // an empty list means that all are ticked
    const all = this.activities().map(({ id }) => id);
    // Spells out an empty list for the popover, where the ticks have to be visible. With
    // activities a, b and c, [] becomes [a, b, c], while [b] stays [b].
    const named = (filters: ActivityLogsFilters) => ({
      ...filters,
      activities: filters.activities.length ? filters.activities : all,
    });
    const [filters, defaults] = [named(this.filters()), named(this.defaults())];
    const chosen = await this.popover.ask(event, { sections, filters, defaults });
    if (!chosen) return;
    // The way back from `named`. If a, b and c exist and all three are ticked, [] is stored, so an
    // activity added later is covered too; with a and b ticked, [a, b] is stored.
    const activities = chosen.activities.length < all.length ? chosen.activities : [];
    this.store.dispatch(ActivityLogsFilterModalActions.filterChanged({ ...chosen, activities }));
  }
}
