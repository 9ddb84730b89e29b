import { satisfyDose } from '../../../core/doses/checks';
import { lookupValue } from '../../../core/lookups/lookups';
import type { MedicationTask } from '../../../data/entities/records';
import type { FacilityRules } from './facility-rules';
import type { MedicationTaskGraph } from './task';

export type StepId = 'prep' | 'give' | 'omit';
/** A dose that depends on a log offers to record it where others are prepared. */
export type ButtonId = StepId | 'log';
type State = MedicationTask['currentState'];

/** Which steps lie behind a dose, the last one last: that is what its state says. */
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
 * Whether somebody has to say how a dose got into a state. Else it was there before, and goes back: only a dose that was
 * given before it was omitted becomes given by an undo.
 */
export const isAhead = (desired: State, current: State) => {
  const step = lastStep({ currentState: desired });
  return !!step && !BEHIND[current].includes(step);
};
/** Nothing is left to do about it: it was given or omitted. */
export const isCompleted = ({ currentState }: Pick<MedicationTask, 'currentState'>) =>
  currentState !== 'created' && currentState !== 'pop';
export const isMissed = (task: Pick<MedicationTask, 'currentState' | 'scheduledFor'>, now: number) =>
  !isCompleted(task) && Date.parse(task.scheduledFor) < now;

/** Why a step can't be taken now. */
export type Refusal = 'done' | 'ended' | 'hold' | 'log' | 'dose' | 'changed' | 'inventory' | 'time';

function isInTime({ scheduledFor }: MedicationTask, step: StepId, { now, prep, give, startOfDay }: FacilityRules) {
  const { enabled, minutesBefore = 0, minutesAfter = 0, startOfDay: wholeDay } = step === 'prep' ? prep : give;
  if (!enabled) return true;
  const due = Date.parse(scheduledFor);
  const hasBegun = wholeDay ? startOfDay(due) === startOfDay(now) : now >= due - minutesBefore * 60_000;
  return hasBegun && now <= due + minutesAfter * 60_000;
}

const isUncounted = (
  { medication, availableInventoryItems }: MedicationTaskGraph,
  { countsNarcotics }: FacilityRules,
) => !!medication?.isNarcotic && countsNarcotics && !availableInventoryItems.length;

/** What was prepared before its medication ended still lies there, and must not be given. */
export const isEnded = ({ medication, scheduledFor }: MedicationTaskGraph) =>
  medication?.statusId === 'dc' && Date.parse(medication.discontinuedAt ?? scheduledFor) <= Date.parse(scheduledFor);

/** The same where the dose was corrected meanwhile. Whoever departs from a dose on purpose says why in a note. */
const isOutdated = ({ amounts, amountNotes, inForce: { dose }, context }: MedicationTaskGraph) =>
  amounts.length > 0 && !amountNotes && !!dose && !!satisfyDose(amounts, dose, context);

/** What stands against doing something with a dose, whatever was done with it before. */
export function obstacleTo(step: StepId, task: MedicationTaskGraph, rules: FacilityRules): Refusal | undefined {
  if (step === 'prep' && task.logDependency) return 'log';
  if (step !== 'omit') {
    if (isEnded(task)) return 'ended';
    const { status } = task.inForce;
    if (status !== 'give') return status === 'unknown' ? 'dose' : status;
    if (isOutdated(task)) return 'changed';
    if (isUncounted(task, rules)) return 'inventory';
  }
  return isInTime(task, step, rules) ? undefined : 'time';
}

/** What stands against a step of a dose. What was done last can always be taken back. */
export function refusalOf(task: MedicationTaskGraph, step: StepId, rules: FacilityRules): Refusal | undefined {
  const last = lastStep(task);
  if (last === step) return undefined;
  if (last === 'omit' || (last === 'give' && step === 'prep')) return 'done';
  return obstacleTo(step, task, rules);
}

/** What stands against recording a step with its details. The form for that asks for the log itself. */
export function refusalOfDetails(task: MedicationTaskGraph, step: StepId, rules: FacilityRules): Refusal | undefined {
  if (BEHIND[task.currentState].includes(step)) return 'done';
  const obstacle = obstacleTo(step, task, rules);
  return obstacle === 'log' && step === 'give' ? undefined : obstacle;
}

/** A recorded log can be taken back for as long as nothing has followed from it. */
function logRefusalOf(task: MedicationTaskGraph, rules: FacilityRules): Refusal | undefined {
  if (task.currentState !== 'created') return 'done';
  if (task.medication?.statusId === 'hold') return 'hold';
  return task.log || isInTime(task, 'prep', rules) ? undefined : 'time';
}

/** Said of one dose that can't be taken, and of those that were left out when many were recorded at once. */
export const REFUSALS: Record<Refusal, { one: string; many: string }> = {
  done: { one: 'Already recorded', many: 'already recorded' },
  ended: { one: 'Discontinued', many: 'discontinued' },
  hold: { one: 'On hold', many: 'tasks marked to be held' },
  log: { one: 'Needs a log first', many: 'tasks that require a log to be recorded' },
  dose: { one: 'Nobody can tell the dose', many: 'tasks without a dose that can be given' },
  changed: { one: 'The dose has changed since it was prepared', many: 'prepared before their dose changed' },
  inventory: { one: 'Needs an inventory item', many: 'narcotics without an inventory item' },
  time: { one: 'Time restricted', many: 'outside their time' },
};

export interface StepButton {
  id: ButtonId;
  /** `done`: the present state; `past`: done before it; `next`: what comes next. */
  look: 'done' | 'past' | 'next' | 'open';
  refusal?: Refusal;
}

/** The buttons of a dose, on a card and in a table alike. A dose that follows from a log is not prepared. */
export function stepsOf(task: MedicationTaskGraph, rules: FacilityRules): StepButton[] {
  const behind = BEHIND[task.currentState];
  const steps: ButtonId[] = [task.logDependency ? 'log' : 'prep', 'give', 'omit'];
  const isBehind = (step: ButtonId) => (step === 'log' ? !!task.log : behind.includes(step));
  const next = steps.find((step) => !isBehind(step));
  return steps.map((id) => {
    if (id === 'log') {
      const refusal = logRefusalOf(task, rules);
      return { id, look: task.log ? 'past' : refusal ? 'open' : 'next', refusal };
    }
    const refusal = refusalOf(task, id, rules);
    if (behind.at(-1) === id) return { id, look: 'done', refusal };
    if (behind.includes(id) && !behind.includes('omit')) return { id, look: 'past', refusal };
    return { id, look: id === next && id !== 'omit' && !refusal ? 'next' : 'open', refusal };
  });
}

/** Whether the amounts have to be asked for: which tablet of a counted narcotic is taken, somebody has to say. */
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

/** The states that a dose can be put into. Where it follows from a log, that is recorded or removed instead of prepared. */
export function statesOf(task: MedicationTaskGraph, rules: FacilityRules): StateChoice[] {
  const { currentState, logDependency, log } = task;
  const last = lastStep(task);
  const reach = (id: 'pop' | 'pass' | 'omit', label: string): StateChoice => {
    const step = lastStep({ currentState: id })!;
    const refusal = isAhead(id, currentState) ? obstacleTo(step, task, rules) : undefined;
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
