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
