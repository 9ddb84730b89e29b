import { inject, Injectable } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { logActions, logDeletions } from '../../../store/logs/log-events';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { LogFormInputs, openLogForm } from './open-log-form';

/** The log that a dose or a care task asks for. */
export interface TaskLog extends Omit<LogFormInputs, 'log'> {
  type: LogTypeId;
  /** As the store has it, once it is recorded. */
  log?: object;
}
interface Removal {
  /** Whose page event deletes it: that of the log's own page, unless told. */
  screen?: keyof typeof logDeletions;
  /** What becomes of the task. Without it, nobody is asked: the caller has done so. */
  question?: string;
  title?: string;
}

/** Records the log of a task, corrects it, and takes it back. */
@Injectable({ providedIn: 'root' })
export class TaskLogs {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly removing = new Set<string>();

  /** Answers with the log once the server has it. The task follows by itself. */
  record({ type, ...inputs }: TaskLog) {
    return openLogForm(this.overlay, type, { ...inputs, log: undefined });
  }

  correct({ type, log, ...inputs }: TaskLog) {
    return openLogForm(this.overlay, type, { ...inputs, log: log as never });
  }

  /** Answers true once the log is gone. A double tap asks once. */
  async remove({ type, log }: Pick<TaskLog, 'type' | 'log'>, { screen, question, title = 'Remove Log?' }: Removal) {
    const { id } = (log ?? {}) as { id?: string };
    if (!id || this.removing.has(id)) return false;
    this.removing.add(id);
    try {
      if (question && !(await this.overlay.confirm(question, title))) return false;
      const loading = `Deleting ${logDetails[type].name.toLowerCase()} log...`;
      const event = screen ? logDeletions[screen][type] : logActions[type].delete;
      return !!(await this.send((params) => event({ id, params }), { loading }));
    } finally {
      this.removing.delete(id);
    }
  }
}
