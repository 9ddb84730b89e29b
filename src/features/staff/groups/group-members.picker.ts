/*
 * Offers the staff as candidates for one group and marks who belongs to it already. The candidates
 * join two store selections, the users and the membership records, so they are computed anew when
 * either changes. The shared member picker receives them together with the actions that create and
 * delete a membership.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUserGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { keyBy } from '../../../store/shared/selector-helpers';
import { FacilityUserGroupMembersSelectors, FacilityUsersSelectors } from '../../../store/staff/staff';
import { FacilityUserGroupMemberPickerActions } from '../../../store/staff/staff-groups';
import { VrmMemberPicker } from '../../../ui/people/member-picker';

/** Selects the staff of a group. */
@Component({
  selector: 'vrm-facility-user-group-member-picker',
  imports: [VrmMemberPicker],
  template: `
    <vrm-member-picker
      permissionArea="facilityUser.groups"
      type="employee"
      [candidates]="candidates()"
      [events]="events"
      [groupName]="facilityUserGroup().name"
      [loader]="loader"
    />
  `,
})
export default class VrmStaffGroupMembersPicker {
  readonly facilityUserGroup = input.required<FacilityUserGroup>();

  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  private readonly users = this.store.selectSignal(FacilityUsersSelectors.selectStaffVMs);
  /**
   * A membership is a record of its own, so joining creates one and leaving deletes one. The group
   * itself isn't updated.
   */
  protected readonly events = {
    create: FacilityUserGroupMemberPickerActions.createFacilityUserGroupMember,
    remove: FacilityUserGroupMemberPickerActions.deleteFacilityUserGroupMember,
  };

  /**
   * Everybody is listed, member or not. With a link `m1` between this group and user `u7`, the
   * candidate `u7` has the membership `m1`; without a link it is `undefined`. The `record` is
   * prepared for both cases.
   */
  protected readonly candidates = computed(() => {
    const { id: facilityUserGroupId } = this.facilityUserGroup();
    const own = this.members().filter((member) => member.facilityUserGroupId === facilityUserGroupId);
    // Keyed by user, so that each candidate finds the link without another search through the
    // list.
    const links = keyBy(own, ({ facilityUserId }) => facilityUserId);
    return this.users().map((person) => ({
      person,
      isActive: person.employmentStatus === 'active',
      membership: links[person.id]?.id,
      record: { facilityUserGroupMember: { facilityUserGroupId, facilityUserId: person.id } },
    }));
  });

  /**
   * The group's id is read inside the callback because a required input has no value yet while the
   * fields are initialized.
   */
  protected readonly loader = loader('members', () => {
    const query = { facilityUserGroupId: this.facilityUserGroup().id, $eager: { facilityUser: true } };
    return FacilityUserGroupMemberPickerActions.getFacilityUserGroupMembers({ params: { query } });
  });
}
