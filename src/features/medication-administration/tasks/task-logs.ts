import { inject, Injectable } from '@angular/core';
import { logDetails } from '../../../core/logs/log-types';
import { logDeletions, LogId } from '../../../store/logs/log-events';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { hasLogForm, openLogForm } from '../../logs/public/open-log-form';
import type { MedicationTaskGraph } from './task';

type Task = Pick<MedicationTaskGraph, 'id' | 'residentId' | 'scheduledFor' | 'logDependency' | 'log' | 'inForce'>;
type Screen = keyof typeof logDeletions;

/** Records, corrects and removes the log that a dose depends on. */
@Injectable({ providedIn: 'root' })
export class TaskLogs {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly removing = new Set<string>();

  /** Resolves to the log once the server has saved it. The dose follows from the store. */
  async record(task: Task) {
    return this.open(task, undefined);
  }

  async correct(task: Task) {
    return this.open(task, task.log);
  }

  /** Resolves to `true` once the log has been deleted. */
  async remove({ logDependency, log }: Task, screen: Screen = 'Resident Medication Tasks Page') {
    if (!logDependency || !log) return false;
    const type = logDependency.type as LogId;
    const name = logDetails[type].name.toLowerCase();
    const message = `The recorded ${name} will be deleted. The dose then needs a new one.`;
    const { id } = log as { id: string };
    // a double tap asks only once
    if (this.removing.has(id)) return false;
    this.removing.add(id);
    try {
      if (!(await this.overlay.confirm(message, 'Remove Log?'))) return false;
      return !!(await this.send((params) => logDeletions[screen][type]({ id, params })));
    } finally {
      this.removing.delete(id);
    }
  }

  /** If no rule matches the log, the dose can't be determined. This tells the user why. */
  async tellUnruled({ log, inForce }: Task) {
    if (!log || inForce.status !== 'unknown') return;
    await this.overlay.showAlert(
      'The recorded log does not match any conditions for any log dependency rule. This typically happens when the ' +
        'log dependency rules in the medication form are not configured properly.\n\nPlease have your administrator ' +
        'review the log dependency rules and ensure that they cover all possible log entry scenarios.',
    );
  }

  private async open(task: Task, log: object | undefined) {
    const type = task.logDependency?.type;
    if (!type || !hasLogForm(type)) return undefined;
    const { residentId } = task;
    return openLogForm(this.overlay, type, { residentId, medicationTask: task, log: log as never });
  }
}
