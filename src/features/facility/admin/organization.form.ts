/*
 * Asks for the two names of a new organization, creates it, and refreshes the operator's lists
 * when the form closes.
 */
import { Component, inject } from '@angular/core';
import { AdminPageActions, OperatorLists, Organization } from '../../../store/facility/operator';
import { fields, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

@Component({
  selector: 'vrm-new-organization-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" (closed)="lists.refresh()" />',
})
export default class VrmNewOrganizationModal {
  protected readonly lists = inject(OperatorLists);
  protected readonly form = recordForm<Organization>({
    title: 'New Organization',
    fields: fields<Organization>({
      name: text('Organization Name', { required: true }),
      displayName: text('Display Name', { required: true }),
    }),
    invalid: 'Some fields appear to be invalid',
    // Picks the two fields by name, so nothing else that an `Organization` may hold gets into the
    // request.
    create: ({ name, displayName }, params) => AdminPageActions.createOrganization({ name, displayName }, params),
  });
}
