import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { Client } from '../test/client.ts';
import { printedAt } from '../test/pdf-text.ts';
import { threePeople } from '../test/three-people.ts';

const { server, admin, amara, residentId } = await threePeople();
after(() => server.stop());

const list = async (path: string, query: object): Promise<any[]> => (await admin.find(path, query)).data;
const [pharmacy] = await list('pharmacies', { orderingMethod: 'fax' });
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
const order = (client: Client, ...medications: any[]): Promise<any[]> => {
  const items = medications.map(({ id, batchId, pharmacyId }) => {
    return { medicationId: id, medicationBatchId: batchId, pharmacyId, residentId };
  });
  return client.create(
    'medication-orders',
    {},
    { $medicationOrderItems: items, $eager: { medicationOrderItems: true } },
  );
};
const isNeeded = async (...medications: any[]) => {
  const current = await list('medications', { batchId: { $in: medications.map((one) => one.batchId) }, active: true });
  return medications.map(({ batchId }) => current.find((one) => one.batchId === batchId).needsOrdering);
};
const resend = { $actions: [{ resendMedicationOrder: true }] };

test('an order has what is still needed, as it is prescribed now, and nothing twice', async () => {
  const changed = await prescribe();
  const stopped = await prescribe();
  const wanted = await prescribe();
  const update = { $actions: [{ updateMedication: true }] };
  const current = await admin.patch('medications', changed.id, { strength: '10', schedules: [] }, update);
  await admin.patch('medications', stopped.id, { statusId: 'dc', discontinuedAt: new Date().toISOString() }, update);

  const both = await Promise.all([order(admin, changed, stopped, wanted), order(amara, changed, stopped, wanted)]);
  const ordered = both.flat().flatMap((one) => one.medicationOrderItems.map((item: any) => item.medicationId));
  assert.deepEqual(ordered.sort(), [current.id, wanted.id].sort());
});

test('what an order no longer brings has to be ordered again', async () => {
  const medications = [await prescribe(), await prescribe(), await prescribe(), await prescribe()];
  const [sent] = await order(admin, ...medications);
  const [received, canceled, deleted, rest] = sent.medicationOrderItems;
  const { id: medicationOrderItemId, medicationId } = received;
  await amara.create('medication-inventory-items', { medicationId, medicationOrderItemId });
  await admin.patch('medication-order-items', canceled.id, { status: 'cancelled' });
  await admin.remove('medication-order-items', deleted.id);
  assert.deepEqual(await isNeeded(...medications), [false, true, true, false]);

  // somebody has ordered one of them again before the whole order is canceled
  const [again] = await order(amara, medications[1]);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  assert.equal((await admin.get('medication-order-items', rest.id)).status, 'cancelled');
  assert.deepEqual(await isNeeded(...medications), [false, false, true, true]);
  await assert.rejects(admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend), { code: 409 });
  await admin.remove('medication-orders', again.id);
  assert.deepEqual(await isNeeded(medications[1]), [true]);
});

test('an order is placed from the list, received through the inventory, and otherwise only canceled', async () => {
  const [sent] = await order(amara, await prescribe());
  const [item] = sent.medicationOrderItems;
  const forged = { pharmacyId: pharmacy.id, orderNumber: sent.orderNumber, status: 'received' };
  for (const body of [{}, forged]) await assert.rejects(admin.create('medication-orders', body), { code: 400 });
  for (const changes of [{ status: 'received' }, { status: 'ordered' }, { status: 'lost' }, { orderNumber: 1 }]) {
    await assert.rejects(admin.patch('medication-orders', sent.id, { ...changes, statusMessage: 'Done' }), {
      code: 403,
    });
    await assert.rejects(admin.patch('medication-order-items', item.id, { status: 'received' }), { code: 403 });
  }
  await assert.rejects(admin.create('medication-order-items', { medicationOrderId: sent.id }), { code: 403 });
});

test('an order is sent again only if its paper is still right', async () => {
  const medication = await prescribe();
  const [sent] = await order(admin, medication);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  const again = await admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend);
  assert.deepEqual([again.status, await isNeeded(medication)], ['ordered', [false]]);
  await admin.patch('medications', medication.id, { strength: '20' }, { $actions: [{ editMedication: true }] });
  await assert.rejects(admin.patch('medication-orders', sent.id, { status: 'ordered' }, resend), { code: 409 });
});

test('the pharmacy reads strengths with their units', async () => {
  const url = async (strength: string, measurementId: string) => {
    const [{ id }] = await order(admin, await prescribe({ strength, measurementId }));
    const { fileId } = await admin.get('medication-orders', id);
    return (await admin.get('files', fileId, { $actions: [{ signFile: true }] })).url;
  };
  assert.match(await printedAt(await url('20', 'mgml')), /Example 20 mg\/mL/);
  assert.match(await printedAt(await url('.1250', 'mg')), /Example 0\.125 mg/);
});

test('until a planned change begins, the version of today is flagged and ordered', async () => {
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
  const flags = async () => (await list('medications', { batchId: today.batchId })).map((one) => one.needsOrdering);

  await amara.patch('medications', today.id, { needsOrdering: true });
  assert.deepEqual(await flags(), [true, true]);
  const [sent] = await order(admin, today);
  assert.deepEqual(await flags(), [false, false]);
  assert.deepEqual(
    sent.medicationOrderItems.map((item: any) => item.medicationId),
    [today.id],
  );
  const { fileId } = await admin.get('medication-orders', sent.id);
  const { url } = await admin.get('files', fileId, { $actions: [{ signFile: true }] });
  assert.match(await printedAt(url), /Example 5 mg From .*: Example 10 mg/);
  await admin.patch('medication-orders', sent.id, { status: 'cancelled' });
  assert.deepEqual(await flags(), [true, true]);
});
