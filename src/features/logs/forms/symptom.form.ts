/*
 * Sets up a modal form for a symptom's name and description, handing it the optional record from
 * the input together with the texts, the fields and the actions for creating and for updating.
 */
import { Component, input } from '@angular/core';
import type { Symptom } from '../../../data/entities/records';
import { SymptomFormPageActions } from '../../../store/logs/symptoms';
import { fields, text, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

@Component({
  selector: 'vrm-symptom-form-page',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="{ seizure: true }" [record]="symptom()" />',
})
export default class VrmSymptomFormPage {
  readonly symptom = input<Symptom>();

  protected readonly form = recordForm<Symptom>({
    title: ['New Symptom', 'Edit Symptom'],
    submit: 'Save',
    invalid: {
      title: 'Validation Error',
      message: 'Some fields are invalid. Please correct the fields in red and try again.',
    },
    fields: fields<Symptom>({ name: text('Name', { required: true }), description: textarea('Description') }),
    permissionArea: 'facility.lists',
    // Wraps the new symptom and the params of the form into one payload. The update creator is
    // handed over as it is, so its payload has to match what the form passes.
    create: (symptom, params) => SymptomFormPageActions.createSymptom({ symptom, params }),
    update: SymptomFormPageActions.updateSymptom,
  });
}
