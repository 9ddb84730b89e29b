/*
 * Gives the inventory items of a batch in the orders that pickers and forms need, and the counts
 * of each item. Everything about a batch starts from groups by `medicationBatchId`; `ofBatch` then
 * narrows one group with a test.
 */
import { createSelector } from '@ngrx/store';
import { MedicationInventoryItem } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { indexedBy, selectGroups } from '../shared/indexes';

type Item = MedicationInventoryItem;

const items = entitySelectors('medicationInventoryItems');
const counts = entitySelectors('medicationInventoryItemCounts');

export const MedicationInventoryItemCountsSelectors = {
  ...counts,
  /** Oldest first. */
  selectAllByInventoryItemId: selectGroups(counts.selectAll, 'medicationInventoryItemId'),
};

/** By batch, because the items of a prescription are kept when it gets a new version. */
const selectByBatch = selectGroups(items.selectAll, 'medicationBatchId');

/** The current item first, then the others by number. */
const selectAvailableAndAllInventory = createSelector(
  items.selectAll,
  indexedBy('medicationBatchId', (inOrder: readonly Item[]) => {
    // Both filters keep the order by number: 1, 2, 3, 10 with 3 current becomes 3, 1, 2, 10.
    const all = [...inOrder.filter(({ isCurrent }) => isCurrent), ...inOrder.filter(({ isCurrent }) => !isCurrent)];
    return { all, available: all.filter(({ emptyOn }) => !emptyOn) };
  }),
);

const ofBatch = (batchId: string, isWanted: (item: Item) => boolean = () => true) =>
  createSelector(selectByBatch, (byBatch) => (byBatch[batchId] ?? []).filter(isWanted));

export const MedicationInventoryItemsSelectors = {
  ...items,
  selectAvailableAndAllInventory,
  // The current item stays in even when it is empty.
  selectNonEmptyInventoryItemsWithMedicationBatchId: (batchId: string) =>
    ofBatch(batchId, ({ emptyOn, isCurrent }) => !emptyOn || isCurrent),
  // `undefined` for a batch without items.
  selectLastMedicationInventoryItem: (batchId: string) => createSelector(ofBatch(batchId), (inOrder) => inOrder.at(-1)),
};
