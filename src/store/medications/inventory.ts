import { createSelector } from '@ngrx/store';
import { DateTime } from 'luxon';
import { Medication, MedicationInventoryItem } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { viewOf } from '../shared/selector-helpers';
import { indexedBy, selectGroups } from '../shared/indexes';
import { MedicationsSelectors } from './medications';

type Item = MedicationInventoryItem;

const items = entitySelectors('medicationInventoryItems');
const counts = entitySelectors('medicationInventoryItemCounts');
const residents = entitySelectors('residents');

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
    const all = [...inOrder.filter(({ isCurrent }) => isCurrent), ...inOrder.filter(({ isCurrent }) => !isCurrent)];
    return { all, available: all.filter(({ emptyOn }) => !emptyOn) };
  }),
);

const ofBatch = (batchId: string, isWanted: (item: Item) => boolean = () => true) =>
  createSelector(selectByBatch, (byBatch) => (byBatch[batchId] ?? []).filter(isWanted));

/** One version of each prescription: the active one or, if that isn't loaded, the newest. */
const lastVersion = indexedBy('batchId', (versions: readonly Medication[]) =>
  versions.reduce((last, other) => (last.active || (!other.active && last.version > other.version) ? last : other)),
);
const selectPrescriptions = createSelector(MedicationsSelectors.selectAll, (all) => {
  const byBatch = lastVersion(all);
  return all.filter((medication) => medication === byBatch[medication.batchId]);
});
const withMedication = viewOf((item: Item, { medication }: { medication: Medication }) => ({ ...item, medication }));

/** Active residents, each with their items that are not empty and expire in a period. */
const selectExpiring = (from: DateTime | undefined, till: DateTime) => {
  const first = from?.toUTC().toISO() ?? '';
  const last = till.toUTC().toISO()!;
  const expires = ({ emptyOn, expireDate }: Item) =>
    !emptyOn && !!expireDate && expireDate >= first && expireDate <= last;
  return createSelector(residents.selectAll, selectPrescriptions, selectByBatch, (people, medications, byBatch) => {
    const byResident: Record<string, ReturnType<typeof withMedication>[]> = {};
    for (const medication of medications) {
      const expiring = (byBatch[medication.batchId] ?? []).filter(expires);
      (byResident[medication.residentId] ??= []).push(...expiring.map((item) => withMedication(item, { medication })));
    }
    return people.flatMap((resident) => {
      const inventoryItems = byResident[resident.id] ?? [];
      return resident.statusId === 'active' && inventoryItems.length ? [{ ...resident, inventoryItems }] : [];
    });
  });
};

export const MedicationInventoryItemsSelectors = {
  ...items,
  selectAvailableAndAllInventory,
  selectNonEmptyInventoryItemsWithMedicationBatchId: (batchId: string) =>
    ofBatch(batchId, ({ emptyOn, isCurrent }) => !emptyOn || isCurrent),
  selectLastMedicationInventoryItem: (batchId: string) => createSelector(ofBatch(batchId), (inOrder) => inOrder.at(-1)),
  /** `now` is the facility's time. Call it again when the day ends. */
  expiredMedInventoryItemsGroupedByResidents: (now: DateTime) => selectExpiring(undefined, now),
  expiringMedInventoryItemsGroupedByResidents: (now: DateTime) => selectExpiring(now, now.plus({ days: 7 })),
};
