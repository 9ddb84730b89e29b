import { createAction, createActionGroup, createSelector } from '@ngrx/store';
import { LookupId } from '../../core/lookups/lookups';
import { FacilityUserPhone, PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { selectByParam, selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New, search } from '../shared/payloads';
import { hasAnyPermission, PermissionIds } from '../session/permission.service';
import { staffName } from '../shared/person-names';

const users = entitySelectors('facilityUsers');
const members = entitySelectors('facilityUserGroupMembers');
const phones = entitySelectors('facilityUserPhones');

const selectFacilityUser = selectByParam(users.selectEntities, 'facilityUserId');
const selectHere = createSelector(users.selectAll, UserSelectors.selectFacilityId, (all, here) =>
  all.filter(({ facilityId }) => facilityId === here),
);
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
  selectCurrentFacilityUsers: (statuses?: Statuses) =>
    createSelector(selectHere, (here) =>
      statuses ? here.filter(({ employmentStatus }) => [statuses].flat().includes(employmentStatus)) : here,
    ),
  /** Those who can sign in. */
  selectCurrentFacilityLinkedUsers: createSelector(selectHere, (here) => here.filter(({ userId }) => userId)),
  /** "You" for oneself; empty for somebody whom the store does not know. */
  selectFacilityUserName: (facilityUserId: string) =>
    createSelector(users.selectEntities, UserSelectors.selectUser, ({ [facilityUserId]: user }, me) => {
      if (!user) return '';
      return me && user.userId === me.id ? 'You' : staffName(user);
    }),
  selectHasPermission: (ids: PermissionIds) =>
    createSelector(UserSelectors.selectPermissions, (granted) => !!hasAnyPermission(granted, ids)),
};

export const FacilityUserPhonesSelectors = {
  ...phones,
  selectFacilityUserPhones: selectAllByParam(phones.selectAll, 'facilityUserId'),
};
export const FacilityUserGroupMembersSelectors = {
  ...members,
  /** Of the person in the address. */
  selectFacilityUserGroupMembers: selectAllByParam(members.selectAll, 'facilityUserId'),
  selectFacilityUserGroupMembersWithGroupId: (groupId: string) =>
    createSelector(members.selectAll, (all) => all.filter((member) => member.facilityUserGroupId === groupId)),
  selectFacilityUsersFromFacilityUserGroupMembers: (group: ById) =>
    createSelector(members.selectAll, users.selectEntities, (all, people) =>
      all.flatMap(({ facilityUserGroupId, facilityUserId }) =>
        facilityUserGroupId === group.id ? (people[facilityUserId] ?? []) : [],
      ),
    ),
};

const userChange = paramsProps<Change<'facilityUsers'>>({
  toast: 'Facility user updated successfully.',
  errorMessages: { title: 'Update Facility User Failed' },
});

export const FacilityUserListPageActions = createActionGroup({
  source: 'Facility User List Page',
  events: { 'Load Facility Users': paramsProps<object>(), 'Resend User Invite': paramsProps<ById>() },
});
export const loadFacilityUsersForSelect = createAction(
  '[Facility User Select Component] Load Facility Users',
  paramsProps<object>(),
);
export const NewFacilityUserModalActions = createActionGroup({
  source: 'New Facility User Modal',
  events: {
    'Create Facility User': paramsProps<
      New<'facilityUsers'> & { roleIds: readonly string[]; phones: readonly PhoneDetails[] }
    >(),
  },
});
export const FacilityUserDetailPageActions = createActionGroup({
  source: 'Facility User Detail Page',
  events: {
    'Fetch Facility User': paramsProps<ById>(),
    'Update Facility User': userChange,
    /** All roles that the person is to have. */
    'Update Facility User Roles': paramsProps<ById & { roleIds: readonly string[] }>(),
    'Delete Facility User Group Member': paramsProps<ById>(),
    'Delete Facility User Phone': paramsProps<ById>({ toast: 'FacilityUserPhone deleted successfully!' }),
  },
});
export const EditFacilityUserFormActions = createActionGroup({
  source: 'Edit Facility User Form',
  events: { 'Update Facility User': userChange },
});
export const EditFacilityUserAddressFormActions = createActionGroup({
  source: 'Edit Facility User Address Form',
  events: { 'Update Facility User': userChange },
});
type NewPhone = Partial<FacilityUserPhone>;
export const FacilityUserPhoneFormActions = createActionGroup({
  source: 'Facility User Phone Form',
  events: {
    'Add Facility User Phone': paramsProps<{ facilityUserPhone: NewPhone | readonly NewPhone[] }>({
      toast: 'FacilityUserPhone created successfully!',
    }),
  },
});
export const FacilityUserPhoneDetailPageActions = createActionGroup({
  source: 'Facility User Phone Detail Page',
  events: {
    'Update Facility User Phone': paramsProps<Change<'facilityUserPhones'>>({
      toast: 'FacilityUserPhone updated successfully!',
    }),
  },
});

/** Replaces what the page asks of the query: all of the work is done by these actions of the server. */
const command = ({ id }: ById, ...$actions: object[]) => ({ id, changes: {}, params: { query: { $actions } } });
export const staffRequests = [
  ask(FacilityUserListPageActions.loadFacilityUsers).load('facilityUsers'),
  ask(FacilityUserListPageActions.resendUserInvite).update('facilityUsers', {
    prepare: (event) => command(event, { sendInviteEmail: true }),
  }),
  ask(loadFacilityUsersForSelect).get('facilityUsers', search),
  ask(NewFacilityUserModalActions.createFacilityUser).create('facilityUsers', {
    prepare: ({ facilityUser, roleIds, phones, params }) => {
      const $actions = [{ updateRoles: { roleIds }, createPhones: { phones }, sendInviteEmail: true }];
      return { facilityUser, params: { ...params, query: { ...params.query, $actions } } };
    },
  }),
  ask(FacilityUserDetailPageActions.fetchFacilityUser).fetch('facilityUsers'),
  ask(FacilityUserDetailPageActions.updateFacilityUser).update('facilityUsers'),
  ask(FacilityUserDetailPageActions.updateFacilityUserRoles).update('facilityUsers', {
    prepare: ({ id, roleIds }) => command({ id }, { updateRoles: { roleIds } }),
  }),
  ask(FacilityUserDetailPageActions.deleteFacilityUserGroupMember).delete('facilityUserGroupMembers'),
  ask(FacilityUserDetailPageActions.deleteFacilityUserPhone).delete('facilityUserPhones'),
  ask(EditFacilityUserFormActions.updateFacilityUser).update('facilityUsers'),
  ask(EditFacilityUserAddressFormActions.updateFacilityUser).update('facilityUsers'),
  ask(FacilityUserPhoneFormActions.addFacilityUserPhone).create('facilityUserPhones'),
  ask(FacilityUserPhoneDetailPageActions.updateFacilityUserPhone).update('facilityUserPhones'),
];
