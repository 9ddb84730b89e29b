import { createActionGroup, createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { selectParam, selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New } from '../shared/payloads';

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

export const FacilityRolesPageActions = createActionGroup({
  source: 'Facility Roles Page',
  events: {
    'Load Roles': paramsProps<object>(),
    'Create Role': paramsProps<New<'roles'>>(),
    'Delete Role': paramsProps<ById>({ toast: 'Role deleted successfully!' }),
  },
});
export const FacilityRoleDetailPageActions = createActionGroup({
  source: 'Facility Role Detail Page',
  events: {
    'Fetch Role': paramsProps<ById>(),
    'Update Role': paramsProps<Change<'roles'>>(),
    'Create Role Permission': paramsProps<New<'rolePermissions'>>(),
    /** The page knows the role and the permission, not the record of both: `id` is null and the query names them. */
    'Delete Role Permission': paramsProps<{ id: string | null }>(),
  },
});
export const RolePickerFormPageActions = createActionGroup({
  source: 'Role Picker Form Page',
  events: { 'Load Roles': paramsProps<object>() },
});

export const roleRequests = [
  ask(FacilityRolesPageActions.loadRoles).load('roles'),
  ask(FacilityRolesPageActions.createRole).create('roles'),
  ask(FacilityRolesPageActions.deleteRole).delete('roles'),
  ask(FacilityRoleDetailPageActions.fetchRole).fetch('roles'),
  ask(FacilityRoleDetailPageActions.updateRole).update('roles'),
  ask(FacilityRoleDetailPageActions.createRolePermission).create('rolePermissions'),
  ask(FacilityRoleDetailPageActions.deleteRolePermission).delete('rolePermissions'),
  ask(RolePickerFormPageActions.loadRoles).load('roles'),
];
