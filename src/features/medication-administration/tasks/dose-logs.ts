import { inject, Injectable } from '@angular/core';
import { logDetails } from '../../../core/logs/log-types';
import type { logDeletions } from '../../../store/logs/log-events';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { TaskLogs } from '../../logs/public/task-logs';
import type { MedicationTaskGraph } from './task';

type Dose = Pick<MedicationTaskGraph, 'id' | 'residentId' | 'scheduledFor' | 'logDependency' | 'log' | 'inForce'>;

/** The log that decides a dose. */
@Injectable({ providedIn: 'root' })
export class DoseLogs {
  private readonly logs = inject(TaskLogs);
  private readonly overlay = inject(OverlayService);

  /** Resolves to the log once the server has saved it. The dose follows from the store. */
  async record(dose: Dose) {
    const log = logOf(dose);
    return log && this.logs.record(log);
  }

  async correct(dose: Dose) {
    const log = logOf(dose);
    return log && this.logs.correct(log);
  }

  /** Resolves to `true` once the log has been deleted. */
  async remove(dose: Dose, screen: keyof typeof logDeletions = 'Resident Medication Tasks Page') {
    const log = logOf(dose);
    if (!log) return false;
    const name = logDetails[log.type].name.toLowerCase();
    const question = `The recorded ${name} will be deleted. The dose then needs a new one.`;
    return this.logs.remove(log, { screen, question });
  }

  /** If no rule matches the log, the dose can't be determined. This tells the user why. */
  async tellUnruled({ log, inForce }: Dose) {
    if (!log || inForce.status !== 'unknown') return;
    await this.overlay.showAlert(
      'The recorded log does not match any conditions for any log dependency rule. This typically happens when the ' +
        'log dependency rules in the medication form are not configured properly.\n\nPlease have your administrator ' +
        'review the log dependency rules and ensure that they cover all possible log entry scenarios.',
    );
  }
}

const logOf = (dose: Dose) =>
  dose.logDependency && {
    type: dose.logDependency.type,
    residentId: dose.residentId,
    medicationTask: dose,
    log: dose.log,
  };
