/*
 * Lists orders by status and creation date, with a menu on each row. The filters in force are used
 * twice: `loader` puts them into the server query, and `orders` applies them again to what the
 * store holds. Choosing other filters in the popover dispatches them to the store, from which
 * `inForce` reads them back. Menu choices go to `MedicationOrderManager` together with the events
 * of this page.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { buildFilterOptions } from '../../../core/filters/merge-filters';
import { lookups } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import { loader } from '../../../data/loading/loader';
import { PharmaciesSelectors } from '../../../store/contacts/pharmacies';
import { MedicationOrdersListPageActions as events } from '../../../store/ordering/orders';
import { MedicationOrderVM, MedicationOrderVMSelectors } from '../../../store/ordering/order-views';
import {
  MedicationOrdersListFilterPageActions,
  MedicationOrdersListFilters,
  uiMedicationOrdersListPageFeature,
} from '../../../store/shared/page-filters';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmRecordFilterBar } from '../../../ui/record/record-filter-bar';
import { recordFilters } from '../../../ui/record/record-filters';
import { VrmRecordRow } from '../../../ui/record/record-row';
import { VrmDashboardOrders } from '../ordering-frame';
import { pharmacyNames } from '../../contacts/public/contact-names';
import { MedicationOrderManager, OrderChoice } from './order-manager';
import { VrmOrderStatus } from './order-status';

/**
 * Used for the default filters and for the popover, which have to agree on what the default is.
 */
const DEFAULT_PRESET = 'past60Days';

/** The orders that pharmacies received or should have received, latest first. */
@Component({
  selector: 'vrm-medication-orders-list-page',
  imports: [
    VrmDashboardOrders,
    VrmItem,
    VrmList,
    VrmMenuButtonComponent,
    VrmOrderStatus,
    VrmPlaceholder,
    VrmRecordFilterBar,
    VrmRecordRow,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-dashboard-orders current="Orders" (refreshed)="loader.refresh($event)">
      <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="openFilters($event)" />
      <vrm-list [loader]="loader">
        <div *vrmItem="let order of orders()" class="order">
          <vrm-record-row [at]="order.createdAt" [link]="['/dashboard/ordering/orders', order.id]">
            <b row-title>Order# {{ order.orderNumber }}</b>
            @if (order.pharmacy; as pharmacy) {
              <p class="soft">{{ pharmacyName()(pharmacy) }}</p>
            }
            <vrm-order-status [status]="order.status" />
          </vrm-record-row>
          <vrm-menu-button
            [label]="'More options for order ' + order.orderNumber"
            [options]="manager.getOrderMenuOptions(order)"
            (optionSelected)="choose($event, order)"
          />
        </div>
        <vrm-placeholder icon="cart" title="There are no medication orders based on your filtering criteria." />
      </vrm-list>
    </vrm-dashboard-orders>
  `,
  styles: `
    .order {
      display: flex;
      align-items: center;
      padding-right: calc(var(--vrm-4) + (24px - var(--vrm-target)) / 2);
    }
    .order:hover {
      background: var(--vrm-page);
    }
    vrm-record-row {
      flex: 1;
      min-width: 0;
    }
    b {
      font: var(--vrm-label);
    }
  `,
})
export default class VrmMedicationOrdersListPage {
  protected readonly manager = inject(MedicationOrderManager);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);
  /**
   * Whatever orders the store holds, including ones that the current filters leave out.
   */
  private readonly all = this.store.selectSignal(MedicationOrderVMSelectors.selectMedicationOrderVMs);
  /**
   * Combines the filters in the store with these defaults: the five statuses and the preset. The
   * bar and the popover are given the same defaults.
   */
  private readonly inForce = recordFilters<MedicationOrdersListFilters>(
    uiMedicationOrdersListPageFeature.selectFilters,
    { statuses: ['pending', 'ordered', 'received', 'cancelled', 'failed'] },
    DEFAULT_PRESET,
  );

  /**
   * The naming function is built from the whole list and not from one pharmacy, because telling
   * equal names apart takes a look at the others.
   */
  private readonly pharmacies = this.store.selectSignal(PharmaciesSelectors.selectAll);
  /** Two branches can have one name. */
  protected readonly pharmacyName = computed(() => pharmacyNames(this.pharmacies()));
  protected readonly defaults = this.inForce.defaults;
  protected readonly filters = this.inForce.filters;
  /**
   * Builds the request from the filters in force. The frame's refresh event also goes to this
   * loader, which gets the object whose `complete` ends the refresh.
   */
  protected readonly loader = loader('orders', () => {
    const { statuses, dateRange } = this.filters();
    // The sort by number, highest first, and the conditions on status and date mirror those in
    // `orders`. A filter changed in only one of the two would load orders that are not shown, or
    // miss some that should be.
    const query = {
      $sort: { orderNumber: -1 as const },
      status: { $in: statuses },
      createdAt: { $between: utcTexts(dateRange) },
      $eager: { file: true, medicationOrderItems: true },
    };
    return events.loadMedicationOrders({ params: { query } });
  });
  /**
   * Filtering again keeps the list right after changes in the store: with 'cancelled' left out of
   * the filter, an order that becomes cancelled drops off the list without another request.
   */
  protected readonly orders = computed(() => {
    const { statuses, dateRange } = this.filters();
    // The same conversion as in the query, so both compare `createdAt` with the same two texts.
    const [start, end] = utcTexts(dateRange);
    // Both ends of the range are included. `sort` works in place, which is fine only because
    // `filter` has just made a new array; sorting the selector's own array would change data in
    // the store.
    return this.all()
      .filter(({ status, createdAt }) => statuses.includes(status) && createdAt >= start && createdAt <= end)
      .sort((a, b) => b.orderNumber - a.orderNumber);
  });

  /**
   * No redirect is passed, unlike on the details page, since the list is still there after a
   * deletion.
   */
  protected choose(choice: OrderChoice, order: MedicationOrderVM) {
    return this.manager.changeOrder(choice, order, {
      cancel: events.cancelMedicationOrder,
      resend: events.resendMedicationOrder,
      delete: events.deleteMedicationOrder,
    });
  }

  protected async openFilters(event: Event) {
    // The presets that reach into the future are left out, as an order's creation date lies in the
    // past. The current filters fill the form, and the defaults go along with them.
    const filters = await this.popover.ask<MedicationOrdersListFilters>(event, {
      sections: {
        statuses: { title: 'Filter by Status', options: buildFilterOptions(lookups.medicationOrderStatuses) },
        dateRange: {
          title: 'Filter by Date Range',
          defaultPreset: DEFAULT_PRESET,
          excludePresets: ['next7Days', 'tomorrow', 'nextMonth'],
        },
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // Without a result nothing is dispatched and the filters stay as they were.
    if (filters) this.store.dispatch(MedicationOrdersListFilterPageActions.filterChanged(filters));
  }
}
