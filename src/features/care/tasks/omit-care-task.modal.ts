/*
 * Asks for the reason, notes, author and time of an omission and turns the answers into a store
 * action. Everything is taken from the input once, at initialisation: the initial values, the form
 * and the task state that is reported as seen. The summary card above the fields gets the same
 * input but looks up the stored task itself, so it can change while the answers stay put.
 */
import { Component, inject, input, OnInit } from '@angular/core';
import { lookups } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { CareTask } from '../../../data/entities/records';
import type { CareTaskGraph } from '../../../store/care/care';
import { OmitCareTaskFormPageActions } from '../../../store/care/care-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { fields, select, slot, textarea } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { seenBy, signatureFields } from './signature.fields';
import { signatureOf } from './care-task-steps';
import { VrmCareTaskSummaryCardComponent } from './summary-card';

/** Asks why a care task is omitted. An omitted task starts with its earlier answers. */
@Component({
  selector: 'vrm-omit-care-task-modal',
  imports: [VrmCareTaskSummaryCardComponent, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form" [initialValues]="initialValues">
      <ng-template vrmFormTemplate="summary"><vrm-care-task-summary-card [careTask]="careTask()" /></ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmOmitCareTaskModal implements OnInit {
  readonly careTask = input.required<CareTaskGraph>();

  private readonly ft = inject(FacilityTimeService);
  private readonly me = inject(CurrentFacility).me;
  /**
   * `signatureFields` injects a service, so it has to run during construction, before `ngOnInit`
   * builds the form that uses it.
   */
  private readonly signature = signatureFields('Omitted By');
  protected initialValues!: Partial<CareTask>;
  protected form!: ReturnType<typeof this.formOf>;

  /**
   * Both fields are set here because the required input has no value earlier, and the template
   * reads them on its first render.
   */
  ngOnInit() {
    const task = this.careTask();
    const { careTaskOmittedReasonId, omittedNotes } = task;
    // Reason and notes are copied whatever the state, while author and time depend on it. An
    // omitted task keeps its stored signature; a completed one starts with the current user and
    // the earlier of the due time and now.
    this.initialValues = { careTaskOmittedReasonId, omittedNotes, ...signatureOf(task, 'omitted', this.me(), this.ft) };
    this.form = this.formOf(task);
  }

  private formOf(task: CareTaskGraph) {
    return recordForm<CareTask>({
      title: 'Omit Care Task',
      residentId: task.residentId,
      submit: 'Omit',
      saved: 'Care task omitted successfully.',
      fields: fields<CareTask>(slot('summary'), {
        careTaskOmittedReasonId: select('Reason', lookups.careTaskOmittedReasons, {
          required: true,
          hint: 'Why is this task being omitted?',
        }),
        omittedNotes: textarea('Notes', { required: true, hint: 'Additional information relevant to this omission' }),
        ...this.signature,
      }),
      // The id and params follow the spread, so no form value can replace them. `seenBy` reports
      // the task as it was at initialisation, unless the params already have a non-empty `seen`
      // list, which is kept.
      create: (omission, params) =>
        OmitCareTaskFormPageActions.careTaskOmitted({ ...omission, id: task.id, params: seenBy(params, task) }),
    });
  }
}
