/*
 * Shows the right form for a type of record in one shared modal. The type picks a definition from
 * `forms`, and the modal gets it together with the record and the resident's id as an initial
 * value.
 */
import { Component, computed, input } from '@angular/core';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm } from '../../../ui/forms/record-form';
import { allergyForm } from './allergy.form';
import { contactForm } from './contact.form';
import { diagnosisForm } from './diagnosis.form';
import { insuranceForm } from './insurance.form';
import { medicalHistoryForm } from './medical-history.form';

/** Record types whose forms only have plain fields. */
const forms = {
  allergy: allergyForm,
  contact: contactForm,
  diagnosis: diagnosisForm,
  insurance: insuranceForm,
  medicalHistory: medicalHistoryForm,
};
/**
 * Follows from `forms`, so adding a form there is enough to make its type known to callers.
 */
export type ResidentRecordType = keyof typeof forms;

/** Adds or edits one of these records: `{ type: 'allergy', residentId, record }`. */
@Component({
  selector: 'vrm-resident-record-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="{ residentId: residentId() }" [record]="record()" />',
})
export default class VrmResidentRecordForm {
  readonly type = input.required<ResidentRecordType>();
  readonly residentId = input.required<string>();
  /** The record to edit. */
  readonly record = input<{ id: string }>();
  /**
   * The definitions are for different records and have no common type that the modal could take,
   * hence the cast to `any`.
   */
  protected readonly form = computed(() => forms[this.type()] as RecordForm<any>);
}
