import type { LogTypeId } from '../../../core/logs/log-types';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { LogOf } from '../definitions/log-definition';
import { definitionOf } from '../definitions/log-definitions';

interface Task {
  id: string;
  scheduledFor: string;
}
export interface LogFormInputs<Type extends LogTypeId = LogTypeId> {
  residentId?: string;
  /** The log to correct. Without one, a new log is recorded. */
  log?: LogOf<Type>;
  /** What the log is recorded for. */
  careTask?: Task;
  medicationTask?: Task;
  prn?: { id: string };
  /** The time that a new log starts with: now, unless told. */
  defaultTimestamp?: 'now' | 'scheduledFor';
}

/**
 * Records or corrects a log. Answers with the log as the server has saved it, or with `undefined` if the user left. Of
 * activities recorded together it answers with the first. A second tap opens no second form: there would be two logs.
 */
export function openLogForm<Type extends LogTypeId>(overlay: OverlayService, type: Type, inputs: LogFormInputs<Type>) {
  const { form } = definitionOf(type);
  const load = form ?? (() => import('../forms/log.form').then(({ VrmLogForm }) => VrmLogForm));
  return overlay.showModalSingleton<LogOf<Type>>(load, form ? inputs : { ...inputs, type });
}
