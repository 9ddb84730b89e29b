import { inject } from '@angular/core';
import {
  countStatus,
  differenceText,
  foundBy,
  isCountable,
  isOpenDifference,
} from '../../../core/doses/package-ledger';
import type { MedicationInventoryItemCount } from '../../../data/entities/records';
import { WithheldRecords } from '../../../data/loading/withheld';
import type { InventoryCountVM, InventoryItemVM } from '../../../store/medications/inventory-views';

export interface CountInputs {
  inventoryItem: InventoryItemVM;
  /** "update" corrects all fields of a count. The others are the steps of a count. */
  action: 'count' | 'witness' | 'resolve' | 'update';
  /** The count to continue or correct. */
  count?: InventoryCountVM;
}

const STEPS = {
  count: { label: 'Count', permission: 'medication.narcotic.create' },
  witness: { label: 'Witness', permission: 'medication.narcotic.update' },
  resolve: { label: 'Resolve', permission: 'medication.narcotic.resolve' },
} as const;

/** Whether the user sees everything that the expected quantity is calculated from. Without it, a count would be wrong. */
export function seesLedger() {
  const withheld = inject(WithheldRecords);
  return () =>
    !withheld.has(
      'medicationInventoryItemCounts',
      'medicationTaskAmounts',
      'medicationTasks',
      'medicationMars',
      'prnAmounts',
      'prns',
      'medicationInventoryMovements',
      'medicationDestructionItems',
      'medications',
    );
}
export const LEDGER_WITHHELD = "You can't count this package: you don't have permission to view all of its records";

export const LEFT_UNKNOWN =
  "You don't have permission to view all that was taken from this medication. Is nothing else left to be counted?";

/** What becomes of what should be left in an emptied package. */
export const STAYS_LISTED = 'That stays in "Narcotics" until it is witnessed and explained.';

/** Whether a package is listed for counts: narcotics, and what was one or was emptied, until its differences are explained. */
export const isCounted = (item: InventoryItemVM) =>
  isCountable(item) &&
  (item.counts.some(isOpenDifference) ||
    (!item.emptyOn && (item.isNarcotic || item.pendingCount?.status === 'discrepancy')));

/** The next step in the count of a package. `undefined` until the facility's interval between counts has passed. */
export function countStepOf(
  {
    canCount,
    emptyOn,
    isNarcotic,
    pendingCount,
  }: Pick<InventoryItemVM, 'canCount' | 'emptyOn' | 'isNarcotic' | 'pendingCount'>,
  me: string,
) {
  if (!canCount || (!pendingCount && (!isNarcotic || emptyOn))) return undefined;
  const action = !pendingCount ? 'count' : pendingCount.status === 'counted' ? 'witness' : 'resolve';
  const isMine = action === 'witness' && [pendingCount?.countedBy, pendingCount?.createdBy].includes(me);
  return { action, isMine, ...STEPS[action] } as const;
}

/** Whether a count waits for a witness, or for somebody to resolve what is missing. */
export const isPending = (count: MedicationInventoryItemCount) =>
  ['counted', 'discrepancy'].includes(countStatus(count));

/** Whether a user may correct a number of a count. Until it is complete, each person may correct only their own. */
export const mayCorrect = (count: MedicationInventoryItemCount | undefined, me: string) =>
  !!count && (!isPending(count) || [count.countedBy, count.witnessedBy].includes(me));

/** "24 fewer than expected", of what a count has found. */
export const differenceIn = ({ expectedIn }: InventoryItemVM, count: MedicationInventoryItemCount) =>
  differenceText(foundBy(count).quantity, expectedIn[count.id]);

/** For those who may not resolve what keeps a package from being counted. */
export const OTHERS_RESOLVE = 'Somebody with permission to resolve this has to do so before the next count.';
export const SAME_PERSON = 'Someone else has to witness this count';
