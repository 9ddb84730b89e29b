import { inject } from '@angular/core';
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

/** The next step in the count of a package. `undefined` until the facility's interval between counts has passed. */
export function countStepOf(
  { canCount, pendingCount }: Pick<InventoryItemVM, 'canCount' | 'pendingCount'>,
  me: string,
) {
  if (!canCount) return undefined;
  const action = !pendingCount ? 'count' : pendingCount.status === 'counted' ? 'witness' : 'resolve';
  const isMine = action === 'witness' && [pendingCount?.countedBy, pendingCount?.createdBy].includes(me);
  return { action, isMine, ...STEPS[action] } as const;
}

export const SAME_PERSON = 'Someone else has to witness this count';
