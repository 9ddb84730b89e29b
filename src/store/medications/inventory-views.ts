import { createSelector } from '@ngrx/store';
import { getQuantity } from '../../core/doses/amounts';
import { Exact } from '../../core/doses/exact';
import { now } from '../../core/time/clock';
import {
  FacilityUser,
  MedicalProfessional,
  Medication,
  MedicationAmount,
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationInventoryItemCount,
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
import { MedicationsSelectors } from './medications';
import { PrnAmountsSelectors, PrnsSelectors } from '../medication-administration/prns';

type CountStatus = 'counted' | 'completed' | 'discrepancy' | 'resolved';

/** Where a count stands: counted, then completed by a witness who agrees, else a discrepancy until it is resolved. */
export function statusOf({
  countedQuantity,
  witnessedQuantity,
  resolvedQuantity,
}: Pick<MedicationInventoryItemCount, 'countedQuantity' | 'witnessedQuantity' | 'resolvedQuantity'>): CountStatus {
  if (resolvedQuantity != null) return 'resolved';
  if (witnessedQuantity == null) return 'counted';
  return witnessedQuantity === countedQuantity ? 'completed' : 'discrepancy';
}

const countVMOf = viewOf(
  (count: MedicationInventoryItemCount, counter?: FacilityUser, witness?: FacilityUser, resolver?: FacilityUser) => ({
    ...count,
    counter,
    witness,
    resolver,
    status: statusOf(count),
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
  /** The version that the item was bought for, or the present one where that is not known. */
  medication?: Medication;
  resident?: Resident;
  counts: readonly InventoryCountVM[];
  prescriber?: MedicalProfessional;
  pharmacy?: Pharmacy;
  creator?: FacilityUser;
  medicationDestructionItems: readonly MedicationDestructionItem[];
}
interface Reckoned {
  /** Counted, but not yet witnessed or still in dispute. */
  pendingCount?: InventoryCountVM;
  lastCompletedCount?: InventoryCountVM;
  /** What was taken out since the last completed count: while a count is pending, up to that one. */
  given: { total: number; quantityFromTasks: number; quantityFromPrns: number };
  /** What should be there now, or at the time of the pending count. */
  expectedQuantity: number;
  destructionStatus?: 'Destroy' | 'Destroyed';
  /** These two change with time alone, so each reading works them out anew. */
  readonly canCount: boolean;
  readonly countedRecently: boolean;
}
export type InventoryItemVM = MedicationInventoryItem & Surroundings & Reckoned;

const timeOf = (moment: string | null | undefined) => Date.parse(moment ?? '');

const zero = Exact.from(0)!;
const sum = (numbers: readonly number[]) =>
  numbers.reduce((total, number) => total.plus(Exact.from(number) ?? zero), zero).toNumber();

/** The status of the newest one that empties the item. */
function destructionStatusOf(items: readonly MedicationDestructionItem[]) {
  const newest = items.find(({ emptyOnDestroy }) => emptyOnDestroy);
  return newest && (newest.status === 'destroyed' ? 'Destroyed' : 'Destroy');
}

export interface Taken {
  /** In the order in which they were given, each with the time at which it was recorded. */
  fromTasks: readonly MedicationAmount[];
  fromPrns: readonly MedicationAmount[];
}

export function buildInventoryItemVM(
  item: MedicationInventoryItem,
  { fromTasks, fromPrns }: Taken,
  surroundings: Surroundings,
  minutesBetween: number,
): InventoryItemVM {
  const { counts, medication, medicationDestructionItems } = surroundings;
  const pendingCount = counts.findLast((count) => !isCompleted(count));
  const isBefore = ({ countedAt }: InventoryCountVM) =>
    !pendingCount || timeOf(countedAt) < timeOf(pendingCount.countedAt);
  const lastCompletedCount = counts.findLast((count) => isCompleted(count) && isBefore(count));

  const start = lastCompletedCount ? timeOf(lastCompletedCount.completedAt) : -Infinity;
  const end = pendingCount ? timeOf(pendingCount.countedAt) : Infinity;
  const context = {
    medication: medication ?? {},
    doseMeasurementId: medication?.doseMeasurementId,
    inventoryItemsById: { [item.id]: item },
  };
  const taken = (amounts: readonly MedicationAmount[]) =>
    sum(
      amounts
        .filter(({ createdAt }) => timeOf(createdAt) > start && timeOf(createdAt) < end)
        .map((amount) => getQuantity(amount, context) ?? 0),
    );
  const quantityFromTasks = taken(fromTasks);
  const quantityFromPrns = taken(fromPrns);
  const total = sum([quantityFromTasks, quantityFromPrns]);
  const remaining = lastCompletedCount ? lastCompletedCount.finalCount : item.amount;
  const expected = (Exact.from(remaining) ?? zero).minus(Exact.from(total) ?? zero).toNumber();
  const hasPassed = (since: string | null) => now() >= timeOf(since) + minutesBetween * 60_000;

  return {
    ...item,
    ...surroundings,
    pendingCount,
    lastCompletedCount,
    given: { total, quantityFromTasks, quantityFromPrns },
    expectedQuantity: expected,
    destructionStatus: destructionStatusOf(medicationDestructionItems),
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
    fromTasks: readonly MedicationAmount[] = none,
    fromPrns: readonly MedicationAmount[] = none,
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
      { fromTasks, fromPrns },
      { medication, resident, counts, prescriber, pharmacy, creator, medicationDestructionItems },
      minutesBetween,
    ),
);

/** A dose given as needed counts from when it was recorded, whatever was corrected in it since. */
const withTimeOfPrn = viewOf((amount: PrnAmount, createdAt?: string) =>
  createdAt ? { ...amount, createdAt } : amount,
);
const selectPrnAmounts = createSelector(PrnAmountsSelectors.selectAll, PrnsSelectors.selectEntities, (all, prns) =>
  all.map((amount) => withTimeOfPrn(amount, prns[amount.prnId]?.createdAt)),
);

const selectTaken = createSelector(
  selectGroups<MedicationTaskAmount>(entitySelectors('medicationTaskAmounts').selectAll, 'medicationInventoryItemId'),
  selectGroups<PrnAmount>(selectPrnAmounts, 'medicationInventoryItemId'),
  (fromTasks, fromPrns) => ({ fromTasks, fromPrns }),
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
  (all, minutesBetween, { fromTasks, fromPrns }, counts, destructions, medicationOf, people) =>
    all.map((item) => {
      const medication = medicationOf(item);
      return vmOf(
        item,
        minutesBetween,
        fromTasks[item.id],
        fromPrns[item.id],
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

/** What is in the cupboard, with all that is known and follows about each package. */
export const inventoryItemVMSelectors = {
  selectViewModels,
  selectViewModelsById: createSelector(selectViewModels, (all) => keyBy(all, ({ id }) => id)),
  selectNonEmptyItems: createSelector(selectViewModels, (all) => all.filter(({ emptyOn }) => !emptyOn)),
};
