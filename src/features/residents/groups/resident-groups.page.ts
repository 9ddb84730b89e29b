import { Component, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResidentGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import {
  ResidentGroupMembersSelectors,
  ResidentGroupsListPageActions,
  ResidentGroupsSelectors,
} from '../../../store/residents/resident-groups';
import { ResidentsListPageActions } from '../../../store/residents/residents';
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

/** Groups of residents, by which lists can be filtered: a table, a floor, a shift. */
@Component({
  selector: 'vrm-resident-groups-page',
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
    <vrm-page title="Resident Groups" (refreshed)="loader.refresh($event)">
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
              <vrm-pill icon="account-multiple" [format]="false" [text]="sizeOf(group)" />
            </vrm-general-list-item>
          </vrm-swipe>
          <vrm-placeholder
            icon="account-group-outline"
            title="This facility has no resident groups"
            permission="resident.groups.create"
          >
            Click the + button to add a new group
          </vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button page-floating label="Add group" permission="resident.groups.create" (click)="edit()" />
    </vrm-page>
  `,
})
export class ResidentGroupsPage {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  protected readonly groups = this.store.selectSignal(ResidentGroupsSelectors.selectAll);
  protected readonly menuOptions: readonly MenuOption[] = [
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'resident.groups.delete' },
  ];

  protected readonly loader = loader('resident groups', () => [
    ResidentGroupsListPageActions.loadResidentGroups({ params: { query: { $eager: { members: true } } } }),
    ResidentsListPageActions.loadResidents(),
  ]);

  protected sizeOf({ id }: ResidentGroup) {
    const count = this.members()[id]?.length ?? 0;
    return count === 1 ? '1 member' : `${count} members`;
  }

  protected edit(residentGroup?: ResidentGroup) {
    return this.overlay.showModal(
      () => import('./resident-group.form').then(({ VrmResidentGroupForm }) => VrmResidentGroupForm),
      { residentGroup },
    );
  }

  protected async delete({ id, name }: ResidentGroup) {
    const message = html`The group <b>${name}</b> will be permanently deleted. The residents within the group will be
      unaffected.`;
    if (await this.overlay.confirm(message, { title: 'Delete resident group?', danger: true }))
      this.store.dispatch(ResidentGroupsListPageActions.deleteResidentGroup({ id }));
  }
}
