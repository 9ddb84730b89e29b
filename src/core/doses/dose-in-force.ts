import type { ConcreteDose, Dose } from '../schemas/dose.schema';
import type { LookupId } from '../lookups/lookups';
import { isReadable } from '../time/occurrences';
import { logger } from '../logging/logger';
import { amountsNamed, type DoseHolder, isConcreteDose, isLogDependencyDose, type MeasuredMedication } from './dose';
import { type DecidingLog, generateOmitNotes, getValidAction } from './log-dependency';
import { medicationDose } from './texts';

/** The dose to give now, for scheduled and as-needed medications alike. */
export interface DoseInForce {
  /** `log`: a log must be recorded first. `unknown`: the dose can't be determined, so it can't be given. */
  status: 'give' | 'hold' | 'log' | 'unknown';
  /** `undefined` until it is known. A medication on hold keeps it, so that earlier doses can still be corrected. */
  dose?: ConcreteDose;
  text: string;
  /** Why the recorded log says to hold the medication. */
  omitNotes?: string;
}

/** An empty text is not a dose, and an empty list has no options. */
const isWritten = (dose: ConcreteDose) => {
  const texts = amountsNamed(dose);
  return texts.length > 0 && texts.every((text) => String(text ?? '').trim());
};

/**
 * The only place that determines a dose. It comes from the schedule, or from the medication if given as needed. If the
 * dose depends on a log, the rules are applied to the recorded log.
 */
export function doseInForce(
  holder: DoseHolder | null | undefined,
  medication: (MeasuredMedication & { statusId: LookupId<'medicationStatuses'> }) | null | undefined,
  log?: DecidingLog | null,
): DoseInForce {
  if (!holder || !medication) return unknown();
  if ('dtstart' in holder && !isReadable(holder)) return unknown(UNKNOWN_DOSE);
  const found = fromPrescription(holder, medication, log);
  return medication.statusId === 'hold' ? { ...found, status: 'hold', text: 'HOLD' } : found;
}

/** What stands in place of a dose whose schedule can't be read. */
export const UNKNOWN_DOSE = "Dose can't be determined";
const unknown = (text = 'N/A'): DoseInForce => ({ status: 'unknown', text });

function fromPrescription(
  holder: DoseHolder,
  medication: MeasuredMedication,
  log: DecidingLog | null | undefined,
): DoseInForce {
  const textOf = (dose: Dose) => medicationDose({ ...holder, dose }, medication);
  const fixed = (dose: unknown): DoseInForce =>
    isConcreteDose(dose) && isWritten(dose) ? { status: 'give', dose, text: textOf(dose) } : unknown();

  const { dose } = holder;
  if (!isLogDependencyDose(dose)) return fixed(dose);
  if (!log) return { status: 'log', text: textOf(dose) };
  try {
    const action = getValidAction(dose, log);
    if (!action) return unknown("Can't determine dose. The log dependency rules may be configured incorrectly.");
    if (action.type !== 'hold') return fixed(action.dose);
    return { status: 'hold', text: 'HOLD', omitNotes: generateOmitNotes(dose, log) };
  } catch (error) {
    logger.error('Error generating dose string from log', { error });
    return unknown();
  }
}
