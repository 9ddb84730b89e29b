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
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';

/**
 * Selects the members of a group. Each switch is saved at once. Former residents are listed only while they are
 * members.
 */
@Component({
  selector: 'vrm-group-members-picker',
  imports: [VrmLinkSwitch, VrmLoadState, VrmModalFrame, VrmResidentAvatarComponent],
  template: `
    <vrm-modal-frame title="Manage Members" [subtitle]="residentGroup().name" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="loader.state() === 'ready'" [loader]="loader" />
      @if (loader.state() === 'ready') {
        @for (part of parts(); track part.title) {
          <h2>{{ part.title }}</h2>
          @for (resident of part.residents; track resident.id) {
            <vrm-link-switch
              permissionArea="resident.groups"
              [create]="actions.createResidentGroupMember"
              [link]="links()[resident.id]?.id"
              [record]="{ residentGroupMember: { residentGroupId: residentGroup().id, residentId: resident.id } }"
              [remove]="actions.deleteResidentGroupMember"
            >
              <vrm-resident-avatar [resident]="resident" />
            </vrm-link-switch>
          }
        }
      }
      <button frame-action type="button" class="button button-outline" (click)="frame.close()">Close</button>
    </vrm-modal-frame>
  `,
  styles: `
    h2 {
      padding: var(--vrm-4) var(--vrm-gutter) var(--vrm-1);
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      font-weight: 600;
    }
  `,
})
export default class VrmGroupMembersPicker {
  readonly residentGroup = input.required<ResidentGroup>();

  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectByGroup);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);
  protected readonly actions = ResidentGroupMemberPickerActions;
  protected readonly frame = inject(VerimoModal);

  /** By resident. */
  protected readonly links = computed(() =>
    keyBy(this.members()[this.residentGroup().id] ?? [], ({ residentId }) => residentId),
  );
  protected readonly parts = computed(() => {
    const all = this.residents();
    const links = this.links();
    return [
      { title: 'Active Residents', residents: all.filter(({ statusId }) => statusId === 'active') },
      { title: 'Inactive Residents', residents: all.filter(({ id, statusId }) => statusId !== 'active' && links[id]) },
    ].filter(({ residents }) => residents.length);
  });

  protected readonly loader = loader('members', () => {
    const query = { residentGroupId: this.residentGroup().id, $eager: { resident: true } };
    return ResidentGroupMemberPickerActions.getResidentGroupMembers({ params: { query } });
  });
}
