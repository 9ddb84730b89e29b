import { createSelector } from '@ngrx/store';
import { computeFeatureFlags } from '../../core/lookups/facility-flags';
import { FacilityTime } from '../../core/time/facility-time';
import { entitySelectors } from '../../data/entities/slice';
import { RouterSelectors } from '../../data/session/router.state';
import { UserSelectors } from '../../data/session/user.state';

const facilities = entitySelectors('facilities');
const organizations = entitySelectors('organizations');
const settings = entitySelectors('facilitySettings');

const selectCurrentFacilitySettings = createSelector(settings.selectAll, UserSelectors.selectFacilityId, (all, here) =>
  all.filter(({ facilityId }) => facilityId === here),
);
const selectCurrentFacilitySettingsMap = createSelector(
  selectCurrentFacilitySettings,
  (own): Readonly<Record<string, any>> => Object.fromEntries(own.map(({ code, jsonValue }) => [code, jsonValue])),
);
const selectTimezone = createSelector(
  selectCurrentFacilitySettingsMap,
  (map): string | undefined => map['general.location.timezone']?.value,
);

export const FacilitySettingsSelectors = {
  ...settings,
  /** The settings of the current facility, by code. */
  selectCurrentFacilitySettingsMap,
  selectCurrentFacilitySettingValueByCode: <Value = any>(code: string) =>
    createSelector(selectCurrentFacilitySettingsMap, (map) => map[code] as Value | undefined),
  /**
   * For selectors. Without a time zone in the settings, that of the device. For today's date, use
   * `FacilityTimeService`, which changes at midnight.
   */
  selectFacilityTime: createSelector(
    selectTimezone,
    (zone) => new FacilityTime(zone ?? Intl.DateTimeFormat().resolvedOptions().timeZone),
  ),
};

const selectCurrentFacility = createSelector(
  facilities.selectEntities,
  UserSelectors.selectFacilityId,
  (all, here) => all[here ?? ''],
);

export const FacilitiesSelectors = {
  ...facilities,
  /** The facility that the user is signed in to. */
  selectCurrentFacility,
  /** The facility in the URL. */
  selectFacility: createSelector(
    facilities.selectEntities,
    RouterSelectors.selectParams,
    (all, { facilityId }) => all[facilityId ?? ''],
  ),
  selectFacilityState: createSelector(selectCurrentFacility, (facility) => facility?.state),
  selectFeatureFlags: createSelector(selectCurrentFacility, selectCurrentFacilitySettingsMap, (facility, map) =>
    computeFeatureFlags(map['general.featureFlags'], facility),
  ),
  /** All facilities that the user has access to, with the names of their organizations. */
  selectFacilityVMs: createSelector(facilities.selectAll, organizations.selectEntities, (all, owners) =>
    all.map((facility) => ({
      ...facility,
      organizationName: owners[facility.orgId]?.name,
      organizationDisplayName: owners[facility.orgId]?.displayName,
    })),
  ),
};
export type FacilityVM = ReturnType<typeof FacilitiesSelectors.selectFacilityVMs>[number];
