import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import type { MedicationTaskStateChange } from '../../../store/medication-administration/medication-pass';
import { type AmountRow, type AmountSource, toAmount } from '../amounts/amounts';

export type ReasonId = LookupId<'omittedMedicationReasons'>;
/** The reason for an omission. */
export interface OmissionReason {
  reasonId: ReasonId | null;
  notes: string | null;
}

/** If a log says to hold the dose, it is the reason. */
export const reasonFrom = (omitNotes: string | undefined): Partial<OmissionReason> =>
  omitNotes ? { reasonId: 'held', notes: omitNotes } : {};

const DESTROYED: Partial<Record<ReasonId, LookupId<'medicationDestructionItemReasons'>>> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};

/** The omission as the server expects it, with a note for amounts that are set aside for destruction. */
export function omissionOf(
  { reasonId, notes }: OmissionReason,
  rows: readonly AmountRow[],
  isDestroyed: boolean,
  task: Pick<AmountSource, 'context'>,
): NonNullable<MedicationTaskStateChange['omission']> {
  const reason = reasonId!;
  return {
    reasonId: reason,
    notes,
    amounts: rows.map((row) => {
      const { amountTypeId, amount, strength, medicationInventoryItemId } = toAmount(row, task);
      return { amountTypeId, amount, strength, medicationInventoryItemId };
    }),
    shouldDestroy: isDestroyed && rows.length > 0,
    destructionReason: DESTROYED[reason] ?? 'other',
    destructionNotes: `Sent for destruction after omitted with reason: ${lookupValue('omittedMedicationReasons', reason)}`,
  };
}
