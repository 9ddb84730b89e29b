/*
 * Lets the user tick roles and staff and returns the result as typed recipients. Both checkbox
 * groups write to the same `chosen` list of ids, which starts from the recipients passed in.
 * `save` turns these ids back into recipients by matching them against the listed roles and users,
 * plus roles that may still be loading. Cancelling closes the modal without a value, so the caller
 * can tell it from saving an empty choice.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { Loader } from '../../../data/loading/loader';
import { staffName } from '../../../core/helpers/person-names';
import { RolesSelectors } from '../../../store/staff/roles';
import { FacilityUsersSelectors } from '../../../store/staff/staff';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmCheckboxGroupControl } from '../../../ui/controls/checkbox-group';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import type { AlertRecipient } from './alert-setting';

/** Chooses roles and staff. Closes with all of them. */
@Component({
  selector: 'vrm-alert-recipients-picker',
  imports: [VrmAvatarComponent, VrmCheckboxGroupControl, VrmIcon, VrmLoadState, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Notification Recipients" (closeClicked)="shown.close()">
      <div class="column">
        <vrm-load-state [hasRecords]="roles().length > 0" [loader]="loader()" />
        <vrm-checkbox-group label="Roles" [list]="roles()" [short]="true" [(value)]="chosen">
          <ng-template #start><vrm-icon name="shield-account" /></ng-template>
        </vrm-checkbox-group>
        <vrm-checkbox-group label="Users" [list]="users()" [short]="true" [(value)]="chosen">
          <ng-template #start let-user><vrm-avatar size="32" [of]="user.person" /></ng-template>
        </vrm-checkbox-group>
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Cancel</button>
      <button frame-action type="button" class="button button-main" (click)="save()">Save</button>
    </vrm-modal-frame>
  `,
  styles: `
    .column {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-6);
    }
  `,
})
export default class VrmAlertRecipientsPicker {
  /**
   * The selection as it was on opening. `chosen` starts from it and would start over if a new
   * array came in, and `save` needs it for the types of roles that aren't listed.
   */
  readonly recipients = input.required<readonly AlertRecipient[]>();
  /** Loads the roles. */
  readonly loader = input.required<Loader>();

  private readonly store = inject(Store);
  /**
   * A dictionary by id, whose values are typed as possibly undefined. That is why the code below
   * asserts each person.
   */
  private readonly staff = this.store.selectSignal(FacilityUsersSelectors.selectEntities);
  /**
   * Typed with the result, so that `close` takes either a list of recipients or nothing.
   */
  protected readonly shown = inject<VerimoModal<readonly AlertRecipient[]>>(VerimoModal);
  /**
   * Read again in `save`, so roles that arrive while the modal is open count as listed.
   */
  protected readonly roles = this.store.selectSignal(RolesSelectors.selectAll);
  /**
   * Offers active staff except document participants, sorted by the name as displayed. `person` is
   * kept on each entry for the avatar. Someone who stops being active drops out of this list,
   * though the id may remain in `chosen`.
   */
  protected readonly users = computed(() =>
    Object.values(this.staff())
      .filter((person) => person!.employmentStatus === 'active' && person!.userTypeId !== 'documentParticipant')
      .map((person) => ({ id: person!.id, name: staffName(person!), isName: true, person }))
      .toSorted((a, b) => a.name.localeCompare(b.name)),
  );
  /** Ids of roles and staff. Kept apart from what is listed: a role may still be loading. */
  protected readonly chosen = linkedSignal<string[]>(() => this.recipients().map(({ id }) => id));

  /**
   * The ids in `chosen` carry no type, so the result is collected from lists that know whether an
   * id is a role or a user. The order is roles, then users, then roles not yet loaded, whatever
   * the order of ticking.
   */
  protected save() {
    // A set, because each candidate below is looked up in it once.
    const chosen = new Set(this.chosen());
    const listed = [
      ...this.roles().map(({ id }): AlertRecipient => ({ id, type: 'role' })),
      ...this.users().map(({ id }): AlertRecipient => ({ id, type: 'user' })),
    ];
    // who has left and roles that were deleted can't be unchecked, so they go with the next change
    const mayExist = ({ id, type }: AlertRecipient) =>
      type === 'role' && !this.loader().isComplete() && !listed.some((one) => one.id === id);
    // Suppose the recipients were role r1 and user u1, and neither is listed. While the loader is
    // incomplete, r1 is kept, because it may just not have arrived; u1 is dropped. Once loading is
    // complete, both go. Leaving out this part would silently remove roles when someone saves
    // early. Listed roles are excluded by `mayExist`, so none appears twice.
    const all = [...listed, ...this.recipients().filter(mayExist)];
    // Applies to the kept roles as well: one that is no longer in `chosen` isn't returned.
    this.shown.close(all.filter(({ id }) => chosen.has(id)));
  }
}
