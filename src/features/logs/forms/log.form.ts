/*
 * Puts together one form for whatever type of log is asked for, and hands it to the modal that
 * shows it. On init it combines the fields from the definition of the type with notes, time and
 * author. A stored log passes through `toForm` on its way into the form, and values pass through
 * `fromForm` on their way out, so both must fit together. Without a `log` the form records a new
 * one, otherwise it edits that one.
 */
import { Component, computed, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { nowText } from '../../../core/time/clock';
import type { ResidentLog } from '../../../data/entities/records';
import { logActions } from '../../../store/logs/log-events';
import { logSelectors } from '../../../store/logs/log-selectors';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { dateTime, Field, fields, FieldsOf, LayoutItem, staffMember, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import type { RecordForm } from '../../../ui/forms/record-form';
import { editedByText } from '../../../ui/people/edited-by';
import type { LogFormInputs } from '../definitions/log-definition';
import { definitionOf } from '../definitions/log-definitions';
import { openCareTask } from './open-care-task';

type Parts = readonly (FieldsOf<ResidentLog> | LayoutItem<ResidentLog>)[];

/** Records or edits a log of any type whose form is a list of fields. */
@Component({
  selector: 'vrm-log-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="initialValues()" [record]="stored()" />',
})
export default class VrmLogForm implements OnInit {
  /**
   * Read once for the fields, on init: a later change would not rebuild the form.
   */
  readonly type = input.required<LogTypeId>();
  // see `LogFormInputs`
  readonly residentId = input<string>();
  readonly log = input<ResidentLog>();
  readonly careTask = input<LogFormInputs['careTask']>();
  readonly medicationTask = input<LogFormInputs['medicationTask']>();
  readonly prn = input<LogFormInputs['prn']>();
  readonly defaultTimestamp = input<LogFormInputs['defaultTimestamp']>('now');

  private readonly editedBy = editedByText();
  /**
   * Kept because `ngOnInit` runs outside the injection context, while definitions may call
   * `inject`.
   */
  private readonly injector = inject(Injector);
  private readonly me = inject(CurrentFacility).me;
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  /**
   * A new log has its resident from the input, an edited one may have it only from the log. It is
   * a function because inputs are not set yet when this field is.
   */
  private readonly currentResidentId = () => this.residentId() ?? this.log()?.residentId ?? '';
  /**
   * Set in `ngOnInit`, which runs before the template first reads it.
   */
  protected form!: RecordForm<ResidentLog>;

  /** Initial values of a new log. */
  protected readonly initialValues = computed((): Partial<ResidentLog> => {
    const [careTask, medicationTask] = [this.careTask(), this.medicationTask()];
    // If both tasks are given, the medication task decides on the time.
    const scheduledFor = (medicationTask ?? careTask)?.scheduledFor;
    return {
      residentId: this.residentId(),
      recordAt: this.defaultTimestamp() === 'scheduledFor' ? scheduledFor : undefined,
      recordedBy: this.me(),
      ...(medicationTask && { medicationTaskId: medicationTask.id, prnId: this.prn()?.id ?? null }),
    };
  });

  /** The log in the store, with the latest changes of colleagues and its related records. */
  protected readonly stored = computed(() => {
    // Undefined means a new log.
    const given = this.log();
    if (!given) return undefined;
    // Looked up by id on each change of the store. If the log is not there, the one handed in has
    // to do.
    const known = this.store
      .selectSignal(logSelectors[this.type()].selectAll)()
      .find(({ id }) => id === given.id);
    const log = (known ?? given) as ResidentLog;
    return (definitionOf(this.type()).toForm?.(log) ?? log) as ResidentLog;
  });

  ngOnInit() {
    const type = this.type();
    // Returns a getter, so the task can still change until the log is saved.
    const careTaskId = runInInjectionContext(this.injector, () => openCareTask(type, this.careTask));
    const { formName = logDetails[type].name, fields: own = {}, fromForm } = definitionOf(type);
    // Definitions with a function, such as the one for seizures, inject services and get getters,
    // so they can read the stored log as it is at the time.
    const parts =
      typeof own === 'function'
        ? runInInjectionContext(this.injector, () => own(this.currentResidentId, () => this.stored() as never))
        : own;
    // The actions of all types are called alike, and those of `bp` serve as their common type for
    // the compiler.
    const { create, update } = logActions[type] as (typeof logActions)['bp'];
    // Also used as `toStored`, so new and edited logs are converted in the same way.
    const saved = (values: object) => fromForm?.(values) ?? values;
    this.form = {
      title: [`Record ${formName}`, `Update ${formName}`],
      residentId: this.currentResidentId(),
      submit: ['Record', 'Update'],
      permissionArea: 'notebook.logs',
      fields: this.withCommonFields([parts].flat() as Parts),
      // The task is asked for only now and not on opening, as it may have been removed or done in
      // the meantime.
      create: (log, params) => create(saved({ ...log, careTaskId: careTaskId() }), params),
      toStored: saved,
      update,
    };
  }

  /** The fields of the type come first, and replace common ones of the same name. */
  private withCommonFields(parts: Parts) {
    // A label or rule changed here reaches every type that has no field of that name. Without the
    // permission, the author is fixed at its current value; `undefined` leaves it free to choose.
    const common: Record<string, Field> = {
      notes: textarea('Notes'),
      recordAt: dateTime('', { now: 'entry', required: true, latest: nowText }),
      recordedBy: staffMember<ResidentLog>('Recorded By', {
        required: true,
        hint: () => this.editedBy(this.stored()),
        fixedValue: ({ recordedBy }) =>
          this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : recordedBy,
      }),
    };
    // Food brings its own `notes`, for example, so only the time and the author are added to it.
    const rest = Object.entries(common).filter(([key]) => !parts.some((part) => key in part));
    return fields<ResidentLog>(...parts, Object.fromEntries(rest) as FieldsOf<ResidentLog>);
  }
}
