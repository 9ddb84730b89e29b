import { takenFrom } from '../../core/doses/amount-rows';
import { Exact } from '../../core/doses/exact';
import {
  countStatus,
  findingsOf,
  foundBy,
  givenBetween,
  isUnexplained,
  movedBetween,
  movementsOf,
  total,
} from '../../core/doses/package-ledger';
import { sortByEach } from '../../core/helpers/sorting';
import { now } from '../../core/time/clock';
import type {
  FacilityUser,
  MedicalProfessional,
  Medication,
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationInventoryItemCount,
  MedicationInventoryMovement,
  MedicationTaskAmount,
  Pharmacy,
  PrnAmount,
  Resident,
} from '../../data/entities/records';
import type { MarVM } from '../medication-administration/medication-tasks';
import { viewOf } from '../shared/selector-helpers';

export const countVMOf = viewOf(
  (
    count: MedicationInventoryItemCount,
    people: { counter?: FacilityUser; witness?: FacilityUser; resolver?: FacilityUser; editor?: FacilityUser },
  ) => ({
    ...count,
    ...people,
    status: countStatus(count),
    finalCount: count.resolvedQuantity ?? count.witnessedQuantity,
    completedAt: count.witnessedAt && foundBy(count).at,
  }),
);
export type InventoryCountVM = ReturnType<typeof countVMOf>;

/** What is left of an omitted dose has left its package when that was omitted, however late somebody records it. */
export type SetAside = MedicationDestructionItem & { omittedAt: string | undefined };

const isCompleted = ({ status }: InventoryCountVM) => status === 'completed' || status === 'resolved';

interface Related {
  /** The version of the medication that the item was bought for or, if that isn't loaded, the current one. */
  medication?: Medication;
  /** Whether its medication is one now, whatever it was when the item was bought. */
  isNarcotic: boolean;
  resident?: Resident;
  counts: readonly InventoryCountVM[];
  prescriber?: MedicalProfessional;
  pharmacy?: Pharmacy;
  creator?: FacilityUser;
  medicationDestructionItems: readonly SetAside[];
}
interface Computed {
  /** A count without a witness, or with an unresolved discrepancy. */
  pendingCount?: InventoryCountVM;
  lastCompletedCount?: InventoryCountVM;
  /** Complete counts whose difference from the records nobody has explained yet. */
  unexplainedCounts: readonly InventoryCountVM[];
  /** Units taken out since the last completed count. `others` were set aside or, if negative, returned. */
  given: { total: number; quantityFromTasks: number; quantityFromPrns: number; others: number };
  /** The number of units that should be there now. */
  expectedQuantity: number;
  /** How many a count should have found, by its id. */
  expectedIn: Readonly<Record<string, number>>;
  destructionStatus?: 'Destroy' | 'Destroyed';
  /** Whether it was counted or given from. Then it can't be deleted any more. */
  isUsed: boolean;
  /** These two depend on the time, so they are computed at each access. */
  readonly canCount: boolean;
  readonly countedRecently: boolean;
}
export type InventoryItemVM = MedicationInventoryItem & Related & Computed;

const timeOf = (moment: string | null | undefined) => Date.parse(moment ?? '');

/** The status of the newest destruction that empties the item. */
function destructionStatusOf(items: readonly MedicationDestructionItem[]) {
  const newest = items.find(({ emptyOnDestroy }) => emptyOnDestroy);
  return newest && (newest.status === 'destroyed' ? 'Destroyed' : 'Destroy');
}

/** What to load with packages wherever their expected quantity matters, for `$eager`: it follows from these. */
export const ledgerOfPackage = {
  counts: true,
  medicationTaskAmounts: { medicationTask: { mars: { omittedMedication: { amounts: true } } } },
  prnAmounts: { prn: true },
  medicationInventoryMovements: true,
  medicationDestructionItems: { omittedMedication: { task: { mars: true } } },
};

export type Entries = readonly MarVM[];
export interface Taken {
  /** In the order in which they were given, with the administration record of each dose. */
  fromTasks: readonly (MedicationTaskAmount & { entries: Entries })[];
  fromPrns: readonly (PrnAmount & { givenAt?: string })[];
  kept: readonly MedicationInventoryMovement[];
}

export function buildInventoryItemVM(
  item: MedicationInventoryItem,
  { fromTasks, fromPrns, kept }: Taken,
  surroundings: Related,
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
  const movements = movementsOf({
    quantityOf: (amount) => takenFrom(item, amount, context) ?? 0,
    forTasks: fromTasks,
    forPrns: fromPrns,
    setAside: medicationDestructionItems,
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
    unexplainedCounts: counts.filter(isUnexplained),
    given: {
      total: all,
      quantityFromTasks,
      quantityFromPrns,
      others: total([all, -quantityFromTasks, -quantityFromPrns]),
    },
    expectedQuantity: total([Exact.from(remaining)?.toNumber() ?? 0, -all]),
    expectedIn: Object.fromEntries(
      findingsOf(item.amount, counts.toSorted(sortByEach('countedAt')), movements).map(({ count, expected }) => [
        count.id,
        expected,
      ]),
    ),
    destructionStatus: destructionStatusOf(medicationDestructionItems),
    isUsed: counts.length + kept.length + fromTasks.length + fromPrns.length > 0,
    get canCount() {
      return !!pendingCount || !lastCompletedCount || hasPassed(lastCompletedCount.countedAt);
    },
    get countedRecently() {
      return !!pendingCount || (!!lastCompletedCount && !hasPassed(lastCompletedCount.completedAt));
    },
  };
}
