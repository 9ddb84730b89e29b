/*
 * Lists a resident's insurances and, for those who may view them, the groups. Both lists are
 * signals from the store, so a record that is added or removed there appears or disappears without
 * further work here. Insurances are opened and deleted with the methods of the base class, while
 * groups have their own action and picker.
 */
import { Component } from '@angular/core';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { VrmGroupsCard } from '../../../ui/people/groups-card';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { FacesheetSelectors } from './facesheet.selectors';
import { RecordLists } from './record-lists';

/** A resident's insurance and groups. */
@Component({
  selector: 'vrm-general-lists',
  imports: [
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmGroupsCard,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmPermissionDirective,
  ],
  template: `
    <vrm-info-card
      title="Insurance Information"
      icon="plus"
      buttonLabel="Add to"
      buttonPermission="resident.residents.update"
      (buttonClicked)="open('insurance')"
    >
      <vrm-list [loading]="loading()">
        <vrm-general-list-item
          *vrmItem="let insurance of insurances()"
          icon="security"
          [menuOptions]="insuranceOptions"
          [title]="insurance.name"
          (itemClick)="open('insurance', insurance)"
          (menuOptionSelected)="$event === 'edit' ? open('insurance', insurance) : delete('insurance', insurance)"
        />
        <vrm-callout>This resident has no medical insurance information</vrm-callout>
      </vrm-list>
    </vrm-info-card>
    <vrm-groups-card
      *vrmPermission="'resident.groups.view'"
      permissionArea="resident.groups"
      [loading]="loading()"
      [memberships]="groups()"
      (left)="leave($event)"
      (managed)="manageGroups()"
    />
  `,
  styleUrl: './record-lists.css',
})
export class VrmGeneralLists extends RecordLists {
  /**
   * The base class sets `store` before these fields are initialized, which is why they can use it
   * here.
   */
  protected readonly insurances = this.store.selectSignal(FacesheetSelectors.selectFacesheetInsurances);
  protected readonly groups = this.store.selectSignal(FacesheetSelectors.selectFacesheetGroups);
  /**
   * The template compares the chosen id with 'edit' and deletes in every other case. A third
   * option would therefore delete the insurance until the template handles its id.
   */
  protected readonly insuranceOptions: readonly MenuOption[] = [
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'resident.residents.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'resident.residents.update' },
  ];

  /**
   * Takes the `id` of what the card emits and dispatches at once, without a question. Unlike
   * `delete` of the base class, it passes no toast.
   */
  protected leave({ id }: { id: string }) {
    this.store.dispatch(ResidentFacesheetPageActions.deleteResidentGroupMember({ id }));
  }

  /**
   * The picker gets only the id of the resident and is loaded when it is first opened.
   */
  protected manageGroups() {
    return this.overlay.showModal(() => import('../groups/resident-groups.picker'), { residentId: this.resident().id });
  }
}
