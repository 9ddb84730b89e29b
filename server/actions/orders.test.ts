/*
 * Tests how medications are ordered, delivered and flagged as needed, through clients of one
 * running server. The helpers at the top prescribe, order, accept a delivery and read the printed
 * order. All tests share the server, the resident and the fax pharmacy, so each prescribes its own
 * medications and looks at those. Most follow `needsOrdering`: ordering or receiving clears it,
 * and canceling an order or deleting a package can set it again.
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
 * Two signed-in people, so that a test can let one act on what the other has ordered.
 */
const { server, admin, amara, residentId } = await threePeople();
after(() => server.stop());

const list = async (path: string, query: object): Promise<any[]> => (await admin.find(path, query)).data;
const [pharmacy] = await list('pharmacies', { orderingMethod: 'fax' });
/**
 * `more` is spread last and replaces the defaults, for example `needsOrdering: false` for a
 * medication that nobody has to order yet.
 */
const prescribe = (more: object = {}) =>
  admin.create('medications', {
    residentId,
    genericName: 'Example',
    strength: '5',
    measurementId: 'mg',
    formId: 'tablet',
    pharmacyId: pharmacy.id,
    needsOrdering: true,
    ...more,
  });
/**
 * Answers with a list of orders, which is why the tests unpack `[sent]`. The medications are
 * passed as the caller knows them, even if they have changed since.
 */
const order = (client: Client, ...medications: any[]): Promise<any[]> => {
  const items = medications.map(({ id, batchId, pharmacyId }) => {
    return { medicationId: id, medicationBatchId: batchId, pharmacyId, residentId };
  });
  // The body stays empty and the items travel in the query. A create without them is refused, as a
  // test below shows.
  return client.create(
    'medication-orders',
    {},
    { $medicationOrderItems: items, $eager: { medicationOrderItems: true } },
  );
};
/**
 * Looks up the active version by `batchId`, because an update can leave the caller with the id of
 * an older version. The flags come back in the order of the arguments, and a medication without an
 * active version makes the test fail.
 */
const isNeeded = async (...medications: any[]) => {
  const current = await list('medications', { batchId: { $in: medications.map((one) => one.batchId) }, active: true });
  return medications.map(({ batchId }) => current.find((one) => one.batchId === batchId).needsOrdering);
};
/** What the pharmacy reads. */
const paperOf = async ({ id }: any) => {
  // The order holds only the id of its file. The signed address comes from a second request, and
  // the text is read from there.
  const { fileId } = await admin.get('medication-orders', id);
  return printedAt((await admin.get('files', fileId, { $actions: [{ signFile: true }] })).url);
};
let sent = 0;
/** The pharmacy reports a package, and somebody accepts it. */
const accept = async ({ id: medicationId }: any, strength = '5', changes: object = {}) => {
  // The message and the proposed change are created on the server itself, since no client sends
  // what the pharmacy reports.
  const [id, proposedChangeId] = server.work(serverIn(ids.organization, ids.A), {}, (call) => {
    const message = call.create('pharmacyApiMessages', {
      residentId,
      medicationId,
      payload: payloadOf({ Notes: `${++sent}` }),
    });
    const proposed = { recordType: 'medicationInventoryItems', action: 'create', changes } as const;
    return [message.id, call.create('proposedChanges', { pharmacyApiMessageId: message.id, ...proposed }).id];
  });
  // `strength` belongs to the package that is accepted, while `changes` stays in the pharmacy's
  // proposal. A test can set one without the other.
  const medicationInventoryItem = { amount: '30', amountTypeId: 'qty', strength };
  const acceptProposedInventoryItems = { acceptedItems: [{ proposedChangeId, medicationInventoryItem }] };
  const query = { $actions: [{ acceptProposedInventoryItems }] };
  await amara.patch('pharmacy-api-messages', id!, { status: 'accepted' }, query);
};
const resend = { $actions: [{ resendMedicationOrder: true }] };

test('an order has what is still needed, as it is prescribed now, and nothing twice', async () => {
  const changed = await prescribe();
  const stopped = await prescribe();
  const wanted = await prescribe();
  const update = { $actions: [{ updateMedication: true }] };
  // The update makes a new version, so `changed` now holds an outdated id, and the order has to
  // end up with `current.id`.
  const current = await admin.patch('medications', changed.id, { strength: '10', schedules: [] }, update);
  await admin.patch('medications', stopped.id, { statusId: 'dc', discontinuedAt: new Date().toISOString() }, update);

  // Both people order the same three at the same time, with what they loaded before the changes.
  const both = await Promise.all([order(admin, changed, stopped, wanted), order(amara, changed, stopped, wanted)]);
  // Items of all orders from both answers are put together: of six requested, two may remain, one
  // for the changed medication and one for the unchanged.
  const ordered = both.flat().flatMap((one) => one.medicationOrderItems.map((item: any) => item.medicationId));
  assert.deepEqual(ordered.sort(), [current.id, wanted.id].sort());
});

test('what an order no longer brings has to be ordered again', async () => {
  const medications = [await prescribe(), await prescribe(), await prescribe(), await prescribe()];
  const [sent] = await order(admin, ...medications);
  // Relies on the items coming back in the order in which the medications were sent. The flags
  // below are compared by position.
  const [received, canceled, deleted, rest] = sent.medicationOrderItems;
  const { id: medicationOrderItemId, medicationId } = received;
  await amara.create('medication-inventory-items', { medicationId, medicationOrderItemId });
  await admin.patch('medication-order-items', canceled.id, { status: 'cancelled' });
  await admin.remove('medication-order-items', deleted.id);
  // The received one is here and the last is still on its way, so neither is needed. The canceled
  // and the deleted one won't come.
  assert.deepEqual(await isNeeded(...medications), [false, true, true, false]);

  // somebody has ordered one of them again before the whole order is canceled
  const [again] = await order(amara, medications[1]);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  // Canceling the order cancels the item that was still pending.
  assert.equal((await admin.get('medication-order-items', rest.id)).status, 'cancelled');
  // The second stays unflagged because the new order still brings it. The fourth is needed now
  // that its order is gone.
  assert.deepEqual(await isNeeded(...medications), [false, false, true, true]);
  await assert.rejects(admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend), { code: 409 });
  // With the second order deleted as well, nothing brings this medication any more.
  await admin.remove('medication-orders', again.id);
  assert.deepEqual(await isNeeded(medications[1]), [true]);
});

test('deleting a package that was received by mistake opens its order again', async () => {
  const [wrong, right, unasked] = [await prescribe(), await prescribe(), await prescribe()];
  const [sent] = await order(admin, wrong, right);
  // Names the order item explicitly, so the package is tied to this order.
  const receive = async ({ id: medicationId }: any) => {
    const item = sent.medicationOrderItems.find((one: any) => one.medicationId === medicationId);
    return amara.create('medication-inventory-items', { medicationId, medicationOrderItemId: item.id });
  };
  // The order's status comes first, then one entry per item with its status and whether it has a
  // date of receipt. Sorting makes the order of the items irrelevant.
  const state = async () => {
    const { status, medicationOrderItems } = await admin.get('medication-orders', sent.id, {
      $eager: { medicationOrderItems: true },
    });
    return [status, ...medicationOrderItems.map((item: any) => `${item.status} ${!!item.receivedAt}`).sort()];
  };
  await receive(right);
  const mistaken = await receive(wrong);
  assert.deepEqual(await state(), ['received', 'received true', 'received true']);
  await amara.remove('medication-inventory-items', mistaken.id);
  // Only the item of the deleted package is pending again and loses its date. That is enough to
  // take the whole order back from received to ordered.
  assert.deepEqual(await state(), ['ordered', 'pending false', 'received true']);
  const delivered = await receive(wrong);
  assert.deepEqual(await state(), ['received', 'received true', 'received true']);

  // nothing more comes from a canceled order
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  await amara.remove('medication-inventory-items', delivered.id);
  // In a canceled order the item becomes canceled instead of pending, while the other one keeps
  // its package.
  assert.deepEqual(await state(), ['cancelled', 'cancelled false', 'received true']);
  assert.deepEqual(await isNeeded(wrong, right), [true, false]);

  // a delivery without an order has only ended the need for one
  await accept(unasked);
  assert.deepEqual(await isNeeded(unasked), [false]);
  const [item] = await list('medication-inventory-items', { medicationId: unasked.id });
  await amara.remove('medication-inventory-items', item.id);
  // Deleting the package brings back the need that its delivery had ended.
  assert.deepEqual(await isNeeded(unasked), [true]);
});

test('an order is placed from the list, received through the inventory, and otherwise only canceled', async () => {
  const [sent] = await order(amara, await prescribe());
  const [item] = sent.medicationOrderItems;
  // Looks like a complete order but has no items in the query, so it is refused just like an empty
  // body.
  const forged = { pharmacyId: pharmacy.id, orderNumber: sent.orderNumber, status: 'received' };
  for (const body of [{}, forged]) await assert.rejects(admin.create('medication-orders', body), { code: 400 });
  // `ordered` is among them because going back to that status takes the resend action, which is
  // not sent here.
  for (const changes of [{ status: 'received' }, { status: 'ordered' }, { status: 'lost' }, { orderNumber: 1 }]) {
    await assert.rejects(admin.patch('medication-orders', sent.id, { ...changes, statusMessage: 'Done' }), {
      code: 403,
    });
    await assert.rejects(admin.patch('medication-order-items', item.id, { status: 'received' }), { code: 403 });
  }
  // Nothing can be added to an order after it was placed, not even by the admin.
  await assert.rejects(admin.create('medication-order-items', { medicationOrderId: sent.id }), { code: 403 });
});

test('an order is sent again only if its paper is still right', async () => {
  const medication = await prescribe();
  const [sent] = await order(admin, medication);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  await admin.patch('pharmacies', pharmacy.id, { address2: 'Suite 5' }); // papers would now be written differently
  // The new address alone doesn't stop the resend, and the medication counts as ordered again.
  const again = await admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend);
  assert.deepEqual([again.status, await isNeeded(medication)], ['ordered', [false]]);

  // Uses `editMedication`, not `updateMedication`, and goes on working with the same medication
  // id.
  const prescribeFrom = (pharmacyId: string) =>
    admin.patch('medications', medication.id, { pharmacyId }, { $actions: [{ editMedication: true }] });
  const [other] = await list('pharmacies', { id: { $ne: pharmacy.id } });
  await prescribeFrom(other.id);
  const late = admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend);
  await assert.rejects(late, { code: 409, message: /another pharmacy/ });
  // Back to the first pharmacy, so that the next refusal can only come from the new strength.
  await prescribeFrom(pharmacy.id);
  await admin.patch('medications', medication.id, { strength: '20' }, { $actions: [{ editMedication: true }] });
  await assert.rejects(admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend), { code: 409 });
});

test('an accepted delivery closes the oldest order of its medication', async () => {
  const medication = await prescribe();
  const other = await prescribe();
  const [first] = await order(admin, medication, other);
  const again = async () => {
    // While an order is open, a plain patch of this flag is answered with a question, as a test
    // below shows. `sure` gets past it.
    await admin.sure('patch', 'medications', medication.id, { needsOrdering: true });
    return (await order(amara, medication))[0];
  };
  const second = await again();
  // Shows for each item whether a package is linked to it, not just its status.
  const state = async ({ id }: any) => {
    const { status, medicationOrderItems } = await admin.get('medication-orders', id, {
      $eager: { medicationOrderItems: { medicationInventoryItem: true } },
    });
    const items = medicationOrderItems.map((item: any) => `${item.status} ${!!item.medicationInventoryItem}`);
    return [status, ...items.sort()];
  };
  await accept(medication);
  assert.deepEqual(await state(first), ['ordered', 'pending false', 'received true'], 'a part is still to come');
  // The newer order stays untouched: one package closes one item.
  assert.deepEqual(await state(second), ['ordered', 'pending false']);

  // the pharmacy sends only one package for both orders
  await admin.patch('medication-orders', second.id, { status: 'cancelled' });
  await admin.patch('medication-orders', first.id, { status: 'cancelled' });
  // The delivery came after both orders, so it also covers the canceled second one. The other
  // medication never arrived and is needed.
  assert.deepEqual(await isNeeded(medication, other), [false, true]);
  await assert.rejects(admin.patch('medication-orders', second.id, { status: 'ordered' }, resend), { code: 409 });

  // an order from after the last delivery waits for another one
  const third = await again();
  await admin.patch('medication-orders', third.id, { status: 'cancelled' });
  // Nothing has arrived since the third order was placed, so canceling it leaves the medication
  // missing.
  assert.deepEqual(await isNeeded(medication), [true]);
  await accept(medication);
  // The package ends the need but doesn't revive the canceled order: its item stays canceled and
  // gets no package.
  assert.deepEqual([await isNeeded(medication), await state(third)], [[false], ['cancelled', 'cancelled false']]);
});

test('a package that is typed from its label is what was ordered, and nobody orders it again unasked', async () => {
  const medication = await prescribe();
  const [sent] = await order(admin, medication);
  // The anchors make sure that the whole message matches, with a month and a day such as "Mar 3"
  // in the middle.
  await assert.rejects(amara.patch('medications', medication.id, { needsOrdering: true }), {
    message: /^Example was ordered on \w+ \d+ and has not arrived yet\. Order it again\?$/,
  });
  // Passes no order item, so the server has to find the open order by the medication.
  const type = (strength = '5') =>
    amara.create('medication-inventory-items', { medicationId: medication.id, strength, amountTypeId: 'qty' });
  await type();
  assert.equal((await admin.get('medication-orders', sent.id)).status, 'received');
  // Goes through without a question now, as nothing is on its way any more.
  await amara.patch('medications', medication.id, { needsOrdering: true });
  const { id } = await type();
  // No order was open for this second package, yet it ends the need, and deleting it below brings
  // the need back.
  assert.deepEqual(await isNeeded(medication), [false]);
  await amara.remove('medication-inventory-items', id);
  assert.deepEqual(await isNeeded(medication), [true]);
});

test('a package that somebody has entered is not added again when its message is accepted', async () => {
  const medication = await prescribe();
  const [{ medicationOrderItems }] = await order(admin, medication);
  const label = { rxNumber: '7100', refills: '2', amount: '30' };
  const ordered = { medicationId: medication.id, medicationOrderItemId: medicationOrderItems[0].id };
  await admin.create('medication-inventory-items', { ...ordered, ...label, amountTypeId: 'qty' });
  // One hour ago, in milliseconds.
  const fillDate = new Date(Date.now() - 3_600_000).toISOString();
  // Same prescription number and same refills left as the package that was typed in, so it is
  // taken for the same one.
  const again = accept(medication, '5', { ...label, fillDate });
  await assert.rejects(again, { code: 409, message: /^Robin Vega already received Example at / });
  // the next refill is another package
  await accept(medication, '5', { ...label, refills: '1', fillDate });
  // The one that was typed in and the refill. The refused message has added nothing.
  assert.equal((await list('medication-inventory-items', { medicationId: medication.id })).length, 2);

  // without an order, the day on the label says which one it is
  const other = await prescribe({ needsOrdering: false });
  const bottle = { ...label, rxNumber: '7200' };
  const enter = (fields: object) =>
    admin.create('medication-inventory-items', { medicationId: other.id, amountTypeId: 'qty', ...fields });
  // Has the same number and refills as the delivery below but a much older fill date, so that
  // delivery is accepted as another package.
  await enter({ ...bottle, fillDate: '2026-03-01T08:00:00.000Z' });
  await accept(other, '5', { ...bottle, fillDate });
  const refill = { ...bottle, refills: '1', fillDate };
  await enter(refill);
  // Here number, refills and fill date all agree with what was just entered, and the message is
  // refused.
  await assert.rejects(accept(other, '5', refill), { message: /^Robin Vega already received/ });
});

test('of two open orders, the last one that is canceled makes the medication needed again', async () => {
  const medication = await prescribe();
  const [first] = await order(admin, medication);
  await admin.sure('patch', 'medications', medication.id, { needsOrdering: true });
  const [second] = await order(admin, medication);
  // The newer order is canceled first. The older one still brings the medication then, so the flag
  // changes only with the second cancellation.
  for (const [{ id }, needed] of [[second, false] as const, [first, true] as const]) {
    await admin.patch('medication-orders', id, { status: 'cancelled' });
    assert.deepEqual(await isNeeded(medication), [needed]);
  }
});

test('the paper says all that the pharmacy needs, with the number of the same strength', async () => {
  // Each call prescribes and orders a medication of its own, so the papers don't share items.
  const text = async (more: object) => paperOf((await order(admin, await prescribe(more)))[0]);
  assert.match(await text({ strength: '20', measurementId: 'mgml' }), /Example 20 mg\/mL/);
  // The number is printed with a zero before the point and without the one at the end: `.1250`
  // becomes 0.125.
  assert.match(await text({ strength: '.1250', measurementId: 'mg' }), /Example 0\.125 mg/);

  const [{ id: medicalProfessionalId, firstName, lastName }] = await list('medical-professionals', {});
  const medication = await prescribe({ medicalProfessionalId, instructions: 'With food' });
  const items = { medicationId: medication.id, pharmacyId: pharmacy.id, amountTypeId: 'qty' };
  await admin.create('medication-inventory-items', { ...items, strength: '5', amount: '60', rxNumber: '7001' });
  // Entered last but with another strength. The paper has to take number and quantity from the 5
  // mg package, 7001 and 60, not from this one.
  await admin.create('medication-inventory-items', { ...items, strength: '10', amount: '90', rxNumber: '7002' });
  // Flagged again before ordering, because packages have been entered since it was prescribed.
  await admin.patch('medications', medication.id, { needsOrdering: true });
  const said = await paperOf((await order(admin, medication))[0]);
  assert.match(said, /Alder House 12 Harbor Lane, Los Angeles, CA, 90012 Phone: \(213\) 555-0100/);
  const facts = ['Resident: Ines Calloway', 'Date of birth: Oct 5, 1946', 'Form: Tablet', 'Quantity: 60 Tablets'];
  const prescription = ['Prescription number: 7001', `Prescriber: ${firstName} ${lastName}`, 'Instructions: With food'];
  // The facts have to follow one another without anything in between. The whole text is the
  // message if they don't.
  assert.ok(said.includes(['Example 5 mg', ...facts, ...prescription].join(' ')), said);
});

test('until a planned change begins, the version of today is flagged and ordered', async () => {
  // Counts in days of 86,400,000 ms: `daily(-1)` has begun yesterday and `daily(7)` begins in a
  // week.
  const daily = (days: number) => ({
    frequencyTypeId: 'daily',
    dtstart: new Date(Date.now() + days * 86_400_000).toISOString(),
    times: [{ time: '08:00' }],
    doseTypeId: 'value',
    dose: { value: '5' },
  });
  const today = await prescribe({ needsOrdering: false, schedules: [daily(-1)] });
  const planned = { strength: '10', schedules: [daily(7)] };
  await admin.patch('medications', today.id, planned, { $actions: [{ updateMedication: true }] });
  // Unlike `isNeeded`, this reads all versions of the batch, so the planned one is included.
  const flags = async () => (await list('medications', { batchId: today.batchId })).map((one) => one.needsOrdering);

  await amara.sure('patch', 'medications', today.id, { needsOrdering: true });
  // Flagging today's version flags the planned one too, and ordering clears both.
  assert.deepEqual(await flags(), [true, true]);
  const [sent] = await order(admin, today);
  assert.deepEqual(await flags(), [false, false]);
  assert.deepEqual(
    sent.medicationOrderItems.map((item: any) => item.medicationId),
    [today.id],
  );
  // The other strength may appear on the paper only in the remark about what is not ordered.
  assert.match(await paperOf(sent), /Example 5 mg .*not part of this order: Example 10 mg/);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  assert.deepEqual(await flags(), [true, true]);

  // somebody orders the next strength ahead
  const next = (await list('medications', { batchId: today.batchId })).find((one) => one.id !== today.id);
  const [ahead] = await order(admin, next);
  // The lookahead fails if 5 mg is mentioned anywhere later in the text, so an order for the next
  // strength says nothing about today's.
  assert.match(await paperOf(ahead), /Example 10 mg (?!.*Example 5 mg)/);
  const status = async () => (await admin.get('medication-orders', ahead.id)).status;
  await accept(today);
  assert.equal(await status(), 'ordered', 'this was the strength of today');
  await admin.sure('patch', 'medications', today.id, { needsOrdering: true });
  await accept(today, '10');
  // The 10 mg package closes the order for that strength. The flags stay, since the 5 mg that was
  // flagged again has not come.
  assert.deepEqual([await status(), await flags()], ['received', [true, true]]);

  // the pharmacy sends more of the next strength, unasked: what the resident takes until then is still missing
  await accept(today, '10');
  assert.deepEqual(await flags(), [true, true]);
  const [waiting] = await order(admin, today);
  await accept(today, '10');
  // An order for 5 mg isn't closed by a package of 10 mg, even though both belong to the same
  // batch.
  assert.equal((await admin.get('medication-orders', waiting.id)).status, 'ordered');
});
