import { randomUUID } from 'node:crypto';
import { Forbidden } from '@feathersjs/errors';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { hasLeft } from '../../src/core/helpers/has-left.ts';
import { rememberDevice } from './attempts.ts';
import { rightsOf } from './rights.ts';
import type { Session } from './session.ts';

const week = 7 * 24 * 3600;

/** Memberships of a user, the oldest first. */
const memberships = (call: Call, userId: string) =>
  call.as(everywhere).list('facilityUsers', { userId, employmentStatus: { $nin: hasLeft }, userTypeId: 'staff' });

/** Creates a session from the current roles and settings. */
export function sessionOf(caller: Call, userId: string, facilityId: string): Session {
  const call = caller.as(everywhere);
  const all = memberships(call, userId);
  const member = all.find((one) => one.facilityId === facilityId);
  if (!member) throw new Forbidden('You have no access to this facility');

  const roles = call.list('roles', {
    'facilityUserRoles.facilityUserId': member.id,
    $eager: { rolePermissions: true },
  });
  const granted = roles.flatMap((role) => role.rolePermissions.map((one: Entry): string => one.permissionId));
  const fence = fenceOf(call, facilityId);
  const onSiteOnly = fence?.enabledOn && roles.length > 0 && roles.every((role) => role.geofence);
  return {
    userId,
    orgId: member.orgId,
    facilityId,
    facilityUserId: member.id,
    facilityIds: all.map((one) => one.facilityId),
    isOwner: !!member.isOwner,
    rights: rightsOf(granted, member.isOwner),
    fence: onSiteOnly ? fence : undefined,
  };
}

const fenceOf = (call: Call, facilityId: string) =>
  call.as(everywhere).list('facilitySettings', { facilityId, code: 'general.location.geofence' })[0]?.jsonValue;

/** Whether a session is over, however often it was renewed. Its id begins with the time of signing in. */
export const isOver = (id: string, hours: number) => Date.parse(id.split(' ')[0]!) + hours * 3_600_000 <= Date.now();

/** Whether its user or a new password has ended a session. */
export const hasEnded = ({ passwordChangedAt, keptSession, endedSessions }: Fields, id = '') =>
  (!!passwordChangedAt && id !== keptSession && id < passwordChangedAt) ||
  !!endedSessions?.some((ended: Fields) => ended.id === id);

/** Its token opens nothing any more, in whatever place it is kept. */
export function endSession(call: Call, { userId, id }: Session) {
  const earliest = new Date(Date.now() - week * 1000).toISOString();
  const kept = (call.get('users', userId).endedSessions ?? []).filter(({ endedAt }) => endedAt > earliest);
  const endedSessions = kept.concat({ id: id!, endedAt: new Date().toISOString() });
  return call.patch('users', userId!, { endedSessions });
}

/**
 * Messages to a shared phone name residents, so only who has logged in last gets them there. Colleagues whose session has
 * expired couldn't end theirs.
 */
function takeOverPhone(call: Call, userId: string) {
  const deviceId = call.options['$deviceId'];
  for (const { id, fcmDevices } of call.list('users', { id: { $ne: userId }, fcmDevices: { $ne: null } })) {
    const others = fcmDevices!.filter((one) => one.deviceId !== deviceId);
    if (others.length < fcmDevices!.length) call.patch('users', id, { fcmDevices: others });
  }
}

const newId = () => `${new Date().toISOString()} ${randomUUID()}`;

/**
 * Signs a user in to a facility: the given one, else the last one used on this device, else on any, else the first. A look at
 * another home on somebody's own phone doesn't change where a shared tablet begins.
 */
export function login(caller: Call, user: Entry, wanted?: string, id = newId()) {
  const own = memberships(caller, user.id).map((one): string => one.facilityId);
  const here = user.knownDevices?.find(({ deviceId }: Fields) => deviceId === caller.options['$deviceId'])?.facilityId;
  const facilityId = wanted ?? [here, user.lastFacilityId].find((id) => own.includes(id)) ?? own[0];
  if (!facilityId) throw new Forbidden('You have no access to any facility');
  const session = { ...sessionOf(caller, user.id, facilityId), id };
  if (facilityId !== user.lastFacilityId) caller.as(everywhere).patch('users', user.id, { lastFacilityId: facilityId });
  rememberDevice(caller.as(everywhere), user.id, facilityId);
  takeOverPhone(caller.as(everywhere), user.id);

  const call = caller.as(session);
  const { orgId, facilityUserId } = session;
  const accessToken = call.tokens.make('app', week, { sub: user.id, orgId, facilityId, facilityUserId, session: id });
  const answer = {
    accessToken,
    authentication: { strategy: 'jwt', accessToken },
    user: call.get('users', user.id),
    facilityUser: call.get('facilityUsers', facilityUserId),
    permissions: [...session.rights],
    geofenceEnforced: !!session.fence,
    facilityList: call.list('facilities').map((one) => ({ ...one, geofence: fenceOf(call, one.id) ?? null })),
    facilitySettings: call.list('facilitySettings'),
    serverTime: new Date().toISOString(),
  };
  return { session, answer };
}
