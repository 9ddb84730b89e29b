/*
 * Draws the page that missed doses and missed care tasks share: a date range, a total and an
 * accordion with one group for each resident. The parent passes in its loader, its tasks and a row
 * template, and `byResident` turns the tasks into groups. Finished tasks stay in the groups, but
 * `openOf` leaves them out of the total and of each header's number. A chosen date range goes to
 * the store, from where it returns in the link back to the overview.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, inject, input, TemplateRef } from '@angular/core';
import { Store } from '@ngrx/store';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { Resident } from '../../../data/entities/records';
import { Loader, loader } from '../../../data/loading/loader';
import { DashboardOverviewPageActions, metricsFeature } from '../../../store/overview/metrics';
import { MissedTasksActions } from '../../../store/residents/residents';
import { groupBy } from '../../../store/shared/selector-helpers';
import { VrmIcon } from '../../../ui/components/icon';
import type { IconName } from '../../../ui/components/icon-names';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { DateRangePickerService } from '../../../ui/filters/date-range-picker.service';
import { Group, VrmGroupedListComponent, VrmGroupItem } from '../../../ui/lists/grouped-list';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { textFormatters } from '../../../ui/pipes/formatters';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { PluralizePipe } from '../../../ui/pipes/text-pipes';

/**
 * The least that a task needs to be grouped, sorted and counted here. `scheduledFor` is compared
 * as text, so its format must sort in the order of time.
 */
interface Task {
  id: string;
  residentId: string;
  scheduledFor: string;
  currentState: string;
  /**
   * Can be missing for a while, until the loader in `VrmMissedTasks` has fetched the resident.
   * Grouping relies on `residentId` and works without it.
   */
  resident?: Resident;
}

/** The states of doses and care tasks that are still to be recorded. */
const OPEN = ['created', 'pop', 'scheduled'];

/** By resident in the order of their names, the newest task first. */
export function byResident<T extends Task>(tasks: readonly T[]): Group<T>[] {
  // The first name decides before the last name: Ann Young comes before Bea Adams. Missing parts
  // become empty text, so a task without its resident can still be sorted.
  const nameParts = ({ resident }: T) => [resident?.firstName ?? '', resident?.lastName ?? ''];
  // A group exists only because a task has its `residentId`, so `items[0]` is present. Swapping
  // `a` and `b` in the comparison puts 2025-03-02 before 2025-03-01. `toSorted` makes a copy, so
  // the grouped arrays keep their order.
  return Object.entries(groupBy(tasks, ({ residentId }) => residentId))
    .map(([id, items = []]) => ({
      id,
      name: textFormatters.fullName(items[0]!.resident ?? {}),
      sortBy: nameParts(items[0]!).join(' '),
      items: items.toSorted((a, b) => b.scheduledFor.localeCompare(a.scheduledFor)),
    }))
    .sort((a, b) => a.sortBy.localeCompare(b.sortBy));
}

/** The page of doses or care tasks that were missed on the chosen days. Its `<ng-template let-task>` is the row. */
@Component({
  selector: 'vrm-missed-tasks',
  imports: [
    NgTemplateOutlet,
    PluralizePipe,
    RoomPipe,
    VrmAvatarComponent,
    VrmDateRangeFilterButtonComponent,
    VrmGroupedListComponent,
    VrmGroupItem,
    VrmIcon,
    VrmPage,
    VrmPlaceholder,
  ],
  template: `
    <vrm-page [back]="back()" [title]="title()" (refreshed)="loader().refresh($event)">
      <div class="column">
        <div class="tools">
          <vrm-date-range-filter-button (dateRangeChanged)="countAlso($event)" />
          <span class="total">
            <vrm-icon [name]="icon()" />
            @if (loader().state() === 'ready') {
              {{ openOf(tasks()).length.toLocaleString('en-US') }}
              <span class="unseen">missed</span>
            }
          </span>
          @if (groups().length) {
            <button
              type="button"
              class="icon-button"
              [attr.aria-label]="list.allOpen() ? 'Collapse all' : 'Expand all'"
              (click)="list.toggleAll()"
            >
              <vrm-icon [name]="list.allOpen() ? 'unfold-less-horizontal' : 'unfold-more-horizontal'" />
            </button>
          }
        </div>
        <vrm-grouped-list #list type="accordion" [loader]="loader()">
          <ng-template #header let-group>
            <span class="pictured">
              @let resident = group.items[0].resident;
              <vrm-avatar type="resident" [of]="resident" />
              <span class="row-text">
                <b translate="no">{{ group.name }}</b>
                <span>
                  @if (resident?.roomId | room; as room) {
                    Room {{ room }} ·
                  }
                  {{ openOf(group.items).length | pluralize: 'Task' }}
                </span>
              </span>
            </span>
          </ng-template>
          <ng-container *vrmGroupItem="let task of groups()">
            <ng-container [ngTemplateOutlet]="row()" [ngTemplateOutletContext]="{ $implicit: task }" />
          </ng-container>
          <vrm-placeholder title="Nothing was missed on these days" [icon]="icon()" />
        </vrm-grouped-list>
      </div>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
    .tools {
      display: flex;
      gap: var(--vrm-2);
      align-items: center;
      margin-bottom: var(--vrm-3);
    }
    .total {
      display: flex;
      gap: var(--vrm-2);
      align-items: center;
      min-height: var(--vrm-target);
      margin-left: auto;
      font: var(--vrm-label);
    }
  `,
})
export class VrmMissedTasks {
  readonly title = input.required<string>();
  readonly icon = input.required<IconName>();
  /**
   * The parent's loader, which also serves the pull to refresh and the list's loading state. The
   * total appears only when it is ready, so that no number shows for a list still on its way.
   */
  readonly loader = input.required<Loader>();
  /**
   * Includes tasks that were finished while the page was open. Use `openOf` wherever only the
   * missed ones should count.
   */
  readonly tasks = input.required<readonly Task[]>();

  private readonly picker = inject(DateRangePickerService);
  private readonly store = inject(Store);
  /**
   * A query string, not a pair of dates, so `back` can append it as it is.
   */
  private readonly range = this.store.selectSignal(metricsFeature.selectRange);
  /**
   * The parent must supply a template, as reading a required query without a match throws. Each
   * task is passed as `$implicit`, which `let-task` receives.
   */
  protected readonly row = contentChild.required(TemplateRef);
  protected readonly groups = computed(() => byResident(this.tasks()));
  /** Those that were just finished are still listed, but no longer missed. */
  protected readonly openOf = (tasks: readonly Task[]) =>
    tasks.filter(({ currentState }) => OPEN.includes(currentState));

  /** The overview counts the days that were chosen last. Those of a notification are only for this page. */
  protected readonly back = computed(() => `/dashboard/overview?${this.range()}`);

  constructor() {
    // a task that becomes due or is reopened meanwhile comes without its resident
    loader('residents', () => {
      // Many tasks can belong to one resident, so each id is requested once. Three tasks of r2, r1
      // and r2 without a resident give r1, r2, and the sorting keeps the query equal when only the
      // order of the tasks changes.
      const $in = [...new Set(this.tasks().flatMap((task) => (task.resident ? [] : task.residentId)))].sort();
      const query = { id: { $in } };
      // While the list is loading, its answer may still bring the residents, so nothing is
      // requested before it is ready. Once the tasks carry their residents, `$in` is empty and the
      // requests end.
      return $in.length && this.loader().state() === 'ready'
        ? MissedTasksActions.getResidents({ params: { query } })
        : [];
    });
  }

  /**
   * Sends the same action as the overview page does for its own range, so `back` leads to an
   * overview of the days chosen here.
   */
  protected countAlso(dateRange: DateRangeFilterValue) {
    const range = this.picker.getQueryString(dateRange);
    this.store.dispatch(DashboardOverviewPageActions.rangeChosen({ range }));
  }
}
