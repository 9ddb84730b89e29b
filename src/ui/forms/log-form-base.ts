import { computed, Directive, inject, input } from '@angular/core';
import { ResidentLog } from '../../data/entities/records/logs';
import { CurrentFacility } from '../../store/session/current-facility';
import { PermissionService } from '../../store/session/permission.service';
import { textarea, LayoutItem, fields, FieldsOf, dateTime, staffMember } from './fields';
import { RecordForm } from './record-form';

const now = () => new Date().toISOString();
interface Task {
  id: string;
  scheduledFor: string;
}

/**
 * The base of all log forms. A form adds its fields and its two page events, and draws `<vrm-form-modal [form]="form"
 * [initialValues]="given()" [record]="log()" />`.
 */
@Directive()
export abstract class ResidentLogFormBase<T extends ResidentLog> {
  readonly residentId = input<string>();
  /** The log to edit. Without it, the form records a new one. */
  readonly log = input<T>();
  readonly careTask = input<Task>();
  readonly medicationTask = input<Task>();
  readonly prn = input<{ id: string }>();
  readonly defaultTimestamp = input<'now' | 'scheduledFor'>('now');

  private readonly me = inject(CurrentFacility).me;
  private readonly permissions = inject(PermissionService);

  /** Initial values of a new log. */
  protected readonly given = computed(() => {
    const careTask = this.careTask();
    const medicationTask = this.medicationTask();
    const scheduledFor = (medicationTask ?? careTask)?.scheduledFor;
    const given: Partial<ResidentLog> = {
      residentId: this.residentId(),
      careTaskId: careTask?.id ?? null,
      recordAt: (this.defaultTimestamp() === 'scheduledFor' && scheduledFor) || now(),
      recordedBy: this.me(),
      ...(medicationTask && { medicationTaskId: medicationTask.id, prnId: this.prn()?.id ?? null }),
    };
    return given as Partial<T>;
  });

  protected logForm(
    name: string,
    own: FieldsOf<T> | readonly (FieldsOf<T> | LayoutItem<T>)[],
    more: Pick<RecordForm<T>, 'create' | 'update'> & Partial<RecordForm<T>>,
  ): RecordForm<T> {
    const common: FieldsOf<ResidentLog> = {
      notes: textarea('Notes'),
      recordAt: dateTime('', { defaultValue: now(), required: true, latest: now }),
      recordedBy: staffMember('Recorded By', {
        required: true,
        fixedValue: ({ recordedBy }) =>
          this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : recordedBy,
      }),
    };
    // The form's own fields come first and replace common fields of the same name.
    const parts = [own].flat() as (FieldsOf<T> | LayoutItem<T>)[];
    const rest = Object.entries(common).filter(([key]) => !parts.some((part) => key in part));
    return {
      title: [`Record ${name}`, `Update ${name}`],
      submit: ['Record', 'Update'],
      invalid: { title: 'Alert' },
      fields: fields<T>(...parts, Object.fromEntries(rest) as FieldsOf<T>),
      ...more,
    };
  }
}
