/*
 * Creates or edits a staff group, depending on whether a group is passed in. Name and description
 * go through the record form, while the members of a saved group are only displayed here and
 * changed in a second dialog. Both dialogs read memberships from the same store selection, so
 * changes that reach the store appear in this form without being handed back.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUserGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { FacilityUserGroupMembersSelectors, FacilityUsersSelectors } from '../../../store/staff/staff';
import { FacilityUserGroupDetailPageActions, FacilityUserGroupPickerActions } from '../../../store/staff/staff-groups';
import { fields, slot, text, textarea } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmGroupMembers } from '../../../ui/people/group-members';

/** Name and description of a group. For a saved group also its members, who are saved separately. */
@Component({
  selector: 'vrm-facility-user-group-form',
  imports: [VrmFormModal, VrmFormTemplate, VrmGroupMembers],
  template: `
    <vrm-form-modal [form]="form" [record]="facilityUserGroup()">
      <ng-template vrmFormTemplate="members">
        @if (facilityUserGroup()) {
          <vrm-group-members
            type="employee"
            [loader]="loader"
            [people]="members()"
            [permission]="managing"
            (manageClicked)="manage()"
          />
        }
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmStaffGroupForm {
  /**
   * Without a value the form creates a group, and the template leaves out the member list, since a
   * membership needs the id of a saved group.
   */
  readonly facilityUserGroup = input<FacilityUserGroup>();

  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly links = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  private readonly users = this.store.selectSignal(FacilityUsersSelectors.selectAll);
  /**
   * Goes from the links to the user ids and from there to the users. The result keeps the order of
   * the users in the store, and a link whose user isn't in the store shows nobody.
   */
  protected readonly members = computed(() => {
    const id = this.facilityUserGroup()?.id;
    // `flatMap` filters and maps in one go: a link of another group yields an empty array, which
    // disappears. The set also absorbs duplicate links.
    const ids = new Set(this.links().flatMap((link) => (link.facilityUserGroupId === id ? link.facilityUserId : [])));
    return this.users().filter((user) => ids.has(user.id));
  });
  protected readonly managing = ['facilityUser.groups.create', 'facilityUser.groups.delete'] as const;

  protected readonly loader = loader('members', () => {
    const facilityUserGroupId = this.facilityUserGroup()?.id;
    // A new group has no members to ask for, so no action is given to the loader.
    if (!facilityUserGroupId) return [];
    // The users come along with the links, because `members` can show only those whose user record
    // is known.
    const query = { facilityUserGroupId, $eager: { facilityUser: true } };
    return FacilityUserGroupPickerActions.getFacilityUserGroupMembers({ params: { query } });
  });

  /**
   * The title has one text for a new and one for an existing group. The slot is where the
   * `members` template from above is placed; it holds no field of the record.
   */
  protected readonly form = recordForm<FacilityUserGroup>({
    title: ['New Facility User Group', 'Edit Facility User Group'],
    fields: fields<FacilityUserGroup>(
      { name: text('Group Name', { required: true }), description: textarea('Description') },
      slot('members'),
    ),
    permissionArea: 'facilityUser.groups',
    // The record has to be wrapped under the name that the action expects, while the update action
    // is passed on as it is.
    create: (facilityUserGroup, params) =>
      FacilityUserGroupPickerActions.createFacilityUserGroup({ facilityUserGroup, params }),
    update: FacilityUserGroupDetailPageActions.updateFacilityUserGroup,
  });

  /**
   * Reached from the member list, which exists only for a saved group, so the picker's required
   * input is filled.
   */
  protected manage() {
    return this.overlay.showModal(
      () => import('./group-members.picker'),
      { facilityUserGroup: this.facilityUserGroup() },
      { size: 'sm' },
    );
  }
}
