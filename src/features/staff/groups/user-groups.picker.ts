/*
 * Shows one switch for each group that a staff member may join or leave. A switch gets the id of
 * the existing membership, if there is one, along with the record and the actions to create or
 * delete it. There is nothing to submit: the Done button merely closes the dialog. The rows wait
 * for the loader, because a membership that hasn't arrived would look like a switch that is off.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUser } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { fullName } from '../../../core/helpers/person-names';
import { keyBy } from '../../../store/shared/selector-helpers';
import { FacilityUserGroupMembersSelectors } from '../../../store/staff/staff';
import {
  FacilityUserGroupPickerFormPageActions,
  FacilityUserGroupsPageActions,
  FacilityUserGroupsSelectors,
} from '../../../store/staff/staff-groups';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';

/** Selects the groups of a person. Each switch is saved at once. Former staff can only leave groups. */
@Component({
  selector: 'vrm-group-picker-form',
  imports: [VrmLinkSwitch, VrmLoadState, VrmModalFrame, VrmPlaceholder],
  template: `
    <vrm-modal-frame title="Manage Group Memberships" [subtitle]="name()" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="loader.state() === 'ready'" [loader]="loader" />
      @if (loader.state() === 'ready') {
        @for (group of groups(); track group.id) {
          @let link = links()[group.id];
          <vrm-link-switch
            [create]="actions.createFacilityUserGroupMember"
            permissionArea="facilityUser.groups"
            [link]="link?.id"
            [record]="{
              facilityUserGroupMember: { facilityUserId: facilityUser().id, facilityUserGroupId: group.id },
            }"
            [remove]="actions.deleteFacilityUserGroupMember"
          >
            {{ group.name }}
          </vrm-link-switch>
        } @empty {
          <vrm-placeholder
            icon="account-group-outline"
            [title]="isActive() ? 'This facility has no staff groups' : 'This user is not a member of any groups.'"
          />
        }
      }
      <button frame-action type="button" class="button button-main" (click)="frame.close()">Done</button>
    </vrm-modal-frame>
  `,
})
export default class VrmUserGroupsPicker {
  readonly facilityUser = input.required<FacilityUser>();

  private readonly store = inject(Store);
  private readonly allGroups = this.store.selectSignal(FacilityUserGroupsSelectors.selectAll);
  private readonly members = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  /**
   * A field, because the template can reach only members of the class and not the import.
   */
  protected readonly actions = FacilityUserGroupPickerFormPageActions;
  protected readonly frame = inject(VerimoModal);
  protected readonly name = computed(() => fullName(this.facilityUser()));
  /**
   * Only this one status counts as active, so somebody on leave is treated here like somebody who
   * has left.
   */
  protected readonly isActive = computed(() => this.facilityUser().employmentStatus === 'active');

  /** By group. */
  protected readonly links = computed(() => {
    // Keeps only this person's links and keys them by group id. A group that is missing from the
    // result is one the person doesn't belong to.
    const { id } = this.facilityUser();
    const own = this.members().filter(({ facilityUserId }) => facilityUserId === id);
    return keyBy(own, ({ facilityUserGroupId }) => facilityUserGroupId);
  });
  /**
   * An active person sees all groups. With groups A, B and C and a link to B alone, somebody who
   * isn't active sees just B, and the row disappears once its link has left the store. That is why
   * such a person can leave a group but not join one again.
   */
  protected readonly groups = computed(() => this.allGroups().filter(({ id }) => this.isActive() || this.links()[id]));

  /**
   * Loads the groups of the whole facility with all their members; the choice of this person's
   * links is made in `links`.
   */
  protected readonly loader = loader('groups', () =>
    FacilityUserGroupsPageActions.loadFacilityUserGroups({ params: { query: { $eager: { members: true } } } }),
  );
}
