import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import { NotificationSettingDetailPageActions } from '../../../store/facility/facility-pages';
import { FacilityUserRolesSelectors } from '../../../store/staff/roles';
import { FacilityUsersSelectors } from '../../../store/staff/staff';
import type { AlertAnswers, AlertRecipient } from './alert-setting';
import type { AlertRow } from './alerts';

/**
 * Finds alerts that nobody gets, whether turned on too early or left behind by staff. Without the holders of roles, each role
 * counts as somebody. Call it in an injection context.
 */
export function alertGaps({ withHolders = true } = {}) {
  const store = inject(Store);
  const staff = store.selectSignal(FacilityUsersSelectors.selectEntities);
  const holders = store.selectSignal(FacilityUserRolesSelectors.selectAll);
  const loaded = loader('roles', () =>
    withHolders
      ? [NotificationSettingDetailPageActions.loadRoles(), NotificationSettingDetailPageActions.loadFacilityUserRoles()]
      : undefined,
  );
  /** Roles count until it is known who has them. */
  const reaches = ({ id, type }: AlertRecipient, leaving?: string) => {
    const isHere = (one: string) => one !== leaving && staff()[one]?.employmentStatus === 'active';
    if (id === leaving) return false;
    if (type === 'user') return isHere(id);
    return !loaded.isComplete() || holders().some((link) => link.roleId === id && isHere(link.facilityUserId));
  };

  /** What keeps an alert from being sent, and what to do: now, or once somebody has left or a role was deleted. */
  const gapOf = ({ kind }: AlertRow, { rules, recipients, minutes, days }: AlertAnswers, leaving?: string) => {
    const steps = kind === 'steps' ? rules : [{ recipients, minutes: kind === 'days' ? days : minutes }];
    const reaching = steps.filter((step) => step.recipients.some((one) => reaches(one, leaving)));
    if (!reaching.length) return 'Nobody gets these notifications. Choose active staff, or a role that somebody has.';
    if (kind === 'recipients' || reaching.every((step) => typeof step.minutes === 'number')) return undefined;
    return `These notifications can't be sent yet. Enter the ${kind === 'days' ? 'days' : 'minutes'}.`;
  };
  return { loader: loaded, gapOf };
}
