import { inject } from '@angular/core';
import { PermissionService } from '../../../store/session/permission.service';
import { staffMember } from '../../../ui/forms/fields';

/** Who saw, recorded or approved something. Only some users may name somebody else. Call it in an injection context. */
export function signedBy(label: string) {
  const permissions = inject(PermissionService);
  const disabledWhen = () => !permissions.hasPermission('facilityUser.general.overrideRecordedBy');
  return staffMember(label, { disabledWhen });
}
