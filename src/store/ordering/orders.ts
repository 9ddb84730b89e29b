/*
 * Holds the queue of medications for the next order, sends it, and defines the events of the pages
 * that manage existing orders. Rows and the list page add or remove entries in the
 * `medicationOrders` slice; ordering calls `sendQueue`, whose reply stores the new orders and then
 * removes the finished entries from the queue. A failed request produces no reply actions, so the
 * queue is left as it was. Entries are matched by `batchId` throughout, because the version of a
 * prescription can change while it waits.
 */
import { Action, createSelector, on, props } from '@ngrx/store';
import { toActions } from '../../data/entities/normaliser';
import { Medication, MedicationOrder, MedicationOrderItem } from '../../data/entities/records';
import { entitySelectors, entitySlice } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { CallParams, ServiceClient } from '../../data/server/service';

/** The queue holds prescriptions, whichever version of them applies: see `selectQueue`. */
export interface QueuedMedication extends Pick<Medication, 'batchId' | 'residentId' | 'brandName' | 'genericName'> {
  /** A planned version that somebody chose. Without one, the version in force is ordered. */
  versionId?: string;
}
interface Queued {
  medications: readonly QueuedMedication[];
}
/** The medications that an order contains, and those that it leaves out. */
export interface OrderQueue {
  /**
   * These are full records, already resolved to the version to order, whereas the queue stores
   * only names and ids.
   */
  toOrder: readonly Medication[];
  leftOut: readonly LeftOut[];
}
export interface LeftOut {
  medication: QueuedMedication;
  reason: string;
  /** It stays in the queue until the contact details of its pharmacy are corrected. */
  isKept?: boolean;
}
export interface OrderReply {
  orders: readonly MedicationOrder[];
  leftOut: readonly LeftOut[];
}

export const MedicationsToOrderListPageActions = pageEvents('Medications To Order List Page', {
  'Get Medications To Order List Page Info': ask.search('medications'),
  'Add All Medications To Order Queue': props<Queued>(),
  'Remove All Medications From Order Queue': props<Queued>(),
  /** Gets a function instead of the queue itself, so that a second tap is recognized as the same event and ignored. */
  'Order Queued Medications': ask.create('medicationOrders', {
    payload: paramsProps<{ queue: () => OrderQueue }>({ loading: 'Preparing your order...' }),
    // `queue()` is evaluated when the call is made, so the order reflects the store at that
    // moment, not at the time of queuing.
    call: (client, { queue }, sent) => sendQueue(client, queue(), sent),
    replyActions: ({ orders, done }: OrderReply & { done: readonly QueuedMedication[] }): Action[] => [
      ...toActions('medicationOrders', 'createSuccess', orders),
      toOrder.removeAllMedicationsFromOrderQueue({ medications: done }),
    ],
  }),
});
/** One row of that list. */
export const MedicationOrderItemActions = pageEvents('Medication Order Item', {
  'Add Medication To Order Queue': props<Queued>(),
  'Remove Medication From Order Queue': props<Queued>(),
  'Choose Version To Order': props<{ batchId: string; versionId: string }>(),
});

const orderEvents = {
  /** This doesn't notify the pharmacy. */
  'Cancel Medication Order': ask.update('medicationOrders'),
  'Resend Medication Order': ask.update('medicationOrders'),
  'Delete Medication Order': ask.delete('medicationOrders'),
};
export const MedicationOrdersListPageActions = pageEvents('Medication Orders List Page', {
  'Load Medication Orders': ask.load('medicationOrders'),
  ...orderEvents,
});
export const MedicationOrderDetailsPageActions = pageEvents('Medication Order Details Page', {
  'Fetch Medication Order': ask.fetch('medicationOrders'),
  ...orderEvents,
});
export const MedicationPendingOrderItemActions = pageEvents('Medication Pending Order Item', {
  'Cancel Medication Order Item': ask.update('medicationOrderItems'),
  'Delete Medication Order Item': ask.delete('medicationOrderItems'),
});

/**
 * The reply actions above use this constant before its declaration. That works because they run
 * only after the module has loaded. Inside `sendQueue`, a parameter of the same name hides it.
 */
const toOrder = MedicationsToOrderListPageActions;
const line = MedicationOrderItemActions;

export const NOT_NEEDED = 'No longer needs ordering';

/** The server may know more than this screen, so its reply says what was ordered. */
async function sendQueue(client: ServiceClient, { toOrder, leftOut }: OrderQueue, sent: CallParams) {
  const $medicationOrderItems = toOrder.map(({ id, batchId, pharmacyId, residentId }) => ({
    medicationId: id,
    medicationBatchId: batchId,
    pharmacyId,
    residentId,
  }));
  // The items are requested along with the orders, because the comparison below needs them.
  const query = { $medicationOrderItems, $eager: { medicationOrderItems: true } };
  const service = client.service('medication-orders');
  // With nothing to order no request is sent, but the function still returns, so that entries no
  // longer needed leave the queue. `query` comes after `sent` and replaces a query in it.
  const reply = toOrder.length ? await service.create({}, { ...sent, query }) : [];
  const orders = reply as (MedicationOrder & { medicationOrderItems?: readonly MedicationOrderItem[] })[];
  // An order that came without its items becomes `undefined` in this list, which the next check
  // relies on.
  const ordered = orders.map(({ medicationOrderItems }) => medicationOrderItems);
  // An order without items can't contradict what was sent, so it counts as containing every
  // medication. If items are there, the batch must be among them; an empty reply means that
  // nothing was ordered.
  const isOrdered = ({ batchId }: Medication) =>
    ordered.some((items) => !items || items.some(({ medicationBatchId }) => medicationBatchId === batchId));
  const late = toOrder.filter((medication) => !isOrdered(medication));
  // `done` decides what leaves the queue: all that was sent, even what the server skipped, and
  // what was left out unless `isKept`. If A and B are sent, the reply lists only A, and C lacks a
  // fax number, then `leftOut` is C and B, and `done` is A and B.
  return {
    orders,
    leftOut: [...leftOut, ...late.map((medication) => ({ medication, reason: NOT_NEEDED }))],
    done: [...toOrder, ...leftOut.flatMap(({ medication, isKept }) => (isKept ? [] : medication))],
  };
}

/**
 * Builds the set once and returns a test for single entries. Any version of a prescription
 * matches, since only the batch is compared.
 */
const isIn = (medications: readonly QueuedMedication[]) => {
  const batchIds = new Set(medications.map(({ batchId }) => batchId));
  return ({ batchId }: QueuedMedication) => batchIds.has(batchId);
};
/** This slice also has the queue of the next order. */
export const orderSlice = entitySlice(
  'medicationOrders',
  { ordersQueue: [] as readonly QueuedMedication[] },
  on(toOrder.addAllMedicationsToOrderQueue, line.addMedicationToOrderQueue, (state, { medications }) => {
    const isQueued = isIn(state.ordersQueue);
    // An entry that is already queued keeps its place and its chosen `versionId`; the one added
    // again is ignored.
    return { ...state, ordersQueue: [...state.ordersQueue, ...medications.filter((one) => !isQueued(one))] };
  }),
  on(toOrder.removeAllMedicationsFromOrderQueue, line.removeMedicationFromOrderQueue, (state, { medications }) => {
    const isRemoved = isIn(medications);
    // Entries queued while the order was on its way aren't in `medications`, so they survive the
    // removal.
    return { ...state, ordersQueue: state.ordersQueue.filter((one) => !isRemoved(one)) };
  }),
  on(line.chooseVersionToOrder, (state, { batchId, versionId }) => ({
    ...state,
    ordersQueue: state.ordersQueue.map((one) => (one.batchId === batchId ? { ...one, versionId } : one)),
  })),
);

const selectMedicationOrdersQueue = createSelector(orderSlice.selectors.selectState, ({ ordersQueue }) => ordersQueue);
export const MedicationOrdersQueueSelectors = {
  selectMedicationOrdersQueue,
  selectMedicationOrdersQueueCount: createSelector(selectMedicationOrdersQueue, (queued) => queued.length),
};
export const MedicationOrdersSelectors = orderSlice.selectors;
export const MedicationOrderItemsSelectors = entitySelectors('medicationOrderItems');
