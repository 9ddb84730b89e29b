import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import type { MedicationTaskStateChange } from '../../../store/medication-administration/medication-pass';
import type { AmountRow } from '../amounts/amounts';

export type ReasonId = LookupId<'omittedMedicationReasons'>;
/** Why something was not given. */
export interface OmissionReason {
  reasonId: ReasonId | null;
  notes: string | null;
}

/** A log that says to hold the dose is the reason. */
export const reasonFrom = (omitNotes: string | undefined): Partial<OmissionReason> =>
  omitNotes ? { reasonId: 'held', notes: omitNotes } : {};

const DESTROYED: Partial<Record<ReasonId, LookupId<'medicationDestructionItemReasons'>>> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};

/** As the server takes it, with why something is set aside that was not taken. */
export function omissionOf(
  { reasonId, notes }: OmissionReason,
  rows: readonly AmountRow[],
  isDestroyed: boolean,
): NonNullable<MedicationTaskStateChange['omission']> {
  const reason = reasonId!;
  return {
    ...{ reasonId: reason, notes },
    amounts: rows.map(({ amountTypeId, amount, strength, medicationInventoryItemId }) => ({
      ...{ amountTypeId, amount, strength, medicationInventoryItemId },
    })),
    shouldDestroy: isDestroyed && rows.length > 0,
    destructionReason: DESTROYED[reason] ?? 'other',
    destructionNotes: `Sent for destruction after omitted with reason: ${lookupValue('omittedMedicationReasons', reason)}`,
  };
}
