/*
 * Exercises documents, participants, templates, packets and files against one running server. Most
 * steps go through the signed-in client `admin`; signing and opening a link run as server code
 * through `server.work`. The helpers build requests and read records back, so that a test compares
 * stored state and not just a reply. All tests share the records of that server: what one creates
 * is there for those after it, and one of the last removes a template that earlier tests make
 * documents from, so their order matters.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { openSigningLink } from './documents/signing-links.ts';
import { serverIn } from '../records/access.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

/**
 * These are filled in by `before`, so only code that runs inside a test may read them, not code
 * that runs while the module loads.
 */
let server: Server;
let admin: Client;
let facility: { orgId: string; id: string };
// The order is fixed: the client comes from the started server, and the facility is looked up with
// that client. Its `orgId` and `id` later tell `serverIn` where server code works.
before(async () => {
  server = await startServer({ TEST_SWITCHES: 'on' });
  [admin] = (await server.signedIn('admin')) as [Client];
  [facility] = (await admin.find('facilities', { name: 'Alder House' })).data;
});
after(() => server.stop());

/**
 * Wraps one action as the server expects it: `act('renewDocument', { copyFormData: true })` gives
 * `{ $actions: [{ renewDocument: { copyFormData: true } }] }`.
 */
const act = (name: string, payload: unknown) => ({ $actions: [{ [name]: payload }] });
/**
 * `$limit` comes after the spread and so wins over one in `query`. No more than 200 records are
 * asked for, which counts wherever a test compares complete lists.
 */
const all = async (path: string, query: object = {}): Promise<any[]> =>
  (await admin.find(path, { ...query, $limit: 200 })).data;
/**
 * `more` is spread last and can replace the names. Without it residents are all called Test
 * Person, so tests tell them apart by id.
 */
const resident = async (more: object = {}) =>
  admin.sure('create', 'residents', { firstName: 'Test', lastName: 'Person', ...more });
/**
 * Takes the first template with this code. With no match the result is undefined, and a caller
 * that reads its `id` fails there.
 */
const template = async (code: string) => (await all('document-templates', { code }))[0];
/** What only the signing action does. */
const sign = (id: string) =>
  server.work(serverIn(facility.orgId, facility.id), {}, (call) =>
    call.patch('documentParticipants', id, { signedAt: new Date().toISOString() }),
  );
/**
 * The id is null and the data empty, so the actions carry the whole request. They are sent in the
 * order given.
 */
const manage = (...$actions: object[]) => admin.patch('document-participants', null, {}, { $actions });
const identity = (name: string) => ({
  firstName: name,
  lastName: 'Test',
  email: `${name.toLowerCase()}@example.org`,
});
/**
 * Names the signer by identity alone. A test that means an existing account adds `facilityUserId`
 * itself.
 */
const invitation = (documentId: string, name: string, role: string) => ({
  documentId,
  role,
  signerIdentity: { ...identity(name), schemaVersion: 1 },
});
/**
 * Creates the people and then their invitations in one request, as the invitations carry no user
 * id. The result holds all participants of the document, also earlier ones, so taking the first
 * element is only right for a document that had none.
 */
const invite = async (documentId: string, people: [name: string, role: string][]) => {
  const create = people.map(([name, role]) => invitation(documentId, name, role));
  const facilityUsers = people.map(([name]) => identity(name));
  await manage({ createFacilityUsers: { facilityUsers } }, { manageParticipants: { create } });
  return all('document-participants', { documentId });
};
/**
 * Makes a new resident each time, so tests don't get in each other's way. That resident may
 * already have an automatic document with the same code, and this one comes on top of it.
 */
const documentFrom = async (code: string) =>
  admin.create(
    'documents',
    { residentId: (await resident()).id },
    act('createDocumentFromTemplate', { templateId: (await template(code)).id }),
  );

test('each resident gets the forms for an admission, and each of them once', async () => {
  await resident();
  const forms = ['LIC 601', 'LIC 602A', 'LIC 625', 'LIC 627C'];
  // One query for all residents: at four forms each, the 200 records that `all` asks for are
  // enough for 50 residents.
  const documents = await all('documents', { code: { $in: forms }, isCurrentVersion: true });
  // This covers every active resident, also those from the demo data. A second current LIC 601, as
  // `documentFrom` can make, would fail it, so the test has to run before those that use that
  // helper.
  for (const { id } of await all('residents', { statusId: 'active' })) {
    const codes = documents.filter(({ residentId }) => residentId === id).map(({ code }) => code);
    // `forms` is in alphabetical order, so sorting the codes makes the order of the query
    // irrelevant. A missing form and a doubled one both fail, since the lists then differ in
    // length.
    assert.deepEqual(codes.sort(), forms);
  }
});

test('a signature has the name of who signs, whatever the client calls them', async () => {
  const { id: documentId } = await documentFrom('LIC 601');
  const [alex] = await all('facility-users', { firstName: 'Alex' });
  // The identity says Robin, but the id is that of Alex. The stored identity has to follow the
  // account, or a client could have somebody sign under a name of its own choice.
  await manage({
    manageParticipants: { create: [{ ...invitation(documentId, 'Robin', 'editor'), facilityUserId: alex.id }] },
  });
  const [{ signerIdentity }] = await all('document-participants', { documentId });
  assert.deepEqual([signerIdentity.firstName, signerIdentity.email], ['Alex', alex.email]);
});

test('a packet of three templates gives a new resident three documents, and reuses one that is there', async () => {
  // New residents get this form by themselves, so one of the three documents exists before the
  // packet is given.
  const automatic = await template('LIC 601');
  const others = [{ name: 'House rules' }, { name: 'Photo consent' }].map((one) =>
    admin.create('document-templates', one),
  );
  const templateIds = [automatic, ...(await Promise.all(others))].map(({ id }) => id);
  // With the rule 'optional' the packet isn't expected to come by itself; the test gives it to the
  // resident below.
  const packet = await admin.create(
    'document-template-packets',
    { name: 'Welcome', scope: 'res', creationRule: 'optional' },
    act('linkDocumentTemplatesToPacket', { documentTemplateIds: templateIds }),
  );
  // The resident comes after the templates and the packet, and has only the automatic one of the
  // three documents when the packet arrives.
  const { id: residentId } = await resident();
  const [own] = await all('documents', { residentId, documentTemplateId: automatic.id });
  assert.deepEqual([own.code, own.status], ['LIC 601', 'new']);
  const given = await admin.create('document-packets', {
    name: 'Welcome',
    residentId,
    documentTemplatePacketId: packet.id,
  });
  const links = await all('document-packet-documents', { documentPacketId: given.id });
  assert.equal(links.length, 3);
  assert.ok(links.some(({ documentId }) => documentId === own.id));
  // One document was there and two are new, which makes three. A fourth would mean that LIC 601
  // had been created again instead of linked.
  assert.equal((await all('documents', { residentId, documentTemplateId: { $in: templateIds } })).length, 3);
  // Packets that were already given take over a new name from the packet they were made from.
  await admin.patch('document-template-packets', packet.id, { name: 'First week' });
  assert.equal((await admin.get('document-packets', given.id)).name, 'First week');
});

test('rules create documents and packets for whom they speak of, and untouched ones go with the rule', async () => {
  const hospice = await resident({ onHospice: true });
  const other = await resident();
  const rule = { name: 'Hospice agreement', scope: 'res', requirement: 'residentHospice' };
  const { id } = await admin.create('document-templates', rule);
  // Reads the owners anew on each call, so the same helper shows the state before and after a rule
  // or a resident changes.
  const owners = async () => (await all('documents', { documentTemplateId: id })).map(({ residentId }) => residentId);
  // The resident was there before the template: a new rule also reaches back to existing
  // residents.
  assert.ok((await owners()).includes(hospice.id));
  assert.ok(!(await owners()).includes(other.id));
  // The other direction: the rule stays, and the resident changes so that it applies.
  await admin.patch('residents', other.id, { onHospice: true });
  assert.ok((await owners()).includes(other.id));
  const [awaited, dated] = [await resident({ onHospice: true }), await resident({ onHospice: true })];
  const of = async (residentId: string) => (await all('documents', { documentTemplateId: id, residentId }))[0].id;
  // Three separate ways to begin a document follow, one for each resident: a status other than
  // 'new', an invited participant, and a due date. Each alone has to keep the document.
  await admin.patch('documents', await of(other.id), { status: 'data' });
  await invite(await of(awaited.id), [['Fay', 'residentRep']]);
  await admin.patch('documents', await of(dated.id), { dueAt: new Date().toISOString() });
  await admin.patch('document-templates', id, { requirement: 'optional' });
  // Of the four documents, only that of `hospice` was never touched, so it is the one missing
  // here.
  const begun = [other.id, awaited.id, dated.id];
  assert.deepEqual(new Set(await owners()), new Set(begun), 'what somebody has begun stays');

  const packet = await admin.create('document-template-packets', {
    name: 'Home health',
    scope: 'res',
    creationRule: 'residentHomeHealth',
  });
  const patient = await resident({ onHomeHealth: true });
  const packets = () => all('document-packets', { documentTemplatePacketId: packet.id, residentId: patient.id });
  assert.equal((await packets()).length, 1);
  // Packets go by an action sent along with the new rule, while the untouched documents above went
  // with the plain change of `requirement`.
  const removal = act('removeDocumentPackets', true);
  await admin.patch('document-template-packets', packet.id, { creationRule: 'optional' }, removal);
  assert.equal((await packets()).length, 0);
});

test('a renewed document starts unsigned, and without it the first version is back unchanged', async () => {
  const document = await documentFrom('LIC 601');
  const formData = { medicalPlan: 'Medicare' };
  await admin.patch('documents', document.id, { formData, status: 'data' });
  // Invited and signed before the renewal, so that there is a signature which the new version must
  // not take over.
  const [participant] = await invite(document.id, [['Renate', 'residentRep']]);
  await sign(participant.id);
  // The packet is linked by `batchId`, which the versions of a document share, and not by the id
  // of one version. That lets the link move to version 2 and back.
  const packet = await admin.create(
    'document-packets',
    { name: 'Own', residentId: document.residentId },
    act('linkDocumentsToPacket', { documentBatchIds: [document.batchId] }),
  );
  // The snapshot is taken after the signature, so the comparison at the end covers it too. Inside
  // this test the name hides the `before` hook.
  const before = await admin.get('documents', document.id);
  const next = await admin.patch('documents', document.id, {}, act('renewDocument', { copyFormData: true }));
  // The answers come along because `copyFormData` is true, but the status starts again at 'new'
  // although the first version had 'data'.
  assert.deepEqual([next.version, next.status, next.formData], [2, 'new', formData]);
  assert.deepEqual(await all('document-participants', { documentId: next.id }), []);
  // Looks the link up each time, as it should point to the new version after the renewal and to
  // the first after the removal.
  const inPacket = async () => (await all('document-packet-documents', { documentPacketId: packet.id }))[0].documentId;
  assert.equal(await inPacket(), next.id);
  assert.equal((await admin.get('documents', document.id)).isCurrentVersion, false);
  await admin.remove('documents', next.id);
  const restored = await admin.get('documents', document.id);
  // Only `updatedAt` may differ, since restoring writes to the record. Everything else,
  // `isCurrentVersion` included, must be as it was in the snapshot.
  assert.deepEqual({ ...restored, updatedAt: before.updatedAt }, before);
  assert.equal(await inPacket(), document.id);
});

test('after the last signature nothing about a form changes, whoever is invited', async () => {
  // one signature is needed, and any of two roles may give it
  const document = await documentFrom('LIC 601');
  // Only sends `formData`, so a refusal comes from the answers and not from another field.
  const change = (formData: object) => admin.patch('documents', document.id, { formData });
  const participants = await invite(document.id, [
    ['Ada', 'resident'],
    ['Ben', 'residentRep'],
    ['Cora', 'editor'],
  ]);
  // Found by role, so it doesn't matter in which order the query returns the participants.
  const [ada, ben] = ['resident', 'residentRep'].map((role) => participants.find((one) => one.role === role));
  await change({ a: 1 });
  // This request succeeds, and `signedAt` is dropped without an error. So the test checks the
  // value and doesn't expect a rejection.
  const forged = await admin.patch('document-participants', ada.id, { signedAt: new Date().toISOString() });
  assert.equal(forged.signedAt, null, 'nobody signs by a plain change');
  // Ben is enough: Ada, who has the other of the two roles, never signs, and the form is closed
  // all the same.
  await sign(ben.id);
  await assert.rejects(change({ a: 3 }), { code: 409 });
  // A new participant without a signature must not make the document look unfinished and so open
  // it again.
  await invite(document.id, [['Dora', 'editor']]);
  await assert.rejects(change({ a: 3 }), { code: 409 });
  // The signer can't be removed, nor be given another role below: either would leave a closed form
  // without the signature that closed it.
  await assert.rejects(manage({ manageParticipants: { remove: [ben.id] } }), { code: 409 });
  await assert.rejects(
    manage({ manageParticipants: { patch: [{ id: ben.id, documentParticipant: { role: 'editor' } }] } }),
    {
      code: 409,
    },
  );
  // The name isn't one of the answers, so it can still change.
  await admin.patch('documents', document.id, { name: 'Renamed' });
  // Removing the whole document works and takes the signed participant with it, although that
  // participant couldn't be removed alone.
  await admin.remove('documents', document.id);
  assert.deepEqual(await all('document-participants', { documentId: document.id }), []);
});

test('participants from outside can open their documents by the newest link, and not sign in', async () => {
  const document = await documentFrom('LIC 627C');
  const [participant] = await invite(document.id, [['Elsa', 'residentRep']]);
  const person = { ...identity('Elsa'), documentIds: [document.id] };
  // Returns the tokens of the emails to Elsa only, cut from the link after 'token='.
  const links = async () => {
    const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
    return emails.filter(({ to }) => to === person.email).map(({ link }) => link.split('token=')[1] as string);
  };
  const opened = (token: string) =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) => openSigningLink(call, token));
  // twice in one call is one email
  await manage({ notifyParticipants: { participants: [person, person] } });
  // `more` has to be empty: the person was listed twice in the request and still got one email.
  const [first, ...more] = await links();
  assert.deepEqual(more, []);
  assert.deepEqual(
    opened(first!).map(({ documentId }) => documentId),
    [document.id],
  );
  const duration = { value: 1, units: 'months' };
  await manage({ renewSigningToken: { participantRenewals: [{ id: participant.id, duration }] } });
  // Searches for a token that differs from the first, so it works whether or not the earlier email
  // is still in the outbox.
  const newest = (await links()).find((link) => link !== first)!;
  // Renewing replaces the link: the first now opens nothing, the new one the document.
  assert.deepEqual([opened(first!).length, opened(newest).length], [0, 1]);
  const until = (await admin.get('document-participants', participant.id)).signingTokenExpirationDate;
  // The shortest month has 28 days. Comparing with 27 holds on every date and leaves a day for the
  // time the test itself takes.
  assert.ok(DateTime.fromISO(until) > DateTime.now().plus({ days: 27 }));
  // nor does the replaced link open what she is asked for later
  await manage({ manageParticipants: { remove: [participant.id] } });
  // Elsa is invited again to the first document and also to another one. The newest link opens
  // both, though it was made before either invitation: it belongs to the person, not to one
  // participant.
  for (const { id } of [document, await documentFrom('LIC 601')]) await invite(id, [['Elsa', 'residentRep']]);
  assert.deepEqual([opened(first!).length, opened(newest).length], [0, 2]);
  // Having a link to sign doesn't give her an account to sign in with.
  await assert.rejects(server.connect().signIn('elsa'), { code: 400 });
  // whoever is reminded after their time has more of it, by the link in that email
  const [expired] = await all('document-participants', { documentId: document.id });
  // Sets the end to this moment, so that her time for the first document is over before the
  // reminder goes out.
  server.work(serverIn(facility.orgId, facility.id), {}, (call) =>
    call.patch('documentParticipants', expired.id, { signingTokenExpirationDate: new Date().toISOString() }),
  );
  // Remembers the tokens so far, to tell the one in the reminder from them.
  const before = new Set(await links());
  await manage({ notifyParticipants: { participants: [person] } });
  const [reminder] = (await links()).filter((link) => !before.has(link));
  // The reminder replaces the newest link and opens both documents again, also the one whose time
  // had run out.
  assert.deepEqual([opened(newest).length, opened(reminder!).length], [0, 2]);
});

test('two people with one address are two people, each with a link of their own', async () => {
  const { id: documentId } = await documentFrom('LIC 602A');
  const email = 'front@clinic.org';
  const doctor = (firstName: string, lastName: string) => ({ firstName, lastName, email });
  const doctors = [doctor('Alice', 'Reyes'), doctor('Boris', 'Tan')];
  // Creates the person, invites them and sends the email in one request, so the email depends on
  // what the two actions before it have just made.
  const ask = (person: (typeof doctors)[number], role: string) =>
    manage(
      { createFacilityUsers: { facilityUsers: [person] } },
      { manageParticipants: { create: [{ documentId, role, signerIdentity: { ...person, schemaVersion: 1 } }] } },
      { notifyParticipants: { participants: [{ ...person, documentIds: [documentId] }] } },
    );
  await ask(doctors[0]!, 'editor');
  await ask(doctors[1]!, 'physician');
  // A space in front and a small letter don't make another person: this is Boris again, in a
  // second role.
  await ask({ ...doctors[1]!, firstName: ' boris' }, 'editor');
  // Keeps role, last name and `userId`. The lines below expect the participants in the order in
  // which they were invited.
  const people = (await all('document-participants', { documentId, $eager: { facilityUser: true } })).map(
    ({ role, signerIdentity, facilityUser }) => [role, signerIdentity.lastName, facilityUser.userId],
  );
  const [alice, boris, again] = people;
  assert.deepEqual(
    [alice!.slice(0, 2), boris!.slice(0, 2)],
    [
      ['editor', 'Reyes'],
      ['physician', 'Tan'],
    ],
  );
  // Alice and Boris have different user ids in spite of the shared address, while the two entries
  // for Boris have the same one.
  assert.ok(alice![2] !== boris![2] && boris![2] === again![2], 'each sees their own name as theirs');
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  // Each text starts with the name and a comma, so the part before the first comma shows whom the
  // email speaks to.
  const texts = emails.filter(({ to }) => to === email).map(({ text }) => text.split(',')[0]);
  // Compared as sets because Boris was asked twice and may have more than one email.
  assert.deepEqual(new Set(texts), new Set(['Alice Reyes', 'Boris Tan']));
  const relative = (await all('facility-users', { email, lastName: 'Tan' }))[0];
  // Boris can't become staff here, where Alice has the same address.
  await assert.rejects(admin.patch('facility-users', relative.id, { userTypeId: 'staff' }), { code: 409 });
});

test('a link that went to a mistyped address opens nothing once that is corrected', async () => {
  const { id: documentId } = await documentFrom('LIC 627C');
  // The user id is kept, as the address is corrected on the facility user and not on the
  // participant.
  const [{ facilityUserId }] = await invite(documentId, [['Mistaken', 'residentRep']]);
  await manage({ notifyParticipants: { participants: [{ ...identity('Mistaken'), documentIds: [documentId] }] } });
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  const token = emails.find(({ to }) => to === 'mistaken@example.org').link.split('token=')[1];
  const opened = () => server.work(serverIn(facility.orgId, facility.id), {}, (call) => openSigningLink(call, token));
  assert.equal(opened().length, 1);
  // No new link has been sent at this point. The change of address alone has to end the old one.
  await admin.patch('facility-users', facilityUserId, { email: 'right@example.org' });
  assert.equal(opened().length, 0);
});

test('a contact with a corrected address gets the next link there, and the one to the wrong address ends', async () => {
  const { id: documentId, residentId } = await documentFrom('LIC 627C');
  const { firstName, lastName, email } = identity('Gretta');
  const person = { firstName, lastName, email };
  // The contact has the name and address of the relative invited below, which is what connects the
  // two.
  const contact = await admin.create('resident-contacts', { ...person, residentId });
  const doctor = await admin.create('medical-professionals', identity('Ola'));
  // Has the same name as the first Ola but another address. The two are merged at the end of the
  // test.
  const twin = await admin.create('medical-professionals', { firstName: 'Ola', lastName, email: 'ola@clinic.org' });
  const [relative, physician] = await invite(documentId, [
    ['Gretta', 'residentRep'],
    ['Ola', 'physician'],
  ]);
  const duration = { value: 1, units: 'weeks' };
  // Renews the link of one participant and reads the first email in the outbox, so the address and
  // token are those of this renewal.
  const renewed = async ({ id }: { id: string }) => {
    await manage({ renewSigningToken: { participantRenewals: [{ id, duration }] } });
    const [{ to, link }] = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
    return { to, token: link.split('token=')[1] };
  };
  const countOpened = (token: string) =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) => openSigningLink(call, token)).length;

  const wrong = await renewed(relative);
  assert.deepEqual([wrong.to, countOpened(wrong.token)], [email, 1]);
  // Name and address are corrected one after the other. Each step leaves one of them as it was, so
  // the contact remains the same person; changing both at once, as further down, makes it somebody
  // else.
  await admin.patch('resident-contacts', contact.id, { firstName: 'Greta' });
  await admin.patch('resident-contacts', contact.id, { email: 'Greta@right.org' });
  assert.equal(countOpened(wrong.token), 0);
  const right = await renewed(relative);
  assert.deepEqual([right.to, countOpened(right.token)], ['greta@right.org', 1]);
  const { signerIdentity } = await admin.get('document-participants', relative.id);
  assert.deepEqual([signerIdentity.firstName, signerIdentity.email], ['Greta', 'greta@right.org']);
  // the contact is somebody else now, who doesn't sign in her place
  await admin.patch('resident-contacts', contact.id, { firstName: 'Tom', email: 'tom@right.org' });
  // The last link ends as well, though it went to the right address: nobody with that name and
  // address is a contact now.
  assert.equal(countOpened(right.token), 0);
  await assert.rejects(renewed(relative), { code: 409, message: /^Greta Test has no email address any more/ });

  const $actions = [{ mergeMedicalProfessionals: { sourceMedicalProfessionalIds: [doctor.id] } }];
  await admin.patch('medical-professionals', twin.id, {}, { $actions });
  assert.equal((await renewed(physician)).to, 'ola@clinic.org');
});

test('whoever is no contact any more opens no documents with an old link', async () => {
  const { id: documentId, residentId } = await documentFrom('LIC 627C');
  const { firstName, lastName, email } = identity('Wanda');
  const person = { firstName, lastName, email, residentId };
  // The same person is entered twice, so that removing one entry still leaves a contact.
  const contacts = [await admin.create('resident-contacts', person), await admin.create('resident-contacts', person)];
  await invite(documentId, [['Wanda', 'residentRep']]);
  const tokenOf = async () => {
    await manage({ notifyParticipants: { participants: [{ firstName, lastName, email, documentIds: [documentId] }] } });
    const [{ link }] = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
    return link.split('token=')[1];
  };
  const token = await tokenOf();
  const opened = () =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) => openSigningLink(call, token)).length;
  // The pairs are [0, 1] and [1, 0]: after the first removal the link still opens one document,
  // and after the second none.
  for (const [at, expected] of [1, 0].entries()) {
    await admin.remove('resident-contacts', contacts[at].id);
    assert.equal(opened(), expected, `${at + 1} deleted`);
  }
});

test('a link to sign goes to the address of the account, whatever colleagues have entered for it', async () => {
  const [dana] = await all('facility-users', { firstName: 'Dana' });
  const { id: documentId } = await documentFrom('LIC 601');
  // Names the account by id and sends no identity.
  const create = [{ documentId, facilityUserId: dana.id, role: 'editor' }];
  await manage({ manageParticipants: { create } });
  await admin.patch('facility-users', dana.id, { email: 'mine@example.org' });
  const [participant] = await all('document-participants', { documentId, facilityUserId: dana.id });
  const duration = { value: 1, units: 'days' };
  await manage({ renewSigningToken: { participantRenewals: [{ id: participant.id, duration }] } });
  const [{ to }] = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as [{ to: string }];
  assert.equal(to, 'caregiver@example.org');
  // Dana comes from the shared demo data, so the old address is put back for whatever runs later.
  await admin.patch('facility-users', dana.id, { email: dana.email });
});

test('staff who have left only open what is about themselves', async () => {
  const mina = (await admin.find('facility-users', { firstName: 'Mina' })).data[0];
  const [{ id: residentId }] = (await admin.find('residents')).data;
  // This document has Mina as its subject through `facilityUserId`; the next one is about a
  // resident. Only that difference decides what she can open after leaving.
  const own = await admin.create('documents', { name: 'Last pay slip', facilityUserId: mina.id });
  const others = await admin.create('documents', { name: 'Care notes', residentId });
  // Written by the server and not through `manage`, so both participants exist without an
  // invitation or an email.
  for (const { id: documentId } of [own, others])
    server.put('documentParticipants', { documentId, facilityUserId: mina.id, role: 'editor' });
  // Makes a fresh token on each call, so when a document no longer opens, the age of the link
  // can't be the reason.
  const opened = () =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) => {
      const token = call.tokens.make('sign-documents', 60, { sub: mina.id, madeAt: Date.now() });
      return openSigningLink(call, token).map(({ documentId }) => documentId);
    });
  assert.deepEqual(opened(), [own.id, others.id]);
  await admin.patch('facility-users', mina.id, { employmentStatus: 'quit' });
  assert.deepEqual(opened(), [own.id]);
  // Another role, that of a representative, doesn't get her invited either.
  const invitation = { documentId: others.id, facilityUserId: mina.id, role: 'residentRep' };
  const refused = { code: 409, message: /^Former staff/ };
  await assert.rejects(manage({ manageParticipants: { create: [invitation] } }), refused);
  // a new link wouldn't open it, either
  const duration = { value: 2, units: 'weeks' };
  const [waiting] = await all('document-participants', { documentId: others.id });
  await assert.rejects(manage({ renewSigningToken: { participantRenewals: [{ id: waiting.id, duration }] } }), refused);
  // Passes the whole record of Mina as the person to remind, with the one document she can't open
  // any more.
  const participants = [{ ...mina, documentIds: [others.id] }];
  await assert.rejects(manage({ notifyParticipants: { participants } }), refused);
});

test('after a death, relatives are only asked to sign what has to do with it', async () => {
  const { id: residentId } = await resident({ firstName: 'Late' });
  const afterDeath = { name: 'Release of the body', scope: 'res', requirement: 'residentDeceased' };
  const own = await admin.create('document-templates', afterDeath);
  const [{ id: libraryDocumentTemplateId }] = await all('library-document-templates', { code: 'LIC 621' });
  const valuables = await admin.create('document-templates', { name: 'Valuables', libraryDocumentTemplateId });
  // The order counts: the consent comes first and is the one that ends with the death, while the
  // last two have to do with it. `slice(1)` below relies on this.
  const templates = [await template('LIC 627C'), valuables, own];
  const documents = [];
  // Created one after another and not in parallel, so `documents` has the order of `templates`.
  for (const { id: templateId } of templates)
    documents.push(await admin.create('documents', { residentId }, act('createDocumentFromTemplate', { templateId })));
  for (const { id } of documents) await invite(id, [['Daughter', 'residentRep']]);
  const [{ id: sub }] = await all('facility-users', { firstName: 'Daughter' });
  const opened = () =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) =>
      openSigningLink(call, call.tokens.make('sign-documents', 60, { sub, madeAt: Date.now() })).map(
        ({ documentId }) => documentId,
      ),
    );
  assert.deepEqual(opened().length, 3);
  // One minute ago, so the death lies before everything that is renewed later in the test.
  const deceasedAt = new Date(Date.now() - 60_000).toISOString();
  await admin.sure('patch', 'residents', residentId, { statusId: 'deceased', deceasedAt });
  assert.deepEqual(new Set(opened()), new Set(documents.slice(1).map(({ id }) => id)));
  const reminder = {
    notifyParticipants: { participants: [{ ...identity('Daughter'), documentIds: [documents[0]!.id] }] },
  };
  // A reminder alone doesn't bring back a link that ended with the death, and the message points
  // to the way that does.
  await assert.rejects(manage(reminder), { code: 409, message: /Renew signing/ });
  // the office still needs one of them
  const [consent] = await all('document-participants', { documentId: documents[0]!.id });
  const duration = { value: 2, units: 'months' };
  // The same reminder is accepted with a renewal in the same request, even though the renewal is
  // listed second.
  await manage(reminder, { renewSigningToken: { participantRenewals: [{ id: consent.id, duration }] } });
  // Moves the death from 60 to 90 seconds ago. This is a correction and no second death, so the
  // consent that was just renewed must stay open.
  await admin.patch('residents', residentId, { deceasedAt: new Date(Date.now() - 90_000).toISOString() });
  assert.equal(opened().length, 3, 'a corrected time changes nothing');
});

test('who is back after a mistaken death or move has the links that ended with it, whatever was corrected since', async () => {
  const { id: documentId, residentId } = await documentFrom('LIC 627C');
  const [{ id, facilityUserId: sub }] = await invite(documentId, [['Son', 'residentRep']]);
  // Looks for this one participant, so other documents of the same person don't count.
  const isOpen = () =>
    server.work(serverIn(facility.orgId, facility.id), {}, (call) =>
      openSigningLink(call, call.tokens.make('sign-documents', 60, { sub, madeAt: Date.now() })).some(
        (one) => one.id === id,
      ),
    );
  // `early` is 90 seconds ago and `late` 60.
  const [early, late] = [90, 60].map((seconds) => new Date(Date.now() - seconds * 1000).toISOString());
  // Sends both dates each time, and null for one that isn't given. So `is('active')` also clears a
  // discharge or death set before.
  const is = (statusId: string, dischargedAt: string | null = null, deceasedAt: string | null = null) =>
    admin.sure('patch', 'residents', residentId, { statusId, dischargedAt, deceasedAt });
  await is('deceased', null, late);
  // The corrected time must not make the server forget which links the death had ended, as they
  // have to come back below.
  await is('deceased', null, early);
  assert.ok(!isOpen());
  // A rule for the deceased creates papers for this resident while the mistaken death stands. They
  // have to go when it is taken back.
  await admin.create('document-templates', { name: 'Condolences', scope: 'res', requirement: 'residentDeceased' });
  const papers = () => all('documents', { residentId, 'template.requirement': 'residentDeceased' });
  assert.notEqual((await papers()).length, 0);
  await is('active');
  assert.ok(isOpen());
  assert.deepEqual(await papers(), []);
  // Now the same with a move to another facility: discharged, then dead, then discharged again,
  // before the return.
  await admin.patch('residents', residentId, {}, act('moveResident', { toFacilityId: ids.B, movedAt: late }));
  await is('discharged', early);
  await is('deceased', null, late);
  // Taking back the death leaves the resident discharged, so the links stay closed until the
  // status is active.
  await is('discharged', early);
  assert.ok(!isOpen(), 'a death that is taken back is no return');
  await is('active');
  assert.ok(isOpen());
});

test('a template goes when its documents have moved, and forms only move to the same form', async () => {
  const document = await documentFrom('LIC 627C');
  const from = document.documentTemplateId;
  const move = (id: string, toTemplateId: string) =>
    admin.patch('document-templates', id, {}, act('moveDocuments', { toTemplateId }));
  // A template that documents still use can't be removed. The same call succeeds at the end, once
  // they have moved.
  await assert.rejects(admin.remove('document-templates', from), { code: 409 });
  await assert.rejects(move(from, (await template('LIC 601')).id), { code: 409 });
  // Changing the template directly on the document is refused just like the action above, so
  // neither way can put answers under another form.
  await assert.rejects(admin.patch('documents', document.id, { documentTemplateId: (await template('LIC 601')).id }), {
    code: 409,
  });
  const { libraryDocumentTemplateId } = await template('LIC 627C');
  // Built on the same library template, so it has the same form and can take over the documents.
  const copy = await admin.create('document-templates', { name: 'Consent', scope: 'res', libraryDocumentTemplateId });
  await move(from, copy.id);
  // The document takes the name of its new template.
  assert.equal((await admin.get('documents', document.id)).name, 'Consent');
  await admin.remove('document-templates', from);
});

test('a collection is installed once', async () => {
  const [collection] = await all('library-collections', { name: 'Care and Incident Forms' });
  const install = () => admin.create('installed-library-collections', { collectionIds: [collection.id], level: 'fac' });
  await install();
  await assert.rejects(install(), { code: 409 });
  // One template and not two: the refused second installation left nothing behind.
  assert.equal((await all('document-templates', { code: 'LIC 605A' })).length, 1);
  assert.equal((await all('documents', { code: 'LIC 605A' })).length, 0, 'few residents need it');
});

test('a file belongs to one record: nobody removes that of another', async () => {
  const document = await documentFrom('LIC 601');
  const url = `data:application/pdf;base64,${Buffer.from('%PDF').toString('base64')}`;
  // The name has 17 characters, ten times 10 more and the ending, 121 in all, which is meant to be
  // too long to keep whole.
  const { fileId, file } = await admin.patch(
    'documents',
    document.id,
    {},
    act('uploadAttachedFile', { url, filename: `Tuberculosis test${' of Arthur'.repeat(10)}.pdf` }),
  );
  assert.match(file.path, /\/Tuberculosis-test-of-Arthur.*\.pdf$/, 'a long name keeps what it says first');
  const other = await documentFrom('LIC 601');
  // The content is declared as a Word file while the name ends in '.exe'. The stored name gets the
  // ending of the declared type after its own.
  const program = { url: url.replace('application/pdf', 'application/msword'), filename: 'Consent.exe' };
  const sent = await admin.patch('documents', other.id, {}, act('uploadAttachedFile', program));
  assert.match(sent.file.path, /\/Consent\.exe\.doc$/, 'nobody starts it as a program');
  // The file exists, but this document doesn't have it, so for this request it isn't found.
  await assert.rejects(admin.patch('documents', other.id, {}, act('removeFile', { fileId })), { code: 404 });
  // not even by naming it in a document that then goes
  const { imageFileId } = (await admin.find('residents', { imageFileId: { $null: false } })).data[0];
  // Each new record names the picture of a resident and is then removed. The picture has to
  // survive, because the resident still has it.
  for (const path of ['documents', 'document-templates'])
    await admin.remove(path, (await admin.create(path, { name: 'Picture', fileId: imageFileId })).id);
  assert.ok(await admin.get('files', imageFileId));
  const removeFile = act('removeFile', { fileId });
  const { id: residentId } = (await admin.find('residents')).data[0];
  const named = { residentId, genericName: 'X', scriptImageFileId: fileId };
  const medication = await admin.create('medications', named);
  // Unlike the attempt above, this is accepted, as the medication does name the file. The file
  // itself must remain for the document it was uploaded to.
  await admin.patch('medications', medication.id, {}, removeFile);
  await admin.remove('medications', (await admin.create('medications', named)).id);
  await admin.patch('facilities', ids.A, { logoFileId: fileId });
  await admin.patch('facilities', ids.A, {}, removeFile);
  // Checked once after all the detours: through a medication, its removal, and the logo of the
  // facility.
  assert.ok(await admin.get('files', fileId));
  // A second session, because changing the facility of `admin` would affect the steps that follow.
  const [elsewhere] = await server.signedIn('admin');
  await elsewhere!.changeTo(ids.B);
  const [neighbor] = (await elsewhere!.find('residents')).data;
  // From the other facility the file can't even be named: it is reported as not found.
  await assert.rejects(elsewhere!.patch('residents', neighbor.id, { imageFileId: fileId }), { code: 404 });
  // Only the document that the file was uploaded to really removes it, and then both the reference
  // and the file are gone.
  assert.equal((await admin.patch('documents', document.id, {}, act('removeFile', { fileId }))).fileId, null);
  await assert.rejects(admin.get('files', fileId), { code: 404 });
});
