import { Component, input, OnInit } from '@angular/core';
import { logDetails } from '../../../core/logs/log-types';
import type { ResidentLog } from '../../../data/entities/records';
import { logActions } from '../../../store/logs/log-events';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { ResidentLogFormBase } from '../../../ui/forms/log-form-base';
import type { RecordForm } from '../../../ui/forms/record-form';
import type { LogFormId } from '../public/open-log-form';
import { logFields } from './log-fields';

/** Records or edits a log of any type that only has plain fields. */
@Component({
  selector: 'vrm-log-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="given()" [record]="log()" />',
})
export class VrmLogForm extends ResidentLogFormBase<ResidentLog> implements OnInit {
  readonly type = input.required<LogFormId>();
  protected form!: RecordForm<ResidentLog>;

  ngOnInit() {
    const type = this.type();
    const { create, update } = logActions[type];
    this.form = this.logForm(logDetails[type].name, logFields[type] as object, {
      residentId: this.residentId() ?? this.log()?.residentId,
      permissionArea: 'notebook.logs',
      create,
      update,
    });
  }
}
