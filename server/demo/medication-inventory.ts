import { medicationForms } from '../../src/core/lookups/medications.ts';
import type { Entry, Fields } from '../records/relations.ts';
import type { House } from './house.ts';
import { nameOf, prescriptionsOf } from './prescriptions.ts';

export const after = ['medications'];

/** In days from today, by medication: most packages keep for the better part of a year. */
const expiring: Record<string, number> = {
  'medication 4 Latanoprost': -3,
  'medication 8 Cetirizine': -12,
  'medication 4 Loperamide': 6,
  'medication 3 Lactulose': 20,
};
/** The package before this one is still there, empty. */
const refilled = ['medication 0 Lisinopril', 'medication 5 Omeprazole', 'medication 5 Gabapentin'];
/** A percentage says how strong it is, not how much there is. */
const perVolume = ['mgml', 'gml', 'unitml', 'pct'];
/** In millilitres. */
const contents: Record<string, string> = { eyedrops: '2.5', injection: '10' };

/** One package in use of each medication: `item of medication 0 Lisinopril`. */
export default (house: House) => {
  prescriptionsOf(house).forEach((one, index) => {
    const name = nameOf(one);
    const fields = packageOf(house.call.get('medications', house.idOf(name)), index);
    const emptyOn = house.at(-33, '20:00');
    if (house.isMain && refilled.includes(name))
      house.call.create('medicationInventoryItems', {
        ...{ ...fields, emptyOn, endDate: emptyOn, isEmpty: true },
        ...{ fillDate: house.at(-65), startDate: house.at(-64), expireDate: house.at(300) },
      });
    house.add('medicationInventoryItems', `item of ${name}`, {
      ...{ ...fields, isCurrent: true, createdAt: house.at(-32, '15:00') },
      ...{ fillDate: house.at(-32), startDate: house.at(-31), expireDate: house.at(expiring[name] ?? 330) },
    });
  });
};

export function packageOf(medication: Entry, index: number): Fields {
  const { id, batchId, pharmacyId, medicalProfessionalId, formId, measurementId, strength } = medication as Fields;
  const { amountTypeId } = medicationForms[formId as keyof typeof medicationForms];
  return {
    ...{ medicationId: id, medicationBatchId: batchId, pharmacyId, medicalProfessionalId, strength, amountTypeId },
    amount: amountTypeId === 'qty' ? '120' : (contents[formId] ?? '480'),
    amountMeasurementId: perVolume.includes(measurementId) ? 'ml' : measurementId,
    isOTC: false,
    rxNumber: String(7_000_100 + index),
    refills: index % 4,
  };
}
