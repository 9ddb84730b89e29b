/*
 * Collects the details of a new facility and creates it within the organization given by `orgId`.
 * Closing the form refreshes the operator's lists, so whoever opens this modal need not do it.
 */
import { Component, inject, input } from '@angular/core';
import { lookups } from '../../../core/lookups/lookups';
import { US_TIME_ZONES } from '../../../core/time/us-time-zones';
import type { FacilityRecord } from '../../../data/entities/records';
import { AdminPageActions, OperatorLists } from '../../../store/facility/operator';
import { fields, number, select, text } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * The time zone is added by hand, as it is not picked from the facility record.
 */
type NewFacility = Pick<FacilityRecord, 'name' | 'capacity' | 'type' | 'state'> & { timezone: string };

@Component({
  selector: 'vrm-new-facility-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" (closed)="lists.refresh()" />',
})
export default class VrmNewFacilityModal {
  readonly orgId = input.required<string>();

  protected readonly lists = inject(OperatorLists);
  protected readonly form = recordForm<NewFacility>({
    title: 'New Facility',
    fields: fields<NewFacility>({
      name: text('Facility Name', { required: true }),
      capacity: number('Capacity', { required: true, integer: true, min: 1, half: true }),
      type: select('Type', lookups.facilityTypes, { required: true, half: true }),
      state: select('State', lookups.states, { required: true }),
      timezone: select('Timezone', US_TIME_ZONES, { required: true }),
    }),
    invalid: 'Some fields appear to be invalid',
    // The form does not ask for the organization, so its id is added here. The required input is
    // read only on saving, because Angular throws if it is read while the class is still being
    // constructed.
    create: (facility, params) => AdminPageActions.createFacility({ ...facility, orgId: this.orgId() }, params),
  });
}
