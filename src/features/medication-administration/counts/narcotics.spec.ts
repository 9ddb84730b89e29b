/*
 * Checks with plain objects how `narcoticsOf` picks, groups and sorts packages, and how
 * `countStatusOf` describes their counts. Both are called directly, without Angular or a store.
 */
import type { InventoryItemVM } from '../../../store/medications/inventory-views';
import { narcoticsOf } from './narcotics';
import { countStatusOf } from './count-status';

const ada = { id: 'ada', firstName: 'Ada' };
const bo = { id: 'bo', firstName: 'Bo' };
/**
 * Name and batch are the same by default, so packages with the same name share a group unless
 * `more` replaces the medication. The cast hides absent fields from the compiler.
 */
const item = (id: string, resident: object | undefined, genericName: string, more: object = {}) =>
  ({
    id,
    resident,
    itemNumber: 1,
    amountTypeId: 'qty',
    emptyOn: null,
    isNarcotic: true,
    counts: [],
    medication: { id: `${genericName} v1`, batchId: genericName, genericName },
    ...more,
  }) as unknown as InventoryItemVM;

/**
 * None counted where one was recorded. This difference keeps a package in the list that is empty
 * or no longer a narcotic.
 */
const missing = { countedQuantity: 0, recordedQuantity: 1, witnessedQuantity: null, resolvedQuantity: null };

it('lists by resident and medication what has to be counted', () => {
  // Another version with the same `batchId`: both packages of Oxycodone have to end up in one
  // group.
  const newer = { id: 'Oxycodone v2', batchId: 'Oxycodone', genericName: 'Oxycodone' };
  const groups = narcoticsOf(
    [
      item('of Bo', bo, 'Morphine'),
      item('refill', ada, 'Oxycodone', { itemNumber: 2, medication: newer }),
      item('first', ada, 'Oxycodone'),
      item('branded', ada, 'Zolpidem', { medication: { batchId: 'z', brandName: 'Ambien' } }),
      item('syrup', ada, 'Codeine', { amountTypeId: 'total', amountMeasurementId: 'ml' }),
      item('powder', ada, 'Codeine', { amountTypeId: 'total', amountMeasurementId: 'g' }),
      item('empty', ada, 'Codeine', { emptyOn: '2024-03-10T15:00:00.000Z' }),
      item('emptied with one left', ada, 'Codeine', { emptyOn: '2024-03-10T15:00:00.000Z', counts: [missing] }),
      item('no narcotic', ada, 'Lisinopril', { isNarcotic: false }),
      item('no narcotic any more, one is missing', bo, 'Tramadol', { isNarcotic: false, counts: [missing] }),
      item('of nobody known', undefined, 'Morphine'),
    ],
    [{ medication: { batchId: 'Fentanyl', genericName: 'Fentanyl' }, resident: bo }] as any,
  );
  // The order is part of the check: Ambien comes before Codeine by its brand name, and item 1
  // before item 2 although it was passed later. The powder in grams is left out, while Fentanyl
  // appears without packages.
  expect(
    groups.map(({ resident, medications }) => [
      resident.id,
      medications.map(({ medication, inventoryItems }) => [medication.batchId, inventoryItems.map(({ id }) => id)]),
    ]),
  ).toEqual([
    [
      'ada',
      [
        ['z', ['branded']],
        ['Codeine', ['syrup', 'emptied with one left']],
        ['Oxycodone', ['first', 'refill']],
      ],
    ],
    [
      'bo',
      [
        ['Fentanyl', []],
        ['Morphine', ['of Bo']],
        ['Tramadol', ['no narcotic any more, one is missing']],
      ],
    ],
  ]);
});

// The discrepancy has 9 counted and 8 witnessed, and the text must show the 8.
it.each([
  [{}, 'danger', 'Not yet counted'],
  [
    { pendingCount: { status: 'counted', countedAt: 'now', countedQuantity: 0 } },
    'warning',
    'Counted: now (qty:\u00a00)',
  ],
  [
    { pendingCount: { status: 'discrepancy', countedQuantity: 9, witnessedAt: 'now', witnessedQuantity: 8 } },
    'danger',
    'Witnessed: now (qty:\u00a08)',
  ],
  [{ lastCompletedCount: { completedAt: 'now', finalCount: 7 }, countedRecently: true }, 'success', 'Completed: now'],
  [{ lastCompletedCount: { completedAt: 'long ago', finalCount: null } }, 'plain', 'Completed: long ago'],
])('says of %j that it is in %s: %s', (counts, color, text) => {
  // The moment is returned unchanged, so the expected texts don't depend on the clock.
  const status = countStatusOf(counts as unknown as InventoryItemVM, (moment) => moment);
  expect(status.color).toBe(color);
  expect(status.text).toContain(text);
});
