import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUserGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { keyBy } from '../../../store/shared/selector-helpers';
import { FacilityUserGroupMembersSelectors, FacilityUsersSelectors } from '../../../store/staff/staff';
import { FacilityUserGroupMemberPickerActions } from '../../../store/staff/staff-groups';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';

/** Selects the members of a group. Each switch is saved at once. Former staff are listed only while they are members. */
@Component({
  selector: 'vrm-facility-user-group-member-picker',
  imports: [PersonNamePipe, VrmAvatarComponent, VrmLinkSwitch, VrmLoadState, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Manage Members" [subtitle]="facilityUserGroup().name" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="loader.state() === 'ready'" [loader]="loader" />
      @if (loader.state() === 'ready') {
        @for (part of parts(); track part.title) {
          <h2>{{ part.title }}</h2>
          @for (user of part.users; track user.id) {
            @let link = links()[user.id];
            <vrm-link-switch
              [create]="actions.createFacilityUserGroupMember"
              permissionArea="facilityUser.groups"
              [link]="link?.id"
              [record]="{
                facilityUserGroupMember: { facilityUserGroupId: facilityUserGroup().id, facilityUserId: user.id },
              }"
              [remove]="actions.deleteFacilityUserGroupMember"
            >
              <span class="pictured"><vrm-avatar [of]="user" />{{ user | personName }}</span>
            </vrm-link-switch>
          }
        }
      }
      <button frame-action type="button" class="button button-outline" (click)="frame.close()">Close</button>
    </vrm-modal-frame>
  `,
  styles: `
    h2 {
      padding: var(--vrm-4) var(--vrm-gutter) var(--vrm-1);
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      font-weight: 600;
    }
  `,
})
export default class VrmStaffGroupMembersPicker {
  readonly facilityUserGroup = input.required<FacilityUserGroup>();

  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  private readonly users = this.store.selectSignal(FacilityUsersSelectors.selectStaffVMs);
  protected readonly actions = FacilityUserGroupMemberPickerActions;
  protected readonly frame = inject(VerimoModal);

  /** By user. */
  protected readonly links = computed(() => {
    const { id } = this.facilityUserGroup();
    const own = this.members().filter(({ facilityUserGroupId }) => facilityUserGroupId === id);
    return keyBy(own, ({ facilityUserId }) => facilityUserId);
  });
  protected readonly parts = computed(() => {
    const isActive = ({ employmentStatus }: { employmentStatus: string }) => employmentStatus === 'active';
    return [
      { title: 'Active Users', users: this.users().filter(isActive) },
      { title: 'Inactive Users', users: this.users().filter((user) => !isActive(user) && this.links()[user.id]) },
    ].filter(({ users }) => users.length);
  });

  protected readonly loader = loader('members', () => {
    const query = { facilityUserGroupId: this.facilityUserGroup().id, $eager: { facilityUser: true } };
    return this.actions.getFacilityUserGroupMembers({ params: { query } });
  });
}
