import { Component, computed, input } from '@angular/core';
import { email, fields, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

export interface BasicIdentity {
  firstName: string;
  lastName: string;
  email: string;
}

/** An address, or a name whose last word is the last name. */
function identityIn(typed: string): Partial<BasicIdentity> {
  if (typed.includes('@')) return { email: typed };
  const [, firstName = typed, lastName = ''] = /^(.+)\s+(\S+)$/.exec(typed) ?? [];
  return { firstName, lastName };
}

/** Who somebody is that nobody here knows yet. Closes with the answers. */
@Component({
  selector: 'vrm-basic-id-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [initialValues]="known()" />',
})
export default class VrmBasicIdForm {
  /** What the user has searched for. */
  readonly typed = input('');
  protected readonly known = computed(() => identityIn(this.typed()));
  protected readonly form = recordForm<BasicIdentity>({
    title: 'Name and Email',
    submit: 'Submit',
    fields: fields<BasicIdentity>({
      firstName: text('First Name', { required: true }),
      lastName: text('Last Name', { required: true }),
      // what was typed is no stored address, which could stay as it is
      email: { ...email('Email', { required: true }), keepsStored: undefined },
    }),
  });
}
