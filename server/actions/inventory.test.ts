/*
 * Checks the medication inventory against a running server, through clients signed in as different
 * people: packages, counts, destructions, orders and pharmacy messages. The tests share that
 * server and its data, so they create their own medications where numbers and states matter, and
 * the one that changes a person's role puts it back. Many checks pair a request that must be
 * refused with a similar one that must pass. In these refusals, 400 stands for input that doesn't
 * fit, 403 for a missing right and 409 for a clash with what is already recorded.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import type { Client } from '../test/client.ts';
import { printedAt } from '../test/pdf-text.ts';
import { threePeople } from '../test/three-people.ts';
import { payloadOf } from './medications/pharmacy-payload.ts';

/**
 * The ids in people are keyed by first name. The admin client acts as people.robin, which matters
 * below wherever a signature is compared with who is signed in.
 */
const { server, admin, dana, amara, residentId, people } = await threePeople();
after(() => server.stop());

/**
 * The extra fields are spread last, so a test can also replace the resident or the name.
 */
const prescribe = (more: object = {}) => admin.create('medications', { residentId, genericName: 'Example', ...more });
const list = async (path: string, query: object): Promise<any[]> => (await admin.find(path, query)).data;

test('packages are numbered within their batch, and one of them is in use', async () => {
  const medication = await prescribe();
  // Sends no batch: the rule takes it from the medication. The number is the highest in the batch
  // plus one, hence 1 and then 2.
  const item = () => amara.create('medication-inventory-items', { medicationId: medication.id, isCurrent: true });
  const first = await item();
  const second = await item();
  assert.deepEqual([first.itemNumber, second.itemNumber, second.medicationBatchId], [1, 2, medication.batchId]);
  const current = async () =>
    (await list('medication-inventory-items', { medicationBatchId: medication.batchId })).map((one) => one.isCurrent);
  assert.deepEqual(await current(), [false, true]);
  await amara.patch('medication-inventory-items', first.id, { isCurrent: true });
  assert.deepEqual(await current(), [true, false]);
  await dana.hears('medication-inventory-items patched');
  // These two events come from the patch above. Package 2 is first because the rule takes the old
  // package out of use before the patched one is written. The slice cuts off the earlier event
  // from creating package 2.
  const heard = dana.events('medication-inventory-items patched').slice(-2);
  assert.deepEqual(
    heard.map(({ payload }) => [payload.itemNumber, payload.isCurrent]),
    [
      [2, false],
      [1, true],
    ],
  );
});

test('a count needs two different people, also after a change', async () => {
  const { id: medicationId } = await prescribe();
  // Makes a new package for each count, so that one count can't influence the next.
  const count = async (client: Client, more: object = {}) => {
    const { id: medicationInventoryItemId } = await admin.create('medication-inventory-items', { medicationId });
    return client.create('medication-inventory-item-counts', {
      medicationInventoryItemId,
      countedQuantity: 27,
      ...more,
    });
  };
  const witness = (client: Client, { id }: any, more: object) =>
    client.patch('medication-inventory-item-counts', id, more);
  const own = await count(amara, { countedBy: people.amara });
  // The counter can't be the witness. The refusal leaves the count open, so admin can witness it
  // next, and 26 against the counted 27 is accepted.
  await assert.rejects(witness(amara, own, { witnessedBy: people.amara, witnessedQuantity: 26 }), { code: 409 });
  const witnessed = await witness(admin, own, { witnessedBy: people.robin, witnessedQuantity: 26 });
  assert.equal(witnessed.witnessedQuantity, 26);
  // The same rule from the other side: robin is the witness by now, so he can't become the
  // counter.
  await assert.rejects(witness(admin, own, { countedBy: people.robin }), { code: 409 });
  // amara enters this count for dana. That rules her out as witness too, whether she names herself
  // or leaves the name out.
  const forDana = await count(amara, { countedBy: people.dana });
  const found = { witnessedQuantity: 27 };
  for (const more of [found, { ...found, witnessedBy: people.amara }])
    await assert.rejects(witness(amara, forDana, more), { code: 409 }, 'she entered it');
  for (const countedQuantity of [-1, null, '27', NaN])
    await assert.rejects(count(amara, { countedQuantity }), { code: 400 }, String(countedQuantity));
  // who may record for others still can't make them a witness, nor settle what nobody has witnessed
  await assert.rejects(witness(admin, forDana, { ...found, witnessedBy: people.alex }), { code: 403 });
  // A difference can't be settled before there is a witness. The next line adds one, and the name
  // defaults to who is signed in.
  await assert.rejects(witness(admin, forDana, { resolvedQuantity: 27, notes: 'Found' }), { code: 409 });
  assert.equal((await witness(admin, forDana, found)).witnessedBy, people.robin);
  await assert.rejects(count(dana, { countedBy: people.alex }), { code: 403 }, 'nobody signs for a colleague');
});

test("a destruction needs a second person as witness, and can't be changed afterwards", async () => {
  const { id: medicationId } = await prescribe();
  const item = await admin.create('medication-inventory-items', { medicationId });
  const details = { medicationId, medicationInventoryItemId: item.id, amount: '5' };
  // Three entries from one package. Just the first says that destroying it empties the package,
  // which is what sets emptyOn later.
  const made = await amara.create('medication-destruction-items', [
    { ...details, emptyOnDestroy: true },
    details,
    details,
  ]);
  const [one, two, three] = made.map(({ id }: any) => id);
  const gather = (...items: string[]) =>
    amara.create('medication-destructions', { items, status: 'ready-for-destruction' });
  // Puts the third item on a record of its own, to show that it can't be gathered twice. Removing
  // that record frees it again.
  const dropped = await gather(three);
  await assert.rejects(gather(one, three), { code: 409 }, 'it is on a record already');
  await assert.rejects(gather(), { code: 400 }, 'nothing to destroy');
  await amara.remove('medication-destructions', dropped.id);
  const record = await gather(one, two);
  const states = async () => (await list('medication-destruction-items', { medicationId })).map(({ status }) => status);
  // Gathered items read to-be-destroyed and the free third one ready-for-destruction, though the
  // record itself was created with that last status.
  assert.deepEqual(await states(), ['to-be-destroyed', 'to-be-destroyed', 'ready-for-destruction']);

  const patch = (client: Client, changes: object, query = {}) =>
    client.patch('medication-destructions', record.id, changes, query);
  const witnessedBy = (name: string) => ({
    status: 'destroyed',
    witnessedAt: '2020-03-01T10:00:00Z',
    witnessedBy: people[name],
  });
  const finish = { $actions: [{ destroyMedicationDestructionItems: true }] };
  // The witness can't finish a record that has no performer yet.
  await assert.rejects(patch(admin, witnessedBy('robin'), finish), { code: 400 }, 'nobody has destroyed anything');
  const destroy = (name: string) => ({ status: 'waiting-for-witness', method: 'Pouch', performedBy: people[name] });
  const isEmpty = async () => !!(await admin.get('medication-inventory-items', item.id)).emptyOn;
  assert.equal(await isEmpty(), false);
  // This first signature already empties the package, while the record still waits for its
  // witness.
  await patch(admin, destroy('robin'));
  assert.equal(await isEmpty(), true, 'before anybody has witnessed it');
  // The package's rule finds the entry with emptyOnDestroy on a signed record, and so refuses to
  // clear emptyOn.
  await assert.rejects(admin.patch('medication-inventory-items', item.id, { emptyOn: null }), { code: 409 });
  for (const change of [
    amara.patch('medication-destruction-items', one, { status: 'ready-for-destruction' }),
    amara.remove('medication-destruction-items', two),
  ])
    await assert.rejects(change, { code: 409 });
  await assert.rejects(patch(admin, destroy('dana')), { code: 409 }, 'it was Robin');
  for (const change of [{ performedBy: people.amara }, { items: [three] }])
    await assert.rejects(patch(amara, change), { code: 409 }, 'what was signed stays');
  // Three reasons to refuse a witness: robin performed the destruction, admin can't sign in dana's
  // place, and dana herself lacks the right.
  await assert.rejects(patch(admin, witnessedBy('robin'), finish), { code: 409 }, 'he has destroyed them');
  await assert.rejects(patch(admin, witnessedBy('dana'), finish), { code: 403 }, 'she has not signed');
  await assert.rejects(patch(dana, witnessedBy('dana'), finish), { code: 403 }, 'she may not witness');
  await assert.rejects(patch(amara, { method: 'Drain' }), { code: 403 }, 'Robin has said how');
  // Until there is a witness, the performer can still correct the method. After the witness has
  // signed, such a change gives a 409.
  await patch(admin, { method: 'Disposal pouch' });
  // she has only gathered them
  await patch(amara, witnessedBy('amara'), finish);
  assert.deepEqual(await states(), ['destroyed', 'destroyed', 'ready-for-destruction']);
  await assert.rejects(amara.remove('medication-destructions', record.id), { code: 409 });
  await assert.rejects(patch(admin, { method: 'Drain' }), { code: 409 }, 'it was witnessed like that');
  await assert.rejects(patch(admin, { status: 'ready-for-destruction' }), { code: 409 });
});

test('two people who correct one destruction item never mix two residents or two medications', async () => {
  const [one, another] = [await prescribe(), await prescribe({ genericName: 'Another' })];
  // A medication of a different resident, so taking over its ids moves the item to another person.
  const [elsewhere] = await list('medications', { active: true, residentId: { $ne: residentId } });
  const item = await admin.create('medication-inventory-items', { medicationId: another.id });
  const of = ({ id, residentId, batchId }: any) => ({ residentId, medicationId: id, medicationBatchId: batchId });
  const before = { ...of(one), medicationInventoryItemId: null };
  const { id } = await amara.create('medication-destruction-items', { ...before, amount: '1' });
  // Both clients send the same $was, as if they had opened the item before either of them saved.
  const correct = (client: Client, changes: object) =>
    client.patch('medication-destruction-items', id, changes, { $was: before });
  await correct(admin, of(elsewhere));
  // This fits the item that amara saw. After admin's change it would join the other resident to a
  // medication of the first, so it is refused.
  await assert.rejects(correct(amara, { medicationId: another.id, medicationBatchId: another.batchId }), { code: 400 });
  await assert.rejects(correct(amara, { medicationInventoryItemId: item.id }), { code: 400 });
});

test('"Destroy Medications" gathers and destroys, but neither corrects nor witnesses', async () => {
  // Kept to restore it at the end, because the test leaves dana with a single permission and later
  // tests share her account.
  const [before] = await list('facility-user-roles', { facilityUserId: people.dana });
  const role = await admin.create('roles', { name: 'Destroys' });
  await admin.create('role-permissions', { roleId: role.id, permissionId: 'medication.destructions.create' });
  const setRole = (id: string) =>
    admin.patch('facility-users', people.dana, {}, { $actions: [{ updateRoles: { roleIds: [id] } }] });
  await setRole(role.id);
  const item = await dana.create('medication-destruction-items', { medicationDetails: { nameOrDescription: 'Found' } });
  const gather = (client: Client, id: string) =>
    client.create('medication-destructions', { items: [id], status: 'ready-for-destruction' });
  const { id } = await gather(dana, item.id);
  const patch = (changes: object) => dana.patch('medication-destructions', id, changes);
  // The method alone counts as a correction and is refused. Sent with the step to
  // waiting-for-witness, it is part of destroying, which this role may do.
  await assert.rejects(patch({ method: 'Pouch' }), { code: 403 });
  await patch({ status: 'waiting-for-witness', method: 'Pouch' });
  for (const change of [{ method: 'Drain' }, { status: 'destroyed' }])
    await assert.rejects(patch(change), { code: 403 });
  await setRole(before.roleId);
});

test('ordering creates one order per pharmacy; received items are done, failed ones need ordering again', async () => {
  const pharmacies = await list('pharmacies', {});
  const unreachable = await admin.create('pharmacies', { name: 'New Pharmacy', orderingMethod: 'fax' });
  const medications: any[] = [];
  // The first pharmacy comes twice, so four medications must end in three orders, the first of
  // them with two items.
  for (const { id } of [pharmacies[0], pharmacies[1], pharmacies[0], unreachable])
    medications.push(await prescribe({ pharmacyId: id, needsOrdering: true }));
  const $medicationOrderItems = medications.map(({ id, batchId, pharmacyId }) => {
    return { medicationId: id, medicationBatchId: batchId, pharmacyId, residentId };
  });
  const order = (items: object[]) => amara.create('medication-orders', {}, { $medicationOrderItems: items });
  assert.deepEqual(await order([]), []);
  const orders = await order($medicationOrderItems);
  assert.deepEqual(
    orders.map(({ status, orderingMethod }: any) => `${status} ${orderingMethod}`),
    ['ordered fax', 'ordered email', 'failed fax'],
  );
  const [first, , failed] = orders;
  assert.equal(orders[1].orderNumber, first.orderNumber + 1);
  assert.match(failed.statusMessage, /New Pharmacy has no fax number/);
  // Reads the flags in the order of the medications. The last one stays true while its order has
  // failed, so it still shows as needing an order.
  const needed = async () =>
    (await list('medications', { id: { $in: medications.map(({ id }) => id) } })).map((one) => one.needsOrdering);
  assert.deepEqual(await needed(), [false, false, false, true]);
  const { url } = await admin.get('files', first.fileId, { $actions: [{ signFile: true }] });
  assert.match(await printedAt(url), /Ines Calloway.*Ines Calloway/);

  await admin.patch('pharmacies', unreachable.id, { phones: [{ type: 'fax', number: '2135550188' }] });
  const resend = { $actions: [{ resendMedicationOrder: true }] };
  assert.equal((await amara.patch('medication-orders', failed.id, { status: 'ordered' }, resend)).status, 'ordered');
  assert.deepEqual(await needed(), [false, false, false, false]);

  const items = await list('medication-order-items', { medicationOrderId: first.id });
  // A package entered with the id of an order item marks that item as received.
  const receive = ({ id, medicationId }: any) =>
    amara.create('medication-inventory-items', { medicationId, medicationOrderItemId: id });
  const status = async () => (await admin.get('medication-orders', first.id)).status;
  await receive(items[0]);
  // One of the two items has come, so the order stays open until the second arrives.
  assert.equal(await status(), 'ordered');
  await assert.rejects(receive(items[0]), { code: 409 }, 'it came once');
  // The order item is looked up together with the batch of the package's medication. Another batch
  // finds nothing, hence 404 and not 409, and the item stays open for the next receipt.
  await assert.rejects(receive({ ...items[1], medicationId: medications[1].id }), { code: 404 }, 'another medication');
  await receive(items[1]);
  assert.equal(await status(), 'received');
});

test('accepting a pharmacy’s message adds a package to the resident’s medication, once', async () => {
  const [message] = await list('pharmacy-api-messages', {
    status: 'pending',
    medicationId: { $ne: null },
    $eager: { proposedChanges: true },
  });
  const [change] = message.proposedChanges;
  const item = { ...change.changes, isCurrent: false, isEmpty: false, isOTC: null };
  const accept = (medicationInventoryItem: object) =>
    amara.patch(
      'pharmacy-api-messages',
      message.id,
      { status: 'accepted' },
      {
        $actions: [
          {
            acceptProposedInventoryItems: { acceptedItems: [{ proposedChangeId: change.id, medicationInventoryItem }] },
          },
        ],
      },
    );
  // Moving the message to another resident clears the medication, so the package has nothing to be
  // added to.
  const moved = await amara.patch('pharmacy-api-messages', message.id, { residentId });
  assert.deepEqual([moved.medicationId, moved.medicationBatchId], [null, null]);
  await assert.rejects(accept(item), { code: 400 }, 'whose medication?');
  const { residentId: harold, medicationId } = message;
  // Resident and medication go back in one patch, since a new resident alone has just cleared the
  // medication.
  await amara.patch('pharmacy-api-messages', message.id, { residentId: harold, medicationId });
  assert.equal((await accept(item)).status, 'accepted');
  const [accepted] = await list('proposed-changes', { id: change.id, $eager: { medicationInventoryItem: true } });
  assert.deepEqual([accepted.status, accepted.medicationInventoryItem.medicationId], ['accepted', medicationId]);
  await assert.rejects(amara.patch('pharmacy-api-messages', message.id, { status: 'rejected' }), { code: 409 });

  // Works on the server directly and not through a client. It runs synchronously, so the status is
  // read without await and the failure is caught with throws.
  const enter = (payload: object) =>
    server.work(serverIn(ids.organization, ids.A), {}, (call) => call.create('pharmacyApiMessages', { payload }));
  assert.equal(enter(payloadOf({ Qty: '30' })).status, 'pending');
  // One error has to name both problems, the quantity that is no number and the doctor's missing
  // city, in that order.
  assert.throws(() => enter({ ...payloadOf({ Qty: 'thirty' }), Doctor: {} }), /Qty.*Doctor\.DoctorCity/);
});
