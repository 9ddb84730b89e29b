import { DateTime } from 'luxon';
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
  for (const one of [item('3', 3, { isCurrent: true }), item('10', 10), item('1', 1), item('2', 2, { emptyOn })])
    server.send('medication-inventory-items', 'created', one);
  const { all, available } = read(inventory.selectAvailableAndAllInventory)['b1']!;
  expect([all, available].map((items) => items.map(({ id }) => id))).toEqual([
    ['3', '1', '2', '10'],
    ['3', '1', '10'],
  ]);
  expect(read(inventory.selectLastMedicationInventoryItem('b1'))?.id).toBe('10');
});

describe('items that expire', () => {
  // the clocks go forward on the 14th
  const now = DateTime.fromISO('2027-03-10T12:00', { zone: 'America/Los_Angeles' });
  const expiry = (day: string) => DateTime.fromISO(day, { zone: 'America/Los_Angeles' }).toUTC().toISO();

  it('are found through the batch, for residents who live here, up to the same hour a week from now', () => {
    const { server, read } = startStore();
    for (const [id, statusId] of [
      ['r1', 'active'],
      ['r2', 'discharged'],
    ]) {
      const medication = { batchId: `b${id}`, residentId: id, brandName: 'Calmadol' };
      server.send('residents', 'created', { id, statusId, firstName: id });
      server.send('medications', 'created', { ...medication, id: `new ${id}`, active: true, version: 2 });
      server.send('medications', 'created', { ...medication, id: `old ${id}`, active: false, version: 1 });
    }
    for (const [id, day, more] of [
      ['gone', '2027-03-10'],
      ['empty', '2027-03-01', { emptyOn: expiry('2027-03-02') }],
      ['soon', '2027-03-17T12:00'],
      ['later', '2027-03-17T12:01'],
      ['never', null],
      ['of another', '2027-03-10', { medicationBatchId: 'br2' }],
    ] as const)
      server.send(
        'medication-inventory-items',
        'created',
        item(id, 1, { medicationId: 'old r1', medicationBatchId: 'br1', expireDate: day && expiry(day), ...more }),
      );
    const shown = (
      select: (now: DateTime) => ReturnType<typeof inventory.expiredMedInventoryItemsGroupedByResidents>,
    ) =>
      read(select(now)).map(({ id, inventoryItems }) => [
        id,
        ...inventoryItems.map((one) => `${one.id}: ${one.medication.id}`),
      ]);
    expect(shown(inventory.expiredMedInventoryItemsGroupedByResidents)).toEqual([['r1', 'gone: new r1']]);
    expect(shown(inventory.expiringMedInventoryItemsGroupedByResidents)).toEqual([['r1', 'soon: new r1']]);
  });
});
