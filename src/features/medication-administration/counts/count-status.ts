/*
 * Sums up the counts of a package as one line of text with a color and, in most cases, an icon. A
 * pending count hides the last completed one, and among pending counts a discrepancy is checked
 * first, so the order of the checks decides what the user sees.
 */
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import type { IconName } from '../../../ui/components/icon-names';
import type { PillColor } from '../../../ui/states/pill';

interface CountStatus {
  text: string;
  color: PillColor;
  icon?: IconName;
}
type Counted = Pick<InventoryItemVM, 'amountTypeId' | 'pendingCount' | 'lastCompletedCount' | 'countedRecently'>;

/** The latest step of a count, who took it and when. */
export function countStatusOf(
  { amountTypeId, pendingCount, lastCompletedCount, countedRecently }: Counted,
  since: (moment: string) => string,
): CountStatus {
  const unit = amountTypeId === 'total' ? '\u00a0mL' : '';
  // A missing moment and a quantity of `null` drop out of the text, but a quantity of 0 stays,
  // because it is compared with `null`: an empty package gives "Counted: now (qty: 0)".
  const text = (did: string, moment: string | null, quantity: number | null) =>
    [`${did}:`, moment && since(moment), quantity !== null && `(qty:\u00a0${quantity}${unit})`]
      .filter(Boolean)
      .join(' ');

  if (pendingCount?.status === 'discrepancy') {
    const { witnessedAt, witnessedQuantity } = pendingCount;
    return { text: text('Witnessed', witnessedAt, witnessedQuantity), color: 'danger', icon: 'timer-sand' };
  }
  if (pendingCount) {
    const { countedAt, countedQuantity } = pendingCount;
    return { text: text('Counted', countedAt, countedQuantity), color: 'warning', icon: 'timer-sand' };
  }
  if (!lastCompletedCount) return { text: 'Not yet counted', color: 'danger', icon: 'information-outline' };
  const { completedAt, finalCount } = lastCompletedCount;
  return {
    text: text('Completed', completedAt, finalCount),
    ...(countedRecently ? { color: 'success', icon: 'check-circle' } : { color: 'plain' }),
  };
}
