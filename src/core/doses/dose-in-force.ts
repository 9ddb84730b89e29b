import type { ConcreteDose, Dose } from '../schemas/dose.schema';
import { LookupId } from '../lookups/lookups';
import { logger } from '../logging/logger';
import { amountsNamed, DoseHolder, isConcreteDose, isLogDependencyDose, MeasuredMedication } from './dose';
import { DecidingLog, generateOmitNotes, getValidAction } from './log-dependency';
import { medicationDose } from './texts';

/** What is to be given now, for a scheduled dose and for one given as needed alike. */
export interface DoseInForce {
  /** `log`: a log must be recorded first. `unknown`: nobody can tell, so it can't be given. */
  status: 'give' | 'hold' | 'log' | 'unknown';
  /** Empty while it isn't known. A held medication keeps it: what was given before can still be corrected. */
  dose?: ConcreteDose;
  text: string;
  /** Why its log says to hold it. */
  omitNotes?: string;
}

/** An empty text is no dose, and an empty list offers none. */
const isWritten = (dose: ConcreteDose) => {
  const texts = amountsNamed(dose);
  return texts.length > 0 && texts.every((text) => String(text ?? '').trim());
};

/**
 * The one place where a dose is found: in the schedule, or in the medication for a dose given as needed, and where it
 * depends on a log in what the rules say about the log that was recorded.
 */
export function doseInForce(
  holder: DoseHolder | null | undefined,
  medication: (MeasuredMedication & { statusId: LookupId<'medicationStatuses'> }) | null | undefined,
  log?: DecidingLog | null,
): DoseInForce {
  if (!holder || !medication) return unknown();
  const found = fromPrescription(holder, medication, log);
  return medication.statusId === 'hold' ? { ...found, status: 'hold', text: 'HOLD' } : found;
}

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
