/*
 * Tests what is reserved for the operator, and the rules for facilities and settings, through real
 * clients against a running server. One client is the owner of a demo facility, the other the
 * operator, and both stay signed in for all tests. Data is shared as well: what one test changes,
 * the next one finds. Tests that move the facility to another time zone therefore bring it back at
 * the end.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../../demo/demo-facility.ts';
import { password, startServer, type Client, type Server } from '../../test/client.ts';

let server: Server;
let owner: Client;
let operator: Client;
// `enter` is declared further down, but is needed only after the server has started, when the
// whole module has been read.
before(async () => {
  server = await startServer();
  [owner] = (await server.signedIn('admin')) as [Client];
  operator = server.connect();
  await enter(operator);
});
after(() => server.stop());

/**
 * Also used in the middle of a test, to sign the same client in anew.
 */
const enter = (client: Client) =>
  client.create('authentication', { strategy: 'local', email: 'support@operator.example.org', password });
type Verb = 'find' | 'create' | 'patch';
/**
 * Sends one action in `$actions`, with an empty body for create and patch, so that the action
 * alone does the work. The id matters for patch only; null stands for none.
 */
function ask(client: Client, verb: Verb, name: string, payload: object = {}, id: string | null = null) {
  const query = { $actions: [{ [name]: payload }] };
  if (verb === 'find') return client.find('verimo-admin', query);
  return verb === 'create' ? client.create('verimo-admin', {}, query) : client.patch('verimo-admin', id, {}, query);
}

test('the owner of a facility learns nothing about other organizations', async () => {
  const { permissions } = await owner.signIn('admin');
  // First makes sure that the owner has far-reaching rights. Otherwise the refusals below could
  // simply come from a weak account.
  assert.ok(
    permissions.includes('facility.roles.update') && !permissions.some((id: string) => id.startsWith('verimo.')),
  );
  const calls: [Verb, string, object?][] = [
    ['find', 'adminFindOrganizations'],
    ['find', 'adminFindFacilities'],
    ['find', 'adminGenerateFacilityUserCSV'],
    ['create', 'adminAddSetupUser', { facilityId: ids.B }],
    ['create', 'adminUpdateFeatureFlags', { facilityId: ids.A, flags: [] }],
    ['patch', 'adminUpdateFacility', { id: ids.A, changes: { isDiscounted: true } }],
  ];
  // The name of the action is the message, so a failure tells which of the six was let through.
  for (const [verb, name, payload] of calls) await assert.rejects(ask(owner, verb, name, payload), { code: 403 }, name);
  // The list is not refused but narrowed: the owner sees one organization.
  assert.equal((await owner.find('organizations')).total, 1);
  // The same fields without the operator's action, straight on the record: here the rule for
  // `facilities` has to refuse.
  for (const changes of [{ capacity: 99 }, { isDiscounted: true }])
    await assert.rejects(owner.patch('facilities', ids.A, changes), { code: 403 });

  const [role] = (await owner.find('roles', { name: 'Caregiver' })).data;
  // An owner may change roles, but must not hand out a right of the operator by putting it into
  // one.
  const permissionId = 'verimo.admin.adminPage';
  await assert.rejects(owner.create('role-permissions', { roleId: role.id, permissionId }), { code: 403 });
});

test('nobody but the operator changes features, or the library of all organizations', async () => {
  // Reading the library is allowed, and the test needs it to get a real id. Only the change is
  // refused.
  const [packet] = (await owner.find('library-document-template-packets')).data;
  await assert.rejects(owner.patch('library-document-template-packets', packet.id, { name: 'Ours' }), { code: 403 });
  const flags = { code: 'general.featureFlags' };
  // Expects 403 and not 400: the code of the setting is checked before its value.
  await assert.rejects(owner.patch('facility-settings', null, { jsonValue: { documents: true } }, flags), {
    code: 403,
  });
});

test('no number in a setting is so large that nothing can be calculated with it', async () => {
  const missed = { enabledOn: null, rules: [{ recipients: [], minutes: 99_999_999_999 }] };
  // All values have the right kind, so it is the limits that refuse them: too large, negative, and
  // too large inside a list of rules.
  for (const [code, jsonValue] of [
    ['general.log.daysSinceLastBowelMovement', { value: 99_999_999_999 }],
    ['general.medication.timeConsideredMissed', { hours: -1 }],
    ['notification.care.missedCareTaskAlert', missed],
  ] as const)
    await assert.rejects(owner.patch('facility-settings', null, { jsonValue }, { code }), { code: 400 }, code);
});

test('a new diet is in the list of those that are not archived', async () => {
  // Sent without `archived`. The search below finds it because the default fills in false.
  await owner.create('diets', { name: 'Low potassium' });
  assert.equal((await owner.find('diets', { name: 'Low potassium', archived: false })).total, 1);
});

test('the operator creates a facility, enters it and leaves it again', async () => {
  const organization = await ask(operator, 'create', 'adminCreateOrganization', {
    name: 'Birch',
    displayName: 'Birch',
  });
  const fields = { name: 'Birch Hall', type: 'rcfe', state: 'US-OR', capacity: 6, timezone: 'America/Denver' };
  const $actions = [{ adminCreateFacility: { ...fields, orgId: organization.id } }];
  // Both calls carry the same `requestId`, as when a client tries again after losing the answer.
  // The second one has to return the first facility.
  const create = () => operator.create('verimo-admin', {}, { $actions, $extras: { requestId: 'Birch Hall' } });
  const created = await create();
  assert.equal((await create()).id, created.id, 'a lost response creates no second one');
  // Asks again on each use, so that it shows the state after the latest step.
  const listed = async () =>
    (await ask(operator, 'find', 'adminFindFacilities', { query: { $sort: { name: 1 } } })).find(
      ({ id }: { id: string }) => id === created.id,
    );
  assert.deepEqual(
    [(await listed()).timezone, (await listed()).hasSetupUser, (await listed()).isActive],
    ['America/Denver', false, true],
  );
  // Being the operator is not enough to enter: a setup user has to be added first.
  await assert.rejects(operator.changeTo(created.id), { code: 403 });

  // Forgets earlier events, so that the one awaited below can only come from adding the setup
  // user.
  operator.heard.length = 0;
  await ask(operator, 'create', 'adminAddSetupUser', { facilityId: created.id });
  assert.equal((await operator.hears('facilities patched')).id, created.id, 'it is offered to switch to');
  assert.equal((await listed()).hasSetupUser, true);
  const there = await operator.changeTo(created.id);
  // One for each code in `firstSettings`; a new code there changes this number.
  assert.equal(there.facilitySettings.length, 25);
  const templates = (await operator.find('resident-reports', { $sort: { name: 1 } })).data;
  assert.deepEqual(
    templates.map(({ name }: { name: string }) => name),
    ['Emergency Papers', 'Notes and Events'],
  );
  // Two facilities: the operator's own and the new one. Each needs its organization in the same
  // answer, or it would have no heading to stand under.
  const { facilities, organizations } = await operator.get('initialization', null);
  const isNamed = ({ orgId }: { orgId: string }) => organizations.some(({ id }: { id: string }) => id === orgId);
  assert.deepEqual(
    [facilities.length, facilities.every(isNamed)],
    [2, true],
    'facilities are listed below the names of their organizations',
  );
  // Inside the facility the operator can really work. The capacity shows both conditions of the
  // rule at once: being the operator, and having switched to this facility.
  await operator.create('rooms', { identifier: '1' });
  await operator.patch('facilities', created.id, { capacity: 8 });

  await enter(operator);
  // Goes back to the operator's own facility before the access to the new one is taken away.
  await operator.changeTo((await operator.find('facilities', { name: 'Verimo Office' })).data[0].id);
  await ask(operator, 'create', 'adminRemoveSetupUser', { facilityId: created.id });
  await assert.rejects(operator.changeTo(created.id), { code: 403 });
  assert.equal((await listed()).hasSetupUser, false);
});

test('what the operator reads has no passwords, and no formula for a spreadsheet', async () => {
  // Asks for users and their accounts along with the facilities, which the answer has to leave
  // out.
  const query = { $eager: { facilityUsers: { user: true }, organization: true } };
  const [facility] = await ask(operator, 'find', 'adminFindFacilities', { query });
  assert.equal('facilityUsers' in facility, false);
  const [dana] = (await owner.find('facility-users', { firstName: 'Dana' })).data;
  // A spreadsheet would calculate a cell that begins with an equals sign. In the file, an
  // apostrophe comes before it and each quote is doubled, so `=1+"1"` ends up as `"'=1+""1"""`.
  await owner.patch('facility-users', dana.id, { jobTitle: '=1+"1"' });
  const { base64CSV } = await ask(operator, 'find', 'adminGenerateFacilityUserCSV');
  const text = Buffer.from(base64CSV, 'base64').toString();
  assert.match(text, /"Alder House","Dana","Whitlock","caregiver@example.org","'=1\+""1"""/);
  assert.doesNotMatch(text, /Ostrow/, 'he has left');
});

test('in another time zone doses keep their time of day, and none is due twice', async () => {
  const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
  // Describes each dose of the next ten days by its batch, its local time in the given zone and
  // its state. Ids of tasks are left out and the lines sorted, so two lists are equal when the
  // plan looks the same on the wall clock. A dose that is due twice shows as an extra line.
  const clock = async (zone: string) => {
    const start = today.setZone(zone, { keepLocalTime: true }); // the same days, also when it is past midnight there
    const query = { scheduledFor: { $gte: start.toISO(), $lt: start.plus({ days: 10 }).toISO() }, $paginate: false };
    const tasks = await owner.find('medication-tasks', query);
    return tasks
      .map((one: any) =>
        [
          one.medicationBatchId,
          DateTime.fromISO(one.scheduledFor, { zone }).toFormat('M/d HH:mm'),
          one.currentState,
        ].join(' '),
      )
      .sort();
  };
  const before = await clock('America/Los_Angeles');
  // Without enough doses, the comparisons below would prove little: two empty lists are equal too.
  assert.ok(before.length > 50);
  const move = (newTimezone: string) =>
    ask(operator, 'create', 'adminChangeFacilityTimezone', { facilityId: ids.A, newTimezone });
  owner.heard.length = 0;
  await move('America/New_York');
  assert.deepEqual(await clock('America/New_York'), before);
  // At least as many, because doses after the ten days are moved as well.
  assert.ok((await owner.hears('medication-tasks batchUpdate')).patchedTasks.length >= before.length);
  // The way back is tested too, and leaves the facility as the other tests expect it.
  await move('America/Los_Angeles');
  assert.deepEqual(await clock('America/Los_Angeles'), before);
  await assert.rejects(move('Mars/Olympus'), { code: 400 });
});

test('in another time zone, days and later appointments stay the same', async () => {
  const here = 'America/Los_Angeles';
  // Three days ahead, so the day is still to come in each of the zones tried below.
  const day = DateTime.now().setZone(here).startOf('day').plus({ days: 3 });
  // The first and the last moment of the day: a shift by a single hour in the wrong direction
  // would already put one of them on another date.
  const [start, end] = [day.toISO()!, day.endOf('day').toISO()!];
  const [{ id: medicationId }] = (await owner.find('medications', { active: true, statusId: 'active' })).data;
  const filled = await owner.create('medication-inventory-items', { medicationId, fillDate: start, expireDate: start });
  const document = await owner.create('documents', { name: 'License', dueAt: end, expiresAt: end });
  // Discontinued on a coming day, so this date too has to move with the zone.
  await owner.patch(
    'medications',
    medicationId,
    { statusId: 'dc', discontinuedAt: start },
    { $actions: [{ updateMedication: true }] },
  );
  const [{ id: residentId }] = (await owner.find('residents')).data;
  const noon = { startAt: day.set({ hour: 12 }).toISO(), endAt: day.set({ hour: 13 }).toISO() };
  const dentist = await owner.create('appointments', { residentId, title: 'Dentist', ...noon });
  // Reads the records again and writes their dates as local time without the offset. The same text
  // in two zones means the same day and hour there, although the moment is another one.
  const datesIn = async (zone: string) => {
    const { fillDate, expireDate } = await owner.get('medication-inventory-items', filled.id);
    const { dueAt, expiresAt } = await owner.get('documents', document.id);
    const { discontinuedAt } = await owner.get('medications', medicationId);
    const { startAt, endAt } = await owner.get('appointments', dentist.id);
    return [fillDate, expireDate, dueAt, expiresAt, discontinuedAt, startAt, endAt].map((date) =>
      DateTime.fromISO(date, { zone }).toISO({ includeOffset: false }),
    );
  };
  const before = await datesIn(here);
  // One zone to the west, one to the east, and then home again. All are compared with the first
  // reading, so small errors can't add up unseen.
  for (const newTimezone of ['Pacific/Honolulu', 'America/New_York', here]) {
    await ask(operator, 'create', 'adminChangeFacilityTimezone', { facilityId: ids.A, newTimezone });
    assert.deepEqual(await datesIn(newTimezone), before, newTimezone);
  }
});

test('a logo replaces the one before, and is removed with its file', async () => {
  // The content is no real picture. What counts for the upload is the beginning of the address,
  // `data:image/`.
  const picture = `data:image/png;base64,${btoa('picture')}`;
  const upload = (url: string) =>
    owner.patch('facilities', ids.A, {}, { $actions: [{ uploadAttachedFile: { url, filename: 'logo.png' } }] });
  const { logoFileId: first } = await upload(picture);
  const { logoFileId: fileId } = await upload(picture);
  // The second upload has removed the file of the first, as nothing else used it.
  await assert.rejects(owner.get('files', first), { code: 404 });
  // Refused before the old logo is touched, so the file from the second upload is still there for
  // the next step.
  await assert.rejects(upload(`data:application/pdf;base64,${btoa('pdf')}`), { code: 400 });
  // `removeFile` needs the id of the current logo. It clears the field and removes the file, which
  // the last two checks look at separately.
  const removed = await owner.patch(
    'facilities',
    ids.A,
    { logoFileId: null },
    { $actions: [{ removeFile: { fileId } }] },
  );
  assert.equal(removed.logoFileId, null);
  await assert.rejects(owner.get('files', fileId), { code: 404 });
});
