import { Component, computed, inject, input, OnInit } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResidentGroup } from '../../../data/entities/records';
import { ResidentGroupMembersSelectors, ResidentGroupPickerActions } from '../../../store/residents/resident-groups';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmIcon } from '../../../ui/components/icon';
import { textarea, fields, slot, text } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';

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
  imports: [VrmFormModal, VrmIcon, VrmFormTemplate, VrmResidentAvatarComponent],
  template: `
    <vrm-form-modal [form]="form" [record]="residentGroup()">
      <ng-template vrmFormTemplate="members">
        @if (residentGroup()) {
          <div class="section-head">
            <h2>Group Members</h2>
            <button type="button" class="icon-button" aria-label="Manage members" (click)="manage()">
              <vrm-icon name="account-multiple-check" />
            </button>
          </div>
          <ul class="card rows">
            @for (resident of members(); track resident.id) {
              <li><vrm-resident-avatar [resident]="resident" /></li>
            } @empty {
              <li class="placeholder">
                <h3>This group has no members!</h3>
                <p>Tap the <vrm-icon name="account-multiple-check" /> button to add members to this group.</p>
              </li>
            }
          </ul>
        }
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    p vrm-icon {
      vertical-align: -6px;
    }
  `,
})
export class VrmResidentGroupForm implements OnInit {
  readonly residentGroup = input<ResidentGroup>();

  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly links = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  protected readonly form = form;
  protected readonly members = computed(() => {
    const ids = new Set(this.links()[this.residentGroup()?.id ?? '']?.map(({ residentId }) => residentId));
    return this.residents().filter(({ id }) => ids.has(id));
  });

  ngOnInit() {
    const residentGroupId = this.residentGroup()?.id;
    if (!residentGroupId) return;
    const query = { residentGroupId, $eager: { resident: true } };
    this.store.dispatch(ResidentGroupPickerActions.getResidentGroupMembers({ params: { query } }));
  }

  protected manage() {
    return this.overlay.showModal(
      () => import('./group-members.picker').then(({ VrmGroupMembersPicker }) => VrmGroupMembersPicker),
      { residentGroup: this.residentGroup() },
      { size: 'sm' },
    );
  }
}
