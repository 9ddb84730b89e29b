/*
 * Lists the behaviors of a resident with their figures for a range of days, and lets the user add,
 * edit, archive and delete them. The filters live in the query parameters of the address: the
 * filter dialog only navigates, and the signals read the new address and update the list.
 * Behaviors and figures are requested separately and joined by the behavior's id.
 */
import { DecimalPipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { nowText } from '../../../core/time/clock';
import { parseBoolean } from '../../../core/helpers/parse-boolean';
import { dateRangeFilterToQuery } from '../../../core/time/date-range-filter';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import type { Behavior } from '../../../data/entities/records';
import { BehaviorsSelectors, ResidentBehaviorsPageActions as events } from '../../../store/logs/behaviors';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { openLogForm } from '../public/open-log-form';
import { VrmPrintLogsButtonComponent } from '../public/print-logs-button';
import { BehaviorRemover } from './behavior-remover';

type Choice = 'edit' | 'archive' | 'unarchive' | 'delete';

/** The behaviors that are watched in a resident, with their figures for some days. */
@Component({
  selector: 'vrm-behaviors-page',
  imports: [
    DecimalPipe,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmMenuButtonComponent,
    VrmPillComponent,
    VrmPlaceholder,
    VrmPrintLogsButtonComponent,
    VrmRecordFilterBar,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './behaviors.page.html',
  styles: `
    p {
      color: var(--vrm-text-soft);
    }
    p b {
      color: var(--vrm-text);
      font-variant-numeric: tabular-nums;
    }
  `,
})
export default class VrmBehaviorsPage {
  readonly defaultHref = input.required<string>();

  private readonly overlay = inject(OverlayService);
  private readonly popover = inject(FilterPopover);
  private readonly remover = inject(BehaviorRemover);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(BehaviorsSelectors.selectResidentBehaviors);
  private readonly metrics = this.store.selectSignal(BehaviorsSelectors.selectMetrics);
  private readonly query = this.store.selectSignal(RouterSelectors.selectQueryParams);
  protected readonly residentId = pageParam('residentId');
  protected readonly dateRange = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault('past30Days'),
  );

  /**
   * The address holds text, so the parameter has to be parsed. If it is missing, archived
   * behaviors stay hidden.
   */
  protected readonly filters = computed(() => ({
    showArchived: !!parseBoolean(this.query()['archived']),
    dateRange: this.dateRange(),
  }));
  /**
   * Repeats the current date range, so only showArchived can differ from the defaults. Choosing
   * other days doesn't count as a deviation.
   */
  protected readonly defaults = computed(() => ({ showArchived: false, dateRange: this.dateRange() }));
  /**
   * The request doesn't exclude archived behaviors, so they are left out here. The figures are
   * undefined until the metrics have arrived, and for a behavior that has none.
   */
  protected readonly behaviors = computed(() =>
    this.all()
      .filter(({ archivedAt }) => !archivedAt || this.filters().showArchived)
      .map((behavior) => ({ ...behavior, figures: this.metrics()[behavior.id] })),
  );
  /**
   * The date range matters only to the metrics; the behaviors are requested whatever the days. The
   * assertion relies on the route having a residentId.
   */
  protected readonly loader = loader(
    'behaviors',
    ({ params }) => {
      const residentId = params['residentId']!;
      return [
        events.getBehaviors({ params: { query: { residentId, $sort: { name: 1 } } } }),
        events.getBehaviorMetrics({ residentId, dateRange: this.dateRange() }),
      ];
    },
    { isCounted: true },
  );

  /**
   * A log needs a behavior, so that option is hidden while the list is empty. The filtered list
   * decides: if all behaviors are archived and not shown, the option is hidden, too.
   */
  protected readonly additions = computed((): readonly MenuOption<'log' | 'behavior'>[] => [
    {
      id: 'log',
      label: 'Add Behavior Log',
      icon: 'plus',
      hide: !this.behaviors().length,
      permission: 'notebook.logs.create',
    },
    { id: 'behavior', label: 'Create New Behavior', icon: 'drama-masks', permission: 'notebook.logs.create' },
  ]);

  /**
   * Offers either archiving or unarchiving, depending on whether archivedAt is set.
   */
  protected optionsOf({ archivedAt }: Behavior): readonly MenuOption<Choice>[] {
    const permission = 'notebook.logs.update';
    return [
      { id: 'edit', label: 'Edit', icon: 'pencil', permission },
      archivedAt
        ? { id: 'unarchive', label: 'Unarchive', icon: 'archive-outline', permission }
        : { id: 'archive', label: 'Archive', icon: 'archive', permission },
      { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'notebook.logs.delete' },
    ];
  }

  /** Opens the logs of one behavior for the same days. */
  protected showLogs({ id }: Behavior) {
    const queryParams = { behaviors: id, ...dateRangeFilterToQuery(this.dateRange()) };
    return this.router.navigate(['/residents', this.residentId(), 'notebook', 'behaviors', 'logs'], { queryParams });
  }

  /**
   * The figures come from the server, so they include a new log only after a refresh. If the log
   * form resolves to nothing, there is no need for one. A new behavior gets the resident's id and
   * no record, which makes the form create one.
   */
  protected async add(what: 'log' | 'behavior') {
    const residentId = this.residentId();
    if (what === 'behavior') await this.edit({ residentId });
    else if (await openLogForm(this.overlay, 'behavior', { residentId })) this.loader.refresh();
  }

  /**
   * The promises of editing and deleting are deliberately not awaited, because nothing here
   * depends on their end. The last branch covers both archive and unarchive.
   */
  protected choose(choice: Choice, behavior: Behavior) {
    const { id } = behavior;
    if (choice === 'edit') void this.edit({ behavior });
    else if (choice === 'delete') void this.remover.remove(behavior);
    else {
      // Archiving stores the current time and unarchiving null, which is what the list and the
      // menu test.
      const archivedAt = choice === 'archive' ? nowText() : null;
      this.store.dispatch(events.archiveBehavior({ id, changes: { archivedAt } }));
    }
  }

  /**
   * If the popover resolves to nothing, the address and thus the list stay as they are.
   */
  protected async filter(event: Event) {
    const sections = {
      showArchived: { title: 'General Filters', check: 'Show Archived' },
      dateRange: { title: 'Date Range Filters' },
    } as const;
    const filters = await this.popover.ask(event, { sections, filters: this.filters() });
    if (!filters) return;
    // The router replaces all query parameters by default, so both filters are written even if
    // only one has changed.
    const queryParams = { archived: filters.showArchived, ...dateRangeFilterToQuery(filters.dateRange) };
    await this.router.navigate([], { queryParams });
  }

  /**
   * The form is imported only when it is opened. The inputs hold either a residentId for a new
   * behavior or the behavior to edit.
   */
  private edit(inputs: object) {
    return this.overlay.showModal(() => import('./behavior.form'), inputs);
  }
}
