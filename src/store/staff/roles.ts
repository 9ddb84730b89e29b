/*
 * Provides the selectors for roles, their permissions and the links between staff and roles, and
 * the events with which three pages load and change them. The lists start from ids in the URL: the
 * facility narrows the roles, and the role narrows its permissions. Without such an id they are
 * empty.
 */
import { createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { selectParam, selectAllByParam } from '../shared/route-selectors';
import { countBy, keyBy } from '../shared/selector-helpers';
import { ask, pageEvents } from '../../data/requests/page-events';

const roles = entitySelectors('roles');
const permissions = entitySelectors('rolePermissions');

/** The roles of the facility in the URL, which can differ from the current one. */
const selectRoles = selectAllByParam(roles.selectAll, 'facilityId');

/**
 * `selectRole` searches the roles of the facility in the URL, not all that are stored, so a role
 * id from another facility gives undefined.
 */
export const RolesSelectors = {
  ...roles,
  selectRoles,
  selectRole: createSelector(selectRoles, selectParam('roleId'), (all, id) => all.find((role) => role.id === id)),
  /** With the number of permissions that each role has. */
  selectRolesListVM: createSelector(selectRoles, permissions.selectAll, (all, granted) => {
    // Grants for `r1`, `r1` and `r2` give the counts 2 and 1. A role without grants has no key
    // here, hence the fallback to 0.
    const counts = countBy(granted, ({ roleId }) => roleId);
    return all.map((role) => ({ ...role, activePermissions: counts[role.id] ?? 0 }));
  }),
};

export const RolePermissionsSelectors = {
  ...permissions,
  /** The permissions of the role in the URL, by permission id. */
  selectGrants: createSelector(selectAllByParam(permissions.selectAll, 'roleId'), (granted) =>
    keyBy(granted, ({ permissionId }) => permissionId),
  ),
};
export const FacilityUserRolesSelectors = entitySelectors('facilityUserRoles');

export const FacilityRolesPageActions = pageEvents('Facility Roles Page', {
  'Load Roles': ask.load('roles'),
  'Create Role': ask.create('roles'),
  'Delete Role': ask.delete('roles', { params: { toast: 'Role deleted successfully!' } }),
});
export const FacilityRoleDetailPageActions = pageEvents('Facility Role Detail Page', {
  'Fetch Role': ask.fetch('roles'),
  'Update Role': ask.update('roles'),
  'Create Role Permission': ask.create('rolePermissions'),
  'Delete Role Permission': ask.delete('rolePermissions'),
});
export const RolePickerFormPageActions = pageEvents('Role Picker Form Page', {
  'Load Roles': ask.load('roles'),
  'Load Facility User Roles': ask.search('facilityUserRoles'),
});
