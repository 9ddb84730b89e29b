import { DateTime } from 'luxon';
import { doseBeside } from '../../../core/doses/amounts';
import { replacementOf } from '../../../core/doses/replaced';
import { versionAt } from '../../../core/doses/versions-in-force';
import type { PrescriptionVersion } from '../../../store/medications/prescriptions';
import { isCompleted, prescribedObstacle } from './dose-steps';
import type { FacilityRules } from './facility-rules';
import type { MedicationTaskGraph } from './task';

const DAY = 86_400_000;

/** Whether another version applies by now, or was entered after the dose was due and applies from the next one on. */
function hasChanged({ scheduledFor, versions }: MedicationTaskGraph, own: PrescriptionVersion, now: number) {
  const due = Date.parse(scheduledFor);
  if (versionAt(versions, Math.max(now, due)) !== own) return true;
  const next = versionAt(versions, Math.max(now, due + DAY));
  return due < now && !!next && next !== own && Date.parse(next.createdAt) > due;
}

/**
 * Tells whoever is about to give a dose that its prescription has changed since it was planned. The server refuses what is
 * no longer due, but by then the resident may have taken it.
 */
export function newsOf(task: MedicationTaskGraph, { now, zone }: Pick<FacilityRules, 'now' | 'zone'>) {
  const { medicationId, medicationScheduleId, scheduledFor, versions, currentState } = task;
  const own = versions.find(({ id }) => id === medicationId);
  const isPrepared = currentState === 'pop';
  // a correction can drop what was prepared before
  if (!own || (versions.length < 2 && !isPrepared) || isCompleted(task)) return undefined;
  const replacement = replacementOf(scheduledFor, own, versions, zone, medicationScheduleId);
  if (!replacement)
    return hasChanged(task, own, now)
      ? 'The prescription has changed since this dose was due. This is the earlier dose.'
      : undefined;
  const { dueAt, schedule } = replacement;
  if (schedule) {
    const text = doseBeside(own, schedule, versions.find(({ id }) => id === schedule.medicationId) ?? own);
    const again = isPrepared ? ' Undo the preparation and prepare it again.' : '';
    return `The prescription has changed. The dose is now ${text}.${again}`;
  }
  const time = dueAt && DateTime.fromISO(dueAt, { zone }).toFormat('h:mm a');
  return `This dose is no longer due${time ? ` now, but at ${time}` : ''}.${isPrepared ? ' Undo the preparation.' : ''}`;
}

/**
 * Why an open form can't record its dose as given any more: another one has replaced it. This has to be said at once,
 * because the resident may take the dose before the form is sent.
 */
export const replacementNews = (task: MedicationTaskGraph, rules: Pick<FacilityRules, 'now' | 'zone'>) =>
  prescribedObstacle(task, rules)?.reason === 'changed' && (newsOf(task, rules) ?? false);
