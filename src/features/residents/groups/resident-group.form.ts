/*
 * Shows the modal form for a resident group and, once the group is saved, the people in it. The
 * record form handles name and description. The members fill a slot in that form and are computed
 * from the store, where the links of the group are matched with the residents. Changing them
 * happens in a second modal, which works on the same links, so nothing has to be handed back.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResidentGroup } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { ResidentGroupMembersSelectors, ResidentGroupPickerActions } from '../../../store/residents/resident-groups';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { textarea, fields, slot, text } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmGroupMembers } from '../../../ui/people/group-members';

/**
 * Built once for the module, as nothing in it depends on an input. The slot name "members" must
 * match the `vrmFormTemplate` in the template below, which supplies its content.
 */
const form = recordForm<ResidentGroup>({
  title: ['New Resident Group', 'Edit Resident Group'],
  fields: fields<ResidentGroup>(
    { name: text('Group Name', { required: true }), description: textarea('Description') },
    slot('members'),
  ),
  permissionArea: 'resident.groups',
  saving: ['Creating resident group...', 'Updating resident group...'],
  saved: ['Resident group created successfully', 'Resident group updated successfully'],
  create: (residentGroup, params) => ResidentGroupPickerActions.createResidentGroup({ residentGroup, params }),
  update: ResidentGroupPickerActions.updateResidentGroup,
});

/** Name and description of a group. For a saved group also its members, who are saved separately. */
@Component({
  selector: 'vrm-resident-group-form',
  imports: [VrmFormModal, VrmFormTemplate, VrmGroupMembers],
  template: `
    <vrm-form-modal [form]="form" [record]="residentGroup()">
      <ng-template vrmFormTemplate="members">
        @if (residentGroup()) {
          <vrm-group-members type="resident" [loader]="loader" [people]="members()" (manageClicked)="manage()" />
        }
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmResidentGroupForm {
  /**
   * Absent while a new group is being created. The template then leaves out the members, as there
   * is no id yet that a link could point to.
   */
  readonly residentGroup = input<ResidentGroup>();

  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly links = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  protected readonly form = form;
  protected readonly members = computed(() => {
    // An unsaved group has no links. The set is then made from undefined, which gives an empty set
    // and so an empty list.
    const ids = new Set(this.links()[this.residentGroup()?.id ?? '']?.map(({ residentId }) => residentId));
    // Goes through the residents, so they keep the order of the store, and a link whose resident
    // isn't loaded shows nobody.
    return this.residents().filter(({ id }) => ids.has(id));
  });

  protected readonly loader = loader('members', () => {
    const residentGroupId = this.residentGroup()?.id;
    // Nothing to request before the group has an id.
    if (!residentGroupId) return [];
    const query = { residentGroupId, $eager: { resident: true } };
    return ResidentGroupPickerActions.getResidentGroupMembers({ params: { query } });
  });

  /**
   * The picker is imported when it is first needed. It isn't told about this form: `members`
   * recomputes when the links in the store change.
   */
  protected manage() {
    return this.overlay.showModal(
      () => import('./group-members.picker'),
      { residentGroup: this.residentGroup() },
      { size: 'sm' },
    );
  }
}
