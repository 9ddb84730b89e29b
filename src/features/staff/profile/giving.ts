import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PermissionId } from '../../../core/permissions/permissions';
import { PermissionService } from '../../../store/session/permission.service';
import { RolePermissionsSelectors } from '../../../store/staff/roles';

/** Whether a role allows more than its user may give to others. Whoever may change roles can give them all. */
export function beyondMine() {
  const permissions = inject(PermissionService);
  const granted = inject(Store).selectSignal(RolePermissionsSelectors.selectAll);
  return (roleId: string) =>
    !permissions.hasPermission('facility.roles.update') &&
    granted().some((link) => link.roleId === roleId && !permissions.hasPermission(link.permissionId as PermissionId));
}
