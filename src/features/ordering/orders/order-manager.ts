/*
 * Builds the menus of orders and order items, and carries out what is chosen from them. Two tables
 * describe the actions; `optionsOf` turns an entry into a menu option, and `take` uses the same
 * entry to ask for confirmation and dispatch. The events come from the caller, so several pages
 * can share the menus and still dispatch their own actions. Viewing the PDF and receiving an item
 * bypass the tables and need no confirmation here.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import type { PermissionId } from '../../../core/permissions/permissions';
import type { Medication, MedicationOrder, MedicationOrderItem } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { MedicationOrderItemsSelectors } from '../../../store/ordering/orders';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import type { IconName } from '../../../ui/components/icon-names';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { openInventoryItemForm } from '../../medications/public/open-inventory';

/**
 * One entry serves two moments: label, icon and permission make the menu option, while title,
 * message and params are used once it is chosen.
 */
interface OrderAction {
  label: string;
  icon: IconName;
  permission: PermissionId;
  title: string;
  message: string;
  params: RequestParams;
  /** Without one, the record is deleted. */
  status?: 'cancelled' | 'ordered';
}

/**
 * The order of the keys counts. `getOrderMenuOptions` takes the first entry to be the resend
 * action and lists the others as they follow. `satisfies` checks the entries but keeps the literal
 * keys, from which `OrderChoice` is derived.
 */
const ORDER_ACTIONS = {
  resend: {
    label: 'Resend order',
    icon: 'send',
    permission: 'medication.orders.update',
    title: 'Resend medication order?',
    message: 'The order PDF that was originally sent to the pharmacy will be resent.',
    params: {
      query: { $actions: [{ resendMedicationOrder: true }] },
      loading: 'Resending medication order...',
      toast: 'Medication order was resent',
    },
    status: 'ordered',
  },
  cancel: {
    label: 'Mark order cancelled',
    icon: 'cancel',
    permission: 'medication.orders.update',
    title: 'Mark order cancelled?',
    message:
      'This does not actually notify the pharmacy of the cancellation. It simply sets the order status to cancelled.',
    params: { loading: 'Setting status to cancelled...', toast: 'Medication order was cancelled' },
    status: 'cancelled',
  },
  delete: {
    label: 'Delete order',
    icon: 'delete',
    permission: 'medication.orders.delete',
    title: 'Delete medication order?',
    message: 'This will permanently delete the order and all order items within it.',
    params: { loading: 'Deleting medication order...', toast: 'Medication order deleted successfully.' },
  },
} as const satisfies Record<string, OrderAction>;

/**
 * Items have no resend action. A new key here becomes an `ItemChoice`, and every caller of
 * `changeOrderItem` must then supply an event for it.
 */
const ITEM_ACTIONS = {
  cancel: {
    label: 'Mark item cancelled',
    icon: 'cancel',
    permission: 'medication.orders.update',
    title: 'Mark order item cancelled?',
    message: 'The order item will be marked cancelled, but any inventory item created from it will remain.',
    params: { loading: 'Cancelling order item...', toast: 'Order item cancelled successfully' },
    status: 'cancelled',
  },
  delete: {
    label: 'Delete item',
    icon: 'delete',
    permission: 'medication.orders.delete',
    title: 'Delete order item?',
    message:
      'This will permanently delete the order item from this order, but any inventory items created from it will remain.',
    params: { loading: 'Deleting order item...', toast: 'Order item deleted successfully' },
  },
} as const satisfies Record<string, OrderAction>;

/**
 * 'viewFile' is added by hand because it changes no record and so has no entry in the table.
 */
export type OrderChoice = 'viewFile' | keyof typeof ORDER_ACTIONS;
export type ItemChoice = keyof typeof ITEM_ACTIONS;

interface Change<Status> {
  id: string;
  changes: { status: Status };
  params: RequestParams;
}
/** The page events that carry out the actions. Each page has its own. */
type Events<Choice extends string, Status> = Record<Choice, (event: Change<Status>) => Action>;

/**
 * `Object.entries` types the keys as plain strings, so the cast restores the choices. Danger
 * follows from the missing status: deleting is marked, cancelling is not.
 */
const optionsOf = <Choice extends string>(actions: Record<Choice, OrderAction>) =>
  (Object.entries(actions) as [Choice, OrderAction][]).map(
    ([id, { label, icon, permission, status }]): MenuOption<Choice> => ({
      id,
      label,
      icon,
      permission,
      danger: !status,
    }),
  );

/** The menus of orders and of their items, and what they do. */
@Injectable({ providedIn: 'root' })
export class MedicationOrderManager {
  private readonly files = inject(ImageViewerService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  /**
   * Items of all orders in the store, not just of one, as finding a later order of the same
   * medication batch needs them.
   */
  private readonly items = this.store.selectSignal(MedicationOrderItemsSelectors.selectAll);

  getOrderMenuOptions(order?: MedicationOrder): MenuOption<OrderChoice>[] {
    // Relies on 'resend' being the first key of the table, since text keys keep the order in which
    // they were written.
    const [resend, ...others] = optionsOf(ORDER_ACTIONS);
    // Without a file, both viewing and resending are disabled. With a file, resending is disabled
    // and explained only if the order is partly done; otherwise the spread of `false` adds nothing
    // and the option stays as it was.
    return [
      { id: 'viewFile', label: 'View order PDF', icon: 'file-pdf-box', disabled: !order?.fileId },
      {
        ...resend!,
        ...(order?.fileId
          ? this.isPartlyDone(order) && { disabled: true, description: 'Already received or ordered again' }
          : { disabled: true }),
      },
      ...others,
    ];
  }

  /** The pharmacy would get the whole order once more. */
  private isPartlyDone({ id }: MedicationOrder) {
    const all = this.items();
    // One item is enough: it was received, or its batch occurs again in a later item, whichever
    // order that belongs to. If batch 7 was ordered on March 1 and again on March 5, the first
    // order counts as partly done and the second does not. The strict comparison keeps an item
    // from matching itself.
    return all.some(
      (item) =>
        item.medicationOrderId === id &&
        (item.status === 'received' ||
          all.some(
            ({ medicationBatchId, createdAt }) =>
              medicationBatchId === item.medicationBatchId && createdAt > item.createdAt,
          )),
    );
  }

  getOrderItemMenuOptions(): MenuOption<ItemChoice>[] {
    return optionsOf(ITEM_ACTIONS);
  }

  /** `params` apply in addition to those of the action. */
  changeOrder(
    choice: OrderChoice,
    order: MedicationOrder,
    events: Events<keyof typeof ORDER_ACTIONS, 'cancelled' | 'ordered'>,
    params?: RequestParams,
  ) {
    // Past this line only 'viewFile' is left, so the table and the events are never asked for a
    // key they lack.
    if (choice !== 'viewFile') return this.take(ORDER_ACTIONS[choice], order, events[choice], params);
    // An order without a file does nothing here, in line with the disabled menu option.
    return order.fileId ? this.files.openFileWithId(order.fileId) : undefined;
  }

  changeOrderItem(choice: ItemChoice, item: MedicationOrderItem, events: Events<ItemChoice, 'cancelled'>) {
    return this.take(ITEM_ACTIONS[choice], item, events[choice]);
  }

  /** Puts what was delivered into the inventory. */
  receiveOrderItem(medication: Medication, medicationOrderItem: MedicationOrderItem) {
    return openInventoryItemForm(this.overlay, { medication, medicationOrderItem });
  }

  /**
   * `Status` ties the entry to the event, so an event that accepts only 'cancelled' cannot be
   * paired with an entry that sets 'ordered'.
   */
  private async take<Status extends OrderAction['status']>(
    { title, message, status, params }: OrderAction & { status?: Status },
    { id }: { id: string },
    event: (event: Change<Status & string>) => Action,
    more?: RequestParams,
  ) {
    // Declining ends here, before anything is dispatched.
    if (!(await this.overlay.confirm(message, { title, danger: !status }))) return;
    // A deletion has no status, so `changes` is left out. Params given by the caller come last and
    // win over equal keys of the action: deleting from the details page keeps the loading text and
    // toast and gains a redirect.
    const change = { id, ...(status && { changes: { status } }), params: { ...params, ...more } };
    this.store.dispatch(event(change as Change<Status & string>));
  }
}
