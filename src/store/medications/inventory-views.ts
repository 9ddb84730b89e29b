/*
 * Joins each package of medication with its counts, its people, the medication it belongs to and
 * what was taken out of it, and hands the result to `buildInventoryItemVM`, which works out the
 * quantities. Small selectors first add to each amount the time or entries found in related
 * records; these are then grouped by package id. `selectViewModels` picks the groups of each
 * package and passes them through `vmOf`, and the exported selectors index or filter that one
 * list.
 */
import { createSelector } from '@ngrx/store';
import type {
  FacilityUser,
  MedicalProfessional,
  Medication,
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationTaskAmount,
  Pharmacy,
  PrnAmount,
  Resident,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { FacilitySettingsSelectors } from '../facility/facilities';
import { MedicationDestructionItemsSelectors } from '../medication-administration/destructions';
import {
  MarsOfTask,
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
} from '../medication-administration/medication-tasks';
import { PrnAmountsSelectors, PrnsSelectors } from '../medication-administration/prns';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { selectGroups } from '../shared/indexes';
import { buildInventoryItemVM, countVMOf, Entries, InventoryCountVM, SetAside, Taken } from './inventory-item-view';
import { MedicationsSelectors } from './medications';
import { PrescriptionsSelectors } from './prescriptions';

export type { InventoryCountVM, InventoryItemVM } from './inventory-item-view';
export { ledgerOfPackage } from './inventory-item-view';

/**
 * The counter is looked up directly, but witness, resolver and editor may be missing, since a
 * count can still be open or unedited.
 */
const selectCounts = createSelector(
  entitySelectors('medicationInventoryItemCounts').selectAll,
  entitySelectors('facilityUsers').selectEntities,
  (all, people) =>
    all.map((count) =>
      countVMOf(count, {
        counter: people[count.countedBy],
        witness: people[count.witnessedBy ?? ''],
        resolver: people[count.resolvedBy ?? ''],
        editor: people[count.editedBy ?? ''],
      }),
    ),
);
/** Oldest first. */
export const inventoryCountVMSelectors = {
  selectMedicationInventoryItemCountVMsByInventoryId: selectGroups(selectCounts, 'medicationInventoryItemId'),
};

/**
 * One shared array, so that a package without related records gets the same default on each run; a
 * literal `[]` would be a new object every time.
 */
const none: readonly never[] = [];
/**
 * The defaults apply to `undefined`, which is what a lookup by package id gives when there is no
 * group; a `null` would pass through to the builder.
 */
const vmOf = viewOf(
  (
    item: MedicationInventoryItem,
    {
      minutesBetween,
      fromTasks = none,
      fromPrns = none,
      kept = none,
      counts = none,
      medicationDestructionItems = none,
      medication,
      isNarcotic,
      resident,
      prescriber,
      pharmacy,
      creator,
    }: {
      minutesBetween: number;
      fromTasks?: Taken['fromTasks'];
      fromPrns?: Taken['fromPrns'];
      kept?: Taken['kept'];
      counts?: readonly InventoryCountVM[];
      medicationDestructionItems?: readonly SetAside[];
      medication?: Medication;
      isNarcotic: boolean;
      resident?: Resident;
      prescriber?: MedicalProfessional;
      pharmacy?: Pharmacy;
      creator?: FacilityUser;
    },
  ) =>
    buildInventoryItemVM(
      item,
      { fromTasks, fromPrns, kept },
      { medication, isNarcotic, resident, counts, prescriber, pharmacy, creator, medicationDestructionItems },
      minutesBetween,
    ),
);

const noEntries: Entries = [];
/**
 * `mars` holds the entries of one task by key; only the values are passed on. Without any, the
 * amount is kept with the shared empty list.
 */
const withEntries = viewOf((amount: MedicationTaskAmount, { mars }: { mars?: MarsOfTask }) => ({
  ...amount,
  entries: mars ? Object.values(mars) : noEntries,
}));
const selectTaskAmounts = createSelector(
  MedicationTaskAmountsSelectors.selectAll,
  MedicationMarsSelectors.selectMarsByTaskId,
  (all, mars) => all.map((amount) => withEntries(amount, { mars: mars[amount.medicationTaskId] })),
);
const withTimeOfPrn = viewOf((amount: PrnAmount, { givenAt }: { givenAt?: string }) => ({
  ...amount,
  givenAt,
}));
/**
 * The time comes from the PRN, because its amount can be recorded hours later: given at 12:00 and
 * entered at 16:00 counts as noon. While the PRN has not loaded, the amount stays in the list with
 * `givenAt` undefined.
 */
const selectPrnAmounts = createSelector(PrnAmountsSelectors.selectAll, PrnsSelectors.selectEntities, (all, prns) =>
  all.map((amount) => withTimeOfPrn(amount, { givenAt: prns[amount.prnId]?.givenAt })),
);

const withTimeOfOmission = viewOf(
  (item: MedicationDestructionItem, { omittedAt }: { omittedAt?: string }): SetAside => ({ ...item, omittedAt }),
);
/**
 * Dates a set-aside item by the omission it came from, matched on `omittedMedicationId`. The first
 * entry of the group gives the time, so an omission performed at 09:00 and recorded at 10:30
 * yields 09:00. Items without a matching omission keep `omittedAt` undefined.
 */
const selectSetAside = createSelector(
  MedicationDestructionItemsSelectors.selectAll,
  selectGroups(entitySelectors('medicationMars').selectAll, 'omittedMedicationId'),
  (all, omissions) =>
    all.map((item) =>
      withTimeOfOmission(item, { omittedAt: omissions[item.omittedMedicationId ?? '']?.[0]?.performedAt }),
    ),
);

/**
 * Three kinds of records change the contents of a package; all are keyed by package id here, so
 * that the lookups below need no search.
 */
const selectTaken = createSelector(
  selectGroups(selectTaskAmounts, 'medicationInventoryItemId'),
  selectGroups(selectPrnAmounts, 'medicationInventoryItemId'),
  selectGroups(entitySelectors('medicationInventoryMovements').selectAll, 'medicationInventoryItemId'),
  (fromTasks, fromPrns, kept) => ({ fromTasks, fromPrns, kept }),
);
const selectPeople = createSelector(
  entitySelectors('residents').selectEntities,
  entitySelectors('medicalProfessionals').selectEntities,
  entitySelectors('pharmacies').selectEntities,
  entitySelectors('facilityUsers').selectEntities,
  (residents, professionals, pharmacies, staff) => ({ residents, professionals, pharmacies, staff }),
);
/**
 * Returns a function, since the answer depends on both the version the package was bought for and
 * the one in force in its batch.
 */
const selectMedicationOf = createSelector(
  MedicationsSelectors.selectEntities,
  PrescriptionsSelectors.selectByBatchId,
  (byId, prescriptions) =>
    ({ medicationId, medicationBatchId }: MedicationInventoryItem) => {
      const inForce = prescriptions[medicationBatchId]?.version;
      // The package's own version goes first and the one in force only fills in when that has not
      // loaded. For the narcotic flag the order is reversed: bought for m1, not a narcotic, with
      // m2 in force as a narcotic, gives m1 and `true`. With neither known it is `false`.
      const medication = byId[medicationId] ?? inForce;
      return { medication, isNarcotic: !!(inForce ?? medication)?.isNarcotic };
    },
);
/**
 * Without the setting the builder gets 0 minutes.
 */
const selectMinutesBetween = createSelector(
  FacilitySettingsSelectors.selectCurrentFacilitySettingsMap,
  (settings): number => settings['general.medication.inventoryCount']?.timeBetween ?? 0,
);

/**
 * A change in any of these inputs maps the whole list again.
 */
const selectViewModels = createSelector(
  entitySelectors('medicationInventoryItems').selectAll,
  selectMinutesBetween,
  selectTaken,
  inventoryCountVMSelectors.selectMedicationInventoryItemCountVMsByInventoryId,
  selectGroups(selectSetAside, 'medicationInventoryItemId'),
  selectMedicationOf,
  selectPeople,
  (all, minutesBetween, { fromTasks, fromPrns, kept }, counts, destructions, medicationOf, people) =>
    all.map((item) => {
      const { medication, isNarcotic } = medicationOf(item);
      // The resident is reached through the medication, so it is missing until that is known;
      // prescriber, pharmacy and creator come from ids on the package itself.
      return vmOf(item, {
        minutesBetween,
        fromTasks: fromTasks[item.id],
        fromPrns: fromPrns[item.id],
        kept: kept[item.id],
        counts: counts[item.id],
        medicationDestructionItems: destructions[item.id],
        medication,
        isNarcotic,
        resident: people.residents[medication?.residentId ?? ''],
        prescriber: people.professionals[item.medicalProfessionalId ?? ''],
        pharmacy: people.pharmacies[item.pharmacyId ?? ''],
        creator: people.staff[item.createdBy ?? ''],
      });
    }),
);

/** The inventory: each package with its related records, its counts and what should be left. */
export const inventoryItemVMSelectors = {
  selectViewModels,
  selectViewModelsById: createSelector(selectViewModels, (all) => keyBy(all, ({ id }) => id)),
  selectNonEmptyItems: createSelector(selectViewModels, (all) => all.filter(({ emptyOn }) => !emptyOn)),
};
