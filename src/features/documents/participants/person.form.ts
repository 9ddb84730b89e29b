import { Component, input } from '@angular/core';
import { email, fields, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

export interface BasicIdentity {
  firstName: string;
  lastName: string;
  email: string;
}

/** Who somebody is that only an email address is known of. Closes with the answers. */
@Component({
  selector: 'vrm-basic-id-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="{ email: address() }" />',
})
export default class VrmBasicIdForm {
  readonly address = input('');
  protected readonly form = recordForm<BasicIdentity>({
    title: 'Name and Email',
    submit: 'Submit',
    fields: fields<BasicIdentity>({
      firstName: text('First Name', { required: true }),
      lastName: text('Last Name', { required: true }),
      email: email('Email', { required: true }),
    }),
  });
}
