/*
 * Lets staff edit the current facility's record and its phones in one modal. The record comes from
 * the store at once, while the phones join it only when the loader passed in is ready. The form is
 * described once, when the component is created, and some of its fields depend on who is signed in
 * or on other values in the draft. Saving goes through the `updateFacility` action.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { lookups } from '../../../core/lookups/lookups';
import { isOperatorStaff } from '../../../core/permissions/operator-staff';
import type { FacilityRecord, PhoneDetails } from '../../../data/entities/records';
import type { Loader } from '../../../data/loading/loader';
import { UserSelectors } from '../../../data/session/user.state';
import { FacilityModalActions, FacilityPhonesSelectors } from '../../../store/facility/facility-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { address } from '../../../ui/forms/address';
import { checkbox, fields, number, phone, readOnly, section, select, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { phones } from '../../../ui/forms/phones';
import { recordForm } from '../../../ui/forms/record-form';
import { isCalifornianArf, typesIn } from './facility-types';

/**
 * The phones are stored apart from the facility, but the form edits both as one record.
 */
type Profile = FacilityRecord & { phones: PhoneDetails[] };

/** Edits the facility's record with its phones. The number of beds is part of the contract with the operator. */
@Component({
  selector: 'vrm-facility-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" [loader]="loader()" [record]="stored()" />',
})
export default class VrmFacilityForm {
  /** Loads the phones. */
  readonly loader = input.required<Loader>();

  private readonly store = inject(Store);
  private readonly facility = inject(CurrentFacility).record;
  private readonly phones = this.store.selectSignal(FacilityPhonesSelectors.selectFacilityPhones);
  /**
   * Read once, without following later changes of the user. It must stay above `form`, whose
   * initializer uses it to choose the fields.
   */
  private readonly isOperator = isOperatorStaff(this.store.selectSignal(UserSelectors.selectUser)()?.email);
  /**
   * Until the loader is ready the record has no `phones` key at all, as spreading `false` adds
   * nothing. An empty array would instead claim that the facility has no phones. Without a current
   * facility the result is undefined.
   */
  protected readonly stored = computed(() => {
    const facility = this.facility();
    return facility && { ...facility, ...(this.loader().state() === 'ready' && { phones: [...this.phones()] }) };
  });

  /**
   * Operator staff get inputs for capacity and discount, others see the capacity as read-only.
   * `typesIn` and `isCalifornianArf` work on the draft: with the state 'US-CA' and the type 'arf'
   * the regional office is visible, and changing the state to 'US-NV' hides and clears it. In the
   * address section `state` and `country` must follow the spread of `address`, or its own versions
   * would replace them. A record without a country gets 'US'.
   */
  protected readonly form = recordForm<Profile>({
    title: 'Edit Facility',
    submit: 'Update',
    fields: fields<Profile>(
      section('Basic Information'),
      {
        name: text('Facility Name', { required: true }),
        displayName: text('Display Name', { defaultValue: null }),
        type: select('Type', typesIn, { half: true, required: true }),
        facilityNumber: text('Facility License #', { defaultValue: null, half: true }),
        licenseeName: text('Licensee Name', { defaultValue: null, half: true }),
        licenseePhone: phone('Licensee Phone', { defaultValue: null, half: true }),
        ...(this.isOperator
          ? {
              capacity: number('Capacity', { hint: '# of licensed beds', integer: true, min: 1, half: true }),
              isDiscounted: checkbox('Discounted', { half: true }),
            }
          : { capacity: readOnly('Capacity') }),
        regionalOffice: select('Regional Office', lookups.californiaRegionalCenters, {
          visibleWhen: isCalifornianArf,
          clearWhenHidden: true,
        }),
      },
      section('Address Info'),
      {
        ...address,
        state: select('State', lookups.states, { required: true, half: true }),
        country: { ...address.country!, fixedValue: ({ country }) => country ?? 'US' },
      },
      section('Phone Information'),
      {
        phones: phones({
          type: select('Type', lookups.phoneTypes, { required: true, defaultValue: 'work', half: true }),
        }),
      },
    ),
    permissionArea: 'facility.facilities',
    invalid: 'Some fields appear to be invalid',
    saving: 'Updating facility...',
    saved: 'Facility updated successfully',
    update: FacilityModalActions.updateFacility,
  });
}
