/*
 * Runs the rules for contacts against a started server, through a signed-in admin client. Most
 * tests merge or link doctors and pharmacies and then read back the records that referred to them.
 * One covers proposals to create a resident, which it has to write straight into the database. The
 * tests share one server and its demo data, so what a test changes is still there for the next
 * ones.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { everywhere } from '../records/access.ts';
import type { Key } from '../records/record-types.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

let server: Server;
let admin: Client;
before(async () => {
  server = await startServer();
  [admin] = (await server.signedIn('admin')) as [Client];
});
after(() => server.stop());

// The target and two duplicates share residents and a phone number, so the merge has to fill
// fields, drop repeated phones and links, and move the rest.
test('merging duplicates of a doctor keeps the links of all residents', async () => {
  const doctor = (fields: object) => admin.create('medical-professionals', { firstName: 'Ida', ...fields });
  const phones = (...numbers: string[]) => ({ phones: numbers.map((number) => ({ number })) });
  const target = await doctor({ lastName: 'Wren', email: '', ...phones('2135550171') });
  const archived = { archivedAt: '2026-01-05T08:00:00.000Z' };
  // It is archived and has one number in common with the target. Neither its archiving nor the
  // second copy of that number may reach the merged record.
  const first = await doctor({ lastName: 'Wrenn', npi: '1', ...archived, ...phones('2135550171', '2135550172') });
  const second = await doctor({ lastName: 'Ren', npi: '2', email: 'ren@example.org' });
  const residents = (await admin.find('residents')).data.slice(0, 2).map(({ id }: any) => id);
  const link = (residentId: string, { id }: any, isPrimary = false) =>
    admin.create('resident-medical-professionals', { residentId, medicalProfessionalId: id, isPrimary });
  // The first resident has the target and a duplicate, and the duplicate is the primary one. The
  // second resident has both duplicates but not the target. Each should end up with one link.
  await link(residents[0], target);
  await link(residents[0], first, true);
  for (const one of [first, second]) await link(residents[1], one);
  // A record of another type that names a duplicate, to show that references outside the links
  // move as well.
  const item = await admin.create('care-plan-items', {
    residentId: residents[0],
    name: 'Walk',
    medicalProfessionalId: second.id,
  });

  const sourceMedicalProfessionalIds = [first.id, second.id];
  const merge = { targetMedicalProfessionalId: target.id, sourceMedicalProfessionalIds };
  const $eager = { phones: true, residentMedicalProfessionals: true };
  const $actions = [{ mergeMedicalProfessionals: merge }];
  const merged = await admin.patch('medical-professionals', target.id, {}, { $actions, $eager });
  const { lastName, npi, email, archivedAt } = merged;
  // The last name was filled and stays. The target had no number of its own, so it takes '1' from
  // the first source, not '2' from the second. The empty email is filled by the second source, and
  // the target doesn't become archived.
  assert.deepEqual([lastName, npi, email, archivedAt], ['Wren', '1', 'ren@example.org', null]);
  assert.deepEqual(merged.phones.map(({ number }: any) => number).sort(), ['2135550171', '2135550172']);
  const links = merged.residentMedicalProfessionals.map((one: any) => [one.residentId, one.isPrimary]);
  assert.deepEqual(
    new Map(links),
    new Map([
      [residents[0], true],
      [residents[1], false],
    ]),
  );
  // The map above would hide a second link of the same resident, so the number of links is checked
  // on its own.
  assert.equal(links.length, 2);
  assert.equal((await admin.get('care-plan-items', item.id)).medicalProfessionalId, target.id);
  // All three were created with this first name, so a total of one means that both duplicates are
  // gone.
  assert.equal((await admin.find('medical-professionals', { firstName: 'Ida' })).total, 1);
  await admin.hears('medical-professionals removed');

  // Without an id, the patch applies to the records that the query finds and returns a list.
  const chosen = { id: { $in: [target.id] }, $actions: [{ archive: true }] };
  assert.ok((await admin.patch('medical-professionals', null, {}, chosen))[0].archivedAt);
});

// The one that is merged away is the primary one, and residents prefer it. Both facts have to pass
// to the one that stays.
test("merging pharmacies keeps the residents' preferred one", async () => {
  const [primary, other] = (await admin.find('pharmacies', { $sort: { name: -1 } })).data;
  const payload = { targetPharmacyId: other.id, sourcePharmacyIds: [primary.id] };
  const merged = await admin.patch('pharmacies', other.id, {}, { $actions: [{ mergePharmacies: payload }] });
  // The target's `isPrimary` was false, which a merge treats as empty, so it takes over true. Its
  // name was filled and stays.
  assert.deepEqual([merged.name, merged.isPrimary], [other.name, true]);
  // With a limit of zero the answer carries just the total.
  assert.equal((await admin.find('residents', { preferredPharmacyId: other.id, $limit: 0 })).total, 12);
});

// Creating the resident with one proposal named accepts that proposal and the others that agree
// with it.
test('accepting a proposed person updates all messages about them', async () => {
  const changes = { firstName: 'Vera', lastName: 'Stone', birthDate: '1940-02-01T08:00:00.000Z' };
  // written without the rules, which require fifty more fields
  const write = (key: Key, fields: object) => {
    const stamps = { orgId: ids.organization, facilityId: ids.A, createdAt: new Date().toISOString() };
    const entry = { id: crypto.randomUUID(), ...stamps, medicationId: null, ...fields };
    // The entry goes directly to the database, so the usual stamps and the id are set by hand
    // above.
    server.work(everywhere, {}, (call) => call.database.write(key, entry));
    return entry.id;
  };
  // Each proposal gets a message of its own, without a resident, so the test can see which
  // messages are linked afterwards.
  const propose = (fields: object) => {
    const pharmacyApiMessageId = write('pharmacyApiMessages', { type: 'newRx', status: 'pending', residentId: null });
    const change = { pharmacyApiMessageId, recordType: 'residents', action: 'create', status: 'pending' };
    return write('proposedChanges', { ...change, changes: { ...changes, ...fields } });
  };
  // The second one adds a gender but doesn't contradict the new resident. The third has another
  // first name and must stay pending.
  const proposals = [propose({}), propose({ genderId: 'female' }), propose({ firstName: 'Vero' })];
  const $actions = [{ updateProposedChange: { proposedChangeId: proposals[0] } }];
  const { id } = await admin.create('residents', changes, { $actions });
  const now = proposals.map(async (proposal) => {
    const { status, pharmacyApiMessage } = await admin.get('proposed-changes', proposal!, {
      $eager: { pharmacyApiMessage: true },
    });
    return [status, pharmacyApiMessage.residentId];
  });
  assert.deepEqual(await Promise.all(now), [
    ['accepted', id],
    ['accepted', id],
    ['pending', null],
  ]);
  // The same action can't be used while creating a doctor.
  await assert.rejects(admin.create('medical-professionals', {}, { $actions }), { className: 'not-found' });
});

// The resident's id is sent as a field of the doctor, and a link is made from it.
test('a doctor created for a resident is linked to them', async () => {
  const [{ id: residentId }] = (await admin.find('residents')).data;
  const $eager = { residentMedicalProfessionals: true };
  const created = await admin.create('medical-professionals', { lastName: 'Moss', residentId }, { $eager });
  assert.deepEqual(
    created.residentMedicalProfessionals.map((link: any) => link.residentId),
    [residentId],
  );
});

test('a pharmacy that residents, prescriptions or orders name can be merged, but not deleted', async () => {
  const pharmacy = await admin.create('pharmacies', { name: 'Mill Road', orderingMethod: 'email', email: 'm@x.org' });
  const [resident] = (await admin.find('residents')).data;
  // Moves the preference to the new pharmacy and, further down, back again. Without the way back,
  // the second refusal could still come from the resident and would prove nothing about
  // prescriptions.
  const prefer = (preferredPharmacyId: string) => admin.patch('residents', resident.id, { preferredPharmacyId });
  await prefer(pharmacy.id);
  await assert.rejects(admin.remove('pharmacies', pharmacy.id), { code: 409, message: /prefer/ });
  await prefer(resident.preferredPharmacyId);
  const [{ id, batchId }] = (await admin.find('medications', { active: true, statusId: 'active' })).data;
  await admin.patch('medications', id, { pharmacyId: pharmacy.id }, { $actions: [{ editMedication: true }] });
  await admin.patch('medications', id, { needsOrdering: true });
  // No resident names the pharmacy now, so the prescription alone causes this refusal.
  await assert.rejects(admin.remove('pharmacies', pharmacy.id), { code: 409 });
  const $medicationOrderItems = [{ medicationBatchId: batchId }];
  const [order] = await admin.create('medication-orders', {}, { $medicationOrderItems });
  const [target] = (await admin.find('pharmacies', { id: { $ne: pharmacy.id } })).data;
  // What a deletion refuses, a merge resolves: the order is moved to the target, and the pharmacy
  // can then go.
  const $actions = [{ mergePharmacies: { sourcePharmacyIds: [pharmacy.id] } }];
  await admin.patch('pharmacies', target.id, {}, { $actions });
  assert.equal((await admin.get('medication-orders', order.id)).pharmacyId, target.id);
  assert.equal((await admin.find('pharmacies', { id: pharmacy.id })).total, 0);
});
