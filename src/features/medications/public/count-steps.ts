import { InventoryItemVM } from '../../../store/medication-logs/inventory-views';

/** The step that a count of this item waits for. */
export function nextStepOf({ pendingCount }: Pick<InventoryItemVM, 'pendingCount'>) {
  if (!pendingCount) return 'count';
  return pendingCount.status === 'counted' ? 'witness' : 'resolve';
}

export const SAME_PERSON = 'Someone else has to witness this count';
