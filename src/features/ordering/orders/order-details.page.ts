/*
 * Shows the order named in the route and hands the choices from its menus to
 * `MedicationOrderManager`. The loader only describes the fetch as an action; the page reads the
 * order and its items, grouped by resident, from the store. The manager asks for confirmation and
 * dispatches, but which event it dispatches is decided here: the page's own events for the order,
 * and those of pending order items for a single item.
 */
import { Component, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { loader } from '../../../data/loading/loader';
import { MedicationOrderDetailsPageActions, MedicationPendingOrderItemActions } from '../../../store/ordering/orders';
import {
  MedicationOrderDetailsSelectors,
  MedicationOrderVM,
  OrderedMedicationVM,
} from '../../../store/ordering/order-views';
import { VrmInfoBlockComponent } from '../../../ui/cards/facts';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { AddressPipe, PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmOrderedMedication } from '../ordered-medication';
import { ItemChoice, MedicationOrderManager, OrderChoice } from './order-manager';
import { VrmOrderStatus } from './order-status';

const events = MedicationOrderDetailsPageActions;

/** One order and its items, by resident. Deliveries are received here. */
@Component({
  selector: 'vrm-medication-order-details-page',
  imports: [
    AddressPipe,
    FacilityDateTimePipe,
    LookupPipe,
    PersonNamePipe,
    VrmAvatarComponent,
    VrmExpander,
    VrmInfoBlockComponent,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmOrderedMedication,
    VrmOrderStatus,
    VrmPage,
    VrmPermissionDirective,
    VrmPlaceholder,
    VrmResidentAvatarComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './order-details.page.html',
  styleUrl: './order-details.page.css',
})
export default class VrmMedicationOrderDetailsPage {
  /**
   * The orders list with its query parameters, as the route resolves it. It is also where a
   * deletion leads.
   */
  readonly defaultHref = input.required<string>();

  protected readonly shownName = shownName;
  protected readonly manager = inject(MedicationOrderManager);
  private readonly store = inject(Store);

  /**
   * Read from the store, so a change to the order there shows up without a new fetch by this page.
   */
  protected readonly order = this.store.selectSignal(MedicationOrderDetailsSelectors.selectOrderVM);
  protected readonly residents = this.store.selectSignal(
    MedicationOrderDetailsSelectors.selectPendingOrdersByResidentVM,
  );
  protected readonly loader = loader('order', ({ params: { medicationOrderId } }) => {
    // Relations are nested: each item brings its medication, the medication brings its resident,
    // and the inventory item comes along with the order item.
    const medicationOrderItems = { medication: { resident: true }, medicationInventoryItem: true };
    const query = { $eager: { medicationOrderItems, facilityUser: true, file: true } };
    // The id is a part of this page's route, so it is present.
    return events.fetchMedicationOrder({ id: medicationOrderId!, params: { query } });
  });

  protected contactOf({ orderingMethod, faxNumber, pharmacy }: MedicationOrderVM) {
    // A fax order never falls back to the email, even when it has no number. The parentheses
    // matter: they let the final `??` cover both branches, so a missing contact becomes a text in
    // either case.
    return (orderingMethod === 'fax' ? textFormatters.phoneNumber(faxNumber) : pharmacy?.email) ?? '';
  }

  protected choose(choice: OrderChoice, order: MedicationOrderVM) {
    // After a deletion there is no order left to show here, so only that choice carries a
    // redirect. Cancelling and resending stay on the page.
    const redirect = choice === 'delete' ? { redirect: this.defaultHref() } : {};
    // No event is listed for 'viewFile', because the manager opens the file without dispatching.
    return this.manager.changeOrder(
      choice,
      order,
      {
        cancel: events.cancelMedicationOrder,
        resend: events.resendMedicationOrder,
        delete: events.deleteMedicationOrder,
      },
      redirect,
    );
  }

  /**
   * Takes the view model apart, since the manager works on the plain order item. No redirect is
   * passed, even for a deletion: the order itself remains and so does its page.
   */
  protected chooseForItem(choice: ItemChoice, { medicationOrderItem }: OrderedMedicationVM) {
    return this.manager.changeOrderItem(choice, medicationOrderItem, {
      cancel: MedicationPendingOrderItemActions.cancelMedicationOrderItem,
      delete: MedicationPendingOrderItemActions.deleteMedicationOrderItem,
    });
  }
}
