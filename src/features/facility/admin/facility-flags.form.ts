/*
 * Shows a form with one checkbox for each feature flag in the lookups, filled with the flags of
 * one facility. The loader puts its reply into `flags`, `stored` joins that with the facility's id
 * to make the record, and on submit the changed entries become one update action.
 */
import { Component, computed, input, signal } from '@angular/core';
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { lookups } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { AdminPageActions, Flags, OperatorFacility } from '../../../store/facility/operator';
import { checkbox, fields, FieldsOf } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * Sorted by name into a new array, which leaves the shared lookup in its own order.
 */
const rows = lookups.featureFlags.toSorted((a, b) => a.name.localeCompare(b.name));

/** The features of one facility. Only what was changed is sent: a colleague may change others meanwhile. */
@Component({
  selector: 'vrm-edit-facility-feature-flags-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [loader]="loader" [record]="stored()" />',
})
export default class VrmEditFacilityFeatureFlagsModal {
  readonly facility = input.required<OperatorFacility>();

  private readonly flags = signal<Flags>({});
  /**
   * Until the reply is there, this record holds just the id. That id comes back in `update`, where
   * it serves as `facilityId`.
   */
  protected readonly stored = computed(() => ({ id: this.facility().id, ...this.flags() }));
  protected readonly loader = loader('feature flags', () =>
    AdminPageActions.findFeatureFlags(
      { facilityId: this.facility().id },
      { onSuccess: (reply) => this.flags.set(reply) },
    ),
  );
  protected readonly form = computed(() =>
    recordForm<Flags>({
      title: 'Edit Feature Flags',
      subtitle: this.facility().name,
      submit: 'Submit',
      fields: fields<Flags>(
        Object.fromEntries(
          rows.map(({ id, name, description }) => [id, checkbox<Flags>(name, { hint: description })]),
        ) as FieldsOf<Flags>,
      ),
      saving: 'Updating feature flags...',
      update: ({ id: facilityId, changes, params }) => {
        // Changes are keyed by flag id: `{ a: true, b: null }` becomes a list with `a` enabled and
        // `b` not, as `!!` turns an empty value into false.
        const flags = Object.entries(changes).map(([id, enabled]) => ({ id: id as FeatureFlagId, enabled: !!enabled }));
        return AdminPageActions.updateFeatureFlags({ facilityId, flags }, params);
      },
    }),
  );
}
