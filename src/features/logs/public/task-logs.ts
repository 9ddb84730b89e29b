import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import type { ActivityLog } from '../../../data/entities/records';
import { ActivityLogsSelectors } from '../../../store/logs/activities';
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
  private readonly batches = inject(Store).selectSignal(ActivityLogsSelectors.selectAllGroupedByBatchId);
  private readonly removing = new Set<string>();

  /** Answers with the log once the server has it. The task follows by itself. */
  record({ type, ...inputs }: TaskLog) {
    return openLogForm(this.overlay, type, { ...inputs, log: undefined });
  }

  correct({ type, log, ...inputs }: TaskLog) {
    return openLogForm(this.overlay, type, { ...inputs, log: log as never });
  }

  /**
   * Resolves to `true` once the log has been deleted. Activities that were recorded together for a task go together. A
   * double tap asks only once.
   */
  async remove({ type, log }: Pick<TaskLog, 'type' | 'log'>, { screen, question, title = 'Remove Log?' }: Removal) {
    const { id } = (log ?? {}) as { id?: string };
    if (!id || this.removing.has(id)) return false;
    this.removing.add(id);
    try {
      if (question && !(await this.overlay.confirm(question, title))) return false;
      const loading = `Deleting ${logDetails[type].name.toLowerCase()} log...`;
      if (!screen) return !!(await this.send((params) => logActions[type].delete({ id, params }), { loading }));
      const together = type === 'activity' ? this.batchOf(log as ActivityLog) : [id];
      const event = logDeletions[screen][type];
      const removed = together.map((id) => this.send((params) => event({ id, params }), { loading }));
      return (await Promise.all(removed)).every(Boolean);
    } finally {
      this.removing.delete(id);
    }
  }

  private batchOf({ id, batchId }: ActivityLog) {
    return (batchId && this.batches()[batchId]?.map((log) => log.id)) || [id];
  }
}
