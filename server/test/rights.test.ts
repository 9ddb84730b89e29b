/*
 * Checks against a running server what users may read, change and hear about, and what a call may
 * contain. One server and three signed-in clients are shared by the tests, which work on the same
 * data, so what one test leaves behind is there for the next. Most of the permission checks swap
 * the caregiver's role for a narrow one through `allowOnly`, with the admin client doing the
 * preparation. A test that does so gives the usual role back as its last step, since later tests
 * count on it.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { pathOf } from '../records/names.ts';
import { internal, keys } from '../records/table.ts';
import { password, startServer, type Client, type Server } from './client.ts';

// not a static import, because it uses files of the app: see app-files.ts
const { logKeys } = await import('../actions/logs.ts');

let server: Server;
let admin: Client;
let manager: Client;
let caregiver: Client;
before(async () => {
  server = await startServer();
  // The order of the names decides which client is which: the second one, 'medications', becomes
  // `manager`.
  const all = await server.signedIn('admin', 'medications', 'caregiver');
  [admin, manager, caregiver] = all as [Client, Client, Client];
});
after(() => server.stop());

/**
 * Reads as the admin, so a narrow role of the caregiver doesn't limit what a test can look up.
 * Gives undefined when nothing matches.
 */
const first = async (path: string, query: object = {}) => (await admin.find(path, query)).data[0];

/** Gives the caregiver one role with only these permissions. */
async function allowOnly(...permissions: string[]) {
  // A list in a template is joined with commas: two permissions 'a' and 'b' give the name "Only
  // a,b", and none at all gives "Only ". Each call makes a new role, and nothing removes it
  // afterwards.
  const { id: roleId } = await admin.create('roles', { name: `Only ${permissions}` });
  for (const permissionId of permissions) await admin.create('role-permissions', { roleId, permissionId });
  const { id } = await first('facility-users', { firstName: 'Dana' });
  // The action takes the whole list of roles, so the former role no longer counts beside the new
  // one. A test therefore has to remember that role to give it back.
  await admin.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }] });
}

test('a role that may only view residents learns nothing else about them', async () => {
  const [formerRole] = (await admin.find('roles', { name: 'Caregiver' })).data;
  await allowOnly('resident.residents.view');
  // Asks for more than the role allows. The request still succeeds: what may not be viewed is left
  // out of the answer, while the room stays in.
  const $eager = { medications: { tasks: true }, allergies: true, incidentReportResidents: true, room: true };
  const { data } = await caregiver.find('residents', { $eager });
  // Without enough residents here, the loop below would have nothing to check and pass.
  assert.ok(data.length > 5 && data.some((one: any) => one.room), 'what every page needs is there');
  // Looks for the name itself, not for a value: even an empty list of allergies would tell that
  // the resident has none.
  for (const one of data)
    for (const name of ['medications', 'allergies', 'incidentReportResidents']) assert.equal(name in one, false, name);

  // neither by conditions, nor along with a change
  for (const query of [{ 'medications.brandName': 'Zestril' }, { $joinRelation: { allergies: true } }])
    await assert.rejects(caregiver.find('residents', query), { code: 403 });
  // The call that starts the app is answered under any role, but with the list emptied.
  assert.deepEqual((await caregiver.get('initialization', null)).pharmacies, []);

  // Drops what was heard up to now, so the exact comparison below sees the events of the next
  // changes only.
  caregiver.heard.length = 0;
  const resident = data[0];
  await admin.create('allergies', { residentId: resident.id, name: 'Peanuts' });
  const { id: medicationId } = await first('medications', { residentId: resident.id });
  server.put('prns', { residentId: resident.id, medicationId });
  // Comes last on purpose. It is the one change that the caregiver may hear about, so waiting for
  // its event gives those of the allergy and the medication time to arrive first, if they were
  // sent at all.
  await admin.patch('residents', resident.id, { religion: 'Quaker' });
  await caregiver.hears('residents patched');
  assert.deepEqual(
    caregiver.heard.map(({ event }) => event),
    ['residents patched'],
  );
  const { id } = await first('facility-users', { firstName: 'Dana' });
  // Back to the usual role for the tests that follow.
  await admin.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds: [formerRole.id] } }] });
});

test('files come with their records only, and who may not view orders opens none of their papers', async () => {
  const [formerRole] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // The paper of an order, which the caregiver can open with the usual role, as the first check
  // shows.
  const { fileId } = await first('medication-orders');
  const open = (client: Client, id: string) => client.get('files', id, { $actions: [{ getUrl: true }] });
  assert.ok((await open(caregiver, fileId)).url);
  // Files can't be listed, not even by the admin. They are reached by id, one at a time.
  for (const client of [caregiver, admin]) await assert.rejects(client.find('files'), { code: 403 });
  await allowOnly('document.documents.view');
  // The code is 404 and not 403, so the answer is the same as for a file that doesn't exist.
  await assert.rejects(open(caregiver, fileId), { code: 404 });

  caregiver.heard.length = 0;
  // Carries nothing but the header of a PDF, which is enough for an upload here.
  const url = `data:application/pdf;base64,${btoa('%PDF-1.4')}`;
  const { id: residentId } = await first('residents');
  const $actions = [{ uploadAttachedFile: { url, filename: 'scan.pdf' } }];
  // Uploads a picture with a medication, which this role may not view. It comes before the
  // document, so an event about its file would be counted below as well.
  await admin.create(
    'medications',
    { residentId, genericName: 'X' },
    { $actions: [{ uploadPrescriptionPicture: { imageUrl: url } }] },
  );
  const scanned = await admin.create('documents', { residentId, name: 'Scan' }, { $actions });
  // The file arrives inside the event of its document, which is how the caregiver learns its id.
  assert.equal((await caregiver.hears('documents created')).file.id, scanned.fileId);
  // There was no event for a file by itself, neither for the picture nor for the scan, although
  // the scan does have a file.
  assert.deepEqual([caregiver.events('files').length, !!scanned.file], [0, true]);
  // Whether a paper is hidden must not hang on its name, because a user can upload any document
  // under such a name.
  for (const filename of ['LIC-624.pdf', 'Order Dr Smith.pdf']) {
    const named = await admin.create(
      'documents',
      { residentId },
      { $actions: [{ uploadAttachedFile: { url, filename } }] },
    );
    assert.ok((await open(caregiver, named.fileId)).url, 'only its name is that of a paper of ours');
  }
  const { id } = await first('facility-users', { firstName: 'Dana' });
  await admin.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds: [formerRole.id] } }] });
});

test('some changes take a permission of their own, and no change tells what its user may not view', async () => {
  const [formerRole] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // Not flagged yet, so that setting the flag is a real change.
  const { id } = await first('medications', { active: true, needsOrdering: false });
  const doctor = await first('medical-professionals', { archivedAt: null });
  const flag = { needsOrdering: true };
  const edit = { $actions: [{ editMedication: true }] };
  const archive = { $actions: [{ archive: true }] };
  // Runs each call and compares whether it went through with what is expected under the same name.
  // A refusal has to be a 403, since another error fails the test at once.
  const may = async (expected: Record<string, boolean>, calls: Record<string, () => Promise<unknown>>) => {
    for (const [name, call] of Object.entries(calls)) {
      // After a 403 the handler returns undefined, so `answer` is set only if the call was
      // allowed.
      const answer: any = await call().catch(({ code }) => assert.equal(code, 403, name));
      assert.equal(!!answer, expected[name], name);
      // The caregiver may change these records but not view them, so the answer holds the id
      // alone. `flat` covers both a single record and a list.
      if (answer) assert.deepEqual(Object.keys([answer].flat()[0]), ['id']);
    }
  };
  const medication = {
    flag: () => caregiver.patch('medications', id, flag),
    // Mixes a field that the flag permission covers with one that it doesn't.
    both: () => caregiver.patch('medications', id, { ...flag, strength: '9' }),
    plain: () => caregiver.patch('medications', id, { strength: '9' }),
    edit: () => caregiver.patch('medications', id, { instructions: 'After lunch' }, edit),
  };
  const contact = {
    name: () => caregiver.patch('medical-professionals', doctor.id, { firstName: 'Ida' }),
    // Archives by writing the date as a plain field, while `archive` below does it by the action,
    // with the id in the query. Both have to take the same permission.
    date: () => caregiver.patch('medical-professionals', doctor.id, { archivedAt: new Date().toISOString() }),
    archive: () => caregiver.patch('medical-professionals', null, {}, { id: doctor.id, ...archive }),
  };
  const { id: residentId } = await first('residents');
  // Gives an answer only if creating and removing are both allowed, and leaves no record behind.
  // The id is all it needs from the first answer.
  const insurance = async () => {
    const { id: insuranceId } = await caregiver.create('resident-insurances', { residentId, name: 'Medicare' });
    return caregiver.remove('resident-insurances', insuranceId);
  };
  await allowOnly('resident.residents.update');
  await may({ insurance: true }, { insurance });
  // Holds the names of both groups of calls. `may` goes through the calls, so names that belong to
  // the other group are not looked at.
  const none = { flag: false, both: false, plain: false, edit: false, name: false, date: false, archive: false };
  await allowOnly('medication.orders.flag');
  // `both` stays refused: one permitted field doesn't carry another one along.
  await may({ ...none, flag: true }, medication);
  // Takes the flag back, so the next round again tries a real change and not a value that is
  // already there.
  await admin.patch('medications', id, { needsOrdering: false });
  await allowOnly('medication.medications.update');
  // The permission to update counts only together with the action `editMedication`. The same kind
  // of patch without it, `plain`, is refused, and so is the flag.
  await may({ ...none, edit: true }, medication);
  await allowOnly('facility.contacts.update');
  await may({ ...none, name: true }, contact);
  await allowOnly('facility.contacts.delete');
  // Setting the date counts as deleting, not as updating, so the permission of the round before
  // doesn't cover it, nor does this one cover the name.
  await may({ ...none, date: true, archive: true }, contact);
  const box = await first('medication-inventory-items', { isCurrent: false, emptyOn: null });
  const packages = {
    choose: () => caregiver.patch('medication-inventory-items', box.id, { isCurrent: true }),
    // Also declares the package empty, which the permission to record tasks doesn't include,
    // though choosing the package alone is fine.
    empty: () => caregiver.patch('medication-inventory-items', box.id, { isEmpty: true, isCurrent: true }),
  };
  await allowOnly('medication.tasks.create');
  await may({ choose: true, empty: false }, packages);
  const { id: own } = await first('facility-users', { firstName: 'Dana' });
  await admin.patch('facility-users', own, {}, { $actions: [{ updateRoles: { roleIds: [formerRole.id] } }] });
});

test('a change with conditions takes the permission to view what they are about', async () => {
  const [formerRole] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // The patches below write these same instructions back, so the ones that succeed leave the text
  // as it was.
  const { id, genericName, instructions } = await first('medications', { active: true });
  await allowOnly('medication.medications.update');
  const edit = { $actions: [{ editMedication: true }] };
  const relation = { $joinRelation: { prns: true } };
  const order = { $sort: { genericName: 1 }, $limit: 1 };
  // Claims about the present values. If they were checked for this user, success or failure would
  // tell whether a guess is right, just as a condition would.
  const claims = [{ $seen: { [id]: { genericName } } }, { $was: { instructions: 'Never' } }];
  // Six queries, each tried with an id and without one, make twelve refusals. The message is
  // compared too, because a 403 for a missing right to update would prove nothing here.
  for (const query of [{ genericName }, ...claims, { $modify: ['notEmpty'] }, relation, order])
    for (const one of [id, null])
      await assert.rejects(caregiver.patch('medications', one, { instructions }, { ...edit, ...query }), {
        code: 403,
        message: "You don't have permission to view medications",
      });
  // The same patch without any condition goes through, so it was the conditions that were refused
  // above.
  await caregiver.patch('medications', id, { instructions }, edit);
  await allowOnly('medication.medications.update', 'medication.medications.view');
  // With the permission to view, the claim is accepted, and it holds because the name was read
  // before.
  await caregiver.patch('medications', id, { instructions }, { ...edit, $seen: { [id]: { genericName } } });
  const { id: own } = await first('facility-users', { firstName: 'Dana' });
  await admin.patch('facility-users', own, {}, { $actions: [{ updateRoles: { roleIds: [formerRole.id] } }] });
});

test('the doses of a medication are counted only for those who may view them', async () => {
  const [formerRole] = (await admin.find('roles', { name: 'Caregiver' })).data;
  const { id } = await first('medications', { isPrn: false });
  const $modify = { metrics: ['2020-01-01T00:00:00.000Z', new Date().toISOString()] };
  // Returns the names of the counts in the answer, not their values. A count that may not be
  // viewed has to be missing, since a zero would be a false statement.
  const counts = async () =>
    Object.keys((await caregiver.find('medications', { id, $modify })).data[0]).filter((name) =>
      name.endsWith('Count'),
    );
  // The usual role shows all five, which proves that the shorter lists below come from the
  // permissions.
  assert.equal((await counts()).length, 5);
  await allowOnly('medication.medications.view');
  assert.deepEqual(await counts(), []);
  await allowOnly('medication.medications.view', 'medication.prn.view');
  // The permission for one kind of dose brings the counts of that kind only. The comparison
  // includes their order.
  assert.deepEqual(await counts(), ['givenPrnsCount', 'prnResponsesCount']);
  const { id: own } = await first('facility-users', { firstName: 'Dana' });
  await admin.patch('facility-users', own, {}, { $actions: [{ updateRoles: { roleIds: [formerRole.id] } }] });
});

test('without a permission, no type of record can be read or changed', async () => {
  // A role with no permissions at all, so each refusal below is due to that.
  await allowOnly();
  // Prefixes of the paths that are skipped when reading is tried. Changing them is still tried and
  // has to be refused.
  const shared = /^(facility|facilities|roles|role-|rooms|activities|symptoms|diets|destruction-methods|organizations)/;
  const own = ['users', 'notifications', 'acknowledgements'];
  // The paths come from the table of records, so a type added there is tested without a change
  // here, unless it is internal.
  for (const path of keys.filter((key) => !internal.includes(key)).map(pathOf)) {
    if (own.includes(path)) continue;
    // Takes the id of an existing record where the admin can read one. For an empty or refused
    // list the id is 'x', and the answer has to be 403 all the same.
    const [entry] = (await admin.find(path, { $limit: 1 }).catch(() => ({ data: [] }))).data;
    if (!shared.test(path)) await assert.rejects(caregiver.find(path), { code: 403 }, `find ${path}`);
    await assert.rejects(caregiver.create(path, {}), { code: 403 }, `create ${path}`);
    await assert.rejects(caregiver.patch(path, entry?.id ?? 'x', {}), { code: 403 }, `patch ${path}`);
    await assert.rejects(caregiver.remove(path, entry?.id ?? 'x'), { code: 403 }, `remove ${path}`);
  }
  const { id } = await first('facility-users', { firstName: 'Dana' });
  const [{ id: roleId }] = (await admin.find('roles', { name: 'Caregiver' })).data;
  await admin.patch('facility-users', id, {}, { $actions: [{ updateRoles: { roleIds: [roleId] } }] });
});

test('a request to read changes nothing, whatever comes with it', async () => {
  const colleague = await first('facility-users', { firstName: 'Amara' });
  // Relies on there being exactly two pharmacies, which the last check counts again.
  const [kept, merged] = (await admin.find('pharmacies')).data;
  const medication = await first('medications', { active: true, statusId: 'active' });
  await admin.patch('medications', medication.id, { needsOrdering: true });
  const batches = [{ medicationBatchId: medication.batchId }];
  // Each call reads, but brings along something that belongs to a change: new roles, a merger,
  // items to order. They start right here, so no `await` may come between this list and the
  // checks, or a rejection could go unhandled.
  const calls = [
    caregiver.get('facility-users', colleague.id, { $actions: [{ updateRoles: { roleIds: [] } }] }),
    caregiver.get('pharmacies', kept.id, { $actions: [{ mergePharmacies: { sourcePharmacyIds: [merged.id] } }] }),
    caregiver.find('medication-orders', { $medicationOrderItems: batches }),
  ];
  await Promise.all(calls.map((call) => assert.rejects(call, { code: 400 })));
  // The refusal alone isn't enough: the colleague must still have the role, and the second
  // pharmacy must still exist.
  assert.equal((await admin.find('facility-user-roles', { facilityUserId: colleague.id })).total, 1);
  assert.equal((await admin.find('pharmacies')).total, 2);
});

test('an id is a text, never a condition', async () => {
  const total = async () => (await admin.find('residents')).total;
  const before = await total();
  // As a condition this would match every record that has an id, so a removal could reach all
  // residents. The cast gets it past the type of the parameter.
  const any = { $ne: null } as unknown as string;
  const [resident, doctor] = [await first('residents'), await first('medical-professionals')];
  // Tries the object wherever an id can stand: as the argument, in a list of changes, in a field
  // that refers to a record, and inside actions.
  const calls = [
    admin.remove('residents', any),
    admin.get('residents', any),
    admin.patch('residents', any, { religion: 'None' }),
    admin.patch('medication-tasks', null, [{ id: any, currentState: 'pop' }]),
    admin.create('allergies', { residentId: any, name: 'Nuts' }),
    admin.patch(
      'medical-professionals',
      doctor.id,
      {},
      {
        $actions: [{ mergeMedicalProfessionals: { sourceMedicalProfessionalIds: any } }],
      },
    ),
    admin.patch('residents', resident.id, {}, { $actions: [{ updateProposedChange: { proposedChangeId: any } }] }),
  ];
  await Promise.all(calls.map((call) => assert.rejects(call, ({ code }) => code === 400 || code === 404)));
  assert.equal(await total(), before);
});

test('a record refers to others of its own facility, and a log has a resident', async () => {
  // A session of its own, because it switches to another facility and the shared `admin` has to
  // stay where it is.
  const [elsewhere] = await server.signedIn('admin');
  await elsewhere!.changeTo(ids.B);
  const [stranger] = (await elsewhere!.find('residents')).data;
  for (const path of logKeys.map(pathOf)) {
    await assert.rejects(caregiver.create(path, { residentId: stranger.id }), { code: 404 }, path);
    // These two kinds may be written without a resident, so they are left out of this check.
    if (!['shift-notes', 'activity-logs'].includes(path))
      await assert.rejects(caregiver.create(path, {}), { code: 400 }, path);
  }
  // nor does a part of a record
  const { id: medicationId } = await elsewhere!.create('medications', { residentId: stranger.id, brandName: 'Advil' });
  const { id: medicationInventoryItemId } = await elsewhere!.create('medication-inventory-items', { medicationId });
  const own = await first('medications', { isPrn: true, statusId: 'active' });
  const amounts = [{ medicationInventoryItemId, amount: '1' }];
  // The resident and the medication are of the own facility. Only the package inside `amounts` is
  // not, so the 404 must come from that nested part.
  const dose = { residentId: own.residentId, medicationId: own.id, reason: 'Pain', amounts };
  await assert.rejects(admin.create('prns', dose), { code: 404 });
});

test('nobody takes over what a colleague recorded without permission', async () => {
  const { id: residentId } = await first('residents');
  const note = await manager.create('weight-logs', { residentId, weight: 150 });
  // Signs in again to learn the caregiver's own id.
  const { facilityUser } = await caregiver.signIn('caregiver');
  await assert.rejects(caregiver.patch('weight-logs', note.id, { recordedBy: facilityUser.id }), { code: 403 });
  // Clearing the name is no way round either: the patch is answered without an error, but the
  // manager stays as the one who recorded it.
  assert.equal((await caregiver.patch('weight-logs', note.id, { recordedBy: null })).recordedBy, note.recordedBy);
});

test('a new password ends all other sessions', async () => {
  // Two sessions of one user. The shared `manager` is signed in under the same name, so this test
  // has to come after those that use it.
  const [here, there] = (await server.signedIn('medications', 'medications')) as [Client, Client];
  const tokens = await Promise.all([here, there].map((client) => client.signIn('medications')));
  const change = (currentPassword: string, newPassword: string) =>
    here.create('auth-management', {}, { $actions: [{ passwordChange: { currentPassword, newPassword } }] });
  await change(password, 'Another-1');
  await assert.rejects(there.find('residents'), { code: 401 });
  // Signs in on a new connection with a token alone, which shows whether the token still counts
  // apart from the session it came from.
  const again = ({ accessToken }: any) => server.connect().create('authentication', { strategy: 'jwt', accessToken });
  await assert.rejects(again(tokens[1]), { code: 401 });
  assert.ok((await here.find('residents')).total);
  // The session that made the change goes on, its earlier token included, and the token received
  // in exchange works as well.
  const renewed = await again(tokens[0]);
  await again(renewed);
  // Puts the usual password back, which the last line proves by signing in with it.
  await change('Another-1', password);
  await again(await server.connect().signIn('medications'));
});
