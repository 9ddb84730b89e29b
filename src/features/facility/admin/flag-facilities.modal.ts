/*
 * Lists facilities with a toggle each for a single feature flag. The loader fills `facilities`
 * with the facilities and their flags, and the rows read their state from that signal. A toggle
 * goes through `refusalOf`, which sends the change first and writes it into the same signal once
 * it has succeeded. There is no submit step, so closing the modal takes nothing back.
 */
import { Component, inject, input, signal } from '@angular/core';
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { loader } from '../../../data/loading/loader';
import { AdminPageActions, Flags, OperatorFacility } from '../../../store/facility/operator';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import { sender } from '../../../ui/forms/send';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { AddressPipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';

/**
 * Each facility brings its flags along, so a row can show its state without a request of its own.
 */
type Flagged = OperatorFacility & { featureFlags: Flags };

/** In which facilities a feature is on. Each switch takes effect at once. */
@Component({
  selector: 'vrm-edit-feature-flag-facilities-modal',
  imports: [AddressPipe, VrmItem, VrmList, VrmModalFrame, VrmPillComponent, VrmPlaceholder, VrmToggleItemComponent],
  template: `
    <vrm-modal-frame title="Enable/Disable Facilities" [subtitle]="flag().name" (closeClicked)="shown.close()">
      <div class="column">
        <vrm-list searchPlaceholder="Search facility name" [loader]="loader" [searchFields]="['name']">
          <vrm-toggle-item
            *vrmItem="let facility of facilities()"
            [checked]="!!facility.featureFlags[flag().id]"
            [shouldCancelChange]="refusalOf(facility.id)"
          >
            <b>{{ facility.name }}</b>
            <vrm-pill
              [color]="facility.isActive ? 'success' : 'danger'"
              [text]="facility.isActive ? 'Active' : 'Inactive'"
            />
            <small class="soft">{{ facility | address }}</small>
          </vrm-toggle-item>
          <vrm-placeholder icon="office-building" title="No facilities" />
        </vrm-list>
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Close</button>
    </vrm-modal-frame>
  `,
  styles: `
    vrm-toggle-item {
      flex: 1;
      padding-block: var(--vrm-2);
    }
    vrm-pill {
      margin-left: var(--vrm-2);
    }
    small {
      display: block;
    }
  `,
})
export default class VrmEditFeatureFlagFacilitiesModal {
  readonly flag = input.required<{ id: FeatureFlagId; name: string }>();

  private readonly send = sender();
  protected readonly shown = inject<VerimoModal<void>>(VerimoModal);
  protected readonly facilities = signal<readonly Flagged[]>([]);
  /**
   * The reply is sorted by name in a copy before it is stored. Later updates map over the list and
   * so keep this order.
   */
  protected readonly loader = loader('facilities', () =>
    AdminPageActions.findFeatureFlagFacilities(
      { featureFlagId: this.flag().id },
      { onSuccess: (reply: Flagged[]) => this.facilities.set(reply.toSorted((a, b) => a.name.localeCompare(b.name))) },
    ),
  );

  /** Its answer moves a refused switch back. */
  protected readonly refusalOf =
    (facilityId: string) =>
    async ({ checked: enabled }: { checked: boolean }) => {
      // Read once before the request, so the answer is stored under the same flag that was sent,
      // even if the input changes while waiting.
      const { id } = this.flag();
      const flags = [{ id, enabled }];
      const done = await this.send((params) => AdminPageActions.updateFeatureFlags({ facilityId, flags }, params));
      // The list changes only after success. The facility and its `featureFlags` are copied rather
      // than edited, so the signal sees a new value, while the other facilities and flags stay as
      // they were.
      if (done)
        this.facilities.update((all) =>
          all.map((one) =>
            one.id === facilityId ? { ...one, featureFlags: { ...one.featureFlags, [id]: enabled } } : one,
          ),
        );
      // The toggle asks whether to cancel, the opposite of what `send` reports: a request that
      // went through gives false and the switch stays, a failed one gives true.
      return !done;
    };
}
