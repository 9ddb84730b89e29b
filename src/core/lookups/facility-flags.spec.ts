/*
 * Checks which feature flags a facility ends up with, given its state, its id and organization and
 * its setting, and what applies without a facility. The comparisons mostly use the names of the
 * flags that are on, so a failure shows which flag is wrong.
 */
import { settings } from '../settings';
import { computeFeatureFlags, getDefaultFeatureFlags } from './facility-flags';

const { builtInOrgId, builtInFacilityId } = settings;
/**
 * Returning an empty array from `flatMap` drops a flag that is off: `{ a: true, b: false }` gives
 * `['a']`.
 */
const on = (flags: object) => Object.entries(flags).flatMap(([flag, isOn]) => (isOn ? [flag] : []));

describe('feature flags', () => {
  // Neither id may equal a built-in one, or the rules for the own organization or facility would
  // add flags to the usual ones.
  const facility = { id: 'facility', orgId: 'organization', state: 'US-CA' };

  it('follow the facility, and its setting only adds to them', () => {
    const usual = ['documents', 'documents-resident', 'incident-reports'];
    expect(on(computeFeatureFlags(null, facility)).sort()).toEqual(usual);
    expect(on(computeFeatureFlags({}, { ...facility, state: null })).sort()).toEqual(usual.slice(0, 2));

    // `documents: false` has no effect and `unheardOf` is dropped, so only `experiments` is added.
    // It sorts between the second and third usual flag, hence the slice.
    const setting = { experiments: true, documents: false, unheardOf: true };
    expect(on(computeFeatureFlags(setting, facility)).sort()).toEqual([...usual.slice(0, 2), 'experiments', usual[2]]);
  });

  it('tell the own facility from the own organization', () => {
    const ofFacility = ['documents-forms', 'group-by-care-task-list', 'pharmacy-integration-medication-review'];
    const inOwnFacility = on(computeFeatureFlags(null, { ...facility, id: builtInFacilityId }));
    expect(inOwnFacility).toEqual(expect.arrayContaining(ofFacility));
    expect(inOwnFacility).not.toContain('experiments');
    const elsewhere = on(computeFeatureFlags(null, { ...facility, orgId: builtInOrgId }));
    expect(elsewhere).toContain('experiments');
    expect(elsewhere.filter((flag) => ofFacility.includes(flag))).toEqual([]);
  });

  it('have their defaults while no facility is chosen, each time anew', () => {
    // Without a facility the setting is ignored, so `experiments` stays off.
    const flags = computeFeatureFlags({ experiments: true }, null);
    expect(flags).toMatchObject({ documents: true, 'resident-reports': true, experiments: false });
    flags.documents = false;
    expect(getDefaultFeatureFlags().documents).toBe(true);
  });
});
