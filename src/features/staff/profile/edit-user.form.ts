/*
 * Builds the dialog that edits one part of a staff record, the basic information or the address,
 * and sends the changes as a store action. `form` picks the part once, when the template first
 * reads it, while `stored` stays live and feeds the record, the email lock and the hints. For the
 * basic part, `cleanUp` is the hook before saving: it decides whether to ask a question and which
 * actions go along with the request. The permissions of the viewer decide which fields exist, and
 * the state of the invitation decides whether the email can be edited.
 */
import { Component, computed, inject, input, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { hasLeft } from '../../../core/helpers/has-left';
import { lookups } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import type { FacilityUser } from '../../../data/entities/records';
import { PermissionService } from '../../../store/session/permission.service';
import { fullName } from '../../../core/helpers/person-names';
import { FacilityUserRolesSelectors } from '../../../store/staff/roles';
import {
  EditFacilityUserAddressFormActions,
  EditFacilityUserFormActions,
  FacilityUsersSelectors,
} from '../../../store/staff/staff';
import { ssnMask } from '../../../ui/controls/masks';
import { address } from '../../../ui/forms/address';
import {
  calendarDate,
  checkbox,
  choice,
  email,
  fields,
  note,
  section,
  select,
  staffMember,
  text,
} from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm, Save } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { alertsOnlyFor } from '../../facility/public/alerts-only-for';
import { beyondMine } from './giving';

const common = {
  submit: 'Update',
  permissionArea: 'facilityUser.facilityUsers',
  invalid: 'Fix the validation errors for the fields marked in red, then resubmit the form.',
} as const;

/** What can be cleaned up when somebody leaves, by the server's names. */
const CLEANUP = [
  { value: 'removeFromAllGroups', label: 'Remove from all groups', selected: true },
  { value: 'removeAcknowledgements', label: 'Remove from unread announcements', selected: true },
];

const optional = { defaultValue: null, half: true } as const;

/** Changes a part of the record of a member of staff. */
@Component({
  selector: 'vrm-edit-facility-user-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [record]="stored()" />',
})
export default class VrmEditFacilityUserForm {
  readonly facilityUser = input.required<FacilityUser>();
  /**
   * Read once inside `untracked`, so changing this input later does not swap the fields of an open
   * form.
   */
  readonly part = input.required<'basic' | 'address'>();

  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  /**
   * May be undefined, so the checks below use `?.` and then treat the viewer as somebody who is no
   * owner.
   */
  private readonly me = this.store.selectSignal(FacilityUsersSelectors.selectFacilityUserInSession);
  private readonly users = this.store.selectSignal(FacilityUsersSelectors.selectEntities);
  /** Follows what colleagues change in the meantime. */
  protected readonly stored = computed(() => this.users()[this.facilityUser().id] ?? this.facilityUser());
  private readonly alertsOnlyFor = alertsOnlyFor();
  /**
   * `beyondMine` calls `inject`, so it has to run here, while the component is being created. The
   * function it returns can be called at any time.
   */
  private readonly isBeyondMine = beyondMine();
  private readonly roles = this.store.selectSignal(FacilityUserRolesSelectors.selectAll);
  /** Whoever opens an invitation gets the roles that wait for it. So its address is as hard to change as these. */
  private readonly isInvitedToMore = computed(() => {
    const { id, isPendingSignup, isOwner } = this.stored();
    const own = this.roles().filter(({ facilityUserId }) => facilityUserId === id);
    // Only a pending signup can lock the address. An invited owner locks it for a viewer who is no
    // owner, without a look at the roles; otherwise one role beyond the viewer's own is enough.
    // With two roles of which one is beyond, `some` gives true; once the person has signed up, the
    // result is false whatever the roles.
    return isPendingSignup && ((isOwner && !this.me()?.isOwner) || own.some(({ roleId }) => this.isBeyondMine(roleId)));
  });
  private readonly loginHint = computed(() => {
    const { userId, isPendingSignup } = this.stored();
    // Tested before `userId`, so a pending person gets this text even if a login is already
    // linked.
    if (isPendingSignup) return 'A new address gets an invitation, and the earlier one ends.';
    return userId
      ? 'The login keeps its email address. If a wrong person has it, terminate them and invite the right one.'
      : '';
  });
  /** Keeps its fields while it is open, whatever happens to the permissions of its user. */
  protected readonly form = computed(() =>
    untracked(() => ({
      ...(this.part() === 'basic' ? this.basic() : this.address),
      subtitle: fullName(this.facilityUser()),
    })),
  );

  /**
   * Depends on no input or permission, so a field can hold it. `form` stands above it but runs
   * only when first read, after this field has been set.
   */
  private readonly address = recordForm<FacilityUser>({
    ...common,
    title: 'Edit User Address',
    fields: fields<FacilityUser>({
      address1: text('Address', { defaultValue: null }),
      address2: text('Address 2', { defaultValue: null }),
      city: address.city!,
      state: address.state!,
      postalCode: address.postalCode!,
    }),
    update: EditFacilityUserAddressFormActions.updateFacilityUser,
  });

  /**
   * A method rather than a field like `address`, because it reads `facilityUser`, a required input
   * that has no value yet while the fields of the class are initialized.
   */
  private basic() {
    const isPrivate = this.permissions.hasPermission('facilityUser.facilityUsers.viewPrivate');
    // Owners get the checkbox for others but not for themselves, so they cannot give up their own
    // ownership here.
    const isOwner = !!this.me()?.isOwner && this.me()?.id !== this.facilityUser().id;
    return recordForm<FacilityUser>({
      ...common,
      title: 'Edit User Info',
      fields: fields<FacilityUser>(
        section('Basic Information'),
        {
          firstName: text('First Name', { required: true, half: true }),
          middleName: text('Middle Name', optional),
          lastName: text('Last Name', { required: true, half: true }),
          displayName: text('Display Name', optional),
          email: email('Email', {
            defaultValue: null,
            // The lock and the hint are passed as functions over signals, so they can follow the
            // invitation and the roles although the form itself is built only once.
            disabledWhen: () => this.isInvitedToMore(),
            hint: () => (this.isInvitedToMore() ? 'Invited to roles that allow more than your own' : this.loginHint()),
          }),
        },
        section('Employee Information'),
        {
          jobTitle: text('Job Title', optional),
          statusId: select('Status', lookups.facilityUserStatuses, { half: true }),
          ...(isPrivate && { licensingId: text('Licensing #', optional) }),
          employmentStatus: select('Employment Status', lookups.employmentStatuses, { required: true, half: true }),
          supervisorId: staffMember('Supervisor'),
        },
        section('Additional Information'),
        {
          ...(isPrivate && {
            hireDate: calendarDate('Hire Date', { half: true }),
            birthDate: calendarDate('Birth Date', { latest: nowText, keepsStored: true, half: true }),
          }),
          genderId: choice('Gender', lookups.genders),
          ...(isPrivate && { ssn: text('SSN', { defaultValue: null, mask: ssnMask }) }),
        },
        ...(isOwner
          ? [
              section<FacilityUser>('Owner Status'),
              { isOwner: checkbox<FacilityUser>('Is Owner') },
              note<FacilityUser>(
                'Owners have full access to the facility and can edit, create, or remove other owners.',
                { tone: 'warning' },
              ),
            ]
          : []),
      ),
      beforeSave: (save) => this.cleanUp(save),
      update: EditFacilityUserFormActions.updateFacilityUser,
    });
  }

  /**
   * Gives true when there is nothing to add, false when the prompt yields no answer, and otherwise
   * an object whose `query` carries the extra actions.
   */
  private async cleanUp({ changes: { employmentStatus = 'active', email }, record }: Save<FacilityUser>) {
    // The default covers a save that leaves the status alone: changing only the job title counts
    // as 'active' and asks nothing.
    if (employmentStatus === 'active') {
      // An invitation goes out only for a new, non-empty address of a pending person whose status
      // is not among those in `hasLeft`.
      const isInvited = !!email && this.stored().isPendingSignup && !hasLeft.includes(record.employmentStatus);
      return isInvited ? { query: { $actions: [{ sendInviteEmail: true }] } } : true;
    }
    // Reached for each changed status other than 'active', also when the person moves from one
    // such status to another.
    const chosen = await this.overlay.prompt<string[]>({
      title: 'Further Action Required',
      message:
        this.alertsOnlyFor(this.stored().id) +
        '<p>Select the cleanup actions that you want Verimo to perform as part of changing the employment status to an ' +
        'inactive state.</p>',
      config: { type: 'checkbox', options: CLEANUP },
      submitText: 'Ok',
    });
    // Both options checked become one action, `{ removeFromAllGroups: true,
    // removeAcknowledgements: true }`. An empty list is truthy, so unchecking both still goes on,
    // with an empty action.
    return chosen ? { query: { $actions: [Object.fromEntries(chosen.map((name) => [name, true]))] } } : false;
  }
}
