/*
 * Shows the care tasks of one care plan item within a date range, where each row can complete,
 * omit or reopen its task. The filters in force work twice: they shape the query that the loader
 * sends, and they narrow the tasks that the store already holds. A saved change thus reaches the
 * list through the store, and a row drops out once its new state no longer matches. Filters chosen
 * in the popover take the same way, as an action to the store.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookups } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { loader } from '../../../data/loading/loader';
import { CareTasksSelectors, isMissed } from '../../../store/care/care';
import { CareItemInfoPageActions, CarListPageActions, careTaskRelations } from '../../../store/care/care-pages';
import { CarListFilterPageActions, CarListFilters, uiCarListPageFeature } from '../../../store/shared/page-filters';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { DAYS, recordFilters } from '../../../ui/record/record-filters';
import { VrmCarePlanDetail } from '../plan/care-item-frame';
import { VrmCareTaskRow } from '../public/care-task-row';
import { withNewInstructions } from '../public/new-instructions';

/** The care administration record of an item: its tasks with their results, latest first. */
@Component({
  selector: 'vrm-car-list-page',
  imports: [VrmCarePlanDetail, VrmCareTaskRow, VrmItem, VrmList, VrmPlaceholder, VrmRecordFilterBar],
  host: { class: 'ion-page' },
  template: `
    <vrm-careplan-detail
      current="CAR"
      [back]="defaultHref()"
      [filters]="filters()"
      (refreshed)="loader.refresh($event)"
    >
      <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="showFilter($event)" />
      <vrm-list [loader]="loader">
        <vrm-care-task-row
          *vrmItem="let task of careTasks()"
          [link]="['/residents', task.residentId, 'careplan', 'caretask', task.id]"
          [screen]="screen"
          [shows]="['date', 'time', 'completor']"
          [task]="task"
        />
        <vrm-placeholder icon="check" title="No CAR records found">
          As care tasks get completed (marked done/omitted), they will appear here and make up your care administration
          record (CAR)
        </vrm-placeholder>
      </vrm-list>
    </vrm-careplan-detail>
  `,
})
export default class VrmCarListPage {
  /**
   * Comes from the `defaultHref` that the parent route resolves, `/residents/7/careplan` for
   * resident 7.
   */
  readonly defaultHref = input.required<string>();

  private readonly ft = inject(FacilityTimeService);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectCareTasks);
  private readonly inForce = recordFilters<CarListFilters>(uiCarListPageFeature.selectFilters, {
    states: { scheduled: true, completed: true, omitted: true },
    missedOnly: false,
  });
  protected readonly filters = this.inForce.filters;
  protected readonly defaults = this.inForce.defaults;
  /**
   * A field, so that the template can hand these page events to the rows. `CareTaskManager` picks
   * one of them by name to send a change.
   */
  protected readonly screen = CarListPageActions;

  protected readonly loader = loader('record', ({ params: { residentId, careItemId } }) => {
    const { states, missedOnly, dateRange } = this.filters();
    const [$gte, $lte] = utcTexts(dateRange);
    // With `completed` and `omitted` switched on and `scheduled` off, this gives `['completed',
    // 'omitted']`. With no state switched on it is empty, and `listed` is empty too.
    const shown = (['scheduled', 'completed', 'omitted'] as const).filter((state) => states[state]);
    // "Missed" is no state that a task can have: a missed task is still `scheduled`. The query
    // therefore asks for open tasks, ignoring `states`, and `listed` picks the missed ones by the
    // facility's time.
    const query = {
      residentId,
      carePlanItemId: careItemId,
      scheduledFor: { $gte, $lte },
      currentState: { $in: missedOnly ? ['scheduled'] : shown },
      $eager: careTaskRelations,
    };
    // The item is fetched beside its tasks, for a page that is opened by its URL. The `!` holds
    // because this page sits below the `:careItemId` route.
    return [
      CareItemInfoPageActions.fetchCarePlanItem({ id: careItemId! }),
      CarListPageActions.loadCareTasks({ params: { query } }),
    ];
  });

  /**
   * Repeats the conditions of the query, since the store can hold tasks that were loaded under
   * other filters or have changed since. Both ends of the range are included. `filter` returns a
   * new array, so `sort` does not reorder the one in the store. Comparing the texts puts the
   * latest first as long as every `scheduledFor` has the same ISO format in UTC.
   */
  private readonly listed = computed(() => {
    const { states, missedOnly, dateRange } = this.filters();
    const [start, end] = [+dateRange.startDate, +dateRange.endDate];
    return this.tasks()
      .filter(({ scheduledFor }) => Date.parse(scheduledFor) >= start && Date.parse(scheduledFor) <= end)
      .filter((task) => (missedOnly ? isMissed(task, this.ft) : states[task.currentState]))
      .sort((a, b) => b.scheduledFor.localeCompare(a.scheduledFor));
  });
  /**
   * The key is constant, so choosing other filters does not count as opening another page.
   */
  protected readonly careTasks = withNewInstructions(this.listed, () => 'record');

  protected async showFilter(event: Event) {
    const filters = await this.popover.ask<CarListFilters>(event, {
      sections: {
        states: {
          title: 'Filter by State',
          options: lookups.careTaskStates,
          // The states have no effect while only missed tasks are shown, so their section is
          // hidden.
          visibleWhen: ({ missedOnly }) => !missedOnly,
        },
        missedOnly: { title: 'Filter by Missed', check: 'Show Missed Only' },
        dateRange: DAYS,
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // Without an answer from the popover, the filters in force stay as they are.
    if (filters) this.store.dispatch(CarListFilterPageActions.filterChanged(filters));
  }
}
