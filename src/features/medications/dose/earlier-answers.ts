import type { MedicationSchedule } from '../../../data/entities/records';
import { emptyDose } from './dose-validation';

/** Symbols are copied along with the values of a form, and never saved. */
const EARLIER = Symbol('earlier answers');
interface Remembering {
  [EARLIER]?: Readonly<Record<string, object>>;
}

/**
 * Another choice empties what doesn't fit it. What was there comes back with the choice that it belonged to: a wrong tap,
 * taken back, costs nothing. Texts tell the choices apart.
 */
export function emptied<R extends object, Empty extends Partial<R>>(
  before: R,
  [left, chosen]: readonly [string, string],
  empty: Empty,
): Empty {
  const known = Object.fromEntries(Object.keys(empty).map((key) => [key, before[key as keyof R]]));
  const earlier = { ...(before as Remembering)[EARLIER], [left]: known };
  return { ...empty, ...earlier[chosen], [EARLIER]: earlier };
}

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
