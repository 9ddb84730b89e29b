/*
 * Joins staff with their roles, phones and groups for the screens, and declares the events that
 * change them. The selectors start either from the person in the URL or from all staff of the
 * current facility. On the way to the server, several events pass through a `prepare` function,
 * which turns what a form submits into a record change plus `$actions` in the query. Roles, first
 * phones and invitations travel that way, in the same request as the person.
 */
import { createSelector } from '@ngrx/store';
import { LookupId } from '../../core/lookups/lookups';
import { FacilityUser, FacilityUserPhone, PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import type { RequestParams } from '../../data/requests/requests';
import { ask, paramsProps, pageEvents, pageEvent, New, ById } from '../../data/requests/page-events';
import { UserSelectors } from '../../data/session/user.state';
import { selectByParam, selectAllByParam } from '../shared/route-selectors';
import { staffName } from '../../core/helpers/person-names';
import { viewOf } from '../shared/selector-helpers';

const users = entitySelectors('facilityUsers');
const members = entitySelectors('facilityUserGroupMembers');
const phones = entitySelectors('facilityUserPhones');
const roleLinks = entitySelectors('facilityUserRoles');

/**
 * `selectFacilityUserSupervisor` follows the `supervisorId` of this person within the same
 * entities, so a supervisor who is not loaded gives undefined.
 */
const selectFacilityUser = selectByParam(users.selectEntities, 'facilityUserId');
const selectHere = createSelector(users.selectAll, UserSelectors.selectFacilityId, (all, here) =>
  all.filter(({ facilityId }) => facilityId === here),
);
/** Without a role, staff can sign in but do almost nothing. */
const withRoles = viewOf((user: FacilityUser, { hasRoles }: { hasRoles: boolean }) => ({ ...user, hasRoles }));
export type StaffVM = ReturnType<typeof withRoles>;
/**
 * One status or a list of them. `selectCurrentFacilityUsers` flattens both to a list.
 */
type Statuses = LookupId<'employmentStatuses'> | readonly LookupId<'employmentStatuses'>[];

export const FacilityUsersSelectors = {
  ...users,
  selectFacilityUser,
  selectFacilityUserSupervisor: createSelector(
    users.selectEntities,
    selectFacilityUser,
    (all, user) => all[user?.supervisorId ?? ''],
  ),
  selectFacilityUserInSession: createSelector(
    users.selectEntities,
    UserSelectors.selectFacilityUserId,
    (all, me) => all[me ?? ''],
  ),
  // Each call creates a new selector with its own cache, so keep the result instead of calling
  // this on every read. Without an argument, staff of any status are returned, but an empty list
  // matches nobody.
  selectCurrentFacilityUsers: (statuses?: Statuses) =>
    createSelector(selectHere, (here) =>
      statuses ? here.filter(({ employmentStatus }) => [statuses].flat().includes(employmentStatus)) : here,
    ),
  /** All staff, including former ones. */
  selectStaffVMs: createSelector(selectHere, roleLinks.selectAll, (here, links) => {
    // The set is rebuilt when any link changes, but `withRoles` compares only the resulting
    // boolean. If somebody with one role gets a second, `hasRoles` stays true and their view
    // remains the same object.
    const holders = new Set(links.map(({ facilityUserId }) => facilityUserId));
    return here
      .filter(({ userTypeId }) => userTypeId !== 'documentParticipant')
      .map((user) => withRoles(user, { hasRoles: holders.has(user.id) }));
  }),
  /** Staff with an account. People from outside only sign documents. */
  selectCurrentFacilityLinkedUsers: createSelector(selectHere, (here) =>
    here.filter(({ userId, userTypeId }) => userId && userTypeId !== 'documentParticipant'),
  ),
  /** "You" for the user. Empty if the person isn't in the store. */
  selectFacilityUserName: (facilityUserId: string) =>
    createSelector(users.selectEntities, UserSelectors.selectUser, ({ [facilityUserId]: user }, me) => {
      if (!user) return '';
      // Compares the id of the account, not of the staff record. The check of `me` comes first
      // because nobody may be signed in.
      return me && user.userId === me.id ? 'You' : staffName(user);
    }),
};

export const FacilityUserPhonesSelectors = {
  ...phones,
  selectFacilityUserPhones: selectAllByParam(phones.selectAll, 'facilityUserId'),
};
export const FacilityUserGroupMembersSelectors = {
  ...members,
  /** The groups of the person in the URL. */
  selectFacilityUserGroupMembers: selectAllByParam(members.selectAll, 'facilityUserId'),
};

/**
 * Shared by the detail page and two edit forms, so their messages stay the same while each source
 * has its own event.
 */
const userChange = ask.update('facilityUsers', {
  params: {
    toast: 'Facility user updated successfully.',
    errorMessages: { title: 'Update Facility User Failed' },
  },
});
/** An update that only runs these actions of the server. Replaces the query of the page. */
const command = ({ id }: ById, ...$actions: object[]) => ({ id, changes: {}, params: { query: { $actions } } });

export const FacilityUserListPageActions = pageEvents('Facility User List Page', {
  'Load Facility Users': ask.load('facilityUsers'),
  'Resend User Invite': ask.update('facilityUsers', {
    payload: paramsProps<ById>(),
    // For the person `u2` this sends the id, empty `changes` and the query `{ $actions: [{
    // sendInviteEmail: true }] }`.
    prepare: (event) => command(event, { sendInviteEmail: true }),
  }),
});
export const loadFacilityUsersForSelect = pageEvent(
  '[Facility User Select Component] Load Facility Users',
  ask.search('facilityUsers'),
);
/** The person with an email address, and where they work. */
export interface KnownPerson {
  email: string;
  firstName: string | null;
  middleName: string | null;
  lastName: string | null;
  /**
   * Only the ids are promised here, so look up anything else about these records separately.
   */
  facilityUsers: readonly ById[];
}
/**
 * `roleIds` and `phones` are not fields of the staff record. `invited` moves them into the query.
 */
type NewStaff = New<'facilityUsers'> & { roleIds: readonly string[]; phones: readonly PhoneDetails[] };
const invited = ({ roleIds, phones, params }: Pick<NewStaff, 'roleIds' | 'phones'> & { params?: RequestParams }) => {
  // One object holds all three actions. Other conditions in the query of the page are kept, but
  // `$actions` of its own would be replaced.
  const $actions = [{ updateRoles: { roleIds }, createPhones: { phones }, sendInviteEmail: true }];
  return { ...params, query: { ...params?.query, $actions } };
};
export const NewFacilityUserModalActions = pageEvents('New Facility User Modal', {
  /** Replies with one `KnownPerson` or an empty list. They may be strangers, so they are not stored. */
  'Find User By Email': ask.get('facilityUsers', {
    payload: paramsProps<{ email: string }>(),
    path: 'users',
    detached: true,
    // The address goes into an action in the query. The empty `replyActions` keeps the answer out
    // of the store, so the caller has to take it from the reply.
    prepare: ({ email }) => ({ params: { query: { $actions: [{ findByEmail: { email } }] } } }),
    replyActions: () => [],
  }),
  'Create Facility User': ask.create('facilityUsers', {
    payload: paramsProps<NewStaff>(),
    // Passes on the record and the params alone, so that `roleIds` and `phones` are not sent a
    // second time beside the record.
    prepare: (event) => ({ facilityUser: event.facilityUser, params: invited(event) }),
  }),
  /** For somebody who was invited to sign documents before: their record becomes that of a colleague. */
  'Hire Document Participant': ask.update('facilityUsers', {
    payload: paramsProps<ById & NewStaff>(),
    // `userTypeId` comes after the spread, so it wins over a value from the form. With it, the
    // person appears in `selectStaffVMs`, which leaves out document participants.
    prepare: (event) => ({
      id: event.id,
      changes: { ...event.facilityUser, userTypeId: 'staff' },
      params: invited(event),
    }),
  }),
});
export const FacilityUserDetailPageActions = pageEvents('Facility User Detail Page', {
  'Fetch Facility User': ask.fetch('facilityUsers'),
  'Update Facility User': userChange,
  /** `roleIds` are the roles that the person should have. `$was` has those that the user saw. */
  'Update Facility User Roles': ask.update('facilityUsers', {
    payload: paramsProps<ById & { roleIds: readonly string[] }>(),
    // Unlike `command`, this keeps the query of the page, because `$was` arrives in it. `roleIds`
    // is the complete list: to add `r2` to somebody with `r1`, send both.
    prepare: ({ id, roleIds, params }) => {
      const $actions = [{ updateRoles: { roleIds } }];
      return { id, changes: {}, params: { query: { ...params?.query, $actions } } };
    },
  }),
  'Delete Facility User Group Member': ask.delete('facilityUserGroupMembers'),
  'Delete Facility User Phone': ask.delete('facilityUserPhones', {
    params: { toast: 'Phone number deleted' },
  }),
});
export const EditFacilityUserFormActions = pageEvents('Edit Facility User Form', {
  'Update Facility User': userChange,
});
export const EditFacilityUserAddressFormActions = pageEvents('Edit Facility User Address Form', {
  'Update Facility User': userChange,
});
/**
 * Any field may be absent. The event below takes one phone or a list of them.
 */
type NewPhone = Partial<FacilityUserPhone>;
export const FacilityUserPhoneFormActions = pageEvents('Facility User Phone Form', {
  'Add Facility User Phone': ask.create('facilityUserPhones', {
    payload: paramsProps<{ facilityUserPhone: NewPhone | readonly NewPhone[] }>({
      toast: 'Phone number added',
    }),
  }),
});
export const FacilityUserPhoneDetailPageActions = pageEvents('Facility User Phone Detail Page', {
  'Update Facility User Phone': ask.update('facilityUserPhones', {
    params: {
      toast: 'Phone number updated',
    },
  }),
});
