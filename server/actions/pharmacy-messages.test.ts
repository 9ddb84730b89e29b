/*
 * Checks how messages from a pharmacy turn into medications, people and packages, and what happens
 * when colleagues work on the same message at once. `sendWith` puts a message and its proposed
 * changes straight into the records, as the server; the two clients then link, accept or reject it
 * through the API. The tests share one server and one resident, and records pile up from test to
 * test. That is why they create medications of their own and count packages per medication, or
 * compare totals before and after.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import type { Client } from '../test/client.ts';
import { threePeople } from '../test/three-people.ts';
import { payloadOf } from './medications/pharmacy-payload.ts';

/**
 * Awaited before any test is registered, so every test finds the server running. `after` stops it
 * once they have finished.
 */
const { server, admin, amara, residentId } = await threePeople();
after(() => server.stop());

const item = { recordType: 'medicationInventoryItems', action: 'create', changes: { amount: '30' } };
/**
 * Leaving out `residentId` keeps the shared resident, while `null` stands for a message whose
 * resident is not known yet.
 */
interface Sent {
  payload?: object;
  residentId?: string | null;
}
/**
 * Keeps messages distinct: two with the same content would otherwise have equal payloads. A test
 * that wants a true repetition passes `Notes` itself, which replaces the number.
 */
let printed = 0;
/** A message that proposes these changes, one after the other. The pharmacy prints a number on each. */
const sendWith = (sent: Sent, ...changes: object[]) =>
  server.work(serverIn(ids.organization, ids.A), {}, (call) => {
    // The spread also carries the raw `payload` along, but the complete payload is set after
    // `links` below and wins.
    const links = { residentId, pharmacyId: null, medicalProfessionalId: null, ...sent };
    const message = call.create('pharmacyApiMessages', {
      ...links,
      type: 'newRx',
      payload: payloadOf({ Notes: `${++printed}`, ...sent.payload }),
    });
    // Proposals are created a minute apart, at 8:00, 8:01 and so on, because a decision about one
    // also settles the earlier ones. Equal times would leave open which is earlier.
    const proposals = changes.map((change, index) => {
      const createdAt = new Date(2026, 0, 1, 8, index).toISOString();
      return call.create('proposedChanges', { pharmacyApiMessageId: message.id, createdAt, ...change }).id;
    });
    // The ids come back in the order of `changes`, so `proposals[0]` belongs to the first change.
    // Callers use the result without awaiting it.
    return { id: message.id, proposals };
  });
const send = (...changes: object[]) => sendWith({}, ...changes);
const rx = (RxNumber: string) => ({ payload: { RxNumber } });
/**
 * Read with the admin client, in the order of the ids that are passed, so that a test can compare
 * the whole list at once.
 */
const statuses = async (proposals: string[]) =>
  Promise.all(proposals.map(async (id) => (await admin.get('proposed-changes', id)).status));
/**
 * Accepts a message with one package, as the reviewer entered it: `medicationInventoryItem` may
 * differ from what the pharmacy proposed. `$confirmed` repeats the questions that the server asked
 * on an earlier attempt.
 */
const accept = (id: string, proposedChangeId: string, medicationInventoryItem: object, $confirmed?: string[]) => {
  const acceptProposedInventoryItems = { acceptedItems: [{ proposedChangeId, medicationInventoryItem }] };
  const query = { $actions: [{ acceptProposedInventoryItems }], $confirmed };
  return amara.patch('pharmacy-api-messages', id, { status: 'accepted' }, query);
};

test('a package goes only to the medication that its reviewer saw, with an amount', async () => {
  const medication = await admin.create('medications', { residentId, genericName: 'Seen' });
  const other = await admin.create('medications', { residentId, genericName: 'Chosen by a colleague' });
  const { id, proposals } = send(item);
  await amara.patch('pharmacy-api-messages', id, { medicationId: medication.id });
  // `medicationBatchId` tells the server which medication the reviewer had on screen, whatever the
  // message is linked to by then.
  const seen = { amount: '30', amountTypeId: 'qty', medicationBatchId: medication.batchId };
  // The last argument names the failing amount in the test output. Each refusal has to leave the
  // message open, because the same proposal is accepted further down.
  for (const amount of ['', '0', '-3', 'many'])
    await assert.rejects(accept(id, proposals[0]!, { ...seen, amount }), { code: 400 }, amount);
  // A colleague links the message to another medication while the form still shows the first one.
  // The acceptance must not follow the new link silently.
  await admin.patch('pharmacy-api-messages', id, { medicationId: other.id });
  await assert.rejects(accept(id, proposals[0]!, seen), { code: 409 });
  // `$seen` holds the value that the client last read. It no longer matches the link, so even a
  // rejection, which adds no package, is refused and names who made the change.
  const $seen = { [id]: { medicationId: medication.id } };
  const outdated = amara.patch('pharmacy-api-messages', id, { status: 'rejected' }, { $seen });
  await assert.rejects(outdated, { message: /^Robin Vega changed this message at / });
  // With the link restored, the very input that was refused before goes through. After that the
  // link is fixed.
  await admin.patch('pharmacy-api-messages', id, { medicationId: medication.id });
  assert.equal((await accept(id, proposals[0]!, seen)).status, 'accepted');
  const moved = amara.patch('pharmacy-api-messages', id, { medicationId: other.id });
  await assert.rejects(moved, { code: 409 }, 'it is settled');
});

test('a decision about a proposal settles the earlier ones, and so does another record in its place', async () => {
  const update = { recordType: 'medications', action: 'update', changes: { strength: '10' } };
  const create = { recordType: 'medicalProfessionals', action: 'create', changes: { lastName: 'Menon' } };
  // Two updates of a medication and one new professional: rejecting the second update also settles
  // the first, but not the proposal for the other record type.
  const { id, proposals } = send(update, update, create);
  await admin.patch('proposed-changes', proposals[1]!, { status: 'rejected' });
  assert.deepEqual(await statuses(proposals), ['rejected', 'rejected', 'pending']);
  // Linking a professional who is on file already takes the place of creating one, so that
  // proposal ends as rejected.
  const [{ id: medicalProfessionalId }] = (await admin.find('medical-professionals', {})).data;
  await amara.patch('pharmacy-api-messages', id, { medicalProfessionalId });
  assert.deepEqual(await statuses(proposals), ['rejected', 'rejected', 'rejected']);
});

/**
 * Sent along when a record is created, to say which proposal the form was opened from. The server
 * can then settle that proposal, or refuse if somebody else was faster.
 */
const appliedTo = (proposedChangeId: string | undefined) => ({
  $actions: [{ updateProposedChange: { proposedChangeId } }],
});
/**
 * Ends a medication through the `updateMedication` action, as of now.
 */
const discontinue = (id: string) => {
  const changes = { statusId: 'dc', discontinuedAt: new Date().toISOString() };
  return admin.patch('medications', id, changes, { $actions: [{ updateMedication: true }] });
};
const digoxin = { genericName: 'Digoxin', strength: '0.125', measurementId: 'mg', formId: 'tablet' };
const proposed = (changes: object, recordType = 'medications') => ({ recordType, action: 'create', changes });

// Each row has the record type, the API path, the name expected in the error message and the
// values to create. Only a medication needs a resident in addition.
for (const [key, path, name, changes] of [
  ['medications', 'medications', 'Clopidogrel', { genericName: 'Clopidogrel', strength: '75', measurementId: 'mg' }],
  ['residents', 'residents', 'Ida Moss', { firstName: 'Ida', lastName: 'Moss', birthDate: '1941-03-04T00:00:00.000Z' }],
  ['medicalProfessionals', 'medical-professionals', 'Ravi Lund', { firstName: 'Ravi', lastName: 'Lund', npi: '5' }],
] as const)
  test(`${key} that two people create from one message exist once, and the second reads who was faster`, async () => {
    // `$limit: 0` asks for the total without loading records.
    const count = async () => (await admin.find(path, { $limit: 0 })).total;
    const before = await count();
    const { proposals } = send(proposed(changes, key));
    const create = (client: Client) =>
      client.create(path, { ...(key === 'medications' && { residentId }), ...changes }, appliedTo(proposals[0]));
    // Both requests start before either is answered. `allSettled` keeps the order of the calls,
    // and the test relies on the first one winning.
    const [first, second] = await Promise.allSettled([create(admin), create(admin)]);
    assert.equal(first.status, 'fulfilled');
    assert.match(
      String((second as PromiseRejectedResult).reason.message),
      new RegExp(`^\\S+ \\S+ created ${name} at `),
    );
    // One more record, not two: the slower request has saved nothing. Now that the proposal is
    // applied, it can't be rejected any more either.
    assert.equal(await count(), before + 1);
    await assert.rejects(admin.patch('proposed-changes', proposals[0]!, { status: 'rejected' }), { code: 409 });
  });

test('a form for a message that a colleague has rejected creates nothing', async () => {
  const changes = { genericName: 'Prasugrel', strength: '5', measurementId: 'mg' };
  // The message proposes a medication and a package. Rejecting the message as a whole has to stop
  // a form that was opened for the medication before.
  const { id, proposals } = send(proposed(changes), item);
  await amara.patch('pharmacy-api-messages', id, { status: 'rejected' });
  const created = admin.create('medications', { residentId, ...changes }, appliedTo(proposals[0]));
  await assert.rejects(created, { code: 409, message: /^Amara \S+ rejected / });
  // The error alone would not show that nothing was saved, so the records are searched as well.
  assert.equal((await admin.find('medications', { genericName: 'Prasugrel' })).total, 0);
});

test("a resident's prescription that comes in several messages is created once", async () => {
  const other: string = (await admin.find('residents', { id: { $ne: residentId }, statusId: 'active' })).data[0].id;
  const first = sendWith(rx('41'), proposed(digoxin));
  // The same prescription in another spelling: 125 mcg is 0.125 mg, and the capitals and the
  // trailing space of the name don't count.
  const again = { ...digoxin, genericName: 'DIGOXIN ', strength: '125', measurementId: 'mcg' };
  // In order: the same prescription with a space in its number, another strength, another
  // resident, no resident, another number, and no number at all. Only the first of them may be
  // taken for a repetition.
  const waiting = [
    sendWith(rx(' 41'), proposed(again)),
    sendWith(rx('41'), proposed({ ...digoxin, strength: '0.25' })),
    sendWith({ ...rx('41'), residentId: other }, proposed(digoxin)),
    sendWith({ ...rx('41'), residentId: null }, proposed(digoxin)),
    // the next prescription, and one that may be another
    sendWith(rx('42'), proposed(digoxin)),
    send(proposed(digoxin)),
  ];
  // Creating the medication from the first message also links messages that are waiting with the
  // same prescription.
  const { id } = await admin.create('medications', { residentId, ...digoxin }, appliedTo(first.proposals[0]));
  const linked = (sent: { id: string }[]) =>
    Promise.all(sent.map(async (one) => (await admin.get('pharmacy-api-messages', one.id)).medicationId));
  // The first two entries are the message itself and its repetition. The five that differ, or
  // leave something open, stay unlinked for a person to decide.
  assert.deepEqual(await linked([first, ...waiting]), [id, id, null, null, null, null, null]);
  // one comes later, and of another the resident is known only now
  const late = sendWith(rx('41'), proposed(digoxin));
  // Entering the resident completes what was missing for a match, so the link follows without
  // another step.
  await admin.patch('pharmacy-api-messages', waiting[3]!.id, { residentId });
  assert.deepEqual(await linked([late, waiting[3]!]), [id, id]);
  // Both are linked, but they end differently: the proposal that arrived after the medication
  // existed counts as accepted, the one that waited for its resident as rejected.
  assert.deepEqual(await statuses([late.proposals[0]!, waiting[3]!.proposals[0]!]), ['accepted', 'rejected']);
  // a form that is still open would save it for the wrong person
  const moved = admin.create('medications', { residentId, ...digoxin }, appliedTo(waiting[2]!.proposals[0]));
  // `waiting[2]` belongs to the other resident, while the form sends the shared one.
  await assert.rejects(moved, { message: /another resident/ });
  // it has ended: whatever comes now is a new one
  await discontinue(id);
  // Number 41 now leads only to a discontinued medication, which must not collect new messages.
  assert.deepEqual(await linked([sendWith(rx('41'), proposed(digoxin))]), [null]);
});

test('a package is added once, whoever accepts it and however often it is reported', async () => {
  const medication = await admin.create('medications', { residentId, genericName: 'Oxycodone', isNarcotic: true });
  const fill = { amount: '30', amountTypeId: 'qty', rxNumber: '81', fillDate: '2026-12-30T08:00:00.000Z' };
  // The second message differs by its refills and is a package of its own. The third is the first
  // again: ` 81` and `30.0` mean the same number and amount.
  const sent = [fill, { ...fill, refills: 1 }, { ...fill, rxNumber: ' 81', amount: '30.0' }].map((changes) =>
    send({ ...item, changes }),
  );
  // `map` returns an array of unknown length; the cast says that there are three.
  const [first, refill, repeated] = sent as [(typeof sent)[0], (typeof sent)[0], (typeof sent)[0]];
  for (const { id } of sent) await admin.patch('pharmacy-api-messages', id, { medicationId: medication.id });
  // Accepts several messages in one request: the id is `null` and the query selects them, with one
  // accepted item for each.
  const acceptAll = (client: Client, ...messages: (typeof first)[]) => {
    const acceptedItems = messages.map(({ proposals }) => ({
      proposedChangeId: proposals[0],
      medicationInventoryItem: fill,
    }));
    const query = {
      id: { $in: messages.map(({ id }) => id) },
      $actions: [{ acceptProposedInventoryItems: { acceptedItems } }],
    };
    return client.patch('pharmacy-api-messages', null, { status: 'accepted' }, query);
  };
  const packages = async () => (await admin.find('medication-inventory-items', { medicationId: medication.id })).total;
  // The two clients send the same messages in opposite order. The later request has to fail as a
  // whole: two packages remain, not three or four.
  const both = await Promise.allSettled([acceptAll(amara, first, refill), acceptAll(admin, refill, first)]);
  assert.deepEqual([both.map(({ status }) => status), await packages()], [['fulfilled', 'rejected'], 2]);
  assert.match(String((both[1] as PromiseRejectedResult).reason.message), /^Amara \S+ accepted /);
  // This message was never accepted itself, yet it is refused, because its package came with the
  // first one.
  await assert.rejects(acceptAll(admin, repeated), { message: /sent this twice.*Amara/ });
  assert.equal(await packages(), 2);
  // Deleting the package of the first message makes room for the repetition: the count goes from 2
  // to 1 and back to 2.
  const { medicationInventoryItemId } = await admin.get('proposed-changes', first.proposals[0]!);
  await admin.remove('medication-inventory-items', medicationInventoryItemId);
  await acceptAll(admin, repeated);
  assert.equal(await packages(), 2, 'it was deleted by mistake, or had a mistake');
});

test('two halves of one fill are two packages, and the same message without an Rx number is one', async () => {
  const whole = { amount: '15', amountTypeId: 'qty', fillDate: '2026-12-30T08:00:00.000Z' };
  const numbered = { ...whole, rxNumber: '82' };
  const { id: medicationId } = await admin.create('medications', { residentId, genericName: 'Apixaban' });
  const deliver = async (changes: object, payload: object) => {
    // The empty `Notes` replaces the running number, so two calls with the same arguments produce
    // equal payloads. Whatever tells them apart has to come from `payload`.
    const { id, proposals } = sendWith({ payload: { Notes: '', ...payload } }, { ...item, changes });
    await admin.patch('pharmacy-api-messages', id, { medicationId });
    return accept(id, proposals[0]!, changes);
  };
  // Same number, amount and fill date, but delivered on two days: two halves of one fill. Only the
  // third call, which repeats a delivery date, is a repetition.
  await deliver(numbered, { DeliveryDate: '2027-01-02' });
  await deliver(numbered, { DeliveryDate: '2027-01-04' });
  await assert.rejects(deliver(numbered, { DeliveryDate: '2027-01-04' }), { message: /sent this twice/ });
  // Without an Rx number the same message counts as repeated, until something in it differs, here
  // the printed date.
  await deliver(whole, { DrugName: 'APIXABAN' });
  await assert.rejects(deliver(whole, { DrugName: 'APIXABAN' }), { message: /sent this twice/ });
  await deliver(whole, { DrugName: 'APIXABAN', PrintedDate: '2027-01-05' });
});

test('an accepted message has brought exactly one package', async () => {
  const { id: medicationId } = await admin.create('medications', { residentId, genericName: 'Morphine' });
  const update = { recordType: 'medications', action: 'update', changes: { strength: '10' } };
  const whole = { amount: '30', amountTypeId: 'qty' };
  // Two packages are proposed in one message, but it can bring only one.
  const { id, proposals } = sendWith({}, item, item);
  const other = sendWith({}, update);
  for (const one of [id, other.id]) await admin.patch('pharmacy-api-messages', one, { medicationId });
  // Accepting without naming a package is refused; otherwise the message would be settled and the
  // package lost.
  await assert.rejects(amara.patch('pharmacy-api-messages', id, { status: 'accepted' }), { code: 400 });
  // This message only proposes an update of a medication, so its proposal can't be used to add a
  // package.
  await assert.rejects(accept(other.id, other.proposals[0]!, whole), { code: 404 }, 'it proposes no package');
  await accept(id, proposals[0]!, whole);
  const acceptProposedInventoryItems = {
    acceptedItems: [{ proposedChangeId: proposals[1], medicationInventoryItem: whole }],
  };
  // Leaves the status alone and sends just the action, to show that the second proposal can't slip
  // in after the message was accepted.
  const again = amara.patch('pharmacy-api-messages', id, {}, { $actions: [{ acceptProposedInventoryItems }] });
  await assert.rejects(again, { code: 409 });
  assert.equal((await admin.find('medication-inventory-items', { medicationId })).total, 1);
});

test('nothing is added for somebody who has left, to what has ended, or without a delivery', async () => {
  const whole = { amount: '30', amountTypeId: 'qty' };
  const leave = (of: string) =>
    admin.patch('residents', of, { statusId: 'discharged', dischargedAt: new Date().toISOString() });
  // `payload` is what the pharmacy wrote, `entered` what the reviewer submits, and `meanwhile`
  // what a colleague does in between. The first two cases fail without a colleague.
  const cases: [message: RegExp, payload: object, entered: object, meanwhile?: (of: string, id: string) => unknown][] =
    [
      [/only has this prescription on file/, { RxStatus: 'FileOnly' }, whole],
      [/^Choose an amount type/, {}, { amount: '30' }],
      [/^Digoxin is discontinued/, {}, whole, (_, id) => discontinue(id)],
      [/^Otis Gray has moved out/, {}, whole, leave],
    ];
  for (const [message, payload, entered, meanwhile] of cases) {
    // A new resident for every case, because the last case discharges theirs, and the shared one
    // is still needed by later tests.
    const { id: of } = await admin.sure('create', 'residents', { firstName: 'Otis', lastName: 'Gray' });
    const medication = await admin.create('medications', { residentId: of, genericName: 'Digoxin' });
    const { id, proposals } = sendWith({ residentId: of, payload }, { ...item, changes: whole });
    await admin.patch('pharmacy-api-messages', id, { medicationId: medication.id });
    // Runs after the message was linked and before it is accepted, so the link alone must not be
    // enough.
    await meanwhile?.(of, medication.id);
    await assert.rejects(accept(id, proposals[0]!, entered), { message });
  }
});

/** What the server asks before it saves. */
const asks =
  (...reasons: RegExp[]) =>
  ({ data }: any) =>
    data?.reasons?.length === reasons.length && reasons.every((reason, at) => reason.test(data.reasons[at]));
/**
 * Prepares a medication and a message linked to it. The returned `accept` sends the proposed
 * values, with `entered` on top, and can be called again after a refusal, since the message is
 * still open then.
 */
const received = async (changes: object, medication: object = {}) => {
  const { id: medicationId } = await admin.create('medications', { residentId, genericName: 'Example', ...medication });
  const { id, proposals } = send({ ...item, changes });
  await admin.patch('pharmacy-api-messages', id, { medicationId });
  const acceptAs = (entered: object = {}, $confirmed?: string[]) =>
    accept(id, proposals[0]!, { ...changes, ...entered }, $confirmed);
  return { medicationId, accept: acceptAs };
};
const packagesOf = async ({ medicationId }: { medicationId: string }): Promise<any[]> =>
  (await admin.find('medication-inventory-items', { medicationId })).data;

test('one bottle is not stored as two, whether its message or its label is entered first', async () => {
  // 864e5 milliseconds are one day, so the bottle was filled yesterday.
  const fillDate = new Date(Date.now() - 864e5).toISOString();
  const bottle = { amount: '30', amountTypeId: 'qty', rxNumber: '91', refills: 2, fillDate };
  // Adds a package by hand, as somebody would who reads the label; `more` changes single values.
  const unpack = ({ medicationId }: { medicationId: string }, more: object = {}, query = {}) =>
    admin.create('medication-inventory-items', { medicationId, ...bottle, ...more }, query);
  const first = await received(bottle);
  await first.accept();
  const again = /^Amara \S+ added package #1 at .* same Rx number and fill date\.$/;
  // Number and fill date match the accepted package, so the server asks. With another Rx number,
  // on the next line, it doesn't.
  await assert.rejects(unpack(first), asks(again));
  await unpack(first, { rxNumber: '92' });
  // Catches the refusal for its reasons and sends them back unchanged as the confirmation. One
  // package from the message, one with number 92 and this one make three.
  const { data } = await unpack(first).catch((error) => error);
  await unpack(first, {}, { $confirmed: data.reasons });
  assert.equal((await packagesOf(first)).length, 3, 'the bag had two of them');

  const entered = await received({ ...bottle, rxNumber: '93' });
  // Now the label comes first. Its refills differ from those of the message, 1 instead of 2, but
  // it is still the same bottle, and the message is refused outright.
  await unpack(entered, { rxNumber: '93', refills: 1 });
  await assert.rejects(entered.accept(), { message: /^Robin Vega already received Example .* Reject this message\.$/ });
  const counted = await received({ ...bottle, rxNumber: '94' });
  // 28 were counted where the message says 30. That may be a second bottle or a miscount, so this
  // is a question and not a refusal.
  await unpack(counted, { rxNumber: '94', amount: '28' });
  await assert.rejects(counted.accept(), asks(/^Robin Vega already received Example .* another amount\.$/));
});

test('a package for a course that has ended is asked about: none of its doses would be due', async () => {
  const day = (days: number) => new Date(Date.now() + days * 864e5).toISOString();
  const dose = { doseTypeId: 'value', dose: { value: '500' } };
  // The course began nine days ago and ended two days ago, so nothing of a package that is
  // accepted now would be used.
  const schedule = { frequencyTypeId: 'daily', times: [{ time: '08:00' }], dtstart: day(-9), until: day(-2), ...dose };
  const { accept } = await received({ amount: '7', amountTypeId: 'qty' }, { schedules: [schedule] });
  await assert.rejects(accept(), asks(/^The prescription of Example has ended\./));
});

test('a package keeps the strength that its pharmacy writes, or else that of the prescription', async () => {
  const packaged = { amount: '30', amountTypeId: 'qty' };
  // Each row has the strength in the message, the strength to be stored, further values of the
  // message, and the unit of the prescription, `mg` by default. `0.05` with its own unit stays
  // 0.05 mg although the prescription is in mcg. From `null` on, the text gives no strength that
  // can be used, and the 5 mg of the prescription is taken.
  for (const [strength, stored, more = {}, unit = 'mg'] of [
    ['0.05', '0.05 mg', { amountMeasurementId: 'mg' }, 'mcg'],
    ['20', '20 mg/1 mL', { amountMeasurementId: 'ml' }, 'mgml'],
    ['1:1000', '1:1000'],
    [null, '5 mg'],
    ['17 gram/dose', '5 mg'],
    ['25 mcg/hr', '5 mg'],
    ['250-50 mcg/dose', '5 mg'],
    ['325 (65 Fe) mg', '5 mg'],
  ] as const) {
    const sent = await received({ ...packaged, strength, ...more }, { strength: '5', measurementId: unit });
    // Some of these strengths differ from the prescription and raise a question first. Which ones
    // is not checked here, only what is stored after the answer.
    await sent.accept().catch(({ data }) => sent.accept({}, data.reasons));
    assert.equal((await packagesOf(sent))[0].strength, stored);
  }
  // A strength of zero is not treated like a missing one: it is refused instead of being replaced
  // by the 5 mg.
  const none = await received({ ...packaged, strength: '0 mg' }, { strength: '5', measurementId: 'mg' });
  await assert.rejects(none.accept(), { message: /above 0/ });
});

test('another drug, strength or dose than the prescription has is asked about once, in one question', async () => {
  const prescribe = (genericName: string, strength: string, instructions: string) =>
    admin.create('medications', { residentId, genericName, strength, measurementId: 'mg', instructions });
  const packaged = (strength: string) => ({ ...item, changes: { amount: '30', amountTypeId: 'qty', strength } });
  // Delivers one package and returns the questions that were asked, or `undefined` if there were
  // none. With `instructions`, the message also proposes a prescription that carries them.
  const deliver = async (DrugName: string, strength: string, { id: medicationId }: any, instructions?: string) => {
    const changes = { genericName: DrugName, strength, measurementId: 'mg', instructions };
    const sent = sendWith({ payload: { DrugName } }, packaged(strength), ...(instructions ? [proposed(changes)] : []));
    await admin.patch('pharmacy-api-messages', sent.id, { medicationId });
    const whole = { amount: '30', amountTypeId: 'qty', strength };
    return accept(sent.id, sent.proposals[0]!, whole).then(
      () => undefined,
      async ({ data }) => {
        // Confirms in one go. If the server came up with a further question now, this call would
        // reject and the test would fail.
        await accept(sent.id, sent.proposals[0]!, whole, data.reasons);
        // Non-breaking spaces become plain ones, so that the expected texts can be typed normally.
        return data.reasons.map((text: string) => text.replaceAll('\u00a0', ' '));
      },
    );
  };
  const hydroxyzine = await prescribe('Hydroxyzine', '25', 'One tablet');
  const warfarin = await prescribe('Warfarin', '2.5', 'One tablet on Monday');
  const daily = 'TAKE 1 TABLET EVERY EVENING';
  // The order matters: the second delivery confirms atorvastatin for hydroxyzine, and therefore
  // the third, with other capitals and a trailing space, is not asked about again. In the last
  // one, drug and strength agree and only the instructions differ.
  const deliveries: [told: string | undefined, ...Parameters<typeof deliver>][] = [
    [undefined, 'HYDROXYZINE 25 MG TABLET', '25', hydroxyzine],
    ['The pharmacy sent ATORVASTATIN 20 MG. Add it to Hydroxyzine 25 mg?', 'ATORVASTATIN 20 MG', '20', hydroxyzine],
    [undefined, 'Atorvastatin 20 mg ', '20', hydroxyzine],
    ['The pharmacy sent WARFARIN 5 MG. Add it to Warfarin 2.5 mg?', 'WARFARIN 5 MG', '5', warfarin],
    [
      `The pharmacy sent WARFARIN 2.5 MG: “${daily}”. Add it to Warfarin 2.5 mg: “One tablet on Monday”?`,
      ...(['WARFARIN 2.5 MG', '2.5', warfarin, daily] as const),
    ],
  ];
  for (const [told, ...sent] of deliveries) assert.deepEqual(await deliver(...sent), told && [told]);

  // its form has shown all that the pharmacy wrote
  const changes = { genericName: 'Donepezil', strength: '5', measurementId: 'mg' };
  // The message says ARICEPT and the medication is Donepezil, but it was created from this very
  // message. Accepting without `$confirmed` has to work, and a question would reject the last
  // line.
  const sent = sendWith({ payload: { DrugName: 'ARICEPT' } }, packaged('5'), proposed(changes));
  await admin.create('medications', { residentId, ...changes }, appliedTo(sent.proposals[1]));
  await accept(sent.id, sent.proposals[0]!, { amount: '30', amountTypeId: 'qty', strength: '5' });
});

test('a strength of which a dose would need a thousand tablets is asked about', async () => {
  // The dose is 75 mcg. `0.075` without a unit is read in the mcg of the prescription, which makes
  // 75 / 0.075 = 1,000 tablets; `0.075 mg` is one tablet, and `25` is three.
  const dose = { doseTypeId: 'value', dose: { value: '75' }, doseMeasurementId: 'mcg' };
  const dtstart = new Date(Date.now() - 864e5).toISOString();
  const schedules = [{ frequencyTypeId: 'daily', times: [{ time: '08:00' }], dtstart, ...dose }];
  const drug = { genericName: 'Levothyroxine', formId: 'tablet', strength: '75', measurementId: 'mcg', schedules };
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug });
  const type = (strength: string) => admin.create('medication-inventory-items', { medicationId, strength });
  await assert.rejects(type('0.075'), asks(/^A dose of Levothyroxine would be 1,000 x 0\.075\smcg\./));
  await type('0.075 mg');
  await type('25');
});

test('when the strength of a prescription is corrected, so is that of the packages that took it over', async () => {
  // A daily schedule that starts `days` from now, in the past if negative.
  const schedulesFrom = (days: number, value: string) => {
    const dtstart = new Date(Date.now() + days * 864e5).toISOString();
    const dose = { doseTypeId: 'value', dose: { value }, doseMeasurementId: 'mg' };
    return [{ frequencyTypeId: 'daily', times: [{ time: '08:00' }], dtstart, ...dose }];
  };
  const medication = { genericName: 'Example', strength: '5', measurementId: 'mg', schedules: schedulesFrom(-9, '5') };
  const { id, batchId } = await admin.create('medications', { residentId, ...medication });
  // `change` makes a new version with other schedules and returns it, while `correct` fixes the
  // strength of the version that it is given.
  const change = (version: { id: string }, schedules: object[]) =>
    admin.patch('medications', version.id, { schedules }, { $actions: [{ updateMedication: true }] });
  const correct = (version: { id: string }, strength: string, query = {}) =>
    admin.patch('medications', version.id, { strength }, { $actions: [{ editMedication: true }], ...query });
  const strengths = async () => {
    const { data } = await admin.find('medication-inventory-items', { medicationBatchId: batchId });
    return data.map((one: any) => `${one.itemNumber}: ${one.strength}`).sort();
  };
  // One message gives no strength, so its package takes over that of the prescription; the other
  // states 5 itself. Only the first may follow a correction.
  const messages = [null, '5'].map((strength) => send({ ...item, changes: { strength } }));
  for (const message of messages) await admin.patch('pharmacy-api-messages', message.id, { medicationId: id });
  // The dose was raised yesterday and the strength left at 5 mg by mistake. The messages are still
  // linked to the version before.
  const today = await change({ id }, schedulesFrom(-1, '10'));
  // the row shows the strength in both cases
  for (const message of messages)
    await accept(message.id, message.proposals[0]!, { amount: '30', amountTypeId: 'qty', strength: '5 mg' });
  // Package 1 took its strength over and becomes 10 mg; package 2 has its own and stays. The
  // questions are compared word for word, because they are sent back as the confirmation.
  const asked = [
    'Packages that stay at 5 mg: #2. Correct them, too, if their labels say 10 mg.',
    'Packages that become 10 mg, too: #1. Correct them if their labels say 5 mg.',
  ];
  await assert.rejects(correct(today, '10'), { message: asked.join(' ') });
  await correct(today, '10', { $confirmed: asked });
  assert.deepEqual(await strengths(), ['1: 10 mg', '2: 5 mg']);
  // Corrects a version that begins in a week. It goes through without a question, and the packages
  // at hand keep their strengths.
  await correct(await change(today, schedulesFrom(7, '20')), '20');
  assert.deepEqual(await strengths(), ['1: 10 mg', '2: 5 mg'], 'what is planned has tablets of its own');
});

test('while another strength is planned, and for what was filled before it began, a package has to say its own', async () => {
  const daily = (days: number) => ({
    frequencyTypeId: 'daily',
    times: [{ time: '08:00' }],
    dtstart: new Date(Date.now() + days * 864e5).toISOString(),
    doseTypeId: 'value',
    dose: { value: '5' },
  });
  const today = { strength: '5', measurementId: 'mg', schedules: [daily(-3)] };
  // The message names no strength, which is harmless as long as the prescription has just one.
  const sent = await received({ amount: '30', amountTypeId: 'qty' }, today);
  // Entered before the change is planned, so this package simply takes over 5 mg.
  await admin.create('medication-inventory-items', { medicationId: sent.medicationId });
  const planned = { strength: '10', schedules: [daily(7)] };
  await admin.patch('medications', sent.medicationId, planned, { $actions: [{ updateMedication: true }] });
  // With 10 mg planned in a week, the package could be meant for either version, and guessing
  // might store the wrong strength. Once the reviewer enters it, the package is accepted.
  await assert.rejects(sent.accept(), { code: 400, message: /^The strength of this medication changes/ });
  await sent.accept({ strength: '10' });
  const strengths = async () => (await packagesOf(sent)).map(({ strength }) => strength);
  assert.deepEqual(await strengths(), ['5 mg', '10 mg']);

  const fill = (days: number) => ({ fillDate: new Date(Date.now() + days * 864e5).toISOString() });
  // Filled four days ago, while the strength changes as of yesterday: the package may still hold
  // the old tablets, so taking over 10 mg is refused.
  const late = await received({ amount: '30', amountTypeId: 'qty', ...fill(-4) }, { ...today, schedules: [daily(-9)] });
  const changed = { strength: '10', schedules: [daily(-1)] };
  await admin.patch('medications', late.medicationId, changed, { $actions: [{ updateMedication: true }] });
  await assert.rejects(late.accept(), { code: 400, message: /^The strength of this medication changes/ });
  // With a fill date of today, after the change began, the current strength can be taken over
  // without asking.
  await late.accept(fill(0));
  // Planning another strength has not marked the first package as corrected.
  assert.equal((await packagesOf(sent))[0].correctedAt, null, 'doses that were prepared from it stay');
});
