/*
 * Creates or edits a behavior. The record itself holds just the severity scale, where null means
 * that no rating is asked for, while the form adds a checkbox for it. That flag is derived when a
 * record is opened and removed again before saving. As soon as a rated log of the behavior is
 * known, both the checkbox and the scale are locked.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { without } from '../../../core/helpers/without';
import type { Behavior } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { BehaviorModalActions } from '../../../store/logs/behaviors';
import { emptied } from '../../../ui/forms/emptied';
import { checkbox, fields, number, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import type { RecordForm } from '../../../ui/forms/record-form';

/** The form has a checkbox for whether there is a severity scale. */
interface BehaviorForm extends Behavior {
  requireSeverityRating: boolean;
}
/**
 * Keeps the form's own flag out of what is sent, since it is no field of a behavior.
 */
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

  /**
   * A scale of 5 checks the box, null leaves it unchecked. Undefined means that a new behavior is
   * created.
   */
  protected readonly stored = computed((): BehaviorForm | undefined => {
    const behavior = this.behavior();
    return behavior && { ...behavior, requireSeverityRating: !!behavior.requiredSeverityRatingScale };
  });
  private readonly logs = inject(Store).selectSignal(entitySelectors('behaviorLogs').selectAll);
  /**
   * One rated log is enough to lock the scale, hence the limit of 1. A new behavior has no id and
   * can't have logs, so nothing is requested.
   */
  protected readonly loader = loader('logs of this behavior', () => {
    const behaviorId = this.behavior()?.id;
    const query = { behaviorId, severityRating: { $ne: null }, $limit: 1 };
    return behaviorId ? BehaviorModalActions.getRatedLog({ params: { query } }) : [];
  });
  /** On another scale, "2/5" would become "2/10". */
  private readonly isRated = computed(() =>
    this.logs().some(({ behaviorId, severityRating }) => behaviorId === this.behavior()?.id && severityRating !== null),
  );
  protected readonly form = computed((): RecordForm<BehaviorForm> => ({
    title: ['New Behavior', 'Edit Behavior'],
    submit: ['Create', 'Update'],
    permissionArea: 'notebook.logs',
    fields: fields<BehaviorForm>({
      name: textarea('Name', { required: true, lines: 1 }),
      description: textarea('Description', { lines: 4 }),
      requireDuration: checkbox('Require Duration'),
      requireSeverityRating: checkbox('Require Severity Rating', {
        disabledWhen: this.isRated,
        // Checking the box proposes a scale of 5, and unchecking it sets the scale to null, so a
        // hidden scale isn't kept. The value before the change is simply the opposite, as a
        // checkbox has just two.
        onChange: ({ requireSeverityRating: isRated }, before) =>
          emptied(before, [!isRated, isRated], { requiredSeverityRatingScale: isRated ? 5 : null }),
      }),
      requiredSeverityRatingScale: number('Severity Rating Scale', {
        visibleWhen: ({ requireSeverityRating }) => requireSeverityRating,
        disabledWhen: this.isRated,
        // A function, because the rated log may arrive after the form has opened, and the hint has
        // to appear then.
        hint: () => (this.isRated() ? 'Logs have ratings on this scale. For another one, create a new behavior.' : ''),
        required: true,
        integer: true,
        min: 2,
        max: 1000,
      }),
      requireAntecedent: checkbox('Require Antecedent Documentation'),
      requireConsequence: checkbox('Require Consequence Documentation'),
      requireNotes: checkbox('Require Notes'),
    }),
    // Drops the flag itself, while for updates the same conversion is given as toStored.
    create: (form, params) => BehaviorModalActions.createBehavior({ behavior: toBehavior(form), params }),
    toStored: toBehavior,
    update: BehaviorModalActions.updateBehavior,
  }));
}
