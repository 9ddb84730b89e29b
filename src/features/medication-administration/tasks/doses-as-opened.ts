import { asOpened } from '../../../ui/lists/as-opened';
import { isCompleted } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/** A new version of a prescription plans its doses anew: only the medication and the time stay the same. */
const keyOf = ({ medicationBatchId, scheduledFor }: MedicationTaskGraph) => `${medicationBatchId} ${scheduledFor}`;
/** A log or the end of a hold also changes what is shown, but nobody has a dose in hand by then. */
const isReady = ({ currentState, inForce, isHeld, logDependency }: MedicationTaskGraph) =>
  currentState === 'created' && inForce.status === 'give' && !isHeld && !logDependency;

/**
 * What has changed in a dose since its list or form was opened. Whoever has taken it out of its package by then must not
 * give the earlier dose and record the new one, nor overlook new instructions.
 */
export function dosesAsOpened(doses: () => readonly MedicationTaskGraph[], page: () => string, opened = 'list') {
  const doseBefore = asOpened(doses, page, {
    keyOf,
    textOf: (task) => (isReady(task) ? task.inForce.text : undefined),
  });
  const instructionsBefore = asOpened(doses, page, {
    keyOf,
    textOf: ({ medication }) => medication && (medication.instructions?.trim() ?? ''),
  });
  return (task: MedicationTaskGraph) => {
    const before = doseBefore(task);
    const changes = [
      before && `The dose has changed from ${before.join(' and ')} to ${task.inForce.text}`,
      !isCompleted(task) && instructionsBefore(task) && 'The instructions have changed',
    ];
    return changes.flatMap((change) => (change ? `${change} since you opened this ${opened}.` : [])).join(' ');
  };
}
