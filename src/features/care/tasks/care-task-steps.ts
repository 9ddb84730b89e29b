import type { Action } from '@ngrx/store';
import { now, nowText } from '../../../core/time/clock';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { CareTask } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import type { CareTaskGraph } from '../../../store/care/care';
import type { LazyComponent } from '../../../ui/overlay/options';

export type CareTaskState = CareTask['currentState'];
/** The page events of the screen on which a task is changed. */
export type CareTaskScreen = Record<
  'careTaskCompleted' | 'careTaskStateReset',
  (change: { id: string; changes: Partial<CareTask>; params: RequestParams }) => Action
>;

interface Step {
  label: string;
  /** What prevents the step. */
  refusal?(task: CareTaskGraph): string | undefined;
  /** Whether the task has details to ask for, whatever the screen. */
  hasDetails?(task: CareTaskGraph): boolean;
  /** The form that asks for them, and saves them. */
  form?: LazyComponent;
  /** What is sent without a form. */
  sends?: { event: keyof CareTaskScreen; changes: Partial<CareTask> };
}

const LOST = { completed: 'who completed it and when', omitted: 'any omitted information' };

/** Asked before another state replaces what a colleague may have recorded. */
export function questionBefore({ currentState: before }: CareTaskGraph, next: CareTaskState) {
  if (before === 'scheduled' || before === next) return undefined;
  return `This task was previously marked ${before}; therefore, ${LOST[before]} will be removed. Are you sure you want to continue?`;
}

/** The log that the item of a task asks for, once it has been recorded. */
export const requiredLogOf = ({ carePlanItem, logs }: Pick<CareTaskGraph, 'carePlanItem' | 'logs'>) =>
  logs.find(({ type }) => type === carePlanItem?.logDependency);

/** The steps of a care task, by the state to which they lead. */
export const STEPS: Record<CareTaskState, Step> = {
  completed: {
    label: 'Complete',
    // only the item tells whether a log is needed
    refusal: ({ carePlanItem }) =>
      carePlanItem ? undefined : 'The care plan of this task has not loaded. Refresh the page and try again.',
    // the log of an earlier attempt is offered there, so that nobody records a second one
    hasDetails: (task) => task.currentState === 'completed' || !!requiredLogOf(task),
    form: () => import('./complete-care-task.modal'),
    sends: { event: 'careTaskCompleted', changes: { currentState: 'completed' } },
  },
  omitted: {
    label: 'Omit',
    hasDetails: () => true,
    form: () => import('./omit-care-task.modal'),
  },
  scheduled: {
    label: 'Undo',
    refusal: ({ currentState }) => (currentState === 'scheduled' ? 'This task is still open.' : undefined),
    sends: {
      event: 'careTaskStateReset',
      changes: {
        currentState: 'scheduled',
        completedAt: null,
        completedBy: null,
        careTaskOmittedReasonId: null,
        omittedNotes: null,
      },
    },
  },
};

/** All-day tasks have until midnight. Their stored time, shortly after it, only tells them apart. */
export const dueAt = ({ isAllDay, scheduledFor }: CareTaskGraph, ft: FacilityTime) =>
  isAllDay ? ft.createDateTime(scheduledFor).endOf('day').toUTC().toISO() : scheduledFor;

/**
 * The initial author and time of a step: the user, and when the task was due, but never a time in the future. Only a
 * correction of the same state keeps the stored ones.
 */
export function signatureOf(task: CareTaskGraph, state: CareTaskState, me: string, ft: FacilityTime) {
  const isCorrection = task.currentState === state;
  const [due, now] = [dueAt(task, ft), nowText()];
  return {
    completedBy: (isCorrection && task.completedBy) || me,
    completedAt: (isCorrection && task.completedAt) || (due < now ? due : now),
  };
}

const LATE = 6 * 3_600_000;

/**
 * The initial time of the log that a task needs. Yesterday's reading is not from today, unless it comes a few hours late, after
 * midnight. A task that is done early has no log in the future.
 */
export function logTimeOf(task: CareTaskGraph, ft: FacilityTime, usual: 'now' | 'scheduledFor' = 'now') {
  const due = dueAt(task, ft);
  if (due > nowText()) return 'now';
  if (ft.createDate(due) >= ft.createDate()) return usual;
  return task.isAllDay || now() - Date.parse(due) > LATE ? 'scheduledFor' : 'now';
}
