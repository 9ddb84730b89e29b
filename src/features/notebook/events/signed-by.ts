import { inject } from '@angular/core';
import { PermissionService } from '../../../store/session/permission.service';
import { staffMember } from '../../../ui/forms/fields';

/** A field for who saw, recorded or approved something. Naming others takes a permission. Needs an injection context. */
export function signedBy(label: string) {
  const permissions = inject(PermissionService);
  const disabledWhen = () => !permissions.hasPermission('facilityUser.general.overrideRecordedBy');
  return staffMember(label, { disabledWhen });
}
