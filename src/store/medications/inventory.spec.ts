/*
 * Checks the order in which the items of a batch are offered, and which are left out, after events
 * that arrive out of order.
 */
import { startStore } from '../../data/testing/store';
import { MedicationInventoryItemsSelectors as inventory } from './inventory';

const item = (id: string, itemNumber: number, more: object = {}) => ({
  id,
  itemNumber,
  medicationId: 'version 1',
  medicationBatchId: 'b1',
  isCurrent: false,
  emptyOn: null,
  expireDate: null,
  ...more,
});

it('offers the current item first, and leaves out what is empty', () => {
  const { server, read } = startStore();
  const emptyOn = '2027-02-01T08:00:00.000Z';
  // Sent as 3, 10, 1, 2: the expected order is numeric, so 10 follows 2.
  for (const one of [item('3', 3, { isCurrent: true }), item('10', 10), item('1', 1), item('2', 2, { emptyOn })])
    server.send('medication-inventory-items', 'created', one);
  const { all, available } = read(inventory.selectAvailableAndAllInventory)['b1']!;
  expect([all, available].map((items) => items.map(({ id }) => id))).toEqual([
    ['3', '1', '2', '10'],
    ['3', '1', '10'],
  ]);
  // Highest number, neither current nor last to arrive.
  expect(read(inventory.selectLastMedicationInventoryItem('b1'))?.id).toBe('10');
});
