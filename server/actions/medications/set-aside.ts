import { omittedMedicationReasons } from '../../../src/core/lookups/administration.ts';
import { measurements } from '../../../src/core/lookups/medications.ts';
import type { Call } from '../../records/call.ts';
import type { OmittedMedication } from '../../../src/data/entities/records.ts';
import type { Body } from '../../records/query-types.ts';
import { medicationName } from './names.ts';

const reasons: Partial<Record<OmittedMedication['reasonId'], Drugs['reason']>> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};

type Drugs = Body<'medicationDestructionItems'>;

/** Packages of a mg/mL drug are counted in milliliters, but their strength is still in mg/mL. */
const isCountedIn = (volume: keyof typeof measurements | null | undefined, measurement: keyof typeof measurements) =>
  !!volume && measurements[measurement]?.abbreviation.endsWith(`/${measurements[volume].abbreviation}`);

/** Details of drugs to destroy. Names are copied, so that they stay as they are now. */
export function drugsOf(call: Call, medicationId: string, medicationInventoryItemId?: string | null): Drugs {
  const medication = call.get('medications', medicationId, { $eager: { resident: true, pharmacy: true } });
  const id = medicationInventoryItemId ?? null;
  const [item] = call.list('medicationInventoryItems', { id, $eager: { pharmacy: true } });
  const { residentId, resident, batchId: medicationBatchId, pharmacy, measurementId, strength } = medication;
  return {
    residentId,
    medicationId,
    medicationBatchId,
    medicationInventoryItemId: id,
    residentDetails: {
      name: resident ? `${resident.firstName} ${resident.lastName}` : null,
      birthDate: resident?.birthDate ?? null,
    },
    medicationDetails: {
      nameOrDescription: medicationName(medication),
      rxNumber: item?.rxNumber ?? null,
      fillDate: item?.fillDate ?? null,
      pharmacy: (item?.pharmacy ?? pharmacy)?.name ?? null,
    },
    strength: item?.strength ?? strength,
    measurementId: isCountedIn(item?.amountMeasurementId, measurementId)
      ? measurementId
      : (item?.amountMeasurementId ?? measurementId),
  };
}

/** Adds the drugs of an omitted dose to those waiting for destruction. */
export function setAside(
  call: Call,
  { id: omittedMedicationId, medicationId }: OmittedMedication,
  omission: NonNullable<Body<'medicationTasks'>['omission']>,
) {
  const { reasonId, amounts = [], destructionReason, destructionNotes } = omission;
  const reason = omittedMedicationReasons[reasonId];
  for (const { medicationInventoryItemId, amountTypeId, amount, strength } of amounts)
    call.create('medicationDestructionItems', {
      ...drugsOf(call, medicationId, medicationInventoryItemId),
      omittedMedicationId,
      amountTypeId,
      amount,
      ...(strength && { strength }),
      reason: destructionReason ?? reasons[reasonId] ?? 'other',
      notes: destructionNotes ?? `Sent for destruction after omitted with reason: ${reason}`,
      emptyOnDestroy: false,
    });
}

/** Undoes `setAside`, except for drugs that are already on a destruction record. */
export function putBack(call: Call, medicationTaskId: string) {
  for (const { id: omittedMedicationId } of call.list('omittedMedications', { medicationTaskId }))
    call.removeAll('medicationDestructionItems', { omittedMedicationId, status: 'ready-for-destruction' });
}
