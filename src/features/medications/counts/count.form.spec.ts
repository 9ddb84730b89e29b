/*
 * Drives the count form as a user would, against a simulated server and the real selectors of the
 * store. The first test takes one package through a count while doses keep arriving, and checks
 * each question before anything is written. The others correct stored counts and check how the
 * number of the resolution follows the two numbers before it. The steps within a test build on
 * each other, so their order matters.
 */
import { TestBed } from '@angular/core/testing';
import { WithheldRecords } from '../../../data/loading/withheld';
import { inventoryItemVMSelectors } from '../../../store/medications/inventory-views';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { LEDGER_WITHHELD } from '../public/count-steps';
import VrmInventoryItemCountModal from './count.form';

// Empties the page, so that a test doesn't find the fields of the one before.
afterEach(() => document.body.replaceChildren());

it('a tablet that is given during a count does not make a wrong number look right', async () => {
  const { server, store, told, answers } = startForms();
  const medication = {
    id: 'm1',
    batchId: 'b1',
    residentId: 'r1',
    formId: 'tablet',
    strength: '5',
    measurementId: 'mg',
  };
  server.send('medications', 'created', medication);
  const item = { id: 'i1', medicationId: 'm1', amount: '30', amountTypeId: 'qty', strength: '5', itemNumber: 1 };
  server.send('medication-inventory-items', 'created', item);
  // Taken once, before any dose is known. The form has to look up the current state in the store
  // itself.
  const inventoryItem = store.selectSignal(inventoryItemVMSelectors.selectViewModelsById)()['i1']!;
  const screen = await FormScreen.open(VrmInventoryItemCountModal, { inventoryItem, action: 'count' });
  const writes = () => server.calls.filter(({ method }) => method === 'create');
  // Each dose takes one tablet, so each new id lowers the expected quantity by 1.
  const amountOf = (id: string) => {
    const amount = { amountTypeId: 'qty', amount: '1', strength: '5' };
    return { id, medicationInventoryItemId: 'i1', ...amount, createdAt: '2027-03-10T08:00:00.000Z' };
  };
  // The dose arrives as an event from the server, not as an answer to the form.
  const give = async (id: string) => {
    server.send('medication-task-amounts', 'created', amountOf(id));
    await screen.stable();
  };

  // the page that brought this package knew nothing of its doses
  expect(screen.field('Count Qty').value).toBe('');
  // Until the doses have arrived, submitting neither asks nor writes anything.
  await screen.press('Submit');
  expect([told, writes()]).toEqual([[], []]);
  const none = { counts: [], prnAmounts: [], medicationInventoryMovements: [], medicationDestructionItems: [] };
  // Answers the latest request with the whole ledger of the package. The ids are all doses the
  // server knows by then, not just the new ones.
  const load = async (...given: string[]) => {
    const medicationTaskAmounts = given.map((id) => ({ ...amountOf(id), medicationTask: null }));
    await server.last.answer({ ...item, ...none, medicationTaskAmounts });
    await screen.stable();
  };
  // Submitting makes the form fetch the doses once more, and its questions wait for that answer.
  const submit = async (...given: string[]) => {
    await screen.press('Submit');
    await load(...given);
  };
  // 30 were delivered and one was given, so 29 are proposed.
  await load('a0');
  expect(screen.field('Count Qty').value).toBe('29');

  // The user hasn't changed the number yet, so it follows the dose from 29 to 28.
  await give('a1');
  expect(screen.field('Count Qty').value).toBe('28');
  // The user enters 27 where 28 were expected. Then a dose lowers the expected quantity to 27,
  // too. The numbers match now, but only by chance, so the form must still ask.
  await screen.press('One less: Count Qty');
  await give('a2');
  await submit('a0', 'a1', 'a2');
  expect(told).toEqual(['The expected quantity has changed from 28 to 27 since you entered 27. Are there 27 now?']);
  expect(writes()).toEqual([]);

  // the page behind it has learned that the expected quantity lacks some doses
  const withheld = TestBed.inject(WithheldRecords);
  // With some doses withheld, the form stops before it fetches anything, which is why no answer is
  // sent here.
  withheld.learn(new Map([['prns', false]]));
  await screen.press('Submit');
  expect([told.at(-1), writes()]).toEqual([`Record Count: ${LEDGER_WITHHELD}`, []]);
  withheld.learn(new Map([['prns', true]]));

  // From 27 to 26, which also notes that 27 were expected at this moment.
  await screen.press('One less: Count Qty');
  await screen.type('Count Qty', '2O');
  await screen.press('Submit');
  expect([screen.note('Count Qty'), writes()]).toEqual(['Must be a number', []]);
  await screen.type('Count Qty', '26');
  // The expected quantity is still 27, as it was when 26 was entered, so the question is about the
  // difference alone.
  await submit('a0', 'a1', 'a2');
  expect([told.at(-1), writes()]).toEqual(['You counted 26, 1 fewer than expected. Is that right?', []]);

  // a colleague has given one while this device had no connection
  await screen.type('Count Qty', '27');
  // 27 was right when it was typed, but the fourth dose leaves 26.
  await submit('a0', 'a1', 'a2', 'a3');
  expect(told.at(-1)).toBe('The expected quantity has changed from 27 to 26 since you entered 27. Are there 27 now?');
  // A second form, in which nobody touches the number. It proposes 26, and the fetch on submitting
  // brings a fifth dose. The proposal moves on to 25, and the question doesn't say that anything
  // was entered.
  const other = await FormScreen.open(VrmInventoryItemCountModal, { inventoryItem, action: 'count' });
  await load('a0', 'a1', 'a2', 'a3');
  await other.press('Submit');
  answers.yes = false; // "Record 25"
  await load('a0', 'a1', 'a2', 'a3', 'a4');
  expect(told.at(-1)).toBe('The expected quantity has changed from 26 to 25. Are there 25 now?');
  expect(writes()).toMatchObject([{ data: { countedQuantity: 25 } }]);
});

// The stored numbers are 28, then 27, with 27 expected: one tablet was given in between, so the
// two people agree. Corrected to 30 and 29, they still agree by the same difference. A resolution
// then takes over the 29 by itself; without a resolution, none is added.
it.each([
  ['of two people', { resolvedQuantity: null }, { countedQuantity: 30, witnessedQuantity: 29 }],
  [
    'that was explained',
    { resolvedQuantity: 27, resolvedBy: 'c', notes: 'Fell into the sink' },
    { countedQuantity: 30, witnessedQuantity: 29, resolvedQuantity: 29 },
  ],
])('corrects a count %s, between whose numbers a tablet was given', async (_, resolution, changes) => {
  const { server, store, answers } = startForms();
  answers.yes = false; // "Record 29"
  const count = { id: 'n1', medicationInventoryItemId: 'i1', countedAt: '2027-03-10T08:00:00.000Z', countedBy: 'a' };
  const witnessed = { witnessedAt: '2027-03-10T08:10:00.000Z', witnessedBy: 'b', witnessedQuantity: 27 };
  server.send('medication-inventory-items', 'created', { id: 'i1', amount: '30', amountTypeId: 'qty', itemNumber: 1 });
  const numbers = { countedQuantity: 28, expectedQuantity: 27, recordedQuantity: 29 };
  server.send('medication-inventory-item-counts', 'created', { ...count, ...witnessed, ...numbers, ...resolution });
  const inventoryItem = store.selectSignal(inventoryItemVMSelectors.selectViewModelsById)()['i1']!;
  const screen = await FormScreen.open(VrmInventoryItemCountModal, {
    inventoryItem,
    action: 'update',
    count: inventoryItem.counts[0],
  });
  await screen.type('Qty', '30');
  // key by key
  for (const quantity of ['2', '29']) await screen.type('Qty', quantity, 1);
  await screen.press('Submit');
  // Only the changed fields are sent.
  expect(server.last.data).toEqual(changes);
});

it('a number that is half typed leaves that of the resolution as it was', async () => {
  const { server, store } = startForms();
  server.send('medication-inventory-items', 'created', { id: 'i1', amount: '30', amountTypeId: 'qty', itemNumber: 1 });
  const count = { id: 'n1', medicationInventoryItemId: 'i1', countedAt: '2027-03-10T08:00:00.000Z', countedBy: 'a' };
  const numbers = {
    countedQuantity: 2,
    witnessedBy: 'b',
    witnessedQuantity: 30,
    resolvedBy: 'c',
    resolvedQuantity: 20,
  };
  // No expected quantity is stored here, so the two people agree only if their numbers are equal.
  server.send('medication-inventory-item-counts', 'created', { ...count, ...numbers, notes: 'Found them' });
  const inventoryItem = store.selectSignal(inventoryItemVMSelectors.selectViewModelsById)()['i1']!;
  const inputs = { inventoryItem, action: 'update', count: inventoryItem.counts[0] };
  const screen = await FormScreen.open(VrmInventoryItemCountModal, inputs);
  // After the first key, the witness has 2, the same as the counter, and the resolution follows to
  // 2 for a moment. With 29 they differ again, and the stored 20 has to come back.
  for (const quantity of ['2', '29']) await screen.type('Qty', quantity, 1);
  expect(screen.field('Qty', 2).value).toBe('20');
});
