import type { MedicationSchedule } from '../../../data/entities/records';
import { emptied } from '../../../ui/forms/emptied';
import { emptyDose } from './dose-validation';

export type Holder = Pick<MedicationSchedule, 'doseTypeId' | 'doseMeasurementId'>;
type Drug = Partial<Record<'genericName' | 'brandName' | 'measurementId' | 'formId' | 'strength', unknown>>;

/** A dose comes back only for the same drug in the same strength. */
export const drugOf = ({ genericName, brandName, measurementId, formId, strength }: Drug = {}) =>
  JSON.stringify([genericName, brandName, measurementId, formId, strength]);

/** The dose after its type has changed. Amounts of another type don't fit and are dropped. */
export function otherDoseType(now: Holder, before: Holder & Pick<MedicationSchedule, 'dose'>, drug: Drug | undefined) {
  const kindOf = (one: Holder) => `${one.doseTypeId} ${one.doseMeasurementId} ${drugOf(drug)}`;
  return emptied(before, [kindOf(before), kindOf(now)], { dose: emptyDose(now.doseTypeId) });
}
