import { inject, Injectable } from '@angular/core';
import { logDetails } from '../../../../core/logs/log-types';
import type { ResidentLog } from '../../../../data/entities/records';
import { logDeletions } from '../../../../store/logs/log-events';
import {
  RoutineMarDetailPageActions,
  RoutineMarListPageActions,
} from '../../../../store/medication-administration/medication-pass';
import { sender } from '../../../../ui/forms/send';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { LogFormId, openLogForm } from '../../../logs/public/open-log-form';
import { STEPS } from '../../tasks/changes';
import { MedicationTaskManager } from '../../tasks/medication-task-manager';
import { isAhead, lastStep, StateChoice } from '../../tasks/steps';
import type { MedicationTaskGraph } from '../../tasks/task';

/** Each page has its own events. */
const CHANGES = {
  'Routine Mar List Page': RoutineMarListPageActions.changeCurrentState,
  'Routine Mar Detail Page': RoutineMarDetailPageActions.changeCurrentState,
};
export type RecordPage = keyof typeof CHANGES;
type Target = StateChoice['id'];

/** Only logs with a form can determine a dose. */
const logTypeOf = ({ logDependency }: MedicationTaskGraph) => logDependency?.type as LogFormId;

/** Corrects the state of a dose in the record. */
@Injectable({ providedIn: 'root' })
export class DoseMover {
  private readonly manager = inject(MedicationTaskManager);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();

  /**
   * Returning to an earlier state only needs a confirmation. A new state is recorded with all its details: an omitted
   * dose that was given after all has an amount, a giver and a time.
   */
  async move(task: MedicationTaskGraph, target: Target, page: RecordPage) {
    if (target === 'log') return task.log ? this.removeLog(task, page) : this.recordLog(task);
    if (target !== 'created' && isAhead(target, task.currentState)) return this.manager.openMarActionForm(target, task);
    return this.takeBack(task, target, page);
  }

  /** Asks for confirmation first. */
  async removeLog(task: MedicationTaskGraph, page: RecordPage) {
    const name = logDetails[logTypeOf(task)].name.toLowerCase();
    const message = `The ${name} log that was recorded for this dose will be deleted.`;
    if (await this.overlay.confirm(message, 'Remove log?')) await this.deleteLog(task, page);
  }

  private async recordLog(task: MedicationTaskGraph) {
    await openLogForm(this.overlay, logTypeOf(task), { residentId: task.residentId, medicationTask: task });
  }

  private async takeBack(task: MedicationTaskGraph, target: Exclude<Target, 'log'>, page: RecordPage) {
    const last = lastStep(task);
    if (!last || !this.manager.may(true)) return;
    const { title, adjective } = STEPS[last].undoes;
    const message = `This ${adjective} medication task will be undone. If this is not what you want, click "No"`;
    if (!(await this.overlay.confirm(message, title.one))) return;
    const alsoLog =
      target === 'created' &&
      !!task.log &&
      (await this.overlay.confirm(
        'This task currently has a log record associated with it. Would you like to delete this record as part of the ' +
          'state change?',
      ));
    const { id } = task;
    const isDone = await this.send((params) => CHANGES[page]({ id, changes: { id, currentState: target }, params }));
    // keeps the log if the change was refused
    if (isDone && alsoLog) await this.deleteLog(task, page);
  }

  private deleteLog(task: MedicationTaskGraph, page: RecordPage) {
    const { id } = task.log as ResidentLog;
    return this.send((params) => logDeletions[page][logTypeOf(task)]({ id, params }));
  }
}
