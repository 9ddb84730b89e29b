/*
 * Tries out the staff rules from the client's side: signed-in clients create, change and remove
 * records, and the assertions look at answers, error codes and what can be read back afterwards.
 * One server runs for the whole suite, so a change made by one test can still be there in the
 * next. The shared `admin` client prepares records and reads results, while `colleagueWith`
 * supplies clients with a narrow set of permissions, so that a refusal can be traced to what they
 * lack.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { everywhere, serverIn } from '../records/access.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

let server: Server;
/**
 * Both are filled in by the `before` hook, so the helpers below may use them only once a test
 * runs, not while the module loads.
 */
let admin: Client;
before(async () => {
  server = await startServer();
  [admin] = (await server.signedIn('admin')) as [Client];
});
after(() => server.stop());

/**
 * Takes the first match and gives undefined when there is none, so the query has to fit a record
 * that exists.
 */
const one = async (path: string, query: object) => (await admin.find(path, query)).data[0];
/**
 * Sorted, because the order of the links doesn't matter; expected lists with several roles are
 * sorted the same way.
 */
const rolesOf = async (facilityUserId: string) =>
  (await admin.find('facility-user-roles', { facilityUserId })).data.map((link: any) => link.roleId).sort();

/** A signed-in colleague whose only role has these permissions. */
async function colleagueWith(name: string, ...permissions: string[]) {
  const [client] = (await server.signedIn(name)) as [Client];
  const { facilityUser } = await client.signIn(name);
  const role = await admin.create('roles', { name: permissions.join() });
  for (const permissionId of permissions) await admin.create('role-permissions', { roleId: role.id, permissionId });
  // Without `$was`, the list replaces the roles held so far. This is what leaves the colleague
  // with the new role alone.
  await admin.patch('facility-users', facilityUser.id, {}, { $actions: [{ updateRoles: { roleIds: [role.id] } }] });
  return { client, id: facilityUser.id as string, roleId: role.id as string };
}
/**
 * With an empty `$was`, the role counts as added and nothing as taken away: someone who holds A
 * and is given B ends up with A and B.
 */
const giveRole = (client: Client, id: string, roleId: string) =>
  client.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }], $was: { roleIds: [] } });

test('nobody gives more than they have, in whichever way', async () => {
  // These two allow changing staff and creating roles. Neither is `facility.roles.update`, which
  // would lift the limit on what can be given.
  const [update, grant] = ['facilityUser.facilityUsers.update', 'facility.roles.create'];
  const { client, id, roleId } = await colleagueWith('caregiver', update, grant);
  const manager = await one('roles', { name: 'Medication manager' });
  const noor = await one('facility-users', { firstName: 'Noor' });
  const refused = { code: 403, message: /permissions that you don't have/ };
  await assert.rejects(giveRole(client, id, manager.id), refused);
  // Creating the link directly meets the same check as the action, since `updateRoles` creates
  // such links itself.
  await assert.rejects(client.create('facility-user-roles', { facilityUserId: id, roleId: manager.id }), { code: 403 });
  // Whoever created a role may rename it, but the demo role below has another author.
  const own = await client.create('roles', { name: 'New Role' });
  assert.equal((await client.patch('roles', own.id, { name: 'Night shift' })).name, 'Night shift');
  await assert.rejects(client.patch('roles', manager.id, { name: 'Mine' }), { code: 403 });
  const more = { roleId, permissionId: 'medication.medications.delete' };
  await assert.rejects(client.create('role-permissions', more), refused);
  // the invitation of somebody who may do more, sent to oneself
  await assert.rejects(client.patch('facility-users', noor.id, { email: 'mine@example.org' }), refused);

  // Passing on a role is fine as long as its permissions are all among one's own.
  await giveRole(client, noor.id, roleId);
  assert.ok((await rolesOf(noor.id)).includes(roleId));
  // The client stays signed in while its role grows, and the gift that was refused above now
  // succeeds.
  await admin.create('role-permissions', { roleId, permissionId: 'facility.roles.update' });
  await giveRole(client, id, manager.id);
  assert.deepEqual(await rolesOf(id), [roleId, manager.id].sort());
});

test('roles that colleagues have changed in the meantime stay as they are', async () => {
  const { id } = await one('facility-users', { firstName: 'Mina' });
  const role = async (name: string) => (await one('roles', { name })).id;
  const [caregiver, manager, onSite] = [
    await role('Caregiver'),
    await role('Medication manager'),
    await role('On site only'),
  ];
  const save = (was: string[], roleIds: string[]) =>
    admin.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds } }], $was: { roleIds: was } });
  // Each save claims to have seen only the Caregiver role. The first adds the manager role; the
  // second takes away Caregiver but leaves the manager role, which it never saw; the third keeps
  // Caregiver in its list, which is no change to what it saw, so Caregiver stays removed and only
  // the on-site role is added.
  await save([caregiver], [caregiver, manager]);
  await save([caregiver], []);
  await save([caregiver], [caregiver, onSite]);
  assert.deepEqual(await rolesOf(id), [manager, onSite].sort());
});

test('a permission is removed from one role, never from all', async () => {
  const { id: roleId } = await one('roles', { name: 'Caregiver' });
  const permissionId = 'care.tasks.update';
  const holders = async () => (await admin.find('role-permissions', { permissionId })).total;
  // Counted before the refused attempts, so the final difference of one also shows that none of
  // them removed anything.
  const before = await holders();
  // The role has to be named by a plain value: leaving it out, passing undefined or using an
  // operator that fits many roles is refused.
  for (const query of [{ permissionId }, { permissionId, roleId: undefined }, { permissionId, roleId: { $ne: null } }])
    await assert.rejects(admin.remove('role-permissions', null, query), { code: 400 });
  await admin.remove('role-permissions', null, { roleId, permissionId });
  assert.equal(await holders(), before - 1);
});

test('only who may add users learns whom an email address belongs to', async () => {
  const find = (client: Client, email: string) => client.find('users', { $actions: [{ findByEmail: { email } }] });
  // Updating staff isn't enough here, because the lookup asks for the permission to create them.
  const { client } = await colleagueWith('medications', 'facilityUser.facilityUsers.update');
  await assert.rejects(find(client, 'theo@example.org'), { code: 403 });
  const [theo] = await find(admin, ' Theo@example.org');
  // The strict comparison also fails on an extra field, so nothing else about the account may be
  // added to the answer unnoticed.
  assert.deepEqual(theo, {
    id: theo.id,
    email: 'theo@example.org',
    firstName: 'Theo',
    middleName: 'James',
    lastName: 'Marchetti',
    facilityUsers: [],
  });
  const [caregiver] = await find(admin, 'caregiver@example.org');
  // One inner list means one staff record here, and it gives away its id and nothing more.
  assert.deepEqual(caregiver.facilityUsers.map(Object.keys), [['id']]);
  assert.deepEqual(await find(admin, 'nobody@example.org'), []);
});

test('who updates staff also keeps their phone numbers', async () => {
  const { client, id } = await colleagueWith('medications', 'facilityUser.facilityUsers.update');
  // There are no assertions: the test passes if none of the three calls is rejected.
  const [phone] = await client.create('facility-user-phones', [{ facilityUserId: id, number: '2135550100' }]);
  await client.patch('facility-user-phones', phone.id, { isPrimary: true });
  await client.remove('facility-user-phones', phone.id);
});

test('people who have left are signed out, and join no group', async () => {
  // Signed in before the colleague leaves, to show that a session already open ends too.
  const [client] = (await server.signedIn('medications')) as [Client];
  const { id } = await one('facility-users', { firstName: 'Amara' });
  const group = await one('facility-user-groups', { name: 'Day shift' });
  await admin.patch('facility-users', id, { employmentStatus: 'quit' });
  await assert.rejects(client.find('residents'), { code: 401 });
  const joining = admin.create('facility-user-group-members', { facilityUserGroupId: group.id, facilityUserId: id });
  await assert.rejects(joining, { code: 409 });
  // Later tests sign in with this account again, so the colleague has to be back at work.
  await admin.patch('facility-users', id, { employmentStatus: 'active' });
});

test('only another owner lets an owner go, or takes one back', async () => {
  const { client } = await colleagueWith('medications', 'facilityUser.facilityUsers.update');
  const { id } = await one('facility-users', { isOwner: true });
  // Neither change touches `isOwner`, but an owner counts as one only while working as staff, so
  // both would end the ownership. `admin` is refused too, as nobody can change their own standing
  // as an owner.
  for (const changes of [{ employmentStatus: 'terminated' }, { userTypeId: 'documentParticipant' }])
    for (const colleague of [client, admin])
      await assert.rejects(colleague.patch('facility-users', id, changes), { code: 403 });
  const second = await admin.create('facility-users', { firstName: 'Ada', lastName: 'Lund', isOwner: true });
  await admin.patch('facility-users', second.id, { employmentStatus: 'resigned' });
  // Being active again would make Ada an owner once more, so this is refused although only the
  // employment status changes.
  await assert.rejects(client.patch('facility-users', second.id, { employmentStatus: 'active' }), { code: 403 });
});

test('whoever comes back gets no more than those have who take them back, and only new staff is added', async () => {
  const { client } = await colleagueWith('caregiver', 'facilityUser.facilityUsers.update');
  const manager = await one('roles', { name: 'Medication manager' });
  const back = { employmentStatus: 'active' };
  const person = async (lastName: string, more: object = {}) =>
    (await admin.create('facility-users', { firstName: 'Jo', lastName, ...more })).id as string;
  const [manages, helps] = [await person('Lead'), await person('Help')];
  await giveRole(admin, manages, manager.id);
  // Leaving doesn't remove the roles, so coming back would bring them into force again. That is
  // why the manager's return is measured against the client's permissions, while the one without
  // roles passes.
  for (const id of [manages, helps]) await admin.patch('facility-users', id, { employmentStatus: 'terminated' });
  await assert.rejects(client.patch('facility-users', manages, back), { code: 403, message: /that you don't have/ });
  await client.patch('facility-users', helps, back);
  await admin.patch('facility-users', manages, back);

  const relative = await person('Lee', { userTypeId: 'documentParticipant' });
  const staff = { userTypeId: 'staff' };
  // not in two steps, either
  for (const changes of [staff, { ...staff, employmentStatus: 'terminated' }])
    await assert.rejects(client.patch('facility-users', relative, changes), { code: 403, message: /add users/ });
  await admin.patch('facility-users', relative, staff);
});

test('people with an account need no new one for another facility', async () => {
  // A client of its own, so that changing the facility doesn't move the shared `admin`.
  const [there] = (await server.signedIn('admin')) as [Client];
  await there.changeTo(ids.B);
  const person = { firstName: 'Amara', lastName: 'Okafor', email: 'medications@example.org' };
  const member = await there.create('facility-users', person, { $actions: [{ sendInviteEmail: true }] });
  // The account already has a password, so there is no signup to wait for.
  assert.equal(member.isPendingSignup, false);
  const [colleague] = (await server.signedIn('medications')) as [Client];
  assert.equal((await colleague.changeTo(ids.B)).facilityUser.id, member.id);
});

test('after a mistyped invitation was accepted, the wrong person leaves and the right one is invited', async () => {
  const wrong = await one('facility-users', { firstName: 'Amara' });
  const email = 'amara.right@example.org';
  const invite = () =>
    admin.create(
      'facility-users',
      { firstName: 'Amara', lastName: 'Okafor', email },
      { $actions: [{ sendInviteEmail: true }] },
    );
  // The account is in use and stays with the record; only the address on the staff record changes.
  await admin.patch('facility-users', wrong.id, { email });
  await assert.rejects(invite(), { code: 409 });
  // Now the address is free: its holder has left, and their account logs in with a different one.
  await admin.patch('facility-users', wrong.id, { employmentStatus: 'terminated' });
  assert.notEqual((await invite()).userId, wrong.userId);
});

test('nobody is invited to the account of a colleague, or under the name of somebody who was invited by mistake', async () => {
  const invite = (firstName: string, email: string) =>
    admin.create('facility-users', { firstName, lastName: 'Frey', email }, { $actions: [{ sendInviteEmail: true }] });
  const dana = await one('facility-users', { userId: { $ne: null }, email: 'caregiver@example.org' });
  // The staff record has a new address, but the account still logs in with the old one, so
  // inviting Ben there is a conflict.
  await admin.patch('facility-users', dana.id, { email: 'dana.new@example.org' });
  await assert.rejects(invite('Ben', 'caregiver@example.org'), {
    code: 409,
    message: /logs in with this email address/,
  });
  await admin.patch('facility-users', dana.id, { email: dana.email });

  // Reads the name on the account itself, since the staff record has its own copy.
  const named = async ({ userId }: { userId: string }) =>
    server.work(serverIn(ids.organization, ids.A), {}, (call) => call.as(everywhere).get('users', userId).firstName);
  // Ann's record lets go of the mistyped account either way, by moving to another address or by
  // having none. That account has no password and no staff record left, so it can take Ben's name.
  for (const [mistyped, correction] of [
    ['ben@example.org', 'ann@example.org'],
    ['ben.frey@example.org', null],
  ] as const) {
    const ann = await invite('Ann', mistyped);
    await admin.patch('facility-users', ann.id, { email: correction });
    const ben = await invite('Ben', mistyped);
    assert.equal(await named(ben), 'Ben');
    assert.notEqual((await admin.get('facility-users', ann.id)).userId, ben.userId);
  }
});

test('a new name reaches the staff records and display names that had the old one', async () => {
  const [dana] = (await server.signedIn('caregiver')) as [Client];
  const { user, facilityUser } = await dana.signIn('caregiver');
  const names = async () => {
    const { firstName, lastName, displayName } = await admin.get('facility-users', facilityUser.id);
    return [firstName, lastName, displayName].join();
  };
  const { firstName, lastName } = user;
  // Makes the staff record match the account first, as names are passed on only where they were
  // equal before.
  await admin.patch('facility-users', facilityUser.id, {
    firstName,
    lastName,
    displayName: `${firstName} ${lastName}`,
  });
  await dana.patch('users', user.id, { lastName: 'Reyes' });
  assert.equal(await names(), 'Dana,Reyes,Dana Reyes');
  await admin.patch('facility-users', facilityUser.id, { lastName: 'Ito' });
  assert.equal(await names(), 'Dana,Ito,Dana Ito');
  // what the office has chosen stays
  await admin.patch('facility-users', facilityUser.id, { displayName: 'Dee' });
  // The staff record says Ito while the account said Reyes, so the last name no longer follows,
  // and the chosen display name stays with it.
  await dana.patch('users', user.id, { lastName: 'Lund' });
  assert.equal(await names(), 'Dana,Ito,Dee');
});

test('a relative who was invited to sign is hired with their record', async () => {
  const relative = await one('facility-users', { userTypeId: 'documentParticipant' });
  const { id: roleId } = await one('roles', { name: 'Caregiver' });
  // The invitation needs an account, which the change to staff links to the record before the
  // actions run.
  const $actions = [{ updateRoles: { roleIds: [roleId] }, createPhones: { phones: [] }, sendInviteEmail: true }];
  const hired = await admin.patch('facility-users', relative.id, { userTypeId: 'staff' }, { $actions });
  assert.deepEqual([hired.isPendingSignup, await rolesOf(relative.id)], [true, [roleId]]);
});
