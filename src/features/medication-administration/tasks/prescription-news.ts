import { DateTime } from 'luxon';
import { doseInForce } from '../../../core/doses/dose-in-force';
import { replacementOf } from '../../../core/doses/replaced';
import type { Medication, MedicationSchedule, MedicationTask } from '../../../data/entities/records';

type Version = Medication & { schedules: readonly MedicationSchedule[] };

/**
 * Tells whoever is about to give a prepared dose that its prescription has changed since. The server refuses such a dose,
 * but by then the resident may have taken it.
 */
export function newsOf({ scheduledFor, medicationId }: MedicationTask, versions: readonly Version[], zone: string) {
  const own = versions.find(({ id }) => id === medicationId);
  const replacement = own && replacementOf(scheduledFor, own, versions, zone);
  if (!replacement) return undefined;
  const { dueAt, schedule } = replacement;
  if (schedule) {
    const { text } = doseInForce(
      schedule,
      versions.find(({ id }) => id === schedule.medicationId),
    );
    return `The prescription has changed. The dose is now ${text}. Undo the preparation and prepare it again.`;
  }
  const time = dueAt && DateTime.fromISO(dueAt, { zone }).toFormat('h:mm a');
  return `This dose is no longer due${time ? ` now, but at ${time}` : ''}. Undo the preparation.`;
}
