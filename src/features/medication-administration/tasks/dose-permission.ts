import { inject } from '@angular/core';
import { ProblemError } from '../../../core/helpers/problem-error';
import { getPermissionGroups, type PermissionId } from '../../../core/permissions/permissions';
import { stateConfigOf } from '../../../core/states/state-configs';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { OverlayService } from '../../../ui/overlay/overlay.service';

export const permissionTo = (direction: 'take' | 'undo'): PermissionId =>
  direction === 'undo' ? 'medication.tasks.delete' : 'medication.tasks.create';

/** Whether the user sees what a dose is, and whose. Nobody gives one without that, whatever else a role allows. */
export function seesDoses() {
  const permissions = inject(PermissionService);
  return () => permissions.meets({ permissions: ['resident.residents.view', 'medication.medications.view'] });
}

/**
 * Whether the user may take steps of doses, or undo them. If not, a message names the missing permission as administrators
 * see it.
 */
export function dosePermission() {
  const facility = inject(CurrentFacility);
  const overlay = inject(OverlayService);
  const permissions = inject(PermissionService);
  return (isUndo: boolean) => {
    const id = permissionTo(isUndo ? 'undo' : 'take');
    if (permissions.hasPermission(id)) return true;
    const label = getPermissionGroups({ stateConfig: stateConfigOf(facility.record()?.state) })
      .flatMap(({ subGroups }) => subGroups)
      .flatMap((group) => group.permissions)
      .find((permission) => permission.id === id)?.label;
    const error = new ProblemError(
      `None of your roles have permission to ${isUndo ? 'undo a prep, give, or omit' : 'prep, give, or omit'}`,
      `To do these actions, your administrator must enable the "${label}" permission on one of your roles`,
    );
    void overlay.showErrorMessage(error, { title: "You don't have permission" });
    return false;
  };
}
