import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import type { ActivityLog } from '../../../data/entities/records';
import { ActivityLogsSelectors } from '../../../store/logs/activities';
import { logActions, logDeletions } from '../../../store/logs/log-events';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { LogFormInputs } from '../definitions/log-definition';
import { openLogForm } from './open-log-form';

/** The log that a dose or a care task asks for. */
export interface TaskLog extends Omit<LogFormInputs, 'log'> {
  type: LogTypeId;
  /** The recorded log, if there is one. */
  log?: object;
}
interface Removal {
  /** The screen whose page event deletes the log. By default, it is the log's history. */
  screen?: keyof typeof logDeletions;
  /** Asked before deleting. Leave it out if the user has already confirmed. */
  question?: string;
  title?: string;
}

/** Records, edits and deletes the log of a dose or a care task. */
@Injectable({ providedIn: 'root' })
export class TaskLogs {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly batches = inject(Store).selectSignal(ActivityLogsSelectors.selectAllGroupedByBatchId);
  private readonly removing = new Set<string>();

  /** Resolves to the log once the server has saved it. The task follows from the store. */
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
      if (question && !(await this.overlay.confirm(question, { title, danger: true }))) return false;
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
