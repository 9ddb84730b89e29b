import { inject } from '@angular/core';
import { nowText } from '../../../core/time/clock';
import type { CareTask } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { PermissionService } from '../../../store/session/permission.service';
import { dateTime, FieldsOf, staffMember } from '../../../ui/forms/fields';

/** Who completed or omitted a task, and when. Only who may record for others can name somebody else. */
export function signatureFields(label: string): FieldsOf<CareTask> {
  const permissions = inject(PermissionService);
  return {
    completedAt: dateTime('', { required: true, latest: nowText }),
    completedBy: staffMember(label, {
      required: true,
      disabledWhen: () => !permissions.hasPermission('facilityUser.general.overrideRecordedBy'),
    }),
  };
}

/** Once the user was told that a colleague was faster, saving again replaces what the colleague did. */
export const seenBy = (params: RequestParams, task: Pick<CareTask, 'id' | 'currentState'>): RequestParams => ({
  ...params,
  seen: params.seen?.length ? params.seen : [task],
});
