/*
 * Sends server events into a fresh store and checks how much the view model of one package says
 * should be left in it. Each test starts from `packageWith`, which takes 2.5 of 30 tablets, and
 * varies the counts or sends further events. A count on which both people agree, or which is
 * resolved, becomes the new starting quantity, and doses after it are taken off that; an open or
 * disputed count leaves the earlier starting point in force.
 */
import { startStore } from '../../data/testing/store';
import { inventoryItemVMSelectors } from './inventory-views';

const at = (time: string) => `2027-03-10T${time}:00.000Z`;
/**
 * An open count unless `more` fills in the witness or the resolution.
 */
const count = (countedAt: string, counted: number, more: object = {}) => ({
  id: `count ${countedAt}`,
  medicationInventoryItemId: 'i1',
  createdAt: at(countedAt),
  countedAt: at(countedAt),
  countedBy: 'u1',
  countedQuantity: counted,
  witnessedQuantity: null,
  resolvedQuantity: null,
  ...more,
});
const witnessed = (time: string, witnessedQuantity: number) => ({ witnessedAt: at(time), witnessedQuantity });
const resolved = (time: string, resolvedQuantity: number) => ({ resolvedAt: at(time), resolvedQuantity });

/** A package of 30 tablets of 5 mg: two are given at eight, half a tablet at noon. */
function packageWith(counts: readonly object[]) {
  const { server, read } = startStore();
  server.send('medications', 'created', {
    id: 'm1',
    batchId: 'b1',
    measurementId: 'mg',
    formId: 'tablet',
    strength: '5',
  });
  server.send('medication-inventory-items', 'created', {
    id: 'i1',
    medicationId: 'm1',
    medicationBatchId: 'b1',
    amount: '30',
    amountTypeId: 'qty',
    amountMeasurementId: 'mg',
    strength: '5',
  });
  const amount = { medicationInventoryItemId: 'i1', strength: '5' };
  server.send('medication-task-amounts', 'created', {
    ...amount,
    id: 'a1',
    createdAt: at('08:00'),
    amountTypeId: 'qty',
    amount: '2',
  });
  // corrected in the afternoon, but taken out at noon
  server.send('prns', 'created', { id: 'p1', givenAt: at('12:00'), createdAt: at('15:00') });
  // A `total` amount is in mg, so 2.5 at strength 5 takes half a tablet: 30 - 2 - 0.5 = 27.5.
  server.send('prn-amounts', 'created', {
    ...amount,
    id: 'a2',
    prnId: 'p1',
    createdAt: at('16:00'),
    amountTypeId: 'total',
    amount: '2.5',
  });
  // Counts go in last although some carry earlier times than the doses, so the results depend on
  // the times in the records and not on their order of arrival.
  for (const one of counts) server.send('medication-inventory-item-counts', 'created', one);
  // Reads again on each call, so a test can send more events and then see their effect.
  return { server, item: () => read(inventoryItemVMSelectors.selectViewModelsById)['i1']! };
}

// Worked through: 25 agreed at ten leaves 25 - 0.5 = 24.5 after noon, while 25 against 24 falls
// back to 30 - 2.5 = 27.5. With an `expectedQuantity` of 24 on the count, the witness's 24
// completes it, and 24 - 0.5 = 23.5. A resolution at 13:00 already includes the noon dose, so 0
// stays 0.
it.each([
  ['never counted', [], 27.5, undefined],
  ['counted at ten: the witness finds what is there now', [count('10:00', 28)], 27.5, 'counted'],
  ['counted before anything was given', [count('07:00', 30)], 27.5, 'counted'],
  ['completed at ten', [count('10:00', 25, witnessed('10:05', 25))], 24.5, undefined],
  ['in dispute', [count('10:00', 25, witnessed('10:05', 24))], 27.5, 'discrepancy'],
  [
    'witnessed after a tablet was given',
    [count('10:00', 25, { ...witnessed('10:05', 24), expectedQuantity: 24 })],
    23.5,
    undefined,
  ],
  ['resolved after noon', [count('10:00', 25, { ...witnessed('10:05', 24), ...resolved('13:00', 0) })], 0, undefined],
  [
    'completed in the morning, counted again in the afternoon',
    [count('07:00', 29, witnessed('07:01', 29)), count('13:00', 26)],
    26.5,
    'counted',
  ],
])('%s: expects what should be there', (_, counts, quantity, status) => {
  const { expectedQuantity, pendingCount } = packageWith(counts).item();
  expect([expectedQuantity, pendingCount?.status]).toEqual([quantity, status]);
});

it('knows what each count should have found, whatever both people have found', () => {
  // 30 before any dose, then 10 - 2 = 8. The nine o'clock count is disputed, so the last one still
  // starts from 10: 10 - 2 - 0.5 = 7.5.
  const { item } = packageWith([
    count('07:00', 10, witnessed('07:01', 10)),
    count('09:00', 8, witnessed('09:01', 7)),
    count('13:00', 8),
  ]);
  // an open discrepancy says nothing about the next count
  expect(Object.values(item().expectedIn)).toEqual([30, 8, 7.5]);
});

it('is counted as soon as the version in force is a narcotic, whatever it was bought for', () => {
  const { server, item } = packageWith([]);
  expect(item().isNarcotic).toBe(false);
  const version = { batchId: 'b1', formId: 'tablet', isNarcotic: true, isPrn: true, createdAt: at('09:00') };
  // The package keeps `medicationId` m1; the new version reaches it only through the shared batch
  // b1.
  server.send('medications', 'created', { id: 'm2', version: 2, active: true, ...version });
  expect(item().isNarcotic).toBe(true);
});

it('what is left of an omitted dose was out of its package by then, also if it is recorded after the next count', () => {
  const { server, item } = packageWith([count('10:00', 27, witnessed('10:05', 27))]);
  const { id } = item().counts[0]!;
  expect([item().expectedQuantity, item().expectedIn[id]]).toEqual([26.5, 28]);
  const one = { id: 'd1', medicationInventoryItemId: 'i1', amountTypeId: 'qty', amount: '1', strength: '5' };
  const omission = { omittedMedicationId: 'o1', createdAt: at('10:30') };
  // The omission happened at 09:00 but is recorded at 10:30, after the count. Dated by
  // `performedAt`, the tablet lowers what that count should have found from 28 to 27 and leaves 27
  // - 0.5 = 26.5 as it was.
  server.send('medication-mars', 'created', { ...omission, id: 'n1', state: 'omit', performedAt: at('09:00') });
  server.send('medication-destruction-items', 'created', { ...one, ...omission, emptyOnDestroy: false });
  expect([item().expectedQuantity, item().expectedIn[id]]).toEqual([26.5, 27]);
});
