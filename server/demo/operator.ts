/*
 * Sets up an organization with one facility and one owner account whose role holds all rights. The
 * steps build on each other: the organization comes first, then its facility, and the rest is
 * created through a call that acts inside that facility.
 */
import { createFacility } from '../actions/facility/new-facility.ts';
import { operatorEmailDomain } from '../../src/core/permissions/operator-staff.ts';
import { serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import { allRights } from '../session/rights.ts';
import { fixedId } from './demo-facility.ts';

/** The operator's own organization, with an account that can create facilities and enter them. */
export function operatorOffice(caller: Call, password: string) {
  // The organization belongs to itself: `id` and `orgId` are the same fixed value.
  const orgId = fixedId('operator');
  caller.create('organizations', { id: orgId, orgId, name: 'Verimo Operations', displayName: 'Verimo Operations' });
  const { id: facilityId } = createFacility(caller, {
    orgId,
    name: 'Verimo Office',
    timezone: 'America/Los_Angeles',
    type: 'rcfe',
    state: 'US-CA',
    capacity: 1,
  });
  const call = caller.as(serverIn(orgId, facilityId));
  const person = { firstName: 'Ingrid', lastName: 'Solberg', email: `support@${operatorEmailDomain}` };
  const { id: userId } = call.create('users', { ...person, password });
  // The login and the membership are separate records. The role is attached to the membership, not
  // to the user.
  const member = call.create('facilityUsers', { ...person, userId, displayName: 'Ingrid Solberg', isOwner: true });
  const { id: roleId } = call.create('roles', { name: 'Operator', description: 'Works in all organizations.' });
  // One record for each right, so a right added to `allRights` is included the next time this
  // runs.
  for (const permissionId of allRights) call.create('rolePermissions', { roleId, permissionId });
  call.create('facilityUserRoles', { facilityUserId: member.id, roleId });
}
