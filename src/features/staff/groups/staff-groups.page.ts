/*
 * Lists the staff groups with their sizes and opens the form to add or edit one. Groups and
 * memberships come from two store selections and are joined for display, and one request loads
 * both. The page keeps no copy of its own: deleting dispatches an action, and the list follows
 * whatever the store holds.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import type { FacilityUserGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { countBy } from '../../../store/shared/selector-helpers';
import { FacilityUserGroupMembersSelectors } from '../../../store/staff/staff';
import {
  FacilityUserGroupsPageActions,
  FacilityUserGroupsPageRouteActions,
  FacilityUserGroupsSelectors,
} from '../../../store/staff/staff-groups';
import { html } from '../../../ui/components/html';
import { VrmNamedRecords } from '../../../ui/lists/named-records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** Groups of staff, by which announcements and alerts reach several people at once. */
@Component({
  selector: 'vrm-staff-groups-page',
  imports: [VrmNamedRecords],
  host: { class: 'ion-page' },
  template: `
    <vrm-named-records
      title="User Groups"
      emptyTitle="This facility has no staff groups"
      icon="account-group-outline"
      one="group"
      permissionArea="facilityUser.groups"
      sizeIcon="account-multiple"
      [loader]="loader"
      [records]="groups()"
      (added)="edit()"
      (deleted)="delete($event)"
      (opened)="edit($event)"
    >
      Click the + button to add a new group
    </vrm-named-records>
  `,
})
export default class StaffGroupsPage {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  private readonly all = this.store.selectSignal(FacilityUserGroupsSelectors.selectAll);
  /**
   * The size is a text made for the list. Three links to a group give a count of 3, while a group
   * without links is missing from `sizes` and needs the fallback to 0.
   */
  protected readonly groups = computed(() => {
    const sizes = countBy(this.members(), ({ facilityUserGroupId }) => facilityUserGroupId);
    return this.all().map((group) => ({ ...group, size: counted(sizes[group.id] ?? 0, 'member') }));
  });

  /**
   * The memberships have to be requested along with the groups, since the sizes are counted from
   * them.
   */
  protected readonly loader = loader('groups', () =>
    FacilityUserGroupsPageRouteActions.loadFacilityUserGroups({ params: { query: { $eager: { members: true } } } }),
  );

  /**
   * The add button passes no group, and the form then starts empty. A group from the list opens
   * for editing.
   */
  protected edit(facilityUserGroup?: FacilityUserGroup) {
    return this.overlay.showModal(() => import('./staff-group.form'), {
      facilityUserGroup,
    });
  }

  /**
   * Nothing is dispatched until the user has confirmed, and a refusal changes nothing. Only the id
   * goes into the action; the name serves the question.
   */
  protected async delete({ id, name }: FacilityUserGroup) {
    const message = html`<p><b>${name}</b></p>
      <p>Only the group will be deleted. The users within the group will be unaffected.</p>`;
    if (await this.overlay.confirm(message, { title: 'Delete user group?', danger: true }))
      this.store.dispatch(FacilityUserGroupsPageActions.deleteFacilityUserGroup({ id }));
  }
}
