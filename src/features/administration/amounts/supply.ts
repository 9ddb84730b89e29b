/*
 * Turns an inventory item into the short texts that tell it apart, in the order number,
 * prescription, refills and strength.
 */
import { MeasuredMedication } from '../../../core/doses/dose';
import { formatStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import type { MedicationInventoryItem } from '../../../data/entities/records';

/** What tells one package of a medication from another: "#4 · Rx 718204 · 3 refills · 50 mcg". */
export function supplyOf(item: MedicationInventoryItem, { measurementId, formId }: MeasuredMedication) {
  const { itemNumber, isOTC, rxNumber, refills, strength } = item;
  // Zero and a missing count both read "no refills"; 1 gives "1 refill".
  const left = refills ? `${refills} ${refills === 1 ? 'refill' : 'refills'}` : 'no refills';
  // Over-the-counter items show "OTC" even if they have a prescription number.
  const rx = isOTC ? 'OTC' : rxNumber && `Rx ${rxNumber}`;
  return dotted([`#${itemNumber}`, rx, left, formatStrength(strength, measurementId, formId)]);
}
