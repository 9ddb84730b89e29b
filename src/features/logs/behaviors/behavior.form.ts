import { Component, computed, input } from '@angular/core';
import { without } from '../../../core/helpers/without';
import type { Behavior } from '../../../data/entities/records';
import { BehaviorModalActions } from '../../../store/logs/behaviors';
import { checkbox, fields, number, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import type { RecordForm } from '../../../ui/forms/record-form';

/** The form has a checkbox for whether there is a severity scale. */
interface BehaviorForm extends Behavior {
  requireSeverityRating: boolean;
}
const toBehavior = (form: Partial<BehaviorForm>): Partial<Behavior> => without(form, 'requireSeverityRating');

/** A behavior to watch in a resident, and the details that its logs need. */
@Component({
  selector: 'vrm-behavior-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="{ residentId: residentId() }" [record]="stored()" />',
})
export default class VrmBehaviorModal {
  readonly residentId = input<string>();
  readonly behavior = input<Behavior>();

  protected readonly stored = computed((): BehaviorForm | undefined => {
    const behavior = this.behavior();
    return behavior && { ...behavior, requireSeverityRating: !!behavior.requiredSeverityRatingScale };
  });
  protected readonly form = computed((): RecordForm<BehaviorForm> => ({
    title: ['New Behavior', 'Edit Behavior'],
    submit: ['Create', 'Update'],
    permissionArea: 'notebook.logs',
    fields: fields<BehaviorForm>({
      name: textarea('Name', { required: true, lines: 1 }),
      description: textarea('Description', { lines: 4 }),
      requireDuration: checkbox('Require Duration'),
      requireSeverityRating: checkbox('Require Severity Rating', {
        onChange: ({ requireSeverityRating }): Partial<BehaviorForm> => ({
          requiredSeverityRatingScale: requireSeverityRating ? 5 : null,
        }),
      }),
      requiredSeverityRatingScale: number('Severity Rating Scale', {
        visibleWhen: ({ requireSeverityRating }) => requireSeverityRating,
        required: true,
        integer: true,
        min: 2,
        max: 1000,
      }),
      requireAntecedent: checkbox('Require Antecedent Documentation'),
      requireConsequence: checkbox('Require Consequence Documentation'),
      requireNotes: checkbox('Require Notes'),
    }),
    create: (form, params) => BehaviorModalActions.createBehavior({ behavior: toBehavior(form), params }),
    toStored: toBehavior,
    update: BehaviorModalActions.updateBehavior,
  }));
}
