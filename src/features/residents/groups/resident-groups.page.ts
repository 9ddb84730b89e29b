/*
 * Lists the resident groups of a facility with the number of their members, and leads to adding,
 * editing and deleting them. The list component displays the records and reports what was clicked.
 * Adding and opening share one modal form, while deleting asks first and then dispatches to the
 * store. The list is computed from the store, so it follows such changes without being loaded
 * again by this page.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import type { ResidentGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import {
  ResidentGroupMembersSelectors,
  ResidentGroupsListPageActions,
  ResidentGroupsSelectors,
} from '../../../store/residents/resident-groups';
import { ResidentsListPageActions } from '../../../store/residents/residents';
import { html } from '../../../ui/components/html';
import { VrmNamedRecords } from '../../../ui/lists/named-records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** Groups of residents, by which lists can be filtered: a table, a floor, a shift. */
@Component({
  selector: 'vrm-resident-groups-page',
  imports: [VrmNamedRecords],
  host: { class: 'ion-page' },
  template: `
    <vrm-named-records
      title="Resident Groups"
      emptyTitle="This facility has no resident groups"
      icon="account-group-outline"
      one="group"
      permissionArea="resident.groups"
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
export default class ResidentGroupsPage {
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  private readonly all = this.store.selectSignal(ResidentGroupsSelectors.selectAll);
  /**
   * Adds the text for the size to a copy of each group, leaving the record in the store as it is.
   * A group without links has no entry by its id and counts as 0.
   */
  protected readonly groups = computed(() =>
    this.all().map((group) => ({ ...group, size: counted(this.members()[group.id]?.length ?? 0, 'member') })),
  );

  /**
   * The links for the sizes come with the groups. The residents aren't shown on this page, but the
   * form it opens matches the links with the residents in the store to list the members.
   */
  protected readonly loader = loader('resident groups', () => [
    ResidentGroupsListPageActions.loadResidentGroups({ params: { query: { $eager: { members: true } } } }),
    ResidentsListPageActions.loadResidents(),
  ]);

  /**
   * Without a group, as from the add button, the form creates one.
   */
  protected edit(residentGroup?: ResidentGroup) {
    return this.overlay.showModal(() => import('./resident-group.form'), { residentGroup });
  }

  protected async delete({ id, name }: ResidentGroup) {
    const message = html`The group <b>${name}</b> will be permanently deleted. The residents within the group will be
      unaffected.`;
    // The action is dispatched after a yes only. Otherwise the method ends and the group stays.
    if (await this.overlay.confirm(message, { title: 'Delete resident group?', danger: true }))
      this.store.dispatch(ResidentGroupsListPageActions.deleteResidentGroup({ id }));
  }
}
