/*
 * Shows a switch for each group of the facility, by which one resident joins or leaves it. A
 * switch is on if the store has a link between the resident and that group. It receives the id of
 * that link, the record for a new one and the two actions to create or remove it. There is no
 * submit step, so Done merely closes the modal. The placeholder for a facility without groups
 * waits for the loader to be ready, so that it doesn't appear while groups are still on their way.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import { PermissionService } from '../../../store/session/permission.service';
import {
  ResidentGroupMembersSelectors,
  ResidentGroupPickerFormPageActions,
  ResidentGroupsSelectors,
} from '../../../store/residents/resident-groups';
import { keyBy } from '../../../store/shared/selector-helpers';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { groupTitle } from './group-title';

/** Selects a resident's groups. Each switch is saved at once. */
@Component({
  selector: 'vrm-resident-groups-picker',
  imports: [VrmLinkSwitch, VrmLoadState, VrmModalFrame, VrmPlaceholder],
  template: `
    <vrm-modal-frame title="Manage Group Memberships" [residentId]="residentId()" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="groups().length > 0" [loader]="loader" />
      @for (group of groups(); track group.id) {
        <vrm-link-switch
          permissionArea="resident.groups"
          [create]="actions.createResidentGroupMember"
          [link]="links()[group.id]?.id"
          [record]="{ residentGroupMember: { residentId: residentId(), residentGroupId: group.id } }"
          [remove]="actions.deleteResidentGroupMember"
        >
          {{ titleOf(group.name) }}
        </vrm-link-switch>
      } @empty {
        @if (loader.state() === 'ready') {
          <vrm-placeholder icon="account-group-outline" title="This facility has no resident groups">
            @if (canCreate()) {
              Create a group on the Resident Group Page found on the Residents Tab
            }
          </vrm-placeholder>
        }
      }
      <button frame-action type="button" class="button button-main" (click)="frame.close()">Done</button>
    </vrm-modal-frame>
  `,
})
export default class VrmResidentGroupsPicker {
  readonly residentId = input.required<string>();

  private readonly authorization = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly members = this.store.selectSignal(ResidentGroupMembersSelectors.selectAll);
  protected readonly actions = ResidentGroupPickerFormPageActions;
  /**
   * Templates reach only members of the class, so the imported function needs a field here.
   */
  protected readonly titleOf = groupTitle;
  protected readonly frame = inject(VerimoModal);
  protected readonly groups = this.store.selectSignal(ResidentGroupsSelectors.selectAll);

  /** By group. */
  protected readonly links = computed(() => {
    // The store holds the links of other residents, too. Without this filter, someone else's link
    // to the same group could take the place of this resident's, and switching off would remove
    // the wrong membership.
    const theirs = this.members().filter(({ residentId }) => residentId === this.residentId());
    // Example: a link m1 from this resident to group g2 gives an entry g2, so the switch of g2
    // gets m1. A group without an entry passes undefined, which means not a member.
    return keyBy(theirs, ({ residentGroupId }) => residentGroupId);
  });
  /**
   * Decides about the hint in the placeholder. How to create a group is explained just to those
   * who may do it.
   */
  protected readonly canCreate = computed(() => this.authorization.hasPermission('resident.groups.create'));
  /**
   * One request asks for the groups and their members, as the switches need both: the groups for
   * the rows and the links for their state.
   */
  protected readonly loader = loader('resident groups', () =>
    ResidentGroupPickerFormPageActions.getResidentGroups({ params: { query: { $eager: { members: true } } } }),
  );
}
