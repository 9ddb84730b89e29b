import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { fullName, isSameName, staffName } from '../../src/core/helpers/person-names.ts';
import { merged } from '../../src/core/helpers/merged.ts';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import { everywhere } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Records } from '../records/record-types.ts';
import { isChanged, only, unstamped } from '../records/relations.ts';
import { userByEmail } from '../session/authentication.ts';
import { sendLink } from '../session/links.ts';
import { hasLeft } from '../../src/core/helpers/has-left.ts';
import { allRights } from '../session/rights.ts';
import { uploadProfilePicture } from './residents.ts';

/** Only who may change roles can give others more than they have themselves. */
function checkGift(call: Call, permissions: readonly PermissionId[]) {
  const lacking = permissions.filter((permission) => !call.may(permission));
  if (lacking.some((permission) => permission.startsWith('verimo.')))
    throw new Forbidden('Only operators can make others operators');
  if (lacking.length && !call.may('facility.roles.update'))
    throw new Forbidden("You can't give others permissions that you don't have yourself");
}

const permissionsOf = (call: Call, roleIds: readonly string[]) =>
  call
    .list('rolePermissions', { roleId: { $in: roleIds } })
    .map(({ permissionId }): PermissionId => permissionId as PermissionId);

const rolesOf = (call: Call, facilityUserId: string) =>
  call.list('facilityUserRoles', { facilityUserId }).map(({ roleId }) => roleId);

type Member = Records['facilityUsers'];
const works = ({ employmentStatus, userTypeId }: Member) =>
  userTypeId === 'staff' && !hasLeft.includes(employmentStatus);
/** Owners who leave own nothing any more, and do again when they are back. */
const owns = (member: Member) => !!member.isOwner && works(member);

/** Whoever comes back has the roles from before again, and a relative who becomes staff is a new colleague. */
function checkReturn(call: Call, before: Member, after: Member) {
  const isNewHere = before.userTypeId !== 'staff' && after.userTypeId === 'staff';
  if (isNewHere && !call.may('facilityUser.facilityUsers.create'))
    throw new Forbidden("You don't have permission to add users");
  if (works(before) || !works(after)) return;
  checkGift(call, permissionsOf(call, rolesOf(call, before.id)));
}

/** A colleague's staff record may have another address by now, but whoever logs in with this one is still that colleague. */
function checkAccount(call: Call, { id: userId }: { id: string }, { id }: Member) {
  const [colleague] = call.list('facilityUsers', { userId, userTypeId: 'staff', id: { $ne: id } });
  if (colleague) throw new Conflict(`${staffName(colleague)} logs in with this email address. Enter another one.`);
}

/** After a marriage, for example: staff records follow the account wherever they had the same name. */
function passOnNames(call: Call, before: Records['users'], after: Records['users']) {
  const server = call.as(everywhere);
  const renamed = (['firstName', 'middleName', 'lastName'] as const).filter((name) => before[name] !== after[name]);
  if (!renamed.length) return;
  for (const member of server.list('facilityUsers', { userId: after.id })) {
    // an emptied middle name is stored as '' or as null
    const same = renamed.filter((name) => (member[name] || null) === (before[name] || null));
    if (same.length) server.patch('facilityUsers', member.id, only(after, same));
  }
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
      past: ['birthDate'],
      rule(call, before, after) {
        const { session } = call;
        const isNamedAsBefore = before?.displayName === fullName(before) && after.displayName === before.displayName;
        if (isNamedAsBefore && before.displayName) after.displayName = fullName(after);
        if (session.isServer) return;
        // clients can't choose the account, or they could sign in as anyone
        after.userId = before?.userId ?? null;
        const isOther = !!after.isOwner !== !!before?.isOwner || (before && owns(before) !== owns(after));
        if (isOther && (!session.isOwner || after.id === session.facilityUserId))
          throw new Forbidden('Only an owner can change who is an owner');
        if (before) checkReturn(call, before, after);
        const isOutside = after.userTypeId === 'documentParticipant';
        const isNewHere = !isOutside && isChanged(before, after, 'userTypeId');
        if (!isNewHere && !isChanged(before, after, 'email')) return;
        const server = call.as(everywhere);
        const isInUse = !!after.userId && !!server.get('users', after.userId).password;
        // an invitation to the address from before is no longer theirs
        if (!after.email) return void (after.userId = isInUse ? after.userId : null);
        // people have one account for all their facilities
        after.email = after.email.trim().toLowerCase();
        // a wrong person who had to leave logs in with another address, and doesn't keep this one from the right person
        const isGone = ({ employmentStatus, userId }: Member) =>
          hasLeft.includes(employmentStatus) && !!userId && server.get('users', userId).email !== after.email;
        const others = call
          .list('facilityUsers', { email: after.email, id: { $ne: after.id } })
          .filter((one) => !isGone(one));
        // people from outside, who only sign, may share an address
        if (others.some((other) => !isOutside || isSameName(other, after)))
          throw new Conflict('This email address is already in use here');
        const holder = userByEmail(call, after.email);
        if (holder && !isOutside) checkAccount(call, holder, after);
        // an account in use stays: a changed email address must not give it to someone else
        if (isInUse) return;
        // whoever gets the invitation gets the roles that are waiting for it
        if (before?.isOwner && !session.isOwner) throw new Forbidden('Only an owner can change who is an owner');
        if (before) checkGift(call, permissionsOf(call, rolesOf(call, before.id)));
        const { email, firstName, lastName } = after;
        const isTheirs = holder && (!isOutside || isSameName(holder, after));
        const created = { firstName, lastName, ...(!holder && { email }) };
        after.userId = (isTheirs ? holder : server.create('users', created)).id;
        // the first invitation to this address was a mistake, and its name isn't that of the right person
        const isFree = isTheirs && !holder.password && !server.count('facilityUsers', { userId: holder.id });
        if (isFree) server.patch('users', holder.id, { firstName, lastName });
      },
      actions: {
        uploadProfilePicture: uploadProfilePicture('facilityUsers'),
        /** `$was` has the roles that the user saw: what colleagues have changed since then stays. */
        updateRoles(call, member, { roleIds }: { roleIds: string[] }) {
          const held = call.list('facilityUserRoles', { facilityUserId: member.id });
          const stored = held.map(({ roleId }) => roleId);
          const { roleIds: was }: { roleIds?: string[] } = call.options.$was ?? {};
          const wanted = was ? merged(was, roleIds, stored) : roleIds;
          for (const { id, roleId } of held) if (!wanted.includes(roleId)) call.remove('facilityUserRoles', id);
          for (const roleId of wanted) {
            if (stored.includes(roleId)) continue;
            call.get('roles', roleId); // refuses a role of another facility
            call.create('facilityUserRoles', { facilityUserId: member.id, roleId });
          }
        },
        createPhones(call, member, { phones }) {
          for (const phone of phones)
            call.create('facilityUserPhones', { ...unstamped(phone), facilityUserId: member.id });
        },
        sendInviteEmail(call, member) {
          if (!member.userId) throw new Conflict(`Enter an email address for ${staffName(member)} first`);
          const user = call.as(everywhere).get('users', member.userId);
          call.patch('facilityUsers', member.id, { isPendingSignup: !user.password });
          if (!user.password) return sendLink(call, user, 'signup', member.facilityId);
          // has an account already, from another facility or from before
          const text = `You can now work in ${call.get('facilities', member.facilityId).name}. Log in as usual.`;
          call.create('outbox', { to: user.email, subject: 'Your invitation', text, link: '/login' });
        },
        removeFromAllGroups(call, member) {
          call.removeAll('facilityUserGroupMembers', { facilityUserId: member.id });
        },
        removeAcknowledgements(call, member) {
          call.removeAll('acknowledgements', { facilityUserId: member.id, isRead: false });
        },
      },
    },
    roles: {
      rule(call, before) {
        if (before && before.createdBy !== call.author && !call.may('facility.roles.update'))
          throw new Forbidden('You can only change roles that you have created yourself');
      },
    },
    facilityUserRoles: {
      unique: ['facilityUserId', 'roleId'],
      rule(call, before, after) {
        if (!before) checkGift(call, permissionsOf(call, [after.roleId]));
      },
    },
    facilityUserGroupMembers: {
      unique: ['facilityUserGroupId', 'facilityUserId'],
      rule(call, before, after) {
        if (!before && hasLeft.includes(call.get('facilityUsers', after.facilityUserId).employmentStatus))
          throw new Conflict("Former staff can't be added to a group");
      },
    },
    rolePermissions: {
      unique: ['roleId', 'permissionId'],
      rule(call, _, after) {
        const permission = allRights.find((right) => right === after.permissionId);
        if (!permission) throw new BadRequest(`Unknown permission "${after.permissionId}"`);
        checkGift(call, [permission]);
      },
    },
    users: {
      rule(call, before, after) {
        if (before) passOnNames(call, before, after);
        if (!after.email || after.email === before?.email) return;
        after.email = after.email.trim().toLowerCase();
        if (after.email === before?.email) return;
        if (userByEmail(call, after.email)) throw new Conflict('This email address belongs to another account');
        // an address opens what its holder is invited to, and the operator's own changes
        if (!call.session.isServer) throw new Forbidden("You can't change your own email address");
      },
      instead: {
        /** For who adds staff: the names that belong to an address, and whether that person already works here. */
        findByEmail(call, { email }) {
          if (!call.may('facilityUser.facilityUsers.create'))
            throw new Forbidden("You don't have permission to add users");
          const user = userByEmail(call, email);
          if (!user) return [];
          const facilityUsers = call.list('facilityUsers', { userId: user.id }).map(({ id }) => ({ id }));
          return [{ ...only(user, ['id', 'email', 'firstName', 'middleName', 'lastName']), facilityUsers }];
        },
      },
      actions: {
        registerFcmToken: rememberPhone(true),
        unregisterFcmToken: rememberPhone(false),
      },
    },
  },
} satisfies Area;
