import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import { everywhere, hidden } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Records } from '../records/record-types.ts';
import { unstamped, without } from '../records/relations.ts';
import { userByEmail } from '../session/authentication.ts';
import { sendLink } from '../session/links.ts';
import { allRights } from '../session/rights.ts';
import { uploadProfilePicture } from './residents.ts';

function checkOperator(call: Call, permission: PermissionId) {
  if (permission.startsWith('verimo.') && !call.may(permission))
    throw new Forbidden('Only operators can make others operators');
}

/**
 * Remembers the devices on which a user wants push notifications. This server sends none, so it does not store their
 * tokens.
 */
const rememberPhone = (isWanted: boolean) => (call: Call, user: Records['users']) => {
  const deviceId = call.options.$deviceId;
  const others = (user.fcmDevices ?? []).filter((one) => one.deviceId !== deviceId);
  call.patch('users', user.id, { fcmDevices: isWanted ? [...others, { deviceId }] : others });
};

export default {
  records: {
    facilityUsers: {
      defaults: { employmentStatus: 'active', userTypeId: 'staff' },
      rule(call, before, after) {
        const { session } = call;
        if (session.isServer) return;
        // clients can't choose the account, or they could sign in as anyone
        after.userId = before?.userId ?? null;
        if (!!after.isOwner !== !!before?.isOwner && (!session.isOwner || after.id === session.facilityUserId))
          throw new Forbidden('Only an owner can change who is an owner');
        if (!after.email || after.email === before?.email) return;
        // people have one account for all their facilities
        after.email = after.email.trim().toLowerCase();
        if (call.count('facilityUsers', { email: after.email }))
          throw new Conflict('This email address is already in use here');
        // an account in use stays: a changed email address must not give it to someone else
        const server = call.as(everywhere);
        if (after.userId && server.get('users', after.userId).password) return;
        const { email, firstName, lastName } = after;
        after.userId = (userByEmail(call, email) ?? server.create('users', { email, firstName, lastName })).id;
      },
      actions: {
        uploadProfilePicture: uploadProfilePicture('facilityUsers'),
        updateRoles(call, member, { roleIds }: { roleIds: string[] }) {
          const held = call.list('facilityUserRoles', { facilityUserId: member.id });
          for (const { id, roleId } of held) if (!roleIds.includes(roleId)) call.remove('facilityUserRoles', id);
          for (const roleId of roleIds) {
            call.get('roles', roleId); // refuses a role of another facility
            call.create('facilityUserRoles', { facilityUserId: member.id, roleId });
          }
        },
        createPhones(call, member, { phones }) {
          for (const phone of phones)
            call.create('facilityUserPhones', { ...unstamped(phone), facilityUserId: member.id });
        },
        sendInviteEmail(call, member) {
          call.patch('facilityUsers', member.id, { isPendingSignup: true });
          sendLink(call, call.as(everywhere).get('users', member.userId), 'signup', member.facilityId);
        },
        removeFromAllGroups(call, member) {
          call.removeAll('facilityUserGroupMembers', { facilityUserId: member.id });
        },
        removeAcknowledgements(call, member) {
          call.removeAll('acknowledgements', { facilityUserId: member.id, isRead: false });
        },
      },
    },
    facilityUserRoles: {
      unique: ['facilityUserId', 'roleId'],
      rule(call, before, after) {
        if (before) return;
        for (const { permissionId } of call.list('rolePermissions', { roleId: after.roleId }))
          checkOperator(call, permissionId as PermissionId);
      },
    },
    facilityUserGroupMembers: { unique: ['facilityUserGroupId', 'facilityUserId'] },
    rolePermissions: {
      unique: ['roleId', 'permissionId'],
      rule(call, _, after) {
        const permission = allRights.find((right) => right === after.permissionId);
        if (!permission) throw new BadRequest(`Unknown permission "${after.permissionId}"`);
        checkOperator(call, permission);
      },
    },
    users: {
      rule(call, before, after) {
        if (!after.email || after.email === before?.email) return;
        after.email = after.email.trim().toLowerCase();
        if (userByEmail(call, after.email)) throw new Conflict('This email address belongs to another account');
      },
      instead: {
        findByEmail(call, { email }) {
          const user = userByEmail(call, email);
          const facilityUsers = user && call.list('facilityUsers', { userId: user.id });
          return user ? [{ ...without(user, hidden('users', call.session)), facilityUsers }] : [];
        },
      },
      actions: {
        registerFcmToken: rememberPhone(true),
        unregisterFcmToken: rememberPhone(false),
      },
    },
  },
} satisfies Area;
