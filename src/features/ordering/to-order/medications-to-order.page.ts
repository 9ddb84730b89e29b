/*
 * Loads the medications that need ordering and shows them by resident, so that each can be put
 * into an order queue or taken out of it. The component keeps no list of its own: the loader
 * supplies the request, selectors read the store as signals, and the handlers only dispatch
 * actions. Sending the queue passes a callback along, which turns the reply into a success note,
 * an alert, or both.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { entitySelectors } from '../../../data/entities/slice';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import {
  MedicationOrderItemActions,
  MedicationOrdersQueueSelectors,
  MedicationsToOrderListPageActions as events,
  OrderReply,
} from '../../../store/ordering/orders';
import {
  MedicationToOrderVM,
  ResidentToOrderVM,
  selectIncomplete,
  selectMedicationsToOrderByResident,
  selectQueue,
} from '../../../store/ordering/to-order';
import { WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { pharmacyNames } from '../../contacts/public/contact-names';
import { VrmDoseLines } from '../../medications/public/dose-lines';
import { VrmDashboardOrders } from '../ordering-frame';
import { VrmOrderedMedication } from '../ordered-medication';
import { troublesOf } from './order-troubles';
import { VrmStrengthToOrder } from './strength-to-order';

/** All medications that need ordering, by resident. They are collected in a queue and ordered together. */
@Component({
  selector: 'vrm-medications-to-order-list',
  imports: [
    LookupPipe,
    PersonNamePipe,
    RouterLink,
    VrmDashboardOrders,
    VrmDoseLines,
    VrmIcon,
    VrmLoadState,
    VrmOrderedMedication,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentAvatarComponent,
    VrmStrengthToOrder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './medications-to-order.page.html',
  styleUrl: './medications-to-order.page.css',
})
export default class VrmMedicationsToOrderList {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  /**
   * Keyed by id. Read only once a reply is there, to name the residents whose medications were
   * left out.
   */
  private readonly everyone = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly pharmacies = this.store.selectSignal(entitySelectors('pharmacies').selectEntities);
  private readonly queue = this.store.selectSignal(selectQueue);

  protected readonly loader = loader('medications to order', () => {
    // Asks for the related records in the same request, on top of what WITH_SCHEDULES already
    // names.
    const $eager = { ...WITH_SCHEDULES, resident: true, orderItems: true, pharmacy: true };
    return events.getMedicationsToOrderListPageInfo({
      params: { query: { needsOrdering: true, $eager } },
    });
  });
  /**
   * A field because a template reaches only the members of its class, not the imports.
   */
  protected readonly shownName = shownName;
  /** Two branches can have one name. */
  protected readonly pharmacyName = computed(() =>
    pharmacyNames(Object.values(this.pharmacies()).flatMap((one) => one ?? [])),
  );
  protected readonly residents = this.store.selectSignal(selectMedicationsToOrderByResident);
  protected readonly mayOrder = computed(() => this.permissions.hasPermission('medication.orders.create'));
  protected readonly count = this.store.selectSignal(MedicationOrdersQueueSelectors.selectMedicationOrdersQueueCount);

  constructor() {
    // The incomplete entries are handed over as a signal, so what is read from it follows later
    // changes in the store.
    completeNews(this.loader, this.store.selectSignal(selectIncomplete));
  }

  protected toggle(medication: MedicationToOrderVM) {
    const { addMedicationToOrderQueue, removeMedicationFromOrderQueue } = MedicationOrderItemActions;
    // The view model decides: a queued medication gets the remove action, any other the add
    // action. Both take a list, hence the array of one.
    const change = medication.isQueued ? removeMedicationFromOrderQueue : addMedicationToOrderQueue;
    this.store.dispatch(change({ medications: [medication] }));
  }

  protected addAll({ medications }: ResidentToOrderVM) {
    // Medications with a message against ordering stay out: of three, one of them with a message,
    // two are dispatched. If none is left, the action still goes out with an empty list.
    const orderable = medications.filter(({ preventOrderMessage }) => !preventOrderMessage);
    this.store.dispatch(events.addAllMedicationsToOrderQueue({ medications: orderable }));
  }

  protected removeAll({ medications }: ResidentToOrderVM) {
    // Not filtered as in addAll, so that a medication whose message appeared after it was queued
    // is taken out as well.
    this.store.dispatch(events.removeAllMedicationsFromOrderQueue({ medications }));
  }

  protected order() {
    // Reads the residents and pharmacies when it is called, not when the order is sent, so names
    // that arrive in between are used.
    const onSuccess = (reply: OrderReply) => {
      const troubles = troublesOf(reply, this.everyone(), this.pharmacies(), this.pharmacyName());
      // One order that did not fail is enough. With two orders and one failure, both the note and
      // the alert appear; with no orders and only left out medications, some() is false and the
      // alert stands alone.
      if (reply.orders.some(({ status }) => status !== 'failed')) this.overlay.succeeded('Order sent!');
      if (troubles) void this.overlay.showAlert(troubles, 'Not everything was ordered');
    };
    // Passes the signal itself instead of its value, so the queue is read when the action is
    // handled.
    this.store.dispatch(events.orderQueuedMedications({ queue: this.queue, params: { onSuccess } }));
  }
}
