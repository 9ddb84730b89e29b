import type { Medication, MedicationInventoryItem } from '../../../data/entities/records';
import { dosageFormName } from './dosage-form-name';

type Item = Pick<MedicationInventoryItem, 'amountTypeId' | 'amountMeasurementId'>;

/** Narcotics are counted in pieces or in milliliters. Grams of a powder can't be counted at a glance. */
export const isCountable = ({ amountTypeId, amountMeasurementId }: Item) =>
  amountTypeId === 'qty' || (amountTypeId === 'total' && amountMeasurementId === 'ml');

/** "27 tablets", "235 mL" */
export function countedText(
  { amountTypeId, medication }: Pick<Item, 'amountTypeId'> & { medication?: Pick<Medication, 'formId'> | undefined },
  quantity: number | null,
) {
  const unit = amountTypeId === 'total' ? 'mL' : dosageFormName(medication?.formId, quantity).toLowerCase();
  return `${quantity ?? '-'}\u00a0${unit}`;
}
