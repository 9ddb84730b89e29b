import { createSelector } from '@ngrx/store';
import { getQuantity } from '../../core/doses/amounts';
import { Exact } from '../../core/doses/exact';
import { countStatus, givenBetween, movedBetween, movementsOf, total } from '../../core/doses/package-ledger';
import { now } from '../../core/time/clock';
import {
  FacilityUser,
  MedicalProfessional,
  Medication,
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationInventoryItemCount,
  MedicationInventoryMovement,
  MedicationMar,
  MedicationTaskAmount,
  Pharmacy,
  PrnAmount,
  Resident,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { FacilitySettingsSelectors } from '../facility/facilities';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { MedicationDestructionItemsSelectors } from '../medication-administration/destructions';
import { selectGroups } from './indexes';
import {
  MarsOfTask,
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
} from '../medication-administration/medication-tasks';
import { MedicationsSelectors } from './medications';
import { PrnAmountsSelectors, PrnsSelectors } from '../medication-administration/prns';

const countVMOf = viewOf(
  (count: MedicationInventoryItemCount, counter?: FacilityUser, witness?: FacilityUser, resolver?: FacilityUser) => ({
    ...count,
    counter,
    witness,
    resolver,
    status: countStatus(count),
    finalCount: count.resolvedQuantity ?? count.witnessedQuantity,
    completedAt: count.resolvedAt ?? count.witnessedAt,
  }),
);
export type InventoryCountVM = ReturnType<typeof countVMOf>;

const isCompleted = ({ status }: InventoryCountVM) => status === 'completed' || status === 'resolved';

const selectCounts = createSelector(
  entitySelectors('medicationInventoryItemCounts').selectAll,
  entitySelectors('facilityUsers').selectEntities,
  (all, people) =>
    all.map((count) => {
      const counter = count.countedBy;
      const witness = count.witnessedBy;
      const resolver = count.resolvedBy;
      return countVMOf(count, people[counter], people[witness ?? ''], people[resolver ?? '']);
    }),
);
/** Oldest first. */
export const inventoryCountVMSelectors = {
  selectMedicationInventoryItemCountVMsByInventoryId: selectGroups(selectCounts, 'medicationInventoryItemId'),
};

interface Surroundings {
  /** The version of the medication that the item was bought for or, if that isn't loaded, the current one. */
  medication?: Medication;
  resident?: Resident;
  counts: readonly InventoryCountVM[];
  prescriber?: MedicalProfessional;
  pharmacy?: Pharmacy;
  creator?: FacilityUser;
  medicationDestructionItems: readonly MedicationDestructionItem[];
}
interface Reckoned {
  /** A count without a witness, or with an unresolved discrepancy. */
  pendingCount?: InventoryCountVM;
  lastCompletedCount?: InventoryCountVM;
  /** Units taken out since the last completed count. `others` were set aside or, if negative, returned. */
  given: { total: number; quantityFromTasks: number; quantityFromPrns: number; others: number };
  /** The number of units that should be there now. */
  expectedQuantity: number;
  destructionStatus?: 'Destroy' | 'Destroyed';
  /** Whether it was counted or given from. Then it can't be deleted any more. */
  isUsed: boolean;
  /** These two depend on the time, so they are computed at each access. */
  readonly canCount: boolean;
  readonly countedRecently: boolean;
}
export type InventoryItemVM = MedicationInventoryItem & Surroundings & Reckoned;

const timeOf = (moment: string | null | undefined) => Date.parse(moment ?? '');

/** The status of the newest destruction that empties the item. */
function destructionStatusOf(items: readonly MedicationDestructionItem[]) {
  const newest = items.find(({ emptyOnDestroy }) => emptyOnDestroy);
  return newest && (newest.status === 'destroyed' ? 'Destroyed' : 'Destroy');
}

/** What to load with packages wherever their expected quantity matters, for `$eager`: it follows from these. */
export const ledgerOfPackage = {
  counts: true,
  medicationTaskAmounts: { medicationTask: { mars: true } },
  prnAmounts: { prn: true },
  medicationInventoryMovements: true,
  medicationDestructionItems: true,
};

type Entries = readonly Pick<MedicationMar, 'state' | 'performedAt' | 'omittedMedicationId'>[];
export interface Taken {
  /** In the order in which they were given, with the administration record of each dose. */
  fromTasks: readonly (MedicationTaskAmount & { entries: Entries })[];
  fromPrns: readonly (PrnAmount & { givenAt?: string })[];
  kept: readonly MedicationInventoryMovement[];
}

export function buildInventoryItemVM(
  item: MedicationInventoryItem,
  { fromTasks, fromPrns, kept }: Taken,
  surroundings: Surroundings,
  minutesBetween: number,
): InventoryItemVM {
  const { counts, medication, medicationDestructionItems } = surroundings;
  const pendingCount = counts.findLast((count) => !isCompleted(count));
  const isBefore = ({ countedAt }: InventoryCountVM) =>
    !pendingCount || timeOf(countedAt) < timeOf(pendingCount.countedAt);
  const lastCompletedCount = counts.findLast((count) => isCompleted(count) && isBefore(count));

  const context = {
    medication: medication ?? {},
    doseMeasurementId: medication?.doseMeasurementId,
    inventoryItemsById: { [item.id]: item },
  };
  const inUnits = <T extends object>(amounts: readonly T[]) =>
    amounts.map((amount) => ({ ...amount, quantity: getQuantity(amount as never, context) ?? 0 }));
  const entries = fromTasks.flatMap((amount) => amount.entries);
  const omittedAt = (id: string | null) => entries.find((entry) => id && entry.omittedMedicationId === id)?.performedAt;
  const movements = movementsOf({
    forTasks: inUnits(fromTasks),
    forPrns: inUnits(fromPrns).map((amount) => ({ ...amount, givenAt: amount.givenAt })),
    setAside: inUnits(medicationDestructionItems).map((one) => ({
      ...{ ...one, omittedAt: omittedAt(one.omittedMedicationId) },
    })),
    kept,
  });
  const since = lastCompletedCount?.completedAt ?? '';
  const { quantityFromTasks, quantityFromPrns } = givenBetween(movements, since);
  const all = 0 - movedBetween(movements, since);
  const remaining = lastCompletedCount ? lastCompletedCount.finalCount : item.amount;
  const hasPassed = (since: string | null) => now() >= timeOf(since) + minutesBetween * 60_000;

  return {
    ...item,
    ...surroundings,
    pendingCount,
    lastCompletedCount,
    given: {
      ...{ total: all, quantityFromTasks, quantityFromPrns },
      others: total([all, -quantityFromTasks, -quantityFromPrns]),
    },
    expectedQuantity: total([Exact.from(remaining)?.toNumber() ?? 0, -all]),
    destructionStatus: destructionStatusOf(medicationDestructionItems),
    isUsed: counts.length + fromTasks.length + fromPrns.length > 0,
    get canCount() {
      return !lastCompletedCount || hasPassed(lastCompletedCount.countedAt);
    },
    get countedRecently() {
      return !!pendingCount || (!!lastCompletedCount && !hasPassed(lastCompletedCount.completedAt));
    },
  };
}

const none: readonly never[] = [];
const vmOf = viewOf(
  (
    item: MedicationInventoryItem,
    minutesBetween: number,
    fromTasks: Taken['fromTasks'] = none,
    fromPrns: Taken['fromPrns'] = none,
    kept: Taken['kept'] = none,
    counts: readonly InventoryCountVM[] = none,
    medicationDestructionItems: readonly MedicationDestructionItem[] = none,
    medication?: Medication,
    resident?: Resident,
    prescriber?: MedicalProfessional,
    pharmacy?: Pharmacy,
    creator?: FacilityUser,
  ) =>
    buildInventoryItemVM(
      item,
      { fromTasks, fromPrns, kept },
      { medication, resident, counts, prescriber, pharmacy, creator, medicationDestructionItems },
      minutesBetween,
    ),
);

const noEntries: Entries = [];
const withEntries = viewOf((amount: MedicationTaskAmount, mars?: MarsOfTask) => ({
  ...amount,
  entries: mars ? Object.values(mars) : noEntries,
}));
const selectTaskAmounts = createSelector(
  MedicationTaskAmountsSelectors.selectAll,
  MedicationMarsSelectors.selectMarsByTaskId,
  (all, mars) => all.map((amount) => withEntries(amount, mars[amount.medicationTaskId])),
);
const withTimeOfPrn = viewOf((amount: PrnAmount, givenAt?: string) => ({ ...amount, givenAt }));
const selectPrnAmounts = createSelector(PrnAmountsSelectors.selectAll, PrnsSelectors.selectEntities, (all, prns) =>
  all.map((amount) => withTimeOfPrn(amount, prns[amount.prnId]?.givenAt)),
);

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
const selectMedicationOf = createSelector(
  MedicationsSelectors.selectEntities,
  MedicationsSelectors.selectLatestByBatchId,
  (byId, latest) =>
    ({ medicationId, medicationBatchId }: MedicationInventoryItem) =>
      byId[medicationId] ?? latest[medicationBatchId],
);
const selectMinutesBetween = createSelector(
  FacilitySettingsSelectors.selectCurrentFacilitySettingsMap,
  (settings): number => settings['general.medication.inventoryCount']?.timeBetween ?? 0,
);

const selectViewModels = createSelector(
  entitySelectors('medicationInventoryItems').selectAll,
  selectMinutesBetween,
  selectTaken,
  inventoryCountVMSelectors.selectMedicationInventoryItemCountVMsByInventoryId,
  MedicationDestructionItemsSelectors.selectAllByInventoryItemId,
  selectMedicationOf,
  selectPeople,
  (all, minutesBetween, { fromTasks, fromPrns, kept }, counts, destructions, medicationOf, people) =>
    all.map((item) => {
      const medication = medicationOf(item);
      return vmOf(
        item,
        minutesBetween,
        fromTasks[item.id],
        fromPrns[item.id],
        kept[item.id],
        counts[item.id],
        destructions[item.id],
        medication,
        people.residents[medication?.residentId ?? ''],
        people.professionals[item.medicalProfessionalId ?? ''],
        people.pharmacies[item.pharmacyId ?? ''],
        people.staff[item.createdBy ?? ''],
      );
    }),
);

/** The inventory: each package with its related records, its counts and what should be left. */
export const inventoryItemVMSelectors = {
  selectViewModels,
  selectViewModelsById: createSelector(selectViewModels, (all) => keyBy(all, ({ id }) => id)),
  selectNonEmptyItems: createSelector(selectViewModels, (all) => all.filter(({ emptyOn }) => !emptyOn)),
};
