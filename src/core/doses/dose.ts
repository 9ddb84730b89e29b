import type { ConcreteDose, Dose, LogDependencyDose } from '../schemas/dose.schema';
import { type LookupId } from '../lookups/lookups';
import { type Measurement } from './reading';

type ValueDose = Extract<Dose, { value: string }>;
type RangeDose = Extract<Dose, { min: string }>;
type OptionsDose = Extract<Dose, string[]>;

const has = (dose: unknown, ...fields: string[]) =>
  typeof dose === 'object' && dose !== null && !Array.isArray(dose) && fields.every((field) => field in dose);

export const isValueDose = (dose: unknown): dose is ValueDose => has(dose, 'value');
export const isRangeDose = (dose: unknown): dose is RangeDose => has(dose, 'min', 'max');
export const isOptionsDose = (dose: unknown): dose is OptionsDose => Array.isArray(dose);
export const isLogDependencyDose = (dose: unknown): dose is LogDependencyDose => has(dose, 'type');
/** Whether the dose can be given as it stands, without a log. */
export const isConcreteDose = (dose: unknown): dose is ConcreteDose =>
  isValueDose(dose) || isRangeDose(dose) || isOptionsDose(dose);

/** The amounts in a dose: one value, both ends of a range, or every option. */
export function amountsNamed(dose: ConcreteDose): string[] {
  if (isOptionsDose(dose)) return dose;
  return isValueDose(dose) ? [dose.value] : [dose.min, dose.max];
}

/** A record with a dose: a schedule, or a medication that is given as needed. */
export interface DoseHolder {
  dose?: Dose | null;
  doseMeasurementId?: Measurement;
}

/** The measurements in which a medication's texts are written. */
export interface MeasuredMedication {
  measurementId?: Measurement;
  formId?: LookupId<'medicationForms'> | null;
  strength?: string | null;
}
