/*
 * Collects the data of a new staff member and checks the email address before anything is created.
 * Whenever the focus leaves a field, `lookUp` asks the server about a new address and `fill`
 * enters the names it returns. On saving, `mayCreate` repeats the search and puts its questions to
 * the user, and what it finds in `participant` decides between creating a user and converting an
 * existing record. The maps and addresses kept in the class let these steps recognize what was
 * already asked, filled or refused.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { hasLeft } from '../../../core/helpers/has-left';
import { lookups } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import type { FacilityUser, PhoneDetails } from '../../../data/entities/records';
import { classOf } from '../../../data/server/service';
import { PermissionService } from '../../../store/session/permission.service';
import { fullName } from '../../../core/helpers/person-names';
import { RolesSelectors } from '../../../store/staff/roles';
import { FacilityUsersSelectors, KnownPerson, NewFacilityUserModalActions } from '../../../store/staff/staff';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { ssnMask } from '../../../ui/controls/masks';
import { address } from '../../../ui/forms/address';
import {
  calendarDate,
  choice,
  email,
  fields,
  hidden,
  section,
  select,
  slot,
  staffMember,
  text,
} from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { phones } from '../../../ui/forms/phones';
import { recordForm } from '../../../ui/forms/record-form';
import { emailAddress } from '../../../ui/forms/rules';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../../ui/states/callout';

/**
 * Phones and role ids are edited in the same form, but `create` takes them out of the user record
 * and sends them beside it.
 */
interface NewUser extends FacilityUser {
  phones: PhoneDetails[];
  roleIds: string[];
}
/**
 * The general reason, used when no former colleague explains why the address is in use.
 */
const TAKEN = 'Email already in use for this facility';
/**
 * The fields that a lookup may fill. `fill` and `filled` work on these alone.
 */
type Names = Pick<NewUser, 'firstName' | 'middleName' | 'lastName' | 'displayName'>;

/** Adds somebody to the staff and invites them by email. */
@Component({
  selector: 'vrm-new-facility-user-form-page',
  imports: [VrmCalloutComponent, VrmFormModal, VrmFormTemplate, VrmIcon],
  template: `
    <vrm-form-modal [form]="form" (focusout)="lookUp()">
      <ng-template vrmFormTemplate="roles" let-record="record">
        @if (record.roleIds.length) {
          <ul class="card rows">
            @for (role of rolesOf(record); track role.id) {
              <li><vrm-icon name="shield-account" />{{ role.name || 'Untitled Role' }}</li>
            }
          </ul>
        } @else {
          <vrm-callout type="warning">
            No roles have been assigned to this user. We highly recommend assigning their roles here. If this is not
            possible at this time you can always assign roles later from their profile page.
          </vrm-callout>
        }
        <button type="button" class="button button-outline" (click)="chooseRoles()">Manage Roles</button>
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    .button {
      margin-top: var(--vrm-4);
    }
  `,
})
export default class VrmNewFacilityUserForm {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly allRoles = this.store.selectSignal(RolesSelectors.selectAll);
  private readonly people = this.store.selectSignal(FacilityUsersSelectors.selectEntities);
  private readonly frame = viewChild.required<VrmFormModal<NewUser>>(VrmFormModal);
  /**
   * A function and not a value, since the view query has no result while the class is being built.
   */
  private readonly draft = () => this.frame().draft;
  /** The server doesn't store these fields for users who may not see them. */
  private readonly isPrivate = inject(PermissionService).hasPermission('facilityUser.facilityUsers.viewPrivate');
  /** Addresses that can't be used, with the reason. */
  private readonly taken = signal<Readonly<Record<string, string>>>({});
  /** A relative, for example, who has the address already and was only invited to sign documents. */
  private participant?: FacilityUser;
  private lookedUp = '';
  /** The address of a user who may have been created, although the response was lost. */
  private unconfirmed?: string;
  /** Names that came with an address and not from the user. They leave with it. */
  private filled: Partial<Names> = {};

  /**
   * Private fields are spread in only with the permission; without it the spread of `false` adds
   * nothing and the form lacks them entirely. The email rule reads `taken`, so a refused address
   * gets its reason as a validation message.
   */
  protected readonly form = recordForm<NewUser>({
    title: 'Add New User',
    submit: 'Create & Invite',
    fields: fields<NewUser>(
      section('Email'),
      {
        email: email('Email Address', {
          required: true,
          rule: [emailAddress, (value) => this.taken()[value.trim().toLowerCase()]],
        }),
      },
      section('Employee Information'),
      {
        firstName: text('First Name', { required: true, half: true }),
        middleName: text('Middle Name', { defaultValue: null, half: true }),
        lastName: text('Last Name', { required: true, half: true }),
        displayName: text('Display Name', { defaultValue: null, half: true }),
        genderId: choice('Gender', lookups.genders),
        ...(this.isPrivate && {
          birthDate: calendarDate('Birth Date', { latest: nowText, half: true }),
          ssn: text('SSN', { defaultValue: null, mask: ssnMask, half: true }),
        }),
      },
      section('Phone Information'),
      {
        phones: phones({
          type: select('Type', lookups.phoneTypes, { required: true, defaultValue: 'work', half: true }),
        }),
      },
      section('Address Information'),
      address,
      section('Employment Information'),
      {
        jobTitle: text('Job Title', { defaultValue: null, half: true }),
        ...(this.isPrivate && {
          hireDate: calendarDate('Hire Date', { half: true }),
          licensingId: text('Licensing ID', { defaultValue: null, half: true }),
        }),
        employmentStatus: select('Employment Status', lookups.employmentStatuses, {
          required: true,
          defaultValue: 'active',
          half: true,
        }),
        supervisorId: staffMember('Supervisor'),
      },
      section('Roles'),
      { roleIds: hidden<string[], NewUser>([]) },
      slot('roles'),
    ),
    permissionArea: 'facilityUser.facilityUsers',
    saving: 'Creating new user...',
    saved: 'Created successfully!',
    request: {
      errorMessages: { title: 'Create Facility User Failed' },
      // Only after a timeout is it unclear whether the user exists. The address is remembered so
      // that the next attempt isn't stopped by the very record that this one may have created.
      onError: (error) => void (classOf(error) === 'timeout' && (this.unconfirmed = this.address())),
    },
    invalid: 'Fix the validation errors for the fields marked in red, then resubmit the form.',
    beforeSave: ({ record }) => this.mayCreate(record),
    // Relies on `mayCreate` having set `participant` for the current address. With one, their
    // existing record is turned into a staff record by its id; otherwise a new one is created.
    create: ({ phones, roleIds, ...facilityUser }, params) => {
      const event = { facilityUser, phones, roleIds, params };
      return this.participant
        ? NewFacilityUserModalActions.hireDocumentParticipant({ id: this.participant.id, ...event })
        : NewFacilityUserModalActions.createFacilityUser(event);
    },
  });

  /**
   * The roles appear in the order of the store. An id whose role hasn't been loaded shows no row,
   * but it remains selected.
   */
  protected rolesOf({ roleIds }: NewUser) {
    return this.allRoles().filter(({ id }) => roleIds.includes(id));
  }

  protected async chooseRoles() {
    const { roleIds } = this.draft().record();
    const load = () => import('../profile/role-picker.form');
    const chosen = await this.overlay.showModal<Pick<NewUser, 'roleIds'>>(load, { roleIds }, { size: 'sm' });
    // Closing the dialog without a choice leaves the roles as they were, while an empty selection
    // is a choice and clears them.
    if (chosen) this.draft().set({ roleIds: chosen.roleIds });
  }

  /** Fills in the names of a person who works in another facility, or was invited to sign documents. */
  protected async lookUp() {
    const address = this.address();
    // The focus leaves a field many times while the form is filled in, so an address that was just
    // looked up, is empty or breaks the email rule causes no request.
    if (address === this.lookedUp || !address || emailAddress(address, {})) return;
    // Set before the request, so that moving through other fields during the wait doesn't send it
    // again.
    this.lookedUp = address;
    const person = await this.find(address);
    // the user has gone on to another address
    if (address !== this.address()) return;
    // For a refused address the names are withdrawn instead of filled: passing nobody empties the
    // fields that an earlier address had filled.
    this.fill(this.taken()[address] ? undefined : person);
  }

  /** What the user has typed stays, also while the answer was on its way. */
  private fill(person?: KnownPerson) {
    const record = this.draft().record();
    // A field may be overwritten if it is empty or still holds what was filled in. After `Ann` was
    // filled, `Ann` is free, but `Anna` belongs to the user and stays.
    const isFree = (name: keyof Names) => !record[name] || record[name] === this.filled[name];
    // A display name is offered only if first and last name both come from the lookup. Otherwise
    // it could name somebody other than the name typed beside it.
    const isSame = isFree('firstName') && isFree('lastName');
    // Holds just the fields that were free this time. One that the user has taken over drops out
    // and so isn't treated as filled later.
    this.filled = {
      ...(isFree('firstName') && { firstName: person?.firstName ?? '' }),
      ...(isFree('middleName') && { middleName: person?.middleName ?? null }),
      ...(isFree('lastName') && { lastName: person?.lastName ?? '' }),
      ...(isFree('displayName') && { displayName: (isSame && fullName(person)) || null }),
    };
    // whoever is about to type a name replaces the one that arrives
    const field = document.activeElement;
    // The emptiness is checked before the draft changes, but the selection has to wait for the
    // timeout, when the new value can be in the input. Typing then replaces the selected text
    // instead of adding to it.
    if (field instanceof HTMLInputElement && !field.value)
      setTimeout(() => Object.values(this.filled).includes(field.value) && field.select());
    this.draft().set(this.filled);
  }

  /**
   * Lower case makes the comparisons with `lookedUp` and `unconfirmed` and the keys of `taken`
   * independent of how the address was typed.
   */
  private address() {
    return this.draft().record().email?.toLowerCase() ?? '';
  }

  /**
   * Returns the person and, as a side effect, records why an address can't be used. If the request
   * fails, the reply is missing and the address counts as unknown, so a failed lookup doesn't
   * block the form.
   */
  private async find(email: string) {
    const done = await this.send((params) => NewFacilityUserModalActions.findUserByEmail({ email, params }), {
      errorMessages: { skip: true }, // the server checks the address again when the user is created
    });
    const [person] = (done?.reply ?? []) as KnownPerson[];
    const members = this.membersOf(person);
    // A member may be `undefined` here, when the store has no record for the id. Without the
    // guard, reading the status would fail.
    const former = members.find((member) => member && hasLeft.includes(member.employmentStatus));
    const reason = former
      ? `${fullName(former)} worked here before. Find them with the filter of the user list, and set their status to Active.`
      : TAKEN;
    // An id without a loaded record still counts as a member and makes the address taken. A
    // document participant is the exception, since their record can be converted. Entries remain
    // while the form is open.
    if (members.length && !this.participantOf(person)) this.taken.update((taken) => ({ ...taken, [email]: reason }));
    return person;
  }

  /**
   * Translates the person's user ids into the records in the store. Missing records keep their
   * place as `undefined`, and `find` depends on that for its count.
   */
  private membersOf(person?: KnownPerson) {
    return person?.facilityUsers.map(({ id }) => this.people()[id]) ?? [];
  }

  private participantOf(person?: KnownPerson) {
    return this.membersOf(person).find((member) => member?.userTypeId === 'documentParticipant');
  }

  /**
   * Runs before each save, and the order is deliberate: refuse a taken address first, then ask
   * about an existing record, and ask about missing roles last. The first refusal ends the
   * attempt.
   */
  private async mayCreate({ roleIds }: NewUser) {
    const address = this.address();
    // `participant` keeps its value from the earlier attempt, so the repeated request takes the
    // same path as the one that timed out.
    if (address === this.unconfirmed) return true; // the server knows whether this is the same user
    // Assigned even when nobody is found, so that a participant of a previously entered address
    // isn't converted by mistake.
    this.participant = this.participantOf(await this.find(address));
    const taken = this.taken()[address];
    if (taken) {
      // Saving may come before the lookup has marked the field, so the reason is also shown as a
      // toast.
      void this.overlay.showToast('failure', taken);
      return false;
    }
    const known = html`${fullName(this.participant)} was invited to sign documents with this address.`;
    const offer = `${known} Make their record a staff record?`;
    // The question appears only if a participant was found; without one the check passes and the
    // roles are next.
    if (!(await this.overlay.confirmWhen(!!this.participant, offer, { title: 'Already Known Here' }))) return false;
    const message =
      "You haven't assigned any roles to this user. Their ability to do anything in the app will be limited until you do.";
    return this.overlay.confirmWhen(!roleIds.length, message, { title: 'Continue without roles?' });
  }
}
