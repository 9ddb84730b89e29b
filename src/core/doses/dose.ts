import { LookupId } from '../lookups/lookups';
import { MeasurementId } from './units';

/** One amount. Doses are texts, so that "0.50" stays what was prescribed. */
export interface ValueDose {
  value: string;
}
export interface RangeDose {
  min: string;
  max: string;
}
export type OptionsDose = string[];
/** A dose that can be given as it stands. */
export type FixedDose = ValueDose | RangeDose | OptionsDose;

/** A dose that follows from a log, which is written first. */
export interface LogDependencyDose {
  type: LookupId<'logDetails'>;
  /** The first whose conditions all hold decides. */
  rules: LogRule[];
}
export interface LogRule {
  conditions?: LogCondition[] | null;
  action?: LogAction | null;
}
export interface LogCondition {
  field: string;
  operator?: string | null;
  value: string | number | boolean;
}
export interface LogAction {
  type?: 'give' | 'hold';
  doseTypeId?: LookupId<'doseTypes'> | null;
  dose?: FixedDose | null;
}

export type Dose = FixedDose | LogDependencyDose;

const has = (dose: unknown, ...fields: string[]) =>
  typeof dose === 'object' && dose !== null && !Array.isArray(dose) && fields.every((field) => field in dose);

export const isValueDose = (dose: unknown): dose is ValueDose => has(dose, 'value');
export const isRangeDose = (dose: unknown): dose is RangeDose => has(dose, 'min', 'max');
export const isOptionsDose = (dose: unknown): dose is OptionsDose => Array.isArray(dose);
export const isLogDependencyDose = (dose: unknown): dose is LogDependencyDose => has(dose, 'type');
export const isFixedDose = (dose: unknown): dose is FixedDose =>
  isValueDose(dose) || isRangeDose(dose) || isOptionsDose(dose);

/** Where a dose is prescribed: a schedule, or a medication that is given as needed. */
export interface DoseHolder {
  dose: Dose | null;
  doseMeasurementId: MeasurementId | null;
}
/** In what a medication is written down. */
export interface MeasuredMedication {
  measurementId: MeasurementId | null;
  formId: LookupId<'medicationForms'> | null;
  strength: string | null;
}
