import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { entitySlices } from '../slices';
import {
  MedicationOrderItemActions,
  MedicationOrdersQueueSelectors,
  MedicationsToOrderListPageActions,
} from './orders';

const medication = (id: string, pharmacyId: string | null) => ({ id, batchId: `b${id}`, pharmacyId, residentId: 'r1' });
const { orderQueuedMedications, addAllMedicationsToOrderQueue } = MedicationsToOrderListPageActions;

describe('the order queue', () => {
  const start = () => {
    const started = startStore(entitySlices);
    const queue = () => started.read(MedicationOrdersQueueSelectors.selectMedicationOrdersQueue);
    const order = () => started.store.dispatch(orderQueuedMedications({ queue }));
    const queued = () => queue().map(({ id }) => id);
    return { ...started, queued, order };
  };

  it('keeps what could not be sent, and what was added while the order was on its way', async () => {
    const { server, screen, store, queued, order } = start();
    store.dispatch(addAllMedicationsToOrderQueue({ medications: [medication('1', 'p1'), medication('2', null)] }));
    store.dispatch(MedicationOrderItemActions.addMedicationToOrderQueue({ medications: [medication('1', 'p9')] }));
    order();
    await settled();
    expect(server.calls).toMatchObject([
      {
        method: 'create',
        path: 'medication-orders',
        data: {},
        params: {
          query: {
            $medicationOrderItems: [{ medicationId: '1', medicationBatchId: 'b1', pharmacyId: 'p1', residentId: 'r1' }],
          },
        },
      },
    ]);
    store.dispatch(MedicationOrderItemActions.addMedicationToOrderQueue({ medications: [medication('3', 'p1')] }));
    order(); // pressed again too early
    await settled();
    expect(server.calls.length).toBe(1);
    await server.last.answer([{ id: 'o1', status: 'ordered' }]);
    expect(queued()).toEqual(['2', '3']);
    expect(screen.shown).toEqual(['busy: Preparing your order...', 'toast: Order sent!']);

    // a pharmacy was found for it in the meantime
    server.send('medications', 'patched', medication('2', 'p2'));
    order();
    await settled();
    expect(server.last.params.query).toMatchObject({ $medicationOrderItems: [{ pharmacyId: 'p2' }, {}] });
  });

  it('is kept when the order fails, and never sent empty', async () => {
    const { server, screen, store, queued, order } = start();
    store.dispatch(addAllMedicationsToOrderQueue({ medications: [medication('2', null)] }));
    order();
    await settled();
    expect([server.calls, screen.shown.at(-1), queued()]).toEqual([
      [],
      'failed: None of these medications has a pharmacy to order it from.',
      ['2'],
    ]);
    store.dispatch(addAllMedicationsToOrderQueue({ medications: [medication('1', 'p1')] }));
    order();
    await settled();
    await server.last.fail({ className: 'general-error', message: 'The fax is down' });
    expect([screen.shown.at(-1), queued()]).toEqual(['failed: The fax is down', ['2', '1']]);
  });
});
