/*
 * Builds the label of a package from up to four parts. Each part first becomes a text or null,
 * then the requested ones are joined in the caller's order.
 */
import type { MeasuredMedication } from '../../../core/doses/dose';
import { formatOwnStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import type { MedicationInventoryItem } from '../../../data/entities/records';

const ELEMENTS = ['itemNumber', 'rxNumber', 'refills', 'strength'] as const;
export type PackageLabelPart = (typeof ELEMENTS)[number];

/** Distinguishes the packages of a medication: "#4 · Rx 718204 · 3 refills · 50 mcg". */
export function packageLabelOf(
  item: MedicationInventoryItem,
  { measurementId, formId }: MeasuredMedication,
  elements: readonly PackageLabelPart[] = ELEMENTS,
) {
  // `isOTC` wins over an `rxNumber`. Refills tell null from 0: null gives no text, 0 gives "no
  // refills" and 1 gives "1 refill".
  const texts: Record<PackageLabelPart, string | null> = {
    itemNumber: `#${item.itemNumber}`,
    rxNumber: item.isOTC ? 'OTC' : item.rxNumber && `Rx ${item.rxNumber}`,
    refills: item.refills === null ? null : `${item.refills || 'no'} ${item.refills === 1 ? 'refill' : 'refills'}`,
    strength: formatOwnStrength(item.strength, measurementId, formId),
  };
  return dotted(elements.map((element) => texts[element]));
}
