import { Action, createSelector, emptyProps, on, props } from '@ngrx/store';
import { toActions } from '../../data/entities/normaliser';
import { Medication } from '../../data/entities/records';
import { entitySelectors, entitySlice } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { ServiceClient } from '../../data/server/service';
import { MedicationsSelectors } from '../medications/medications';

export type QueuedMedication = Pick<Medication, 'id' | 'batchId' | 'pharmacyId' | 'residentId'>;
interface Queued {
  medications: readonly QueuedMedication[];
}

export const MedicationsToOrderListPageActions = pageEvents('Medications To Order List Page', {
  'Get Medications To Order List Page Info': ask.search('medications'),
  'Add All Medications To Order Queue': props<Queued>(),
  'Remove All Medications From Order Queue': props<Queued>(),
  'Clear Order Queue': emptyProps(),
  /** Takes the signal: whoever presses again while an order is on its way says the same, and is not heard. */
  'Order Queued Medications': ask.create('medicationOrders', {
    payload: paramsProps<{ queue: () => readonly QueuedMedication[] }>({
      loading: 'Preparing your order...',
      toast: 'Order sent!',
    }),
    call: (client, { queue }, userAction) => sendQueue(client, queue(), userAction),
    replyActions: ({ orders, medications }: Sent): Action[] => [
      ...toActions('medicationOrders', 'createSuccess', orders),
      toOrder.removeAllMedicationsFromOrderQueue({ medications }),
    ],
  }),
});
/** One line of that list. */
export const MedicationOrderItemActions = pageEvents('Medication Order Item', {
  'Add Medication To Order Queue': props<Queued>(),
  'Remove Medication From Order Queue': props<Queued>(),
});

const orderEvents = {
  /** The pharmacy is not told. */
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

const toOrder = MedicationsToOrderListPageActions;
const line = MedicationOrderItemActions;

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
