import { createSelector } from '@ngrx/store';
import { getPermissionGroups } from '../../../core/permissions/permissions';
import { FacilitiesSelectors } from '../../../store/facility/facilities';
import { StateConfigSelectors } from '../../../store/facility/state-config';

/** The permissions that a role can have in the facility's state. Incident reports are made in California only. */
export const selectPermissionGroups = createSelector(
  StateConfigSelectors.selectStateConfig,
  FacilitiesSelectors.selectFacility,
  (stateConfig, facility) =>
    getPermissionGroups({ stateConfig })
      .filter(({ isHidden }) => !isHidden)
      .map((group) => ({
        ...group,
        subGroups: group.subGroups
          .filter(({ label }) => label !== 'Incident Reports' || facility?.state === 'US-CA')
          .map((part) => ({ ...part, permissions: part.permissions.filter(({ isHidden }) => !isHidden) })),
      })),
);
