/*
 * Creates the staff in two stages that share the `people` table. `users` makes the accounts that
 * sign in, and the default function then gives a facility its roles, its members of staff and, in
 * the main one, the shift groups. Both stages derive the account's id from the same `user …` name,
 * which is what joins a member of staff to an account, also when one person works in several
 * facilities. Within a facility, roles precede staff and staff precede groups, since each refers
 * to the one before.
 */
import { fullName } from '../../src/core/helpers/person-names.ts';
import { firstRoles } from '../actions/facility/new-facility.ts';
import type { Call } from '../records/call.ts';
import type { Fields } from '../records/relations.ts';
import { ownersRights } from '../session/rights.ts';
import { fixedId, type DemoFacility } from './demo-facility.ts';
import { anyLook, portrait } from './portraits.ts';

/**
 * The ending has to match in full, so a right such as `resident.residents.viewPrivate` doesn't
 * count as viewing.
 */
const roles: typeof firstRoles = {
  ...firstRoles,
  'On site only': {
    description: 'May look things up while in the building.',
    rights: ownersRights.filter((right) => right.endsWith('.view')),
  },
};

/**
 * Spread into an entry before its own exceptions: Jonas keeps the role but replaces the job title.
 */
const caregiver = { jobTitle: 'Caregiver', role: 'Caregiver' };
/** Only the first three can sign in. Other files refer to `staff caregiver` and `staff alex`. */
const people: Record<string, Fields> = {
  admin: { firstName: 'Robin', lastName: 'Vega', jobTitle: 'Administrator', role: 'Administrator', isOwner: true },
  medications: { firstName: 'Amara', lastName: 'Okafor', jobTitle: 'Medication manager', role: 'Medication manager' },
  caregiver: { firstName: 'Dana', lastName: 'Whitlock', ...caregiver },
  alex: { firstName: 'Alex', lastName: 'Brandt', ...caregiver },
  mina: { firstName: 'Mina', lastName: 'Castell', ...caregiver },
  jonas: { firstName: 'Jonas', lastName: 'Ferrow', ...caregiver, jobTitle: 'Night caregiver' },
  ivy: { firstName: 'Ivy', lastName: 'Nakata', ...caregiver, employmentStatus: 'leave', statusId: 'away' },
  carl: { firstName: 'Carl', lastName: 'Ostrow', jobTitle: 'Cook', employmentStatus: 'terminated' },
  noor: { firstName: 'Noor', lastName: 'Haddix', ...caregiver, isPendingSignup: true },
  // nobody has given her a role yet
  lena: { firstName: 'Lena', lastName: 'Sorbello', jobTitle: 'Activities' },
  // works in the second facility only
  theo: { firstName: 'Theo', middleName: 'James', lastName: 'Marchetti', ...caregiver },
};
/**
 * Keys of `people`. They decide both the recorded gender and the portrait, so that the two agree.
 */
const men = ['alex', 'jonas', 'carl', 'theo'];
/**
 * Members are keys of `people` too, and must work in the main facility: Theo couldn't be listed.
 */
const groups = { 'Day shift': ['caregiver', 'alex', 'mina'], 'Night shift': ['jonas', 'ivy', 'medications'] };

/** One account per person, for all facilities. Only the first three have a password. */
export function users(call: Call, password: string) {
  // Who gets a password depends on the order of `people`, so a new entry among the first three
  // would shift it. The others are stored with null.
  Object.entries(people).forEach(([name, { firstName, middleName = null, lastName }], index) =>
    call.create('users', {
      id: fixedId(`user ${name}`),
      email: `${name}@example.org`,
      firstName,
      middleName,
      lastName,
      password: index < 3 ? password : null,
    }),
  );
}

export const after = ['facility'];

export default (facility: DemoFacility) => {
  const { call, place, isMain } = facility;
  for (const [name, { description, rights }] of Object.entries(roles)) {
    // This one role is bound to the place, and the roles from `firstRoles` are not.
    const geofence = name === 'On site only';
    const roleId = facility.add('roles', `role ${name}`, { name, description, geofence });
    for (const permissionId of rights) call.create('rolePermissions', { roleId, permissionId });
  }
  // `role` is split off because it isn't a field of the staff record: it becomes a
  // `facilityUserRoles` record below.
  Object.entries(people).forEach(([account, { role, ...person }], index) => {
    // Skipping inside the loop, instead of filtering first, keeps each person's index, and so the
    // same birth and hire dates in every facility.
    if (isMain ? account === 'theo' : !place.accounts.includes(account)) return;
    // The values before `...person` are defaults, which an entry can replace, as Ivy's does with
    // `leave` and `away`. The dates follow the index: 2 gives 1974-03-14 and 2016-03-01. The
    // remainder of 9 keeps the month at one digit, as the zero before it requires: index 10 gives
    // 02.
    const facilityUserId = facility.add('facilityUsers', `staff ${account}`, {
      userId: fixedId(`user ${account}`),
      email: `${account}@example.org`,
      displayName: fullName(person),
      genderId: men.includes(account) ? 'male' : 'female',
      statusId: 'working',
      employmentStatus: 'active',
      userTypeId: 'staff',
      isOwner: false,
      isPendingSignup: false,
      birthDate: facility.date(`${1968 + index * 3}-0${(index % 9) + 1}-14`),
      hireDate: facility.date(`${2014 + index}-03-01`),
      ssn: `000-00-01${String(index).padStart(2, '0')}`,
      ...place.address,
      address1: `${20 + index} Quay Street`,
      imageFileId: facility.picture(portrait(anyLook(index + 2, men.includes(account), 'young'))),
      ...person,
    });
    call.create('facilityUserPhones', { facilityUserId, ...facility.phone('Mobile', 'mobile') });
    // Carl and Lena have no role, and so get no record.
    if (role) call.create('facilityUserRoles', { facilityUserId, roleId: facility.idOf(`role ${role}`) });
  });
  if (!isMain) return;
  for (const [name, members] of Object.entries(groups)) {
    // The description takes the first word of the name: "Day shift" becomes "Day caregivers".
    const facilityUserGroupId = facility.add('facilityUserGroups', `group ${name}`, {
      name,
      description: `${name.split(' ')[0]} caregivers`,
    });
    for (const one of members)
      call.create('facilityUserGroupMembers', { facilityUserGroupId, facilityUserId: facility.idOf(`staff ${one}`) });
  }
};
