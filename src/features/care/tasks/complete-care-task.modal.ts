/*
 * Completes a care task through a form that also lets the user record, correct or delete the log
 * the task needs. It follows the task in two ways: the input feeds the form, its initial values
 * and the time of a new log, while the store's version decides which log is shown and whether one
 * is missing. Recording and removing go through `TaskLogs`, and two signals remember what was done
 * here: the id of the new log and whether a log was removed. Saving and leaving the form both
 * consult them, so they may be set only after the operation has succeeded.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails } from '../../../core/logs/log-types';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CareTask } from '../../../data/entities/records';
import { CareTaskGraph, CareTasksSelectors } from '../../../store/care/care';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmIcon } from '../../../ui/components/icon';
import { fields, slot } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmLogCardComponent } from '../../logs/public/log-card';
import { TaskLogs } from '../../logs/public/task-logs';
import { seenBy, signatureFields } from './signature.fields';
import { CareTaskScreen, dueAt, logTimeOf, requiredLogOf, signatureOf, STEPS } from './care-task-steps';
import { VrmCareTaskSummaryCardComponent } from './summary-card';

/** Completes a care task with its details: the log that it needs, who did it and when. */
@Component({
  selector: 'vrm-complete-care-task-modal',
  imports: [
    VrmCalloutComponent,
    VrmCareTaskSummaryCardComponent,
    VrmFormModal,
    VrmFormTemplate,
    VrmIcon,
    VrmLogCardComponent,
  ],
  templateUrl: './complete-care-task.modal.html',
  styles: `
    vrm-callout .button {
      margin-top: var(--vrm-2);
    }
  `,
})
export default class VrmCompleteCareTaskModal implements OnInit {
  readonly careTask = input.required<CareTaskGraph>();
  /** The page events of the screen that opened this. */
  readonly screen = input.required<CareTaskScreen>();

  private readonly logs = inject(TaskLogs);
  private readonly ft = inject(FacilityTimeService);
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectEntities);
  private readonly join = this.store.selectSignal(CareTasksSelectors.selectGraphOf);
  /**
   * Built in a field initialiser because `signatureFields` calls `inject`, which works only while
   * the component is being constructed. Calling it from `ngOnInit` or `formOf` would throw.
   */
  private readonly signature = signatureFields('Completed By');

  /** The task in the store, because its log can also be removed elsewhere. */
  private readonly current = computed(() => {
    // The input serves as a fallback for a task that the store doesn't hold. `join` is a signal
    // that contains a function, so the task is joined again when either the stored task or that
    // function changes.
    const stored = this.tasks()[this.careTask().id];
    return stored ? this.join()(stored) : this.careTask();
  });
  private readonly type = computed(() => this.current().carePlanItem?.logDependency);
  /**
   * If the item now asks for weight and a completed task has just a blood pressure log, that log
   * is still returned. For an open task the same log doesn't count, and the result is undefined.
   */
  protected readonly log = computed(() => {
    const task = this.current();
    // a completed task keeps the log of its time, although the item may ask for another type now
    return requiredLogOf(task) ?? (task.currentState === 'completed' ? task.logs[0] : undefined);
  });
  /** Activities that were recorded together have a log each. They are corrected and removed together, too. */
  protected readonly others = computed(() =>
    this.current().logs.filter((other) => other.type === this.log()?.type && other.log.id !== this.log()?.log.id),
  );
  /**
   * A completed task with a log of a former type isn't missing one, because `log` falls back to
   * it.
   */
  protected readonly isLogMissing = computed(() => !!this.type() && !this.log());
  protected readonly name = computed(() => (this.type() ? logDetails[this.type()!].name : ''));
  /** The log that was recorded in this form. */
  private readonly newLogId = signal<string | undefined>(undefined);

  /** Removing its log reopens a completed task. Then it is completed by the user. */
  private readonly hasReopened = signal(false);
  protected readonly initialValues = computed((): Partial<CareTask> => {
    // Posing as scheduled makes `signatureOf` see no correction, so it passes over the stored
    // author and time. A task completed by Dana then starts with the current user and the earlier
    // of the due time and now.
    const task = this.hasReopened() ? { ...this.careTask(), currentState: 'scheduled' as const } : this.careTask();
    return signatureOf(task, 'completed', this.me(), this.ft);
  });
  protected form!: ReturnType<typeof this.formOf>;

  ngOnInit() {
    // Required inputs can't be read before initialisation, so the form can't be built in a field
    // initialiser.
    this.form = this.formOf(this.careTask());
  }

  protected async record() {
    const task = this.careTask();
    // The due time is passed instead of the stored one, which for an all-day task is the end of
    // that day at the facility. The default timestamp is a choice between 'now' and
    // 'scheduledFor', not a time.
    const saved = await this.logs.record({
      type: this.type()!,
      residentId: task.residentId,
      careTask: { id: task.id, scheduledFor: dueAt(task, this.ft) },
      defaultTimestamp: logTimeOf(task, this.ft),
    });
    // A falsy result leaves the id as it was, so `keepOrDiscard` doesn't ask about a log that was
    // never saved.
    if (saved) this.newLogId.set((saved as { id: string }).id);
  }

  protected correct() {
    const { type, log } = this.log()!;
    return this.logs.correct({ type, log, residentId: this.careTask().residentId });
  }

  protected discard() {
    // The name comes from the type of the log itself, since the fallback log may differ from what
    // the item asks for now.
    const name = logDetails[this.log()!.type].name.toLowerCase();
    return this.remove(`The recorded ${name} will be deleted. The task then needs a new one.`);
  }

  private async remove(question?: string) {
    const { type, log } = this.log()!;
    const isRemoved = await this.logs.remove({ type, log }, { screen: 'Complete Care Task Form Page', question });
    if (isRemoved) this.hasReopened.set(true);
    return isRemoved;
  }

  private formOf(task: CareTaskGraph) {
    return recordForm<CareTask>({
      title: 'Complete Care Task',
      residentId: task.residentId,
      submit: 'Complete',
      saved: 'Care task completed.',
      invalid: 'Check information',
      fields: fields<CareTask>(slot('summary'), slot('log'), this.signature),
      beforeLeave: () => this.keepOrDiscard(),
      create: (signature, params) => {
        // The completed state comes first and the values of the form are spread over it.
        const changes = { ...STEPS.completed.sends!.changes, ...signature };
        // After a removal here the stored state has moved on by the user's own doing, so that
        // newer state counts as seen. Otherwise it is the task with which the form was built.
        const seen = this.hasReopened() ? this.current() : task;
        return this.screen().careTaskCompleted({ id: task.id, changes, params: seenBy(params, seen) });
      },
    });
  }

  /** A log that was only recorded to complete the task may be left over. */
  private async keepOrDiscard() {
    const log = this.log()?.log;
    // Leaving needs no question if there is no log, or if the log wasn't recorded in this form.
    if (!log || log.id !== this.newLogId()) return true;
    const isKept = await this.overlay.ask('You have recorded a log. Would you like to discard it or keep it?', {
      title: 'Discard log?',
      primaryButtonText: 'Keep',
      secondaryButtonText: 'Discard',
    });
    // Just an explicit false discards the log, and then the result of the removal decides about
    // leaving. An undefined answer becomes false, so it neither deletes the log nor permits
    // leaving.
    return isKept === false ? this.remove() : !!isKept;
  }
}
