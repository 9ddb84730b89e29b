import { createSelector } from '@ngrx/store';
import { selectAllByParam } from '../../../store/shared/route-selectors';
import { FacilityUserRolesSelectors, RolesSelectors } from '../../../store/staff/roles';
import { FacilityUserGroupMembersSelectors } from '../../../store/staff/staff';
import { FacilityUserGroupsSelectors } from '../../../store/staff/staff-groups';

/** Records of the person in the URL. What a link leads to loads with the page, and later with live events. */
export const StaffProfileSelectors = {
  /** The ids are those of the roles. */
  selectRoles: createSelector(
    selectAllByParam(FacilityUserRolesSelectors.selectAll, 'facilityUserId'),
    RolesSelectors.selectEntities,
    (links, roles) =>
      links.flatMap(({ roleId }) => {
        const role = roles[roleId];
        return role ? [{ id: roleId, name: role.name || 'Untitled Role', description: role.description }] : [];
      }),
  ),
  /** The ids are those of the memberships. */
  selectGroups: createSelector(
    FacilityUserGroupMembersSelectors.selectFacilityUserGroupMembers,
    FacilityUserGroupsSelectors.selectEntities,
    (members, groups) =>
      members.flatMap(({ id, facilityUserGroupId }) => {
        const group = groups[facilityUserGroupId];
        return group ? [{ id, name: group.name }] : [];
      }),
  ),
};
