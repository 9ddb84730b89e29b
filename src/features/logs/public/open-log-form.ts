import { LogTypeId } from '../../../core/logs/log-types';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { LogOf } from '../forms/log-fields';

/** Log types that need a form of their own. */
const OTHERS = ['activity', 'behavior', 'bodyCheck', 'note', 'seizure', 'sleep', 'urine'] as const;
export type LogFormId = Exclude<LogTypeId, (typeof OTHERS)[number]>;
export const hasLogForm = (type: LogTypeId): type is LogFormId => !(OTHERS as readonly string[]).includes(type);

interface Task {
  id: string;
  scheduledFor: string;
}
export interface LogFormInputs<Type extends LogFormId = LogFormId> {
  residentId?: string;
  /** The log to edit. Without it, a new one is recorded. */
  log?: LogOf<Type>;
  /** The task that the log is recorded for. */
  careTask?: Task;
  medicationTask?: Task;
  prn?: { id: string };
  /** The initial time of a new log. Defaults to now. */
  defaultTimestamp?: 'now' | 'scheduledFor';
}

/**
 * Records or edits a log. Resolves to the saved log, or to `undefined` if the user canceled. A double tap opens only
 * one form, so that no log is recorded twice.
 */
export function openLogForm<Type extends LogFormId>(overlay: OverlayService, type: Type, inputs: LogFormInputs<Type>) {
  const load = () => import('../forms/log.form').then(({ VrmLogForm }) => VrmLogForm);
  return overlay.showModalSingleton<LogOf<Type>>(load, { ...inputs, type });
}
