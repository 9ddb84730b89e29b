import { isGivenNow } from '../../../core/doses/as-needed-limits';
import { UNKNOWN_DOSE } from '../../../core/doses/dose-in-force';
import { type Obstacle, obstacleOf } from '../../../core/doses/may-be-given';
import { packagesAround, packagesAt } from '../../../core/doses/packages-at';
import { stopOf } from '../../../core/doses/pauses';
import { isInWindow, timeWindow } from '../../../core/doses/time-window';
import { lookupValue } from '../../../core/lookups/lookups';
import type { MedicationTask } from '../../../data/entities/records';
import type { PermissionIds } from '../../../store/session/permission.service';
import type { FacilityRules } from './facility-rules';
import type { MedicationTaskGraph } from './task';

/** Whoever gives the doses says which package they come from. */
export const CHANGES_PACKAGE: PermissionIds = ['medication.inventory.update', 'medication.tasks.create'];

export type StepId = 'prep' | 'give' | 'omit';
/** If a dose depends on a log, "log" replaces "prep". */
export type ButtonId = StepId | 'log';
type State = MedicationTask['currentState'];

/** The steps that lead to each state, the latest one last. */
const BEHIND: Record<State, readonly StepId[]> = {
  created: [],
  pop: ['prep'],
  pass: ['prep', 'give'],
  omit: ['omit'],
  popOmitted: ['prep', 'omit'],
  passOmitted: ['prep', 'give', 'omit'],
};
export const lastStep = ({ currentState }: Pick<MedicationTask, 'currentState'>) => BEHIND[currentState].at(-1);
/**
 * Whether a new state needs details. Otherwise the dose returns to an earlier state, which is an undo: a dose that was
 * given before it was omitted becomes given again.
 */
export const isAhead = (desired: State, current: State) => {
  const step = lastStep({ currentState: desired });
  return !!step && !BEHIND[current].includes(step);
};
/** Given or omitted, so nothing is left to do. */
export const isCompleted = ({ currentState }: Pick<MedicationTask, 'currentState'>) =>
  currentState !== 'created' && currentState !== 'pop';
export const isMissed = (task: Pick<MedicationTask, 'currentState' | 'scheduledFor'>, now: number) =>
  !isCompleted(task) && Date.parse(task.scheduledFor) < now;

/** Why a step isn't possible now. */
export type Refusal = 'done' | 'ended' | 'hold' | 'log' | 'hiddenLog' | 'dose' | 'changed' | 'inventory' | 'time';

const isInTime = ({ scheduledFor }: MedicationTask, step: StepId, { now, prep, give, zone }: FacilityRules) =>
  isInWindow(now, timeWindow(scheduledFor, step === 'prep' ? prep : give, zone));

/** Whether the window for giving a dose is over, so that what is taken back now can't be recorded again. */
export const isTooLate = ({ scheduledFor }: MedicationTask, { now, give, zone }: FacilityRules) =>
  now > (timeWindow(scheduledFor, give, zone)?.until ?? now);

/** What was prepared has left its package, so that may be empty now. */
const isUncounted = (
  { medication, amounts, availableInventoryItems, allInventoryItems }: MedicationTaskGraph,
  { countsNarcotics, zone }: FacilityRules,
  givenAt?: string | null,
) =>
  !!medication?.isNarcotic &&
  countsNarcotics &&
  !(givenAt ? packagesAt(allInventoryItems, givenAt, zone) : availableInventoryItems).length &&
  !amounts.some(({ medicationInventoryItemId }) => medicationInventoryItemId);

/** What its prescription says against giving a dose, now or at an earlier time. */
export const prescribedObstacle = (
  { medication, versions, scheduledFor }: MedicationTaskGraph,
  { now, zone }: Pick<FacilityRules, 'now' | 'zone'>,
  givenAt?: string | null,
  isFact = false,
): Pick<Obstacle, 'reason'> | undefined => {
  const own = versions.find(({ id }) => id === medication?.id);
  if (own) return obstacleOf(scheduledFor, own, versions, zone, { now, givenAt, isFact });
  const reason = medication && stopOf(medication, scheduledFor, { now, givenAt, isFact });
  return reason ? { reason } : undefined;
};

/** What prevents a step, regardless of the dose's current state. `givenAt` is a time that the user has entered. */
export function obstacleTo(
  step: StepId,
  task: MedicationTaskGraph,
  rules: FacilityRules,
  givenAt?: string | null,
): Refusal | undefined {
  if (step === 'prep' && task.logDependency) return 'log';
  if (step !== 'omit') {
    const isFact = step === 'give' && !isGivenNow(givenAt ?? undefined, rules.now);
    const obstacle = prescribedObstacle(task, rules, givenAt, isFact);
    if (obstacle) return obstacle.reason;
    const { status } = task.inForce;
    if (status === 'log' && !rules.seesLogs) return 'hiddenLog';
    // a log that says to hold the dose may have been corrected since it was given
    if (status !== 'give' && !(isFact && status === 'hold')) return status === 'unknown' ? 'dose' : status;
    if (task.isOutdated) return 'changed';
    if (isUncounted(task, rules, givenAt)) return 'inventory';
  }
  return isInTime(task, step, rules) ? undefined : 'time';
}

/** What prevents a step. The latest step can always be undone. */
export function refusalOf(task: MedicationTaskGraph, step: StepId, rules: FacilityRules): Refusal | undefined {
  const last = lastStep(task);
  if (last === step) return undefined;
  if (last === 'omit' || (last === 'give' && step === 'prep')) return 'done';
  return obstacleTo(step, task, rules);
}

/** The doses that still need a step. If there are none, "Give All" becomes "Undo All Given". */
export const needing = <Task extends Pick<MedicationTask, 'currentState'>>(step: StepId, tasks: readonly Task[]) =>
  tasks.filter((task) => (step === 'prep' ? task.currentState === 'created' : !isCompleted(task)));

/**
 * What prevents recording a step with its details. The form for that asks for the log itself, and for the time: a dose
 * that was given before its medication was stopped can still be recorded.
 */
export function refusalOfDetails(task: MedicationTaskGraph, step: StepId, rules: FacilityRules): Refusal | undefined {
  if (BEHIND[task.currentState].includes(step)) return 'done';
  const obstacle = earlierObstacle(step, task, rules);
  return obstacle === 'log' && step === 'give' ? undefined : obstacle;
}

/** What prevents a step also at the time at which it was easiest. */
function earlierObstacle(step: StepId, task: MedicationTaskGraph, rules: FacilityRules) {
  const obstacle = obstacleTo(step, task, rules, beforeStop(task, rules));
  // what was given before is recorded, whatever its log says now
  return obstacle === 'hold' && step === 'give' && task.inForce.omitNotes ? undefined : obstacle;
}

/** The last moment before the medication was put on hold or ended, or the last package that was there for the dose was empty. */
function beforeStop(task: MedicationTaskGraph, { zone }: FacilityRules) {
  const { medication, availableInventoryItems, allInventoryItems, scheduledFor } = task;
  const emptied = availableInventoryItems.length ? [] : packagesAround(allInventoryItems, scheduledFor, zone);
  const ends = [medication?.heldAt, medication?.discontinuedAt, emptied[0]?.emptyOn];
  const stops = ends.flatMap((stop) => (stop ? Date.parse(stop) : []));
  return stops.length ? new Date(Math.min(...stops) - 1).toISOString() : undefined;
}

/** A log can be recorded as long as the dose may be given, and removed until that has been recorded. */
function logRefusalOf(task: MedicationTaskGraph, rules: FacilityRules): Refusal | undefined {
  if (task.currentState !== 'created') return 'done';
  if (task.medication?.statusId === 'hold') return 'hold';
  if (!rules.seesLogs) return 'hiddenLog';
  const isFree = !!task.log || isInTime(task, 'prep', rules) || isInTime(task, 'give', rules);
  return isFree ? undefined : 'time';
}

/** The reasons as users read them. */
export const REFUSALS: Readonly<Record<Refusal, string>> = {
  done: 'Already recorded',
  ended: 'Discontinued',
  hold: 'On hold',
  log: 'Needs a log first',
  hiddenLog: 'Needs a log that you may not view',
  dose: UNKNOWN_DOSE,
  changed: 'The prescription has changed',
  inventory: 'Needs an inventory item',
  time: 'Time restricted',
};

export interface StepButton {
  id: ButtonId;
  /** `done`: the current state; `past`: an earlier step; `next`: the next step. */
  look: 'done' | 'past' | 'next' | 'open';
  refusal?: Refusal;
}

/** The buttons of a dose, on cards and in tables. A dose that depends on a log isn't prepared. */
export function stepsOf(task: MedicationTaskGraph, rules: FacilityRules): StepButton[] {
  const behind = BEHIND[task.currentState];
  const towards: ButtonId[] = [task.logDependency ? 'log' : 'prep', 'give'];
  const isBehind = (step: ButtonId) => (step === 'log' ? !!task.log : behind.includes(step));
  // a dose that is held because of its log is missed until somebody omits it
  const isHeld = task.inForce.status === 'hold' && !isCompleted(task);
  const next = isHeld ? 'omit' : towards.find((step) => !isBehind(step));
  return [...towards, 'omit' as const].map((id) => {
    if (id === 'log') {
      const refusal = logRefusalOf(task, rules);
      return { id, look: task.log ? 'past' : refusal ? 'open' : 'next', refusal };
    }
    const refusal = refusalOf(task, id, rules);
    if (behind.at(-1) === id) return { id, look: 'done', refusal };
    if (behind.includes(id) && !behind.includes('omit')) return { id, look: 'past', refusal };
    return { id, look: id === next && !refusal ? 'next' : 'open', refusal };
  });
}

/** Whether to ask for the amounts: for counted narcotics, the user has to name the package. */
export const isCounted = ({ medication }: MedicationTaskGraph, { countsNarcotics }: FacilityRules) =>
  !!medication?.isNarcotic &&
  countsNarcotics &&
  lookupValue('medicationForms', medication.formId, 'amountTypeId') === 'qty';

export interface StateChoice {
  id: 'created' | 'pop' | 'log' | 'pass' | 'omit';
  label: string;
  step?: ButtonId;
  isCurrent: boolean;
  refusal?: Refusal;
}

/** The possible states of a dose. If it depends on a log, recording or removing the log replaces preparing. */
export function statesOf(task: MedicationTaskGraph, rules: FacilityRules): StateChoice[] {
  const { currentState, logDependency, log } = task;
  const last = lastStep(task);
  const reach = (id: 'pop' | 'pass' | 'omit', label: string): StateChoice => {
    const step = lastStep({ currentState: id })!;
    // a form follows that asks for the time
    const refusal = isAhead(id, currentState) ? earlierObstacle(step, task, rules) : undefined;
    return { id, label, step, isCurrent: last === step, refusal };
  };
  const ofLog = { label: log ? 'Remove Log' : 'Record Log', isCurrent: !last && !!log };
  return [
    { id: 'created', label: 'Scheduled', isCurrent: !last && !log },
    logDependency ? { id: 'log', step: 'log', ...ofLog, refusal: logRefusalOf(task, rules) } : reach('pop', 'Prepared'),
    reach('pass', 'Given'),
    reach('omit', 'Omitted'),
  ];
}
