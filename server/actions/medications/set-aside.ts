import { omittedMedicationReasons } from '../../../src/core/lookups/administration.ts';
import type { Call } from '../../records/call.ts';
import type { Fields } from '../../records/relations.ts';
import { nameOf } from './names.ts';

const reasons: Record<string, string> = {
  refused: 'refused-by-resident',
  contaminated: 'contamination',
  discontinued: 'discontinued',
};

/** The drugs of an omitted dose wait to be destroyed. They keep the names of then, whatever becomes of the records. */
export function setAside(call: Call, { residentId, medicationId, medicationBatchId }: Fields, omission: Fields) {
  const [medication = {}] = call.list('medications', { id: medicationId, $eager: { resident: true, pharmacy: true } });
  const { resident, pharmacy, measurementId, strength } = medication as Fields;
  const reason = omittedMedicationReasons[omission['reasonId'] as keyof typeof omittedMedicationReasons];
  for (const amount of omission['amounts'] ?? []) {
    const id = amount.medicationInventoryItemId ?? null;
    const [item = {}] = call.list('medicationInventoryItems', { id, $eager: { pharmacy: true } }) as Fields[];
    call.create('medicationDestructionItems', {
      ...{ residentId, medicationId, medicationBatchId, medicationInventoryItemId: id },
      residentDetails: {
        name: resident ? `${resident.firstName} ${resident.lastName}` : null,
        birthDate: resident?.birthDate ?? null,
      },
      medicationDetails: {
        nameOrDescription: nameOf(medication),
        rxNumber: item['rxNumber'] ?? null,
        fillDate: item['fillDate'] ?? null,
        pharmacy: (item['pharmacy'] ?? pharmacy)?.name ?? null,
      },
      amountTypeId: amount.amountTypeId,
      amount: amount.amount,
      strength: amount.strength ?? strength,
      measurementId: item['amountMeasurementId'] ?? measurementId,
      reason: omission['destructionReason'] ?? reasons[omission['reasonId']] ?? 'other',
      notes: omission['destructionNotes'] ?? `Sent for destruction after omitted with reason: ${reason}`,
      emptyOnDestroy: false,
    });
  }
}
