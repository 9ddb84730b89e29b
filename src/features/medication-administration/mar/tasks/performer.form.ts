/*
 * A modal form with one field, the employee who is recorded for an entry of the record.
 * `recordForm` describes title, field and action, and the shared form modal shows them and
 * supplies the id, changes and params for the update.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { MedicationMar } from '../../../../data/entities/records';
import { RoutineMarDetailPageActions } from '../../../../store/medication-administration/medication-pass';
import { CurrentFacility } from '../../../../store/session/current-facility';
import { fields, staffMember } from '../../../../ui/forms/fields';
import { VrmFormModal } from '../../../../ui/forms/form-modal';
import { recordForm } from '../../../../ui/forms/record-form';
import { marName } from '../../../medications/public/segments';

/** Corrects who prepared, gave or omitted a dose. */
@Component({
  selector: 'vrm-performer-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [record]="entry()" />',
})
export default class VrmPerformerForm {
  readonly entry = input.required<MedicationMar>();
  private readonly facility = inject(CurrentFacility).record;

  /**
   * Computed because the title contains a name that depends on the facility's state.
   */
  protected readonly form = computed(() =>
    recordForm<MedicationMar>({
      title: `Change ${marName(this.facility()?.state)} Creator`,
      submit: 'Save',
      fields: fields<MedicationMar>({ performedBy: staffMember('Employee', { required: true }) }),
      // Sends the performer alone. The `!` relies on the field being required, so a form can't be
      // saved without an employee.
      update: ({ id, changes, params }) =>
        RoutineMarDetailPageActions.changeMARPerformedBy({ id, performedBy: changes.performedBy!, params }),
    }),
  );
}
