/*
 * Shows one staff member, chosen by the id in the URL, and starts each change to their record. The
 * loader fills the store, and the signals read the person, phones, roles and groups back from it,
 * so a change in the store shows without a reload. Larger edits open dialogs that are imported on
 * demand, while removals ask for confirmation and then dispatch an action directly. Private values
 * are masked here when the viewer lacks the permission for them.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { FacilityUserPhone } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { PermissionService } from '../../../store/session/permission.service';
import { fullName } from '../../../core/helpers/person-names';
import { RolePickerFormPageActions } from '../../../store/staff/roles';
import {
  FacilityUserDetailPageActions,
  FacilityUserPhonesSelectors,
  FacilityUsersSelectors,
} from '../../../store/staff/staff';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmGroupsCard } from '../../../ui/people/groups-card';
import { VrmPhoneItem } from '../../../ui/people/phone-item';
import { VrmProfileHead } from '../../../ui/people/profile-head';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { PersonNamePipe, YesOrNoPipe } from '../../../ui/pipes/text-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmPillComponent } from '../../../ui/states/pill';
import { StaffProfileSelectors } from './profile.selectors';

const events = FacilityUserDetailPageActions;
/**
 * Related records to load together with the person. The nested entries bring the groups and roles
 * themselves, without which `StaffProfileSelectors` would leave out a link whose target is not in
 * the store.
 */
const RECORDS = {
  facilityUserPhones: true,
  facilityUserGroupMembers: { facilityUserGroup: true },
  roles: { facilityRole: true },
};

/** Everything about a member of staff on one page, with buttons to edit each part. */
@Component({
  selector: 'vrm-facility-user-profile-page',
  imports: [
    LookupPipe,
    PersonNamePipe,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmGroupsCard,
    VrmIcon,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmItem,
    VrmList,
    VrmLoadState,
    VrmPage,
    VrmPermissionDirective,
    VrmPhoneItem,
    VrmPillComponent,
    VrmProfileHead,
    YesOrNoPipe,
  ],
  host: { class: 'ion-page' },
  templateUrl: './staff-profile.page.html',
  styleUrl: './staff-profile.page.css',
})
export default class StaffProfilePage {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  protected readonly user = this.store.selectSignal(FacilityUsersSelectors.selectFacilityUser);
  protected readonly supervisor = this.store.selectSignal(FacilityUsersSelectors.selectFacilityUserSupervisor);
  protected readonly phones = this.store.selectSignal(FacilityUserPhonesSelectors.selectFacilityUserPhones);
  protected readonly roles = this.store.selectSignal(StaffProfileSelectors.selectRoles);
  protected readonly groups = this.store.selectSignal(StaffProfileSelectors.selectGroups);

  protected readonly loader = loader('user', ({ params: { facilityUserId: id } }) => [
    events.fetchFacilityUser({ id: id!, params: { query: { $eager: RECORDS } } }),
    // live events about the roles of a person don't say what the roles are called, nor what they allow
    RolePickerFormPageActions.loadRoles({ params: { query: { $eager: { rolePermissions: true } } } }),
  ]);

  /**
   * Has to stay above `phoneOptions`, which reads it while the fields are being initialized.
   */
  protected readonly update = 'facilityUser.facilityUsers.update';
  /**
   * Asks the service on each call, so `day` works with the current permissions.
   */
  protected readonly mayViewPrivate = () => this.permissions.hasPermission('facilityUser.facilityUsers.viewPrivate');
  /** Stands for what the server sends only to users who may see it. */
  protected readonly MASK = '********';
  protected readonly phoneNumber = textFormatters.phoneNumber;
  protected readonly phoneOptions: readonly MenuOption<'edit' | 'delete'>[] = [
    { id: 'edit', label: 'Edit Phone', icon: 'pencil', permission: this.update },
    { id: 'delete', label: 'Delete Phone', icon: 'delete', danger: true, permission: this.update },
  ];
  private readonly name = computed(() => fullName(this.user()));

  /** 5/3/1980 */
  protected day(date: string | null) {
    // Comes before any look at the date, so a missing date is masked as well and the viewer cannot
    // tell whether one is stored.
    if (!this.mayViewPrivate()) return this.MASK;
    // A value that starts with an asterisk is already masked and is no date to format, so it is
    // shown as it came.
    return date?.startsWith('*') ? date : new UtcDatePipe().transform(date, 'L/d/yyyy');
  }

  /**
   * Passes the person as known now; the dialog itself follows later changes through the store.
   * `part` selects the fields.
   */
  protected edit(part: 'basic' | 'address') {
    return this.overlay.showModal(
      () => import('./edit-user.form'),
      { facilityUser: this.user(), part },
      { size: 'md' },
    );
  }

  /** Without a phone, new ones are added. */
  protected editPhone(phone?: FacilityUserPhone) {
    const load = () => import('./phone.forms');
    // The module has two named exports and no default, so the class is picked after loading. The
    // inputs below must match that choice: the edit form requires `phone`, the add form requires
    // `facilityUserId`.
    return this.overlay.showModal(
      () => load().then((forms) => (phone ? forms.VrmEditPhoneForm : forms.VrmAddPhoneForm)),
      phone ? { phone } : { facilityUserId: this.user()!.id },
    );
  }

  protected async deletePhone({ id, number }: FacilityUserPhone) {
    const question = html`Delete <b>${this.phoneNumber(number)}</b> from ${this.name()}'s phone numbers?`;
    // Nothing is dispatched unless the user confirms.
    if (await this.overlay.confirm(question, { title: 'Delete Phone?', danger: true }))
      this.store.dispatch(events.deleteFacilityUserPhone({ id }));
  }

  protected manageRoles() {
    return this.overlay.showModal(() => import('./role-picker.form'), { facilityUser: this.user() }, { size: 'sm' });
  }

  /**
   * There is no action for removing a single role, so the remaining list is sent as a whole, like
   * in the role picker.
   */
  protected async removeRole(role: { id: string; name: string }) {
    const question = html`${this.name()} will lose access to what the role <b>${role.name}</b> permits.`;
    if (!(await this.overlay.confirm(question, { title: 'Remove Role?', danger: true }))) return;
    // Read after the confirmation, so roles that changed while the question was open are counted.
    const held = this.roles().map(({ id }) => id);
    // With A, B and C held, removing B sends A and C as `roleIds`, and all three as `$was`.
    const roleIds = held.filter((id) => id !== role.id);
    const params = { query: { $was: { roleIds: held } } };
    this.store.dispatch(events.updateFacilityUserRoles({ id: this.user()!.id, roleIds, params }));
  }

  protected manageGroups() {
    return this.overlay.showModal(
      () => import('../groups/user-groups.picker'),
      { facilityUser: this.user() },
      { size: 'sm' },
    );
  }

  /**
   * The `id` is that of the membership, not of the group, so the action deletes the link and the
   * group itself remains.
   */
  protected async leaveGroup({ id, name }: { id: string; name: string }) {
    const question = html`Remove ${this.name()} from the group <b>${name}</b>?`;
    if (await this.overlay.confirm(question, { title: 'Leave Group?' }))
      this.store.dispatch(events.deleteFacilityUserGroupMember({ id }));
  }

  /**
   * No field of the record changes, hence the empty `changes`. The picture travels as an action in
   * the query of an ordinary update.
   */
  protected savePicture(imageUrl: string) {
    const query = { $actions: [{ uploadProfilePicture: { imageUrl } }] };
    this.store.dispatch(events.updateFacilityUser({ id: this.user()!.id, changes: {}, params: { query } }));
  }
}
