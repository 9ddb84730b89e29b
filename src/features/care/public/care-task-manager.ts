import { inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails } from '../../../core/logs/log-types';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { farAhead } from '../../../core/time/far-ahead';
import { formatDateTime } from '../../../core/time/formats';
import { entitySelectors } from '../../../data/entities/slice';
import { CareTaskGraph, CareTasksSelectors, isMissed } from '../../../store/care/care';
import type { TypedLog } from '../../../store/logs/log-selectors';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { PermissionService } from '../../../store/session/permission.service';
import { html } from '../../../ui/components/html';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import type { StateOption } from '../../../ui/states/state-picker';
import { factsOf, removalWarning, textOf } from '../../logs/public/log-texts';
import { TaskLogs } from '../../logs/public/task-logs';
import {
  CareTaskScreen,
  CareTaskState,
  dueAt,
  logTimeOf,
  requiredLogOf,
  STEPS,
  questionBefore,
} from '../tasks/care-task-steps';

export type { CareTaskScreen, CareTaskState };
const HAPPENED: Record<CareTaskState, string> = { completed: 'completed', omitted: 'omitted', scheduled: 'reopened' };
interface Options {
  /** Always asks who completed the task and when. Otherwise it is the user, now. */
  useForm?: boolean;
  /** The initial time of the log that the task needs. Defaults to now. */
  defaultTimestamp?: 'now' | 'scheduledFor';
}

/**
 * Completes and omits care tasks, and undoes both. The store changes only after the server has replied. Different tasks
 * never wait for each other, and a second tap on a pending step is ignored.
 */
@Injectable({ providedIn: 'root' })
export class CareTaskManager {
  private readonly ft = inject(FacilityTimeService);
  private readonly logs = inject(TaskLogs);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectEntities);
  private readonly staff = this.store.selectSignal(entitySelectors('facilityUsers').selectEntities);
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  private readonly names = new PersonNamePipe();
  /** From the tap to the reply, including all questions in between. */
  private readonly begun = new Set<string>();
  private readonly sent = signal<ReadonlySet<string>>(new Set());

  /** Whether a change of the task is being saved. */
  isUpdating(taskId: string) {
    return this.sent().has(taskId);
  }

  /** If not, screens only show the state of a task. Nobody signs for one without seeing what it is, and whose. */
  mayChange() {
    return this.permissions.meets({
      permissions: ['care.tasks.update', 'care.items.view', 'resident.residents.view'],
    });
  }

  /** For a `vrm-state-button`. */
  getButtonStates(task: CareTaskGraph): StateOption<CareTaskState>[] {
    const open = isMissed(task, this.ft)
      ? ({ label: 'Missed', icon: 'alert' } as const)
      : ({ label: 'Scheduled', icon: 'check' } as const);
    return [
      { id: 'scheduled', color: 'medium-dark', outlined: true, ...open },
      { id: 'completed', label: 'Completed', color: 'success' },
      { id: 'omitted', label: 'Omitted', color: 'danger', icon: 'minus' },
    ];
  }

  /** Resolves to `true` once the server has saved the new state. */
  async change(task: CareTaskGraph, state: CareTaskState, screen: CareTaskScreen, options: Options = {}) {
    const step = STEPS[state];
    if (this.begun.has(task.id) || !this.mayChange()) return false;
    this.begun.add(task.id);
    try {
      const refusal = step.refusal?.(task);
      if (refusal) {
        await this.overlay.showAlert(refusal, step.label);
        return false;
      }
      const ahead = state === 'completed' && task.currentState === 'scheduled' && this.questionAhead(task);
      if (ahead && !(await this.overlay.confirm(...ahead))) return false;
      const loss = questionBefore(task, state);
      if (loss && !(await this.overlay.confirm(loss, step.label))) return false;
      if (state === 'scheduled') return await this.reopen(task, screen);
      if (step.form && (options.useForm || step.hasDetails?.(task)))
        return !!(await this.overlay.showModal(step.form, { careTask: task, ...(step.sends && { screen }) }));
      if (state === 'completed' && !(await this.hasLog(task, options))) return false;
      return await this.save(task, step.sends!, screen);
    } finally {
      this.begun.delete(task.id);
    }
  }

  /** Before a task is completed that looks like another day's. */
  private questionAhead({ scheduledFor, isAllDay }: CareTaskGraph): [message: string, title: string] | undefined {
    const ahead = farAhead([scheduledFor], this.ft);
    if (!ahead) return undefined;
    const when = isAllDay ? `on ${formatDateTime(ahead.at, 'DAY_LONG_DATE_LONG')}` : ahead.when;
    return [`This care task is due ${when}. Complete it now?`, ahead.title];
  }

  /** A reading that was taken back with its task may be somebody else's: it would stay in the notebook. */
  private async reopen(task: CareTaskGraph, screen: CareTaskScreen) {
    const log = task.currentState === 'completed' ? (requiredLogOf(task) ?? task.logs[0]) : undefined;
    const isUnwanted = !!log && (await this.isUnwanted(log, task));
    if (isUnwanted === undefined) return false;
    const isOpen = await this.save(task, STEPS.scheduled.sends!, screen);
    // keeps the log if the change was refused
    if (isOpen && isUnwanted) await this.logs.remove(log!, { screen: 'Complete Care Task Form Page' });
    return isOpen;
  }

  /** `undefined` without an answer. */
  private async isUnwanted({ type, log }: TypedLog, { logs, resident }: CareTaskGraph) {
    const said = logs.filter((one) => one.type === type).map((one) => textOf(factsOf(type, one.log, 'card')));
    const reading = html`<b>${logDetails[type].name}: ${said.join(', ')}</b>`;
    const notebook = html`the notebook of ${this.nameOf()(resident)}`;
    if (!this.permissions.hasPermission('notebook.logs.delete')) {
      await this.overlay.showAlert(`${reading} stays in ${notebook}. You don't have permission to delete it.`, 'Undo');
      return false;
    }
    const question = `${reading} was recorded for this task. Delete it from ${notebook}, too?`;
    const texts = { title: 'Delete Log?', primaryButtonText: 'Keep', secondaryButtonText: 'Delete' };
    const isKept = await this.overlay.ask([question, removalWarning(type, log)].join(' '), texts);
    return isKept === undefined ? undefined : !isKept;
  }

  /** Recording a log takes a while, and colleagues go on. */
  private async isStillOpen({ id, currentState }: CareTaskGraph) {
    const task = this.tasks()[id];
    if (task?.currentState === currentState) return true;
    const happened = task ? HAPPENED[task.currentState] : 'taken off the care plan';
    const person = this.staff()[task?.completedBy ?? task?.updatedBy ?? ''];
    const by = person ? ` by ${this.names.transform(person)}` : '';
    await this.overlay.showAlert(
      html`This care task was ${happened}${by} in the meantime. Your log was saved.`,
      STEPS.completed.label,
    );
    return false;
  }

  private async save(
    task: CareTaskGraph,
    { event, changes }: NonNullable<typeof STEPS.completed.sends>,
    screen: CareTaskScreen,
  ) {
    this.sent.update((all) => new Set([...all, task.id]));
    try {
      return !!(await this.send((params) => screen[event]({ id: task.id, changes, params }), { seen: [task] }));
    } finally {
      this.sent.update((all) => new Set([...all].filter((id) => id !== task.id)));
    }
  }

  /** Records the log that the task needs. `false` if the user canceled, or nothing is left to complete. */
  private async hasLog(task: CareTaskGraph, { defaultTimestamp }: Options) {
    const type = task.carePlanItem?.logDependency;
    if (!type || requiredLogOf(task)) return true;
    const log = {
      type,
      residentId: task.residentId,
      careTask: { id: task.id, scheduledFor: dueAt(task, this.ft) },
      defaultTimestamp: logTimeOf(task, this.ft, defaultTimestamp),
    } as const;
    return !!(await this.logs.record(log)) && this.isStillOpen(task);
  }
}
