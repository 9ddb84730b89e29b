/*
 * Prepares the data for a picker that adds residents to a group and removes them. The store's
 * residents are joined with the links of this group, so that each candidate says whether there is
 * a membership and what to send to create one. The shared picker component gets these candidates
 * together with the two actions for adding and removing.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResidentGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import {
  ResidentGroupMemberPickerActions,
  ResidentGroupMembersSelectors,
} from '../../../store/residents/resident-groups';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { keyBy } from '../../../store/shared/selector-helpers';
import { VrmMemberPicker } from '../../../ui/people/member-picker';

/** Selects the residents of a group. */
@Component({
  selector: 'vrm-group-members-picker',
  imports: [VrmMemberPicker],
  template: `
    <vrm-member-picker
      permissionArea="resident.groups"
      type="resident"
      [candidates]="candidates()"
      [events]="events"
      [groupName]="residentGroup().name"
      [loader]="loader"
    />
  `,
})
export default class VrmGroupMembersPicker {
  readonly residentGroup = input.required<ResidentGroup>();

  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  protected readonly events = {
    create: ResidentGroupMemberPickerActions.createResidentGroupMember,
    remove: ResidentGroupMemberPickerActions.deleteResidentGroupMember,
  };

  protected readonly candidates = computed(() => {
    const { id: residentGroupId } = this.residentGroup();
    // Finds a link by resident without searching the list for each person. A group without links
    // has no entry in the store, hence the empty list.
    const links = keyBy(this.members()[residentGroupId] ?? [], ({ residentId }) => residentId);
    // Former residents stay in the list, marked by `isActive`. `membership` is the id of the link,
    // not of the resident, and is undefined for someone outside the group.
    return this.residents().map((person) => ({
      person,
      isActive: person.statusId === 'active',
      membership: links[person.id]?.id,
      record: { residentGroupMember: { residentGroupId, residentId: person.id } },
    }));
  });

  /**
   * The group is read inside the function, because a required input can't be read while the fields
   * are initialized.
   */
  protected readonly loader = loader('members', () => {
    const query = { residentGroupId: this.residentGroup().id, $eager: { resident: true } };
    return ResidentGroupMemberPickerActions.getResidentGroupMembers({ params: { query } });
  });
}
