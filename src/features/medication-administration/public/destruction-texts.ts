import { formatDose, formatOwnStrength } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { MedicationDestructionItem } from '../../../data/entities/records';

type Item = MedicationDestructionItem;

/** `undefined` for single pieces such as patches, where it would repeat the amount. */
export const strengthOf = ({ strength, measurementId }: Item) =>
  formatOwnStrength(strength, measurementId).replace(/^1\sunit$/, '');

/** "Cetirizine 10 mg", or the description that was entered for an unknown medication. */
export const itemName = (item: Item) =>
  [item.medicationDetails?.nameOrDescription ?? 'Unknown Medication', strengthOf(item)].filter(Boolean).join(' ');

/** "Quantity" and "30", or "Total" and "250 mL". */
export const amountOf = ({ amount, amountTypeId, measurementId }: Item) => ({
  label: lookupValue('amountTypes', amountTypeId) ?? 'Quantity',
  text: (amountTypeId === 'total' ? formatDose(amount, measurementId) : amount) ?? '',
});

export const reasonOf = ({ reason }: Item) => lookupValue('medicationDestructionItemReasons', reason) ?? '-';
