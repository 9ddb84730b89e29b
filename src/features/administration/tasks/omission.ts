import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationName } from '../../../core/doses/texts';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import type { MedicationTaskStateChange } from '../../../store/medication-logs/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-logs/medication-tasks';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { AmountRow } from '../amounts/amounts';
import type { MedicationTaskGraph } from './task';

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

/** Who answers a question about doses has to know that they are not as they were when it was asked. */
export function tellChanged(overlay: OverlayService, tasks: readonly MedicationTaskGraph[], title: string) {
  const names = tasks.map(({ medication }) => medicationName(medication ?? {}, 'this medication')).join(', ');
  return overlay.showAlert(`Recorded or changed meanwhile: ${names}. Please look again.`, title);
}

/** Whether doses are as they were found: a colleague may have given one while something was being typed. */
export function asFound() {
  const overlay = inject(OverlayService);
  const stored = inject(Store).selectSignal(MedicationTasksSelectors.selectEntities);
  return async (tasks: readonly MedicationTaskGraph[], title: string) => {
    const changed = tasks.filter(({ id, currentState }) => stored()[id]?.currentState !== currentState);
    if (changed.length) await tellChanged(overlay, changed, title);
    return !changed.length;
  };
}
