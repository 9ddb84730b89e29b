import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import { everywhere, hidden } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Records } from '../records/record-types.ts';
import { unstamped, without } from '../records/relations.ts';
import { userByAddress } from '../session/authentication.ts';
import { sendLink } from '../session/links.ts';
import { allRights } from '../session/rights.ts';
import { uploadProfilePicture } from './residents.ts';

function checkOperator(call: Call, permission: PermissionId) {
  if (permission.startsWith('verimo.') && !call.may(permission))
    throw new Forbidden('Only operators can make others operators');
}

/**
 * The phones on which somebody wants push messages. To send any needs a service of the phone's maker: this server sends
 * none, and so keeps no token.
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
        // whose account opens it is worked out below: who could write it would sign in as anybody
        after.userId = before?.userId ?? null;
        if (!!after.isOwner !== !!before?.isOwner && (!session.isOwner || after.id === session.facilityUserId))
          throw new Forbidden('Only an owner can say who else is one');
        if (!after.email || after.email === before?.email) return;
        // one person has one account, however many facilities they work in
        after.email = after.email.trim().toLowerCase();
        if (call.count('facilityUsers', { email: after.email })) throw new Conflict('Someone here has this address');
        // whoever signs in already keeps their account: another address here must not open it to another person
        const server = call.as(everywhere);
        if (after.userId && server.get('users', after.userId).password) return;
        const { email, firstName, lastName } = after;
        after.userId = (userByAddress(call, email) ?? server.create('users', { email, firstName, lastName })).id;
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
        if (!permission) throw new BadRequest(`There is no permission "${after.permissionId}"`);
        checkOperator(call, permission);
      },
    },
    users: {
      rule(call, before, after) {
        if (!after.email || after.email === before?.email) return;
        after.email = after.email.trim().toLowerCase();
        if (userByAddress(call, after.email)) throw new Conflict('This address belongs to another account');
      },
      instead: {
        findByEmail(call, { email }) {
          const user = userByAddress(call, email);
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
