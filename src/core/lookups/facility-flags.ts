/*
 * Works out which features are on. For a facility, a flag is on if its rule accepts the facility
 * or the setting holds `true` for it. Without one, neither is consulted and the defaults from
 * `featureFlags` apply, which can differ: `documents-staff` is on by default, but its rule accepts
 * only the own organization.
 */
import { settings } from '../settings';
import { featureFlags } from './feature-flags';

/**
 * Derived from the keys of `featureFlags`, so a flag added there doesn't compile until `rules`
 * covers it too.
 */
export type FeatureFlagId = keyof typeof featureFlags;
export type FeatureFlagMap = Record<FeatureFlagId, boolean>;

type Facility = { id: string; orgId: string; state: string | null };
type Rule = (facility: Facility) => boolean;

const everywhere: Rule = () => true;
const ownOrganization: Rule = ({ orgId }) => orgId === settings.builtInOrgId;
/**
 * Looks at the id alone, so other facilities of the own organization don't match.
 */
const ownFacility: Rule = ({ id }) => id === settings.builtInFacilityId;

/** Where a feature is on by default. */
const rules: Record<FeatureFlagId, Rule> = {
  documents: everywhere,
  'documents-resident': everywhere,
  'documents-staff': ownOrganization,
  'documents-facility': ownOrganization,
  'documents-incomplete': ownOrganization,
  'documents-forms': ownFacility,
  'incident-reports': ({ state }) => state === 'US-CA',
  experiments: ownOrganization,
  'move-resident': ownOrganization,
  'medication-destruction': ownOrganization,
  'narcotics-count': ownOrganization,
  'group-by-care-task-list': ownFacility,
  'pharmacy-integration-medication-review': ownFacility,
  'resident-reports': ownOrganization,
  'ai-summarize-notes': ownOrganization,
};

/**
 * Walks the keys of `rules` and not those of a setting, so unknown names in a setting never reach
 * the result. Each call builds a new object, which callers may change freely.
 */
const everyFlag = (isOn: (flag: FeatureFlagId) => boolean) =>
  Object.fromEntries(Object.keys(rules).map((flag) => [flag, isOn(flag as FeatureFlagId)])) as FeatureFlagMap;

/** The flags while no facility is selected. */
export const getDefaultFeatureFlags = () => everyFlag((flag) => featureFlags[flag].defaultValue);

/** The features of a facility. Its settings can switch on more of them, but none off. */
export const computeFeatureFlags = (
  setting: Readonly<Record<string, boolean>> | null | undefined,
  facility: Facility | null | undefined,
) => (facility ? everyFlag((flag) => rules[flag](facility) || setting?.[flag] === true) : getDefaultFeatureFlags());
