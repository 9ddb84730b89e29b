import { inject, Injectable } from '@angular/core';
import { logDetails } from '../../../../core/logs/log-types';
import {
  MissedMedicationTasksPageActions,
  RoutineMarDetailPageActions,
  RoutineMarListPageActions,
} from '../../../../store/medication-administration/medication-pass';
import { sender } from '../../../../ui/forms/send';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { TaskLogs } from '../../../logs/public/task-logs';
import { DoseLogs } from '../../tasks/dose-logs';
import { MedicationTaskManager } from '../../tasks/medication-task-manager';
import { isAhead, lastStep, StateChoice } from '../../tasks/dose-steps';
import type { MedicationTaskGraph } from '../../tasks/task';
import { undoQuestion } from '../../tasks/undo-question';

/** Each page has its own events. */
const CHANGES = {
  'Routine Mar List Page': RoutineMarListPageActions.changeCurrentState,
  'Routine Mar Detail Page': RoutineMarDetailPageActions.changeCurrentState,
  'Missed Medication Tasks Page': MissedMedicationTasksPageActions.changeMedicationTaskState,
};
export type RecordPage = keyof typeof CHANGES;
type Target = StateChoice['id'];

/** Corrects the state of a dose in the record. */
@Injectable({ providedIn: 'root' })
export class DoseMover {
  private readonly confirmUndo = undoQuestion();
  private readonly doseLogs = inject(DoseLogs);
  private readonly logs = inject(TaskLogs);
  private readonly manager = inject(MedicationTaskManager);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();

  /**
   * Returning to an earlier state only needs a confirmation. A new state is recorded with all its details: an omitted
   * dose that was given after all has an amount, a giver and a time.
   */
  async move(task: MedicationTaskGraph, target: Target, page: RecordPage) {
    if (target === 'log') return task.log ? this.removeLog(task, page) : this.doseLogs.record(task);
    if (target !== 'created' && isAhead(target, task.currentState)) return this.manager.openMarActionForm(target, task);
    return this.takeBack(task, target, page);
  }

  /** Asks for confirmation first. */
  removeLog(task: MedicationTaskGraph, page: RecordPage) {
    const { type } = task.logDependency!;
    const question = `The ${logDetails[type].name.toLowerCase()} log that was recorded for this dose will be deleted.`;
    return this.logs.remove({ type, log: task.log }, { screen: page, question, title: 'Remove log?' });
  }

  private async takeBack(task: MedicationTaskGraph, target: Exclude<Target, 'log'>, page: RecordPage) {
    const last = lastStep(task);
    if (!last || !this.manager.may(true)) return;
    if (!(await this.confirmUndo(last, [task]))) return;
    const keepsLog =
      target !== 'created' ||
      !task.log ||
      (await this.overlay.ask(
        'This task currently has a log record associated with it. Would you like to delete this record as part of the ' +
          'state change?',
        { title: 'Delete Log?', primaryButtonText: 'Keep', secondaryButtonText: 'Delete' },
      ));
    // whoever goes back has changed nothing
    if (keepsLog === undefined) return;
    const { id } = task;
    const isDone = await this.send((params) => CHANGES[page]({ id, changes: { id, currentState: target }, params }), {
      seen: [task],
    });
    // keeps the log if the change was refused
    if (isDone && !keepsLog)
      await this.logs.remove({ type: task.logDependency!.type, log: task.log }, { screen: page });
  }
}
