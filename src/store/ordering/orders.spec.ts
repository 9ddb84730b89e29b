/*
 * Tests the order queue from the dispatched events to the request and back, with a real store and
 * a fake server. `start` fills the store with one resident and four pharmacies and returns helpers
 * that queue, order and read the queue. The tests then change records behind the queue's back,
 * answer or fail the request, and check what was sent, what was left out and what is still queued.
 * Answers must be awaited before the queue is read, since the reply is what empties it.
 */
import { settled } from '../../data/testing/fake-server';
import { added, startStore } from '../../data/testing/store';
import { entitySlices } from '../slices';
import { MedicationOrderItemActions, MedicationsToOrderListPageActions, OrderReply } from './orders';
import { selectMedicationsToOrderByResident, selectQueue } from './to-order';

const { orderQueuedMedications, addAllMedicationsToOrderQueue } = MedicationsToOrderListPageActions;
/**
 * The batch is the bare name and the id adds a 1, so `changed` and an override with the id
 * `changed2` are two versions of one prescription. `more` is spread last and wins over the
 * defaults.
 */
const medication = (name: string, more: object = {}) =>
  ({
    id: `${name}1`,
    batchId: name,
    genericName: name,
    residentId: 'r1',
    pharmacyId: 'mail',
    active: true,
    statusId: 'active',
    needsOrdering: true,
    ...more,
  }) as any;

describe('the order queue', () => {
  const start = (...medications: any[]) => {
    const started = startStore(entitySlices);
    const { store, read } = started;
    const pharmacies: any[] = [
      { id: 'mail', orderingMethod: 'email', email: 'orders@example.org' },
      { id: 'mute', orderingMethod: 'email', email: '' },
      { id: 'fax', orderingMethod: 'fax' },
      { id: 'typo', orderingMethod: 'fax' },
    ];
    // `typo` has a fax number that is too short and a valid number of type `work`, which must not
    // count as a fax.
    const pharmacyPhones: any[] = [
      { id: '1', pharmacyId: 'fax', type: 'fax', number: '2135550112' },
      { id: '2', pharmacyId: 'typo', type: 'fax', number: '21355501' },
      { id: '3', pharmacyId: 'typo', type: 'work', number: '2135550113' },
    ];
    store.dispatch(added('pharmacies', pharmacies));
    store.dispatch(added('pharmacyPhones', pharmacyPhones));
    store.dispatch(added('residents', [{ id: 'r1', statusId: 'active' }] as any));
    store.dispatch(added('medications', medications));
    const replies: OrderReply[] = [];
    // The queue is passed as a function, as the page event expects, and `settled` lets the request
    // go out before the test looks at the server.
    const order = async () => {
      const params = { onSuccess: (reply: OrderReply) => replies.push(reply) };
      store.dispatch(orderQueuedMedications({ queue: () => read(selectQueue), params }));
      await settled();
    };
    const queue = (...names: string[]) =>
      store.dispatch(addAllMedicationsToOrderQueue({ medications: names.map((name) => medication(name)) }));
    // Reads through `selectQueue`, so the batches that can be ordered come first and those left
    // out follow, whatever their order in the queue.
    const queued = () => {
      const { toOrder, leftOut } = read(selectQueue);
      return [...toOrder, ...leftOut.map((one) => one.medication)].map(({ batchId }) => batchId);
    };
    return { ...started, order, queue, queued, replies };
  };

  it('is ordered as it is prescribed now; what was left out is named', async () => {
    const names = ['changed', 'stopped', 'ordered', 'raced', 'mute', 'fine'];
    const { server, order, queue, queued, replies } = start(...names.map((name) => medication(name)));
    queue(...names);
    // The queued version becomes inactive and a second version of the same batch takes over, with
    // another pharmacy. The queue entry itself isn't touched, yet `changed2` has to be ordered.
    server.send('medications', 'patched', medication('changed', { active: false }));
    server.send('medications', 'created', medication('changed', { id: 'changed2', pharmacyId: 'fax' }));
    server.send('medications', 'patched', medication('stopped', { statusId: 'dc' }));
    server.send('medications', 'patched', medication('ordered', { needsOrdering: false }));
    // Still needed, but the pharmacy `mute` has an empty email address, so this one is left out
    // and kept.
    server.send('medications', 'patched', medication('mute', { pharmacyId: 'mute' }));
    await order();
    expect(server.last.params.query).toMatchObject({
      $medicationOrderItems: [
        { medicationId: 'changed2', medicationBatchId: 'changed', pharmacyId: 'fax', residentId: 'r1' },
        { medicationId: 'raced1' },
        { medicationId: 'fine1' },
      ],
    });
    // a colleague was faster with one of them
    const medicationOrderItems = ['changed', 'fine'].map((batch) => ({ id: `i${batch}`, medicationBatchId: batch }));
    await server.last.answer([{ id: 'o1', status: 'ordered', medicationOrderItems }]);
    // The reasons found before sending come first, in queue order. `raced` is last because only
    // the reply, which has no item for it, shows that it wasn't ordered.
    expect(replies[0]!.leftOut.map((one) => [one.medication.batchId, one.reason])).toEqual([
      ['stopped', 'No longer needs ordering'],
      ['ordered', 'No longer needs ordering'],
      ['mute', 'No email address'],
      ['raced', 'No longer needs ordering'],
    ]);
    // The three that were sent and the two no longer needed are gone, even `raced`. Only the one
    // with an obstacle that can be corrected stays.
    expect(queued()).toEqual(['mute']);
  });

  it('keeps what was added while an order is on its way, and everything after a failure', async () => {
    const { server, screen, store, order, queue, queued } = start(medication('one'), medication('two'));
    queue('one');
    await order();
    store.dispatch(MedicationOrderItemActions.addMedicationToOrderQueue({ medications: [medication('two')] }));
    await order(); // pressed again too early
    expect(server.calls.length).toBe(1);
    // This reply has no `medicationOrderItems`, which counts as everything sent being ordered.
    // Only `one` was sent, so `two` stays.
    await server.last.answer([{ id: 'o1', status: 'ordered' }]);
    expect(queued()).toEqual(['two']);
    await order();
    await server.last.fail({ className: 'general-error', message: 'The fax is down' });
    expect([screen.shown.at(-1), queued()]).toEqual(['failed: The fax is down', ['two']]);
  });

  // `withheld` isn't among the pharmacies in the store, as when the user may not view it, so no
  // message is given. `null` means that the medication has no pharmacy at all.
  it.each<[pharmacyId: string | null, message: string | undefined]>([
    ['mail', undefined],
    ['fax', undefined],
    ['typo', 'No fax number'],
    ['mute', 'No email address'],
    ['withheld', undefined],
    [null, 'No pharmacy assigned'],
  ])('takes medications of pharmacies that can be reached: %s', (pharmacyId, message) => {
    const { read } = start(medication('one', { pharmacyId }));
    const [resident] = read(selectMedicationsToOrderByResident);
    // Nothing is queued here, so `anyToOrder` is true exactly when the only medication has no
    // obstacle.
    expect([resident!.medications[0]!.preventOrderMessage, resident!.anyToOrder]).toEqual([message, !message]);
  });
});
