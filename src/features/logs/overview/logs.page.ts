/*
 * Holds the state of a resident's log overview: the types on offer, the chosen days and the
 * actions of the page. The types are read from the store as records and reduced to an ordered list
 * of ids, while the loader requests those records for the resident in the route. The days come
 * from the route as well. The form for a new log and the visibility settings open as overlays, so
 * the page stays in place beneath them.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { dateRangeFilterToQuery } from '../../../core/time/date-range-filter';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { LogId, logIds } from '../../../store/logs/log-events';
import { LogsPageActions, ResidentLogTypesSelectors } from '../../../store/logs/logs-page';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmLongPress } from '../../../ui/lists/long-press';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmNotebookFrame } from '../../notebook/public/notebook-frame';
import { VrmLogTypeLinks } from '../public/log-type-links';
import { openLogForm } from '../public/open-log-form';
import { VrmLogTypeCard } from './log-type-card';

/** The figures of some days for every type of log that is offered for a resident. */
@Component({
  selector: 'vrm-logs-page',
  imports: [
    VrmDateRangeFilterButtonComponent,
    VrmLoadState,
    VrmLogTypeCard,
    VrmLogTypeLinks,
    VrmLongPress,
    VrmMenuButtonComponent,
    VrmNotebookFrame,
    VrmPermissionDirective,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './logs.page.html',
  styleUrl: './logs.page.css',
})
export default class VrmLogsPage {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly offered = this.store.selectSignal(ResidentLogTypesSelectors.selectResidentLogTypes);

  protected readonly residentId = pageParam('residentId');
  /**
   * Falls back to the past seven days if the route names none. The histories of behaviors and of
   * the types filtered only by days use the same selector and preset, so they agree on the
   * default.
   */
  protected readonly dateRange = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault('past7Days'),
  );
  /**
   * The same range in the form of query parameters, with which a link can carry the days to
   * another page.
   */
  protected readonly days = computed(() => dateRangeFilterToQuery(this.dateRange()));
  /** Notes have their own page. */
  protected readonly types = computed((): readonly LogId[] => {
    const offered = this.offered().map(({ logTypeId }) => logTypeId);
    // Starts from `logIds` and not from the records, which fixes the order, removes duplicates and
    // drops types outside that list. With `logIds` a, b, c and records for c, x, a, the result is
    // a, c.
    return (logIds as LogId[]).filter((type) => offered.includes(type));
  });
  protected readonly menu: readonly MenuOption[] = [
    { id: 'visibility', label: 'Manage Log Visibility', icon: 'eye-outline', permission: 'notebook.settings.update' },
  ];

  /**
   * Takes the resident from the params that the loader passes in, not from the signal above.
   */
  protected readonly loader = loader('log types', ({ params: { residentId } }) =>
    LogsPageActions.getResidentLogTypes({ params: { query: { residentId } } }),
  );

  /**
   * The type is an argument because this page covers several types, and the form has to know which
   * one was picked.
   */
  protected record(type: LogId) {
    return openLogForm(this.overlay, type, { residentId: this.residentId() });
  }

  protected showLogVisibilityModal() {
    // The import runs when this function is called and not when the page loads, so a bundler can
    // keep the modal in a chunk of its own. The modal has to remain the default export of its
    // module.
    const load = () => import('./log-visibility.modal');
    return this.overlay.showModal(load, { residentId: this.residentId() });
  }
}
