import { LogTypeId } from '../../../core/logs/log-types';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { LogOf } from '../forms/log-fields';

/** Types whose logs are no plain list of fields. */
const OTHERS = ['activity', 'behavior', 'bodyCheck', 'note', 'seizure', 'sleep', 'urine'] as const;
export type LogFormId = Exclude<LogTypeId, (typeof OTHERS)[number]>;
export const hasLogForm = (type: LogTypeId): type is LogFormId => !(OTHERS as readonly string[]).includes(type);

interface Task {
  id: string;
  scheduledFor: string;
}
export interface LogFormInputs<Type extends LogFormId = LogFormId> {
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
 * Records or corrects a log. Answers with the log as the server has saved it, or with nothing when the user left. A
 * second tap opens no second form: there would be two logs.
 */
export function openLogForm<Type extends LogFormId>(overlay: OverlayService, type: Type, inputs: LogFormInputs<Type>) {
  const load = () => import('../forms/log.form').then(({ VrmLogForm }) => VrmLogForm);
  return overlay.showModalSingleton<LogOf<Type>>(load, { ...inputs, type });
}
