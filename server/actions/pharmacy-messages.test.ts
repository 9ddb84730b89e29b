import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import { threePeople } from '../test/three-people.ts';
import { payloadOf } from './medications/pharmacy-payload.ts';

const { server, admin, amara, residentId } = await threePeople();
after(() => server.stop());

const links = { residentId, pharmacyId: null, medicalProfessionalId: null };
const item = { recordType: 'medicationInventoryItems', action: 'create', changes: { amount: '30' } };
/** A message that proposes these changes, one after the other. */
const send = (...changes: object[]) =>
  server.work(serverIn(ids.organization, ids.A), {}, (call) => {
    const message = call.create('pharmacyApiMessages', { ...links, type: 'newRx', payload: payloadOf({}) });
    const proposals = changes.map((change, index) => {
      const createdAt = new Date(2026, 0, 1, 8, index).toISOString();
      return call.create('proposedChanges', { pharmacyApiMessageId: message.id, createdAt, ...change }).id;
    });
    return { id: message.id, proposals };
  });
const statuses = async (proposals: string[]) =>
  Promise.all(proposals.map(async (id) => (await admin.get('proposed-changes', id)).status));
const accept = (id: string, proposedChangeId: string, medicationInventoryItem: object) => {
  const acceptProposedInventoryItems = { acceptedItems: [{ proposedChangeId, medicationInventoryItem }] };
  const query = { $actions: [{ acceptProposedInventoryItems }] };
  return amara.patch('pharmacy-api-messages', id, { status: 'accepted' }, query);
};

test('a package goes only to the medication that its reviewer saw, with an amount', async () => {
  const medication = await admin.create('medications', { residentId, genericName: 'Seen' });
  const other = await admin.create('medications', { residentId, genericName: 'Chosen by a colleague' });
  const { id, proposals } = send(item);
  await amara.patch('pharmacy-api-messages', id, { medicationId: medication.id });
  const seen = { amount: '30', medicationBatchId: medication.batchId };
  for (const amount of ['', '0', '-3', 'many'])
    await assert.rejects(accept(id, proposals[0]!, { ...seen, amount }), { code: 400 }, amount);
  await admin.patch('pharmacy-api-messages', id, { medicationId: other.id });
  await assert.rejects(accept(id, proposals[0]!, seen), { code: 409 });
  await admin.patch('pharmacy-api-messages', id, { medicationId: medication.id });
  assert.equal((await accept(id, proposals[0]!, seen)).status, 'accepted');
  const moved = amara.patch('pharmacy-api-messages', id, { medicationId: other.id });
  await assert.rejects(moved, { code: 409 }, 'it is settled');
});

test('a decision about a proposal settles the earlier ones, and so does another record in its place', async () => {
  const update = { recordType: 'medications', action: 'update', changes: { strength: '10' } };
  const create = { recordType: 'medicalProfessionals', action: 'create', changes: { lastName: 'Menon' } };
  const { id, proposals } = send(update, update, create);
  await admin.patch('proposed-changes', proposals[1]!, { status: 'rejected' });
  assert.deepEqual(await statuses(proposals), ['rejected', 'rejected', 'pending']);
  const [{ id: medicalProfessionalId }] = (await admin.find('medical-professionals', {})).data;
  await amara.patch('pharmacy-api-messages', id, { medicalProfessionalId });
  assert.deepEqual(await statuses(proposals), ['rejected', 'rejected', 'rejected']);
});
