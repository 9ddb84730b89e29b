import { Component, computed, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import type { ResidentLog } from '../../../data/entities/records';
import { logActions } from '../../../store/logs/log-events';
import { logSelectors } from '../../../store/logs/log-selectors';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { ResidentLogFormBase } from '../../../ui/forms/log-form-base';
import type { RecordForm } from '../../../ui/forms/record-form';
import { definitionOf } from '../definitions/log-definitions';

/** Records or edits a log of any type whose form is a list of fields. */
@Component({
  selector: 'vrm-log-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="given()" [record]="stored()" />',
})
export class VrmLogForm extends ResidentLogFormBase<ResidentLog> implements OnInit {
  readonly type = input.required<LogTypeId>();
  protected form!: RecordForm<ResidentLog>;

  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  private readonly whose = () => this.residentId() ?? this.log()?.residentId ?? '';

  /** As the store has it: it knows what colleagues change meanwhile, and what belongs to the log. */
  protected readonly stored = computed(() => {
    const given = this.log();
    if (!given) return undefined;
    const known = this.store
      .selectSignal(logSelectors[this.type()].selectAll)()
      .find(({ id }) => id === given.id);
    const log = (known ?? given) as ResidentLog;
    return (definitionOf(this.type()).toForm?.(log) ?? log) as ResidentLog;
  });

  ngOnInit() {
    const type = this.type();
    const { formName = logDetails[type].name, fields = {}, fromForm } = definitionOf(type);
    const own = typeof fields === 'function' ? runInInjectionContext(this.injector, () => fields(this.whose)) : fields;
    const { create, update } = logActions[type] as (typeof logActions)['bp'];
    const saved = (values: object) => fromForm?.(values) ?? values;
    this.form = this.logForm(formName, own, {
      residentId: this.whose(),
      permissionArea: 'notebook.logs',
      create: (log, params) => create(saved(log), params),
      update: ({ changes, ...event }) => update({ ...event, changes: saved(changes) }),
    });
  }
}
