/*
 * Changes the time zone of one facility through a form with a single required field. The facility
 * itself serves as the record that fills the form, and the operator's lists are refreshed when it
 * closes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { US_TIME_ZONES } from '../../../core/time/us-time-zones';
import { AdminPageActions, OperatorFacility, OperatorLists } from '../../../store/facility/operator';
import { fields, select } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * Narrower than the facility that is passed as the record, so the template uses `$any` to get past
 * the type check.
 */
type Zone = { timezone: string };

/** Doses and care tasks keep their time of day. */
@Component({
  selector: 'vrm-change-facility-timezone-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [record]="$any(facility())" (closed)="lists.refresh()" />',
})
export default class VrmChangeFacilityTimezoneModal {
  readonly facility = input.required<OperatorFacility>();

  protected readonly lists = inject(OperatorLists);
  /**
   * Computed, because the subtitle needs the required input, which can't be read yet while the
   * class is being constructed.
   */
  protected readonly form = computed(() =>
    recordForm<Zone>({
      title: 'Change Timezone',
      subtitle: this.facility().name,
      submit: 'Submit',
      fields: fields<Zone>({ timezone: select('Timezone', US_TIME_ZONES, { required: true }) }),
      saving: 'Changing timezone...',
      // The record's id becomes `facilityId`, and the chosen zone travels as `newTimezone`. The
      // `!` is only for the compiler and checks nothing at run time; it relies on the field being
      // required.
      update: ({ id: facilityId, changes: { timezone }, params }) =>
        AdminPageActions.changeFacilityTimezone({ facilityId, newTimezone: timezone! }, params),
    }),
  );
}
