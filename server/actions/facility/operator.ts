/*
 * Answers the operator's requests across organizations through one service, `verimo-admin`. A
 * request names one action: find looks it up in `reads`, create in `creations`, patch in
 * `changes`. `answering` checks the permission and the name before it runs the action, and that
 * order matters, because the actions widen the call's access themselves. They either work on
 * everything or go through `inside`, which narrows the access to one facility.
 */
import { BadRequest, Forbidden } from '@feathersjs/errors';
import { isOperatorStaff } from '../../../src/core/permissions/operator-staff.ts';
import type { FacilityRecord } from '../../../src/data/entities/records.ts';
import { everywhere, serverIn } from '../../records/access.ts';
import type { Area, Request } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { only, unstamped, type Fields } from '../../records/relations.ts';
import { hasLeft } from '../../../src/core/helpers/has-left.ts';
import { createFacility } from './new-facility.ts';

/** The server's own work in a facility, whichever the operator is signed in to. */
const inside = (call: Call, facilityId: unknown) => {
  // The narrower access also needs the organization, so the facility is read first with access to
  // everything.
  const { id, orgId } = call.as(everywhere).get('facilities', String(facilityId));
  return call.as(serverIn(orgId, id));
};
/**
 * The query names no facility, so the call has to come from `inside`. It takes the first match
 * unchecked: the facility must already have this setting.
 */
const settingOf = (call: Call, code: string) => call.list('facilitySettings', { code })[0]!;
/**
 * Spread this before other conditions: the CSV export replaces its `employmentStatus` with
 * `active`.
 */
const member = { userTypeId: 'staff', employmentStatus: { $nin: hasLeft } } as const;

/** What lists may ask for. Anything else, such as nested records, could show what nobody needs here. */
const sorted = ({ query }: Fields) => only(query ?? {}, ['$sort']);
/**
 * The task list adds `$eager` after this filter, so the caller can't choose which related records
 * come along.
 */
const forTasks = ['facilityId', 'currentState', 'scheduledFor', '$limit', '$sort'];

/** Spreadsheets run a cell that begins like a formula. */
const cell = (value: unknown) =>
  `"${String(value ?? '')
    .replace(/^(?=[=+\-@\t\r])/, "'")
    .replaceAll('"', '""')}"`;

/**
 * Joins settings and staff to the facilities in memory, with one lookup for each facility. `query`
 * filters the facilities alone.
 */
function facilities(call: Call, query: object = {}) {
  const server = call.as(everywhere);
  const zones = new Map(
    server
      .list('facilitySettings', { code: 'general.location.timezone' })
      .map((one) => [one.facilityId, one.jsonValue.value]),
  );
  // An empty array adds nothing in `flatMap`, so just the facilities with a current member from
  // the operator's staff remain.
  const entered = new Set(
    server.list('facilityUsers', member).flatMap(({ email, facilityId }) => (isOperatorStaff(email) ? facilityId : [])),
  );
  return server
    .list('facilities', query)
    .map((one) => ({ ...one, timezone: zones.get(one.id) ?? null, hasSetupUser: entered.has(one.id) }));
}

type Action = (call: Call, payload: any, request: Request) => unknown;

const reads: Record<string, Action> = {
  adminFindOrganizations: (call, payload) => call.as(everywhere).list('organizations', sorted(payload)),
  adminFindFacilities: (call, payload) => facilities(call, sorted(payload)),
  adminFindMissedMedicationTasks: (call, { query }) =>
    call.as(everywhere).list('medicationTasks', { ...only(query ?? {}, forTasks), $eager: { medication: true } }),
  adminFindFacilityUsers: (call, { facilityId }) => inside(call, facilityId).list('facilityUsers', member),
  adminFindFeatureFlags: (call, { facilityId }) =>
    settingOf(inside(call, facilityId), 'general.featureFlags').jsonValue,
  // Starts from the facilities, not the settings, so one without flags is still listed, with an
  // empty object.
  adminFindFeatureFlagFacilities(call) {
    const flags = call.as(everywhere).list('facilitySettings', { code: 'general.featureFlags' });
    const byFacility = new Map(flags.map(({ facilityId, jsonValue }) => [facilityId, jsonValue]));
    return facilities(call).map((one) => ({ ...one, featureFlags: byFacility.get(one.id) ?? {} }));
  },
  adminGenerateFacilityUserCSV(call) {
    const names = new Map(facilities(call).map(({ id, name }) => [id, name]));
    const staff = call
      .as(everywhere)
      .list('facilityUsers', { ...member, employmentStatus: 'active', $sort: { lastName: 1 } });
    // The order must match the headings below. A missing name or job title becomes an empty cell.
    const rows = staff.map((one) => [names.get(one.facilityId), one.firstName, one.lastName, one.email, one.jobTitle]);
    const lines = [['Facility', 'First Name', 'Last Name', 'Email', 'Job Title'], ...rows].map((row) =>
      row.map(cell).join(),
    );
    // The byte order mark tells spreadsheets that the text is UTF-8, so accented names stay
    // readable.
    return { base64CSV: Buffer.from(`\uFEFF${lines.join('\r\n')}\r\n`).toString('base64') };
  },
};

const creations: Record<string, Action> = {
  adminCreateOrganization(call, { name, displayName }) {
    if (!name?.trim()) throw new BadRequest('Enter a name');
    const server = call.as(everywhere);
    const { id } = server.create('organizations', { name, displayName });
    // The id exists only after the creation, so a second write makes the organization its own
    // `orgId`.
    return server.patch('organizations', id, { orgId: id } as object);
  },
  adminCreateFacility(call, facility: Parameters<typeof createFacility>[1]) {
    const { name, type, state, capacity, timezone, orgId } = facility;
    // `Boolean` also refuses a capacity of 0.
    if (![name, type, state, capacity, timezone].every(Boolean)) throw new BadRequest('Enter all fields');
    // The result isn't used: a lookup that fails ends the request before a facility is made.
    call.as(everywhere).get('organizations', orgId);
    return createFacility(call, { name, type, state, capacity, timezone, orgId });
  },
  /** The operator becomes a member, and so can enter the facility and set it up. */
  adminAddSetupUser(call, { facilityId }) {
    const facility = inside(call, facilityId);
    const { id: userId, firstName, lastName, email } = call.as(everywhere).get('users', call.session.userId);
    // Removal only marks a membership as terminated, so a returning operator gets the old one back
    // instead of a second.
    const [known] = facility.list('facilityUsers', { userId });
    const active = { employmentStatus: 'active', isOwner: true } as const;
    if (known) facility.patch('facilityUsers', known.id, active);
    else facility.create('facilityUsers', { userId, firstName, lastName, email, ...active });
    facility.patch('facilities', facilityId, {}); // brings it to the operator's list of facilities
  },
  /** Always the operator's own membership, whomever the payload names. */
  adminRemoveSetupUser(call, { facilityId }) {
    const facility = inside(call, facilityId);
    // what they recorded keeps its author
    facility.patchAll(
      'facilityUsers',
      { userId: call.session.userId },
      { employmentStatus: 'terminated', isOwner: false },
    );
  },
  adminUpdateFeatureFlags(
    call,
    { facilityId, flags }: { facilityId: string; flags: { id: string; enabled: boolean }[] },
  ) {
    const facility = inside(call, facilityId);
    const { id, jsonValue } = settingOf(facility, 'general.featureFlags');
    // Only a real `true` switches a flag on; the text "true" switches it off. If an id comes
    // twice, the last one counts.
    const changes = Object.fromEntries(flags.map((flag) => [flag.id, flag.enabled === true]));
    // Flags that aren't named keep their value: `{a: true, b: true}` with b switched off becomes
    // `{a: true, b: false}`.
    facility.patch('facilitySettings', id, { jsonValue: { ...jsonValue, ...changes } });
  },
  adminChangeFacilityTimezone(call, { facilityId, newTimezone: value }) {
    const facility = inside(call, facilityId);
    // The rule for `facilitySettings` in timezone.ts checks the new zone and moves the stored
    // times.
    facility.patch('facilitySettings', settingOf(facility, 'general.location.timezone').id, { jsonValue: { value } });
  },
};

const changes: Record<string, Action> = {
  adminUpdateFacility(call, { id, changes }: { id: string; changes: Partial<FacilityRecord> }) {
    inside(call, id).patch('facilities', id, unstamped(changes));
    // Read again through `facilities`, so the answer has the same added fields as the list.
    return facilities(call, { id })[0];
  },
};

const answering =
  (actions: Record<string, Action>, permission: 'adminPage' | 'manageFacilitiesAndOrganizations') =>
  (call: Call, request: Request, [[name, payload] = ['', {}], ...more]: [string, any][]) => {
    if (!call.may(`verimo.admin.${permission}`)) throw new Forbidden('Only the operator can do this');
    // `hasOwn` keeps inherited names such as `toString` from passing as actions.
    if (more.length || !Object.hasOwn(actions, name)) throw new BadRequest(`Unknown action "${name}"`);
    return actions[name]!(call, payload ?? {}, request) ?? {};
  };

/** The operator's work in all organizations. */
export default {
  services: {
    'verimo-admin': {
      find: answering(reads, 'adminPage'),
      create: answering(creations, 'manageFacilitiesAndOrganizations'),
      patch: answering(changes, 'manageFacilitiesAndOrganizations'),
    },
  },
} satisfies Area;
