import { createActionGroup, createSelector, emptyProps, on, props } from '@ngrx/store';
import { toActions } from '../../data/entities/normaliser';
import { Medication } from '../../data/entities/records';
import { entitySelectors, entitySlice } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ServiceClient } from '../../data/server/service';
import { ById, Change, search } from '../shared/payloads';
import { MedicationsSelectors } from '../medications/medications';

export type QueuedMedication = Pick<Medication, 'id' | 'batchId' | 'pharmacyId' | 'residentId'>;
interface Queued {
  medications: readonly QueuedMedication[];
}

export const MedicationsToOrderListPageActions = createActionGroup({
  source: 'Medications To Order List Page',
  events: {
    'Get Medications To Order List Page Info': paramsProps<object>(),
    'Add All Medications To Order Queue': props<Queued>(),
    'Remove All Medications From Order Queue': props<Queued>(),
    'Clear Order Queue': emptyProps(),
    /** Takes the signal: whoever presses again while an order is on its way says the same, and is not heard. */
    'Order Queued Medications': paramsProps<{ queue: () => readonly QueuedMedication[] }>({
      loading: 'Preparing your order...',
      toast: 'Order sent!',
    }),
  },
});
/** One line of that list. */
export const MedicationOrderItemActions = createActionGroup({
  source: 'Medication Order Item',
  events: {
    'Add Medication To Order Queue': props<Queued>(),
    'Remove Medication From Order Queue': props<Queued>(),
  },
});

const orderEvents = {
  /** The pharmacy is not told. */
  'Cancel Medication Order': paramsProps<Change<'medicationOrders'>>(),
  'Resend Medication Order': paramsProps<Change<'medicationOrders'>>(),
  'Delete Medication Order': paramsProps<ById>(),
};
export const MedicationOrdersListPageActions = createActionGroup({
  source: 'Medication Orders List Page',
  events: { 'Load Medication Orders': paramsProps<object>(), ...orderEvents },
});
export const MedicationOrderDetailsPageActions = createActionGroup({
  source: 'Medication Order Details Page',
  events: { 'Fetch Medication Order': paramsProps<ById>(), ...orderEvents },
});
export const MedicationPendingOrderItemActions = createActionGroup({
  source: 'Medication Pending Order Item',
  events: {
    'Cancel Medication Order Item': paramsProps<Change<'medicationOrderItems'>>(),
    'Delete Medication Order Item': paramsProps<ById>(),
  },
});

const toOrder = MedicationsToOrderListPageActions;
const line = MedicationOrderItemActions;
const orders = MedicationOrdersListPageActions;
const order = MedicationOrderDetailsPageActions;
const orderItem = MedicationPendingOrderItemActions;

interface Sent extends Queued {
  orders: unknown;
}
async function sendQueue(client: ServiceClient, queue: readonly QueuedMedication[], userAction: string): Promise<Sent> {
  // nobody could deliver the others: they stay in the queue
  const medications = queue.filter(({ pharmacyId }) => pharmacyId);
  if (!medications.length) throw new Error('None of these medications has a pharmacy to order it from.');
  const $medicationOrderItems = medications.map(({ id, batchId, pharmacyId, residentId }) => ({
    medicationId: id,
    medicationBatchId: batchId,
    pharmacyId,
    residentId,
  }));
  const orders = await client.service('medication-orders').create({}, { query: { $medicationOrderItems }, userAction });
  return { orders, medications };
}

export const orderRequests = [
  ask(toOrder.getMedicationsToOrderListPageInfo).get('medications', search),
  ask(toOrder.orderQueuedMedications).create('medicationOrders', {
    call: (client, { queue }, userAction) => sendQueue(client, queue(), userAction),
    answer: ({ orders, medications }: Sent) => [
      ...toActions('medicationOrders', 'createSuccess', orders),
      toOrder.removeAllMedicationsFromOrderQueue({ medications }),
    ],
  }),
  ask(orders.loadMedicationOrders).load('medicationOrders'),
  ask(order.fetchMedicationOrder).fetch('medicationOrders'),
  ask(orders.cancelMedicationOrder).update('medicationOrders'),
  ask(order.cancelMedicationOrder).update('medicationOrders'),
  ask(orders.resendMedicationOrder).update('medicationOrders'),
  ask(order.resendMedicationOrder).update('medicationOrders'),
  ask(orders.deleteMedicationOrder).delete('medicationOrders'),
  ask(order.deleteMedicationOrder).delete('medicationOrders'),
  ask(orderItem.cancelMedicationOrderItem).update('medicationOrderItems'),
  ask(orderItem.deleteMedicationOrderItem).delete('medicationOrderItems'),
];

const isIn = (medications: readonly QueuedMedication[]) => {
  const ids = new Set(medications.map(({ id }) => id));
  return ({ id }: QueuedMedication) => ids.has(id);
};
/** Beside the orders, this slice keeps what is to be ordered next. */
export const orderSlice = entitySlice(
  'medicationOrders',
  { ordersQueue: [] as readonly QueuedMedication[] },
  on(toOrder.addAllMedicationsToOrderQueue, line.addMedicationToOrderQueue, (state, { medications }) => {
    const isQueued = isIn(state.ordersQueue);
    return { ...state, ordersQueue: [...state.ordersQueue, ...medications.filter((one) => !isQueued(one))] };
  }),
  on(toOrder.removeAllMedicationsFromOrderQueue, line.removeMedicationFromOrderQueue, (state, { medications }) => {
    const isRemoved = isIn(medications);
    return { ...state, ordersQueue: state.ordersQueue.filter((one) => !isRemoved(one)) };
  }),
  on(toOrder.clearOrderQueue, (state) => ({ ...state, ordersQueue: [] })),
);

const selectQueued = createSelector(orderSlice.selectors.selectState, ({ ordersQueue }) => ordersQueue);
export const MedicationOrdersQueueSelectors = {
  /** With the pharmacy that each has now, which may have changed since it was queued. */
  selectMedicationOrdersQueue: createSelector(
    selectQueued,
    MedicationsSelectors.selectEntities,
    (queued, medications) => queued.map((medication) => medications[medication.id] ?? medication),
  ),
  selectMedicationOrdersQueueCount: createSelector(selectQueued, (queued) => queued.length),
};
export const MedicationOrdersSelectors = orderSlice.selectors;
export const MedicationOrderItemsSelectors = entitySelectors('medicationOrderItems');
