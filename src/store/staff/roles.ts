import { createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { selectParam, selectAllByParam } from '../shared/route-selectors';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';

const roles = entitySelectors('roles');
const permissions = entitySelectors('rolePermissions');

/** Of the facility in the address, which need not be the one that the user is signed in to. */
const selectRoles = selectAllByParam(roles.selectAll, 'facilityId');

export const RolesSelectors = {
  ...roles,
  selectRoles,
  selectRole: createSelector(selectRoles, selectParam('roleId'), (all, id) => all.find((role) => role.id === id)),
};
export const RolePermissionsSelectors = {
  ...permissions,
  /** By the id of the role, directly followed by that of the permission. */
  selectEntitiesWithCompoundKey: createSelector(permissions.selectAll, (all) =>
    Object.fromEntries(all.map((granted) => [granted.roleId + granted.permissionId, granted])),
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
  /** The page knows the role and the permission, not the record of both: `id` is null and the query names them. */
  'Delete Role Permission': ask.delete('rolePermissions', { payload: paramsProps<{ id: string | null }>() }),
});
export const RolePickerFormPageActions = pageEvents('Role Picker Form Page', { 'Load Roles': ask.load('roles') });
