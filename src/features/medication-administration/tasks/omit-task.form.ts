/*
 * Builds a form that takes one reason for one or more doses and records each of them as omitted.
 * The tasks feed two computed values, the initial record and the form definition, and the template
 * fills the named slots of that definition. On saving, a check that the doses are still due comes
 * first, then the record is split into one change per task. A task's position in the list ties
 * together its slot, its amounts, its destroy flag and its change, so each part has to use the
 * same order.
 */
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { nameAndStrength } from '../../../core/doses/texts';
import { lookups } from '../../../core/lookups/lookups';
import { PermissionService } from '../../../store/session/permission.service';
import { textarea, checkbox, fields, FieldsOf, hidden, note, section, slot, select } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { VrmAmount } from '../amounts/amount-controls';
import { VrmAmountSectionHeaderComponent } from '../amounts/amount-header';
import { AmountRow, amountRows, recordedRows } from '../amounts/amounts';
import { VrmDose } from './dose';
import { STEPS } from './changes';
import { concurrentChanges } from './concurrent-changes';
import { closesIfSaved, isTaken } from './lost-response';
import { omissionOf, OmissionReason, reasonFrom } from './omission';
import type { MedicationTaskGraph } from './task';

/** One reason for all doses. The leftover amounts of each dose have their own fields: `amounts 0`, `destroy 0`. */
interface Omission extends OmissionReason {
  /**
   * Only sets the flags of the single doses through its change handler. The request is built from
   * those flags, not from this one.
   */
  destroyAll: boolean;
  [ofTask: `amounts ${number}`]: AmountRow[];
  [ofTask: `destroy ${number}`]: boolean;
}

/** Asks for the reason when doses are omitted. Closes once the server has saved it. */
@Component({
  selector: 'vrm-omit-medication-task-form',
  imports: [VrmAmount, VrmAmountSectionHeaderComponent, VrmDose, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()">
      @for (task of tasks(); track task.id; let at = $index) {
        <ng-template [vrmFormTemplate]="'task ' + at"><vrm-dose [task]="task" /></ng-template>
      }
      <ng-template vrmFormTemplate="amount header"><vrm-amount-section-header title="Omitted Amount" /></ng-template>
      <ng-template vrmFormTemplate="amount" let-control let-row="record">
        <vrm-amount [control]="control" [of]="tasks()[row.task]!" [row]="row" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmOmitMedicationTaskFormComponent {
  readonly tasks = input.required<readonly MedicationTaskGraph[]>();
  private readonly permissions = inject(PermissionService);
  private readonly stillDue = concurrentChanges()();
  private readonly frame = viewChild.required<VrmFormModal<Omission>>(VrmFormModal);
  /**
   * The view child and the tasks are handed over as signals, not as values: both are required, and
   * Angular throws if they are read while the component is still being constructed.
   */
  private readonly onError = closesIfSaved(
    this.frame,
    isTaken(this.tasks, () => 'omit'),
  );

  /** If a log says to hold the dose, it is the reason. The only alternative is that the dose was missed. */
  private readonly heldBy = computed(() => {
    // Two or more doses give undefined, since the log note of one can't stand for the others. An
    // empty list gives undefined as well.
    const [task, ...others] = this.tasks();
    return others.length ? undefined : task?.inForce.omitNotes;
  });
  /**
   * Rows already recorded for a dose are offered as new ones: the id is cleared, and `task` holds
   * the position by which the template finds the dose of a row. Two tasks fill `amounts 0` and
   * `amounts 1`.
   */
  protected readonly initialValues = computed((): Partial<Omission> => ({
    ...reasonFrom(this.heldBy()),
    ...Object.fromEntries(
      this.tasks().map((task, at) => [
        `amounts ${at}`,
        recordedRows(task).map((row) => ({ ...row, id: null, task: at })),
      ]),
    ),
  }));

  protected readonly form = computed(() => {
    // Read once, so that the fields, the check before saving and the changes all work on the same
    // list, even if the input changes later.
    const tasks = this.tasks();
    const isSetAside = this.permissions.hasFeatureFlags('medication-destruction');
    // With a hold note only two reasons remain, and `held` is already filled in by the initial
    // values. Without one, as with several doses, the full list is offered.
    const reasons = lookups.omittedMedicationReasons.filter(
      ({ id }) => !this.heldBy() || ['held', 'missed'].includes(id),
    );
    // Needs at least one task, and takes the resident of the first one for the whole form.
    return recordForm<Omission>({
      title: 'Reason for Omission',
      residentId: tasks[0]!.residentId,
      submit: 'Submit',
      invalid: { title: 'Form fields invalid' },
      request: { onError: this.onError },
      fields: fields<Omission>(
        ...tasks.map((_, at) => slot<Omission>(`task ${at}`)),
        {
          reasonId: select('Reason', reasons, { required: true, hint: 'Why is this medication being omitted?' }),
          destroyAll: checkbox('Add all drugs to the Pending Destruction list.', {
            // Offered as soon as one of the doses has a row, and only with the feature flag.
            visibleWhen: (record) => isSetAside && tasks.some((_, at) => record[`amounts ${at}`]?.length),
            // Ticks only doses that have rows. If dose 0 has one row and dose 1 has none, ticking
            // gives `destroy 0` true and `destroy 1` false; unticking sets both to false.
            onChange: (record) =>
              Object.fromEntries(
                tasks.map((_, at) => [`destroy ${at}`, record.destroyAll && !!record[`amounts ${at}`]?.length]),
              ) as object,
          }),
          notes: textarea('Notes', { defaultValue: null, hint: 'Additional information relevant to this omission' }),
        },
        ...tasks.flatMap((task, at) => [
          ...(tasks.length > 1 ? [section<Omission>(nameAndStrength(task.medication, ''))] : []),
          note<Omission>(
            'Medications that are not prepared or are meant to be held do not need an amount specified. However, you ' +
              'can still do so if you want by tapping the Add Amount button below.',
            { tone: 'info', visibleWhen: (record) => !record[`amounts ${at}`]?.length },
          ),
          slot<Omission>('amount header'),
          {
            [`amounts ${at}`]: amountRows<Omission>(() => task, { row: { task: hidden(at) } }),
            [`destroy ${at}`]: checkbox<Omission>('These amounts will also be destroyed.', {
              // Hiding the box is not what protects a dose without rows: `omissionOf` also checks
              // for rows, so a flag left ticked after the last row is removed still sends
              // `shouldDestroy` as false.
              visibleWhen: (record) => isSetAside && record[`amounts ${at}`]?.length,
            }),
          } as FieldsOf<Omission>,
        ]),
      ),
      // All or nothing: if two of three doses come back as still due, the result is false for the
      // whole form.
      beforeSave: async () => (await this.stillDue(tasks, 'Not Omitted')).length === tasks.length,
      create: (record, shown) => {
        const title = 'No Dose Was Recorded';
        // `seen` passes on the tasks as the form knew them. The title for errors is added for
        // several doses only; for a single one, spreading `false` adds nothing.
        const params = { ...shown, seen: tasks, ...(tasks.length > 1 && { errorMessages: { title } }) };
        const changes = tasks.map((task, at) => ({
          id: task.id,
          currentState: STEPS.omit.state,
          omission: omissionOf(record, record[`amounts ${at}`]!, record[`destroy ${at}`]!, task),
        }));
        const { one, many } = STEPS.omit.does;
        const [first, ...others] = changes;
        // A single dose takes the request for one, with its id given separately. Two or more go
        // out together in one request.
        return others.length ? many({ changes, params }) : one({ id: first!.id, changes: first!, params });
      },
    });
  });
}
