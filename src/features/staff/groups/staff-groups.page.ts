import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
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
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmSwipe } from '../../../ui/lists/swipe';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';

/** Groups of staff, by which announcements and alerts reach several people at once. */
@Component({
  selector: 'vrm-staff-groups-page',
  imports: [
    VrmAddButton,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSwipe,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="User Groups" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-swipe *vrmItem="let group of groups()" [options]="menuOptions" (optionSelected)="delete(group)">
            <vrm-general-list-item
              [menuOptions]="menuOptions"
              [subtitle]="group.description"
              [title]="group.name"
              (itemClick)="edit(group)"
              (menuOptionSelected)="delete(group)"
            >
              @if (loader.state() === 'ready') {
                <vrm-pill icon="account-multiple" [format]="false" [text]="sizeOf(group)" />
              }
            </vrm-general-list-item>
          </vrm-swipe>
          <vrm-placeholder
            icon="account-group-outline"
            title="This facility has no staff groups"
            permission="facilityUser.groups.create"
          >
            Click the + button to add a new group
          </vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button page-floating label="Add group" permission="facilityUser.groups.create" (click)="edit()" />
    </vrm-page>
  `,
})
export class StaffGroupsPage {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(FacilityUserGroupMembersSelectors.selectAll);
  private readonly sizes = computed(() => countBy(this.members(), ({ facilityUserGroupId }) => facilityUserGroupId));
  protected readonly groups = this.store.selectSignal(FacilityUserGroupsSelectors.selectAll);
  protected readonly menuOptions: readonly MenuOption[] = [
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'facilityUser.groups.delete' },
  ];

  protected readonly loader = loader('groups', () =>
    FacilityUserGroupsPageRouteActions.loadFacilityUserGroups({ params: { query: { $eager: { members: true } } } }),
  );

  protected sizeOf({ id }: FacilityUserGroup) {
    const count = this.sizes()[id] ?? 0;
    return count === 1 ? '1 member' : `${count} members`;
  }

  protected edit(facilityUserGroup?: FacilityUserGroup) {
    return this.overlay.showModal(
      () => import('./staff-group.form').then(({ VrmStaffGroupForm }) => VrmStaffGroupForm),
      {
        facilityUserGroup,
      },
    );
  }

  protected async delete({ id, name }: FacilityUserGroup) {
    const message = html`<p><b>${name}</b></p>
      <p>Only the group will be deleted. The users within the group will be unaffected.</p>`;
    if (await this.overlay.confirm(message, { title: 'Delete user group?', danger: true }))
      this.store.dispatch(FacilityUserGroupsPageActions.deleteFacilityUserGroup({ id }));
  }
}
