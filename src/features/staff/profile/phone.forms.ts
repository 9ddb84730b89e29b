/*
 * Provides two dialogs for phone numbers that share one set of fields: one adds a batch of numbers
 * to a person, the other changes a single stored number. Adding turns the typed rows into complete
 * records and sends them in one action, while editing hands its record and changes to the update
 * action.
 */
import { Component, input } from '@angular/core';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import type { FacilityUserPhone, PhoneDetails } from '../../../data/entities/records';
import { FacilityUserPhoneDetailPageActions, FacilityUserPhoneFormActions } from '../../../store/staff/staff';
import { checkbox, fields, FieldsOf, phone, rows, select } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * `satisfies` checks the names against `PhoneDetails` but keeps the exact type of each field. A
 * change here affects both dialogs.
 */
const details = {
  number: phone('Phone Number', { required: true, half: true }),
  type: select('Type', lookups.phoneTypes, { required: true, defaultValue: 'work', half: true }),
  isPrimary: checkbox('Primary Phone'),
} satisfies FieldsOf<PhoneDetails>;

/** Adds one or more phone numbers of a member of staff. */
@Component({
  selector: 'vrm-add-phone-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" />',
})
export class VrmAddPhoneForm {
  readonly facilityUserId = input.required<string>();

  protected readonly form = recordForm<{ phones: PhoneDetails[] }>({
    title: 'Add Phone Number',
    submit: 'Add',
    fields: fields<{ phones: PhoneDetails[] }>({ phones: rows('Phone', details, { minLength: 1 }) }),
    // Reads the person when saving, not when the form is built, since the required input is not
    // set at that point.
    create: ({ phones }, params) => {
      const facilityUserId = this.facilityUserId();
      // The rows hold only what was typed, so each gets its owner and a label here. A row left at
      // the default type 'work' gets the label that `phoneTypes` lists for 'work'.
      const facilityUserPhone = phones.map((phone) => {
        return { ...phone, facilityUserId, label: lookupValue('phoneTypes', phone.type) };
      });
      return FacilityUserPhoneFormActions.addFacilityUserPhone({ facilityUserPhone, params });
    },
  });
}

/** Changes a phone number of a member of staff. */
@Component({
  selector: 'vrm-edit-phone-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [record]="phone()" />',
})
export class VrmEditPhoneForm {
  readonly phone = input.required<FacilityUserPhone>();

  protected readonly form = recordForm<FacilityUserPhone>({
    title: 'Edit Phone Number',
    submit: 'Update',
    fields: fields<FacilityUserPhone>(details),
    permissionArea: 'facilityUser.facilityUsers',
    update: FacilityUserPhoneDetailPageActions.updateFacilityUserPhone,
  });
}
