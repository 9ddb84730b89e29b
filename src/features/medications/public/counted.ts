/*
 * Puts a quantity and its unit into one text that cannot wrap between them.
 */
import type { Medication, MedicationInventoryItem } from '../../../data/entities/records';
import { dosageFormName } from './dosage-form-name';

/** "27 tablets", "235 mL" */
export function countedText(
  {
    amountTypeId,
    medication,
  }: Pick<MedicationInventoryItem, 'amountTypeId'> & { medication?: Pick<Medication, 'formId'> | undefined },
  quantity: number | null,
) {
  // A null quantity counts as 0 in `dosageFormName`, so its unit is plural.
  const unit = amountTypeId === 'total' ? 'mL' : dosageFormName(medication?.formId, quantity).toLowerCase();
  return `${quantity ?? '-'}\u00a0${unit}`;
}
