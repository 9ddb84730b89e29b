/*
 * Turns the drugs of an omitted dose into entries of the destruction list, and takes them off
 * again when the omission is undone. `drugsOf` copies the details from the prescription and, where
 * there is one, the inventory item; `setAside` adds amount, reason and notes, with one entry per
 * recorded amount. The `omittedMedicationId` it writes is what `putBack` later finds the entries
 * by.
 */
import { asShown } from '../../../src/core/doses/amount-rows.ts';
import { stockedIn } from '../../../src/core/doses/pieces.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { strengthWithUnit } from '../../../src/core/doses/with-units.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import { omittedMedicationReasons } from '../../../src/core/lookups/administration.ts';
import type { Call } from '../../records/call.ts';
import type { OmittedMedication } from '../../../src/data/entities/records.ts';
import type { Body } from '../../records/query-types.ts';

/**
 * Omission reasons that have a counterpart among the destruction reasons. One without an entry
 * here becomes 'other' in `setAside`, unless the omission brings its own `destructionReason`.
 */
const reasons: Partial<Record<OmittedMedication['reasonId'], Drugs['reason']>> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};

type Drugs = Body<'medicationDestructionItems'>;

/** Details of drugs to destroy. Names are copied, so that they stay as they are now. */
export function drugsOf(call: Call, medicationId: string, medicationInventoryItemId?: string | null): Drugs {
  const medication = call.get('medications', medicationId, { $eager: { resident: true, pharmacy: true } });
  const id = medicationInventoryItemId ?? null;
  // What the item says wins over the prescription, which fills in when no item is found. Strength
  // and pharmacy have this fallback, while `rxNumber` and `fillDate` are then null.
  const [item] = call.list('medicationInventoryItems', { id, $eager: { pharmacy: true } });
  const { residentId, resident, batchId: medicationBatchId, pharmacy, measurementId, formId } = medication;
  return {
    residentId,
    medicationId,
    medicationBatchId,
    medicationInventoryItemId: id,
    residentDetails: {
      name: fullName(resident) || null,
      birthDate: resident?.birthDate ?? null,
    },
    medicationDetails: {
      nameOrDescription: medicationName(medication),
      rxNumber: item?.rxNumber ?? null,
      fillDate: item?.fillDate ?? null,
      pharmacy: (item?.pharmacy ?? pharmacy)?.name ?? null,
    },
    strength: strengthWithUnit(item?.strength ?? medication.strength, measurementId),
    measurementId: item?.amountMeasurementId ?? stockedIn(measurementId, formId) ?? null,
  };
}

/** Adds the drugs of an omitted dose to those waiting for destruction. */
export function setAside(
  call: Call,
  { id: omittedMedicationId, medicationId }: OmittedMedication,
  omission: NonNullable<Body<'medicationTasks'>['omission']>,
) {
  const { reasonId, destructionReason, destructionNotes } = omission;
  const reason = omittedMedicationReasons[reasonId];
  // as they were recorded, with their units
  for (const one of call.list('omittedAmounts', { omittedMedicationId })) {
    const { medicationInventoryItemId, amountTypeId, amount, strength } = one;
    const drugs = drugsOf(call, medicationId, medicationInventoryItemId);
    // The order matters: a strength recorded with the amount replaces the one from `drugsOf`. Only
    // a 'total' amount goes through `asShown`, with the unit of the same entry; other types are
    // stored as recorded. Refused without a `destructionReason`, the drugs get
    // 'refused-by-resident'.
    call.create('medicationDestructionItems', {
      ...drugs,
      omittedMedicationId,
      amountTypeId,
      amount: amountTypeId === 'total' ? asShown(amount, drugs.measurementId) : amount,
      ...(strength && { strength }),
      reason: destructionReason ?? reasons[reasonId] ?? 'other',
      notes: destructionNotes ?? `Sent for destruction after omitted with reason: ${reason}`,
      emptyOnDestroy: false,
    });
  }
}

/** Undoes `setAside`, except for drugs that are already on a destruction record. */
export function putBack(call: Call, medicationTaskId: string) {
  for (const { id: omittedMedicationId } of call.list('omittedMedications', { medicationTaskId }))
    call.removeAll('medicationDestructionItems', { omittedMedicationId, status: 'ready-for-destruction' });
}
