import { createSelector } from '@ngrx/store';
import { DateTime } from 'luxon';
import { Medication, MedicationInventoryItem } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { viewOf } from '../shared/selector-helpers';
import { indexedBy, selectGroups } from './indexes';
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

/** The items of a prescription hang on its batch: a new version of it takes them over. */
const selectByBatch = selectGroups(items.selectAll, 'medicationBatchId');

/** The current item is offered first, the others by their number. */
const selectAvailableAndAllInventory = createSelector(
  items.selectAll,
  indexedBy('medicationBatchId', (inOrder: readonly Item[]) => {
    const all = [...inOrder.filter(({ isCurrent }) => isCurrent), ...inOrder.filter(({ isCurrent }) => !isCurrent)];
    return { all, available: all.filter(({ emptyOn }) => !emptyOn) };
  }),
);

const ofBatch = (batchId: string, isWanted: (item: Item) => boolean = () => true) =>
  createSelector(selectByBatch, (byBatch) => (byBatch[batchId] ?? []).filter(isWanted));

/** One version of each prescription: the one that holds now, else the last that we know. */
const lastVersion = indexedBy('batchId', (versions: readonly Medication[]) =>
  versions.reduce((last, other) => (last.active || (!other.active && last.version > other.version) ? last : other)),
);
const selectPrescriptions = createSelector(MedicationsSelectors.selectAll, (all) => {
  const byBatch = lastVersion(all);
  return all.filter((medication) => medication === byBatch[medication.batchId]);
});
const withMedication = viewOf((item: Item, medication: Medication) => ({ ...item, medication }));

/** Residents who live here, each with those of their items that are not empty and expire in that time. */
const selectExpiring = (from: DateTime | undefined, till: DateTime) => {
  const first = from?.toUTC().toISO() ?? '';
  const last = till.toUTC().toISO()!;
  const expires = ({ emptyOn, expireDate }: Item) =>
    !emptyOn && !!expireDate && expireDate >= first && expireDate <= last;
  return createSelector(residents.selectAll, selectPrescriptions, selectByBatch, (people, medications, byBatch) => {
    const byResident: Record<string, ReturnType<typeof withMedication>[]> = {};
    for (const medication of medications) {
      const expiring = (byBatch[medication.batchId] ?? []).filter(expires);
      (byResident[medication.residentId] ??= []).push(...expiring.map((item) => withMedication(item, medication)));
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
  /** `now` is on the facility's clock. Ask anew when the day ends. */
  expiredMedInventoryItemsGroupedByResidents: (now: DateTime) => selectExpiring(undefined, now),
  expiringMedInventoryItemsGroupedByResidents: (now: DateTime) => selectExpiring(now, now.plus({ days: 7 })),
};
