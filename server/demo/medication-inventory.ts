import { medicationForms } from '../../src/core/lookups/medications.ts';
import type { Entry, Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';
import { recordName, prescriptionsOf } from './prescriptions.ts';

export const after = ['medications'];

/** Days until a package expires, by medication. The others expire in 330 days. */
const expiring: Record<string, number> = {
  'medication 4 Latanoprost': -3,
  'medication 8 Cetirizine': -12,
  'medication 4 Loperamide': 6,
  'medication 3 Lactulose': 20,
};
/** Medications with an additional, empty package. */
const refilled = ['medication 0 Lisinopril', 'medication 5 Omeprazole', 'medication 5 Gabapentin'];
/** Measurements of a strength, not of an amount: these packages are measured in milliliters. */
const perVolume = ['mgml', 'gml', 'unitml', 'pct'];
/** Milliliters in a package, by form. */
const contents: Record<string, string> = { eyedrops: '2.5', injection: '10' };

/** One package in use of each medication: `item of medication 0 Lisinopril`. */
export default (facility: DemoFacility) => {
  prescriptionsOf(facility).forEach((one, index) => {
    const name = recordName(one);
    const fields = packageOf(facility.call.get('medications', facility.idOf(name)), index);
    const emptyOn = facility.at(-33, '20:00');
    if (facility.isMain && refilled.includes(name))
      facility.call.create('medicationInventoryItems', {
        ...fields,
        emptyOn,
        endDate: emptyOn,
        isEmpty: true,
        fillDate: facility.at(-65),
        startDate: facility.at(-64),
        expireDate: facility.at(300),
      });
    facility.add('medicationInventoryItems', `item of ${name}`, {
      ...fields,
      isCurrent: true,
      createdAt: facility.at(-32, '15:00'),
      fillDate: facility.at(-32),
      startDate: facility.at(-31),
      expireDate: facility.at(expiring[name] ?? 330),
    });
  });
};

export function packageOf(medication: Entry, index: number): Fields {
  const { id, batchId, pharmacyId, medicalProfessionalId, formId, measurementId, strength } = medication as Fields;
  const { amountTypeId } = medicationForms[formId as keyof typeof medicationForms];
  return {
    medicationId: id,
    medicationBatchId: batchId,
    pharmacyId,
    medicalProfessionalId,
    strength,
    amountTypeId,
    amount: amountTypeId === 'qty' ? '120' : (contents[formId] ?? '480'),
    amountMeasurementId: perVolume.includes(measurementId) ? 'ml' : measurementId,
    isOTC: false,
    rxNumber: String(7_000_100 + index),
    refills: index % 4,
  };
}
