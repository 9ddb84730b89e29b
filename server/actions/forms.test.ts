/*
 * Tests the life of a document form against a running server: filling in, inviting, signing,
 * printing and renewing. Staff clients create the documents, while a visitor without an account
 * works through the links that were emailed. Server and clients are started once and shared, so
 * records pile up, and each test makes its own resident and document with `documentFrom`. `invite`
 * returns a link as a query object, which the tests spread into their calls to `forms`, often
 * beside actions from `act`. Refusals are told apart by their code.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { textOfPdf } from '../test/pdf-text.ts';
import { startServer, type Client, type Server } from '../test/client.ts';

let server: Server;
let admin: Client;
let caregiver: Client;
/** Has a link and no account. */
let visitor: Client;
before(async () => {
  server = await startServer({ TEST_SWITCHES: 'on' });
  [admin, caregiver] = (await server.signedIn('admin', 'caregiver')) as [Client, Client];
  visitor = server.connect();
  // `documentFrom` looks templates up by their code, so the collection with the forms is installed
  // before the first test.
  const [collection] = (await admin.find('library-collections', { name: 'Care and Incident Forms' })).data;
  await admin.create('installed-library-collections', { collectionIds: [collection.id], level: 'fac' });
});
after(() => server.stop());

/**
 * Gives a query part, so that actions can be spread next to a link. Each argument is an object
 * with the action's name as its key.
 */
const act = (...$actions: object[]) => ({ $actions });
/** A triangle, as a browser saves it. */
const signatureImage =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAwAAAAGCAYAAAD37n+BAAAAd0lEQVR4AZSMUQqAIBBEXYmk37BM8iAeyFvVZTxApyiIokPkCEpCfSQOu8zMW85+vjeg7rSZoHCrDip+AUgpdT8YT4wchB3ek8hAq0ZLVbMwIpsLYYeHLHkRkMq4inNPxHQK0oSHDB14EbiObT73VQTRhwQ6AG4AAAD//3sm3N0AAAAGSURBVAMAGrUoDWm/MnkAAAAASUVORK5CYII=';
/**
 * The picture as 6 rows of 12 pixels: `#` is ink, `+` a grey edge and a space is paper. The first
 * test rebuilds these rows from the printed file.
 */
const triangle = ['            ', '     ++     ', '    +##+    ', '   ######   ', ' +########+ ', '            '];
const signing = { signDocumentForm: { signatureImage } };
/**
 * `assert.rejects` compares only the properties given here, so the message of the error doesn't
 * matter.
 */
const isRefused = (code: number) => ({ code });

/**
 * Creates a new resident for each document, so tests can rename or move one without touching
 * another test. Fields in `resident` replace the defaults or add to them.
 */
async function documentFrom(code: string, resident: object = {}) {
  const person = { firstName: 'Ada', lastName: 'Test', birthDate: '1940-05-06T00:00:00.000Z', ...resident };
  const { id: residentId } = await admin.sure('create', 'residents', person);
  const [template] = (await admin.find('document-templates', { code })).data;
  return admin.create('documents', { residentId }, act({ createDocumentFromTemplate: { templateId: template.id } }));
}
async function invite(documentId: string, firstName: string, role: string) {
  const person = { firstName, lastName: 'Test', email: `${firstName.toLowerCase()}@example.org` };
  const participant = { documentId, role, signerIdentity: { ...person, schemaVersion: 1 } };
  const steps = [
    { createFacilityUsers: { facilityUsers: [person] } },
    { manageParticipants: { create: [participant] } },
    { notifyParticipants: { participants: [{ ...person, documentIds: [documentId] }] } },
  ];
  // The order counts: a participant refers to a person, and the notice refers to both.
  await admin.patch('document-participants', null, {}, act(...steps));
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  // The outbox lists the newest email first, so `find` takes the latest link of somebody who was
  // invited more than once.
  return { accessToken: emails.find(({ to }) => to === person.email).link.split('token=')[1] as string };
}

test('a representative and a physician sign through their links; then nothing changes and the answers are printed', async () => {
  const { id, residentId } = await documentFrom('LIC 602A');
  const [rita, phil] = [await invite(id, 'Rita', 'residentRep'), await invite(id, 'Phil', 'physician')];
  // Asks only who holds the link. The id is needed below to find Rita's own entry among the
  // participants.
  const [holder] = await visitor.find('forms', { ...rita, ...act({ getUserOnly: true }) });
  const { data } = await visitor.find('forms', rita);
  assert.deepEqual(
    data.map((document: any) => document.id),
    [id],
  );
  const own = data[0].participants.find((one: any) => one.facilityUser.userId === holder.id);
  assert.deepEqual(
    [holder.firstName, own.role, data[0].facility.timezone],
    ['Rita', 'residentRep', 'America/Los_Angeles'],
  );
  assert.ok(!JSON.stringify(data).includes('phil@'), 'nobody learns the addresses of others');

  const addressOfResident = '18 Pine Street';
  const physicalHealthStatus = [{ type: 'Wears Dentures', yon: true }];
  // Saves answers as the visitor; the link in the query decides in whose role.
  const fill = (formData: object, link: object) => visitor.patch('forms', id, { formData, status: 'data' }, link);
  await fill({ addressOfResident, comments: 'Fully healthy' }, rita);
  const { formData } = await fill({ addressOfResident, physicalHealthStatus, comments: 'Well' }, phil);
  // Rita sends Phil's answers back with another comment. The call succeeds, but the next line
  // finds his "Well" unchanged: answers outside her role are dropped without an error.
  await fill({ ...formData, comments: 'Fully healthy' }, rita);
  assert.deepEqual((await admin.get('documents', id)).formData, formData, 'the report is the physician’s');
  await visitor.patch('forms', id, {}, { ...rita, ...act(signing) });
  // One of the two signatures is there, so the form waits for the other.
  assert.equal((await admin.get('documents', id)).status, 'signature');
  // the form keeps the name that she has read, also at the foot of its pages
  await admin.patch('residents', residentId, { firstName: 'Ida' });
  // Her second signature is refused although the form is still open for Phil.
  await assert.rejects(visitor.patch('forms', id, {}, { ...rita, ...act(signing) }), isRefused(403));
  await assert.rejects(admin.patch('documents', id, {}, act(signing)), isRefused(403), 'staff sign for nobody else');
  // Emptied first, so that the event awaited below belongs to Phil's signature and the check for
  // the image covers just what follows it.
  admin.heard.length = 0;
  await visitor.patch('forms', id, {}, { ...phil, ...act(signing) });
  assert.ok((await admin.hears('document-participants patched')).signedAt);
  // Other clients hear that somebody has signed, but the image isn't sent along.
  assert.ok(!JSON.stringify(admin.heard).includes(signatureImage));

  const signed = await admin.get('documents', id, act({ resolveFormData: true }));
  // The last signature completes the document by itself; no call sets the status.
  assert.deepEqual([signed.status, Object.values(signed.signatures)], ['complete', [signatureImage, signatureImage]]);
  for (const link of [rita, phil])
    await assert.rejects(visitor.patch('forms', id, { formData: {} }, link), isRefused(409));
  await assert.rejects(admin.patch('documents', id, { formData: {} }), isRefused(409));
  // Neither staff nor a signer may put another file in place of the finished print.
  const other = { uploadAttachedFile: { url: signatureImage, filename: 'a.png' } };
  await assert.rejects(admin.patch('documents', id, {}, act(other)), isRefused(409), 'the print is what was signed');
  const upload = { uploadDocumentFile: { documentId: id, url: signatureImage, filename: 'a.png' } };
  await assert.rejects(visitor.patch('forms', id, {}, { ...phil, ...act(upload) }), isRefused(409));
  const { url } = (await visitor.get('forms', id, phil)).file;
  const file = Buffer.from(await (await fetch(url)).arrayBuffer());
  const printed = file.toString('latin1');
  const pages = await textOfPdf(file);
  // The pattern also fixes the order on paper: answers first, then both signatures. "Comments:
  // Well" shows once more that the physician's text was kept.
  assert.match(
    pages.join(' '),
    /Date of Birth: 05\/06\/1940.*Wears Dentures: Yes.*Comments: Well.*Signed by Rita Test.*Signed by Phil Test/,
  );
  // The resident has been called Ida since Rita signed, yet the foot of every page must still say
  // Ada.
  for (const page of pages) assert.match(page, /Page \d of \d.*Physicians Report, Ada Test, DOB: May 6, 1940/);
  // Latin-1 maps each byte to one character and back, so a pattern can cut the compressed picture
  // out of the file without damage.
  const [, picture = ''] = /\/Subtype \/Image[^>]*>>\nstream\n([^]*?)\nendstream/.exec(printed) ?? [];
  // Each byte is the shade of one pixel, and shifting by 6 leaves 0 to 3: 0 becomes `#`, 100
  // becomes 1 and so `+`, and 255 becomes 3, a space.
  const ink = [...inflateSync(Buffer.from(picture, 'latin1'))].map((shade) => '#++ '[shade >> 6]);
  assert.deepEqual(
    triangle.map((_, y) => ink.slice(12 * y, 12 * (y + 1)).join('')),
    triangle,
  );
});

test('a form is complete only with all signatures that it asks for, also if somebody is invited late', async () => {
  const { id } = await documentFrom('LIC 602A');
  const status = async () => (await admin.get('documents', id)).status;
  const sam = await invite(id, 'Sam', 'residentRep');
  await visitor.patch('forms', id, {}, { ...sam, ...act(signing) });
  // Sam is the only one invited so far. The status must come from the signatures that the form
  // asks for, not from the people on its list.
  assert.equal(await status(), 'signature');
  // One signature is enough to stop this change by staff, before the form is complete.
  await assert.rejects(admin.patch('documents', id, { formData: { comments: 'Ill' } }), isRefused(409));
  const tess = await invite(id, 'Tess', 'physician');
  await visitor.patch('forms', id, {}, { ...tess, ...act(signing) });
  assert.equal(await status(), 'complete');
  const { fileId } = await admin.get('documents', id);
  // A completed form keeps its print: the file can't be detached, and the status can't be set back
  // either.
  await assert.rejects(admin.patch('documents', id, {}, act({ removeFile: { fileId } })), isRefused(409));
  assert.ok(await admin.get('files', fileId), 'what was signed can be printed');
  await assert.rejects(admin.patch('documents', id, { status: 'data' }), isRefused(409));
});

test('a link opens its own documents for answers, signatures and files, and nothing else', async () => {
  // Both documents use the same template, so only the link can tell them apart.
  const [{ id }, other] = [await documentFrom('LIC 625'), await documentFrom('LIC 625')];
  const link = await invite(id, 'Nora', 'residentRep');
  const changes = (data: object, ...actions: object[]) =>
    visitor.patch('forms', id, data, { ...link, ...act(...actions) });
  await assert.rejects(visitor.get('forms', other.id, link), isRefused(403));
  await assert.rejects(visitor.patch('forms', other.id, {}, link), isRefused(403));
  // On its own document, a link gets 400 for fields and actions that it may not send; for another
  // document it gets 403.
  for (const data of [{ name: 'Mine' }, { fileId: 'x' }, { signedAt: 'x' }, { status: 'complete' }])
    await assert.rejects(changes(data), isRefused(400));
  await assert.rejects(changes({}, { completeDocument: true }), isRefused(400));
  // A signature has to be the image itself; an address to fetch it from is refused.
  await assert.rejects(
    changes({}, { signDocumentForm: { signatureImage: 'https://example.org/a.png' } }),
    isRefused(400),
  );

  await admin.patch('documents', id, { formData: { mentalPlan: 'Walks' } });
  // Accepted without an error, but the plan stays as staff wrote it. The visitor's form can send
  // all its fields without failing.
  await changes({ formData: { mentalPlan: 'None' }, formSchemaVersion: 1 });
  assert.deepEqual((await admin.get('documents', id)).formData, { mentalPlan: 'Walks' }, 'the plan is the facility’s');

  const requestId = crypto.randomUUID(); // stands in logs
  await visitor.patch('forms', id, { status: 'data' }, { ...link, $extras: { requestId } });
  // Asks by request id whether a save has arrived, and gives the document's id or undefined. A
  // client that lost the answer to its save can learn this way that it needn't repeat it.
  const saved = async (accessToken: unknown, asked: unknown = requestId) =>
    (await visitor.remove('connections', 'none', { accessToken, $extras: { requestId: asked } })).saved?.id;
  const stranger = await invite(other.id, 'Omar', 'residentRep');
  assert.equal(await saved(link.accessToken), id);
  // The request id alone is not enough: without a token, with a damaged one or with a link to
  // another document, the answer is empty.
  for (const token of [undefined, 'damaged', stranger.accessToken]) assert.equal(await saved(token), undefined);
  // A condition in place of the id would match requests that the caller can't name, so it must
  // find nothing.
  for (const condition of [{ $ne: null }, { $regex: '.' }])
    assert.equal(await saved(link.accessToken, condition), undefined);

  const [participant] = (await admin.find('document-participants', { documentId: id })).data;
  const renewal = { id: participant.id, duration: { value: 1, units: 'weeks' } };
  // Renewing gives the participant a new token and ends the old one, which the loop below then
  // treats like a damaged or missing one.
  await admin.patch('document-participants', null, {}, act({ renewSigningToken: { participantRenewals: [renewal] } }));
  for (const accessToken of [link.accessToken, 'damaged', undefined]) {
    await assert.rejects(visitor.find('forms', { accessToken }), isRefused(403));
    await assert.rejects(visitor.patch('forms', id, {}, { accessToken, ...act(signing) }), isRefused(403));
    // Repeats the id of a request that was saved earlier. A link that has ended must be refused
    // even then, not answered with the earlier success.
    const again = { accessToken, $extras: { requestId } };
    await assert.rejects(visitor.patch('forms', id, { status: 'data' }, again), isRefused(403));
    assert.equal(await saved(accessToken), undefined);
  }
});

test('nobody signs a plan before it is written, a replaced version, or in another role than they chose', async () => {
  const { id, residentId } = await documentFrom('LIC 625');
  const link = await invite(id, 'Wanda', 'residentRep');
  // `more` can name the participant, which matters when one person has several roles.
  const signs = (documentId: string, more: object = {}) =>
    visitor.patch('forms', documentId, {}, { ...link, ...act({ signDocumentForm: { signatureImage, ...more } }) });
  await assert.rejects(signs(id), { code: 409, message: /not written this plan yet/ });
  // An empty text doesn't count as a written plan, so signing is still refused.
  await admin.patch('documents', id, { formData: { mentalPlan: '' } });
  await assert.rejects(signs(id), isRefused(409));
  await admin.patch('documents', id, { formData: { mentalPlan: 'Walks' } });
  // Renewing makes a new version with the same answers. The old one can't be signed from then on.
  const next = await admin.patch('documents', id, {}, act({ renewDocument: { copyFormData: true } }));
  await assert.rejects(signs(id), { code: 409, message: /newer version/ });

  // the same person in two roles
  await invite(next.id, 'Wanda', 'facilityRep');
  await invite(next.id, 'Wanda', 'residentRep');
  // The link was sent for the first version, yet it now offers only the new one, and just once
  // although Wanda has two roles there.
  const offered = async () => (await visitor.find('forms', link)).data.map((document: any) => document.id);
  assert.deepEqual(await offered(), [next.id]);
  const roles = (await admin.find('document-participants', { documentId: next.id })).data;
  const asFacility = roles.find(({ role }: any) => role === 'facilityRep');
  // Naming the participant picks the role. Only that entry is signed; her entry as representative
  // stays open.
  await signs(next.id, { participantId: asFacility.id });
  const signed = (await admin.find('document-participants', { documentId: next.id, signedAt: { $null: false } })).data;
  assert.deepEqual(
    signed.map(({ role }: any) => role),
    ['facilityRep'],
  );

  const [elsewhere] = (await admin.find('facilities', { id: { $ne: next.facilityId } })).data;
  const move = { toFacilityId: elsewhere.id, movedAt: new Date().toISOString() };
  // After the move, the link no longer opens anything, since the document's resident now lives in
  // another facility.
  await admin.patch('residents', residentId, {}, act({ moveResident: move }));
  await assert.rejects(offered(), isRefused(403));
});

test('nobody replaces or signs answers that others have saved since', async () => {
  const { id } = await documentFrom('LIC 605A');
  const link = await invite(id, 'Vera', 'residentRep');
  const [colleague] = (await server.signedIn('admin')) as [Client];
  // `$seen` tells the server which state the sender had on screen, by document id. The first save
  // matches it and passes; the same state is outdated for everybody after that.
  const seen = { $seen: { [id]: { formData: null, status: 'new' } } };
  await admin.patch('documents', id, { formData: { to: 'Dr. Marsh', resident_ssn: '111223333' } }, seen);
  const late = { formData: { date: 'today' } };
  // Three ways to overwrite unseen answers: another member of staff saves, a visitor saves, and a
  // visitor signs what she hasn't read.
  for (const change of [
    colleague.patch('documents', id, late, seen),
    visitor.patch('forms', id, late, { ...link, ...seen }),
    visitor.patch('forms', id, {}, { ...link, ...seen, ...act(signing) }),
  ])
    await assert.rejects(change, ({ code, data }: any) => {
      // The refusal brings the current answers, so the sender can compare them. The social
      // security number, saved in the same call, must be missing there.
      assert.deepEqual([code, data.outdated[0].formData], [409, { to: 'Dr. Marsh' }]);
      return !JSON.stringify(data).includes('111223333');
    });
  // None of the three left a trace: the first answers are still there, and Vera hasn't signed.
  const [participant] = (await admin.find('document-participants', { documentId: id })).data;
  assert.deepEqual([(await admin.get('documents', id)).formData, participant.signedAt], [{ to: 'Dr. Marsh' }, null]);

  const other = await documentFrom('LIC 605A');
  // Since a refusal shows the current answers, `$seen` may only name the document being changed.
  // Otherwise a wrong guess about another one would reveal its answers.
  const $seen = { [other.id]: { formData: 'something' } };
  await assert.rejects(visitor.patch('forms', id, {}, { ...link, $seen }), isRefused(400), 'nor reads others that way');
});

test('a social security number is only for those who may see it, and stays until there is a new one', async () => {
  const { id } = await documentFrom('LIC 601', { ssn: '123-45-6789' });
  const link = await invite(id, 'Olga', 'residentRep');
  // Reads the number from the values that the server fills in for this client, as the form does.
  const seenBy = async (client: Client) =>
    (await client.get('documents', id, act({ resolveFormData: true }))).initialFormData.resident_ssn;
  const save = (client: Client, resident_ssn: string) =>
    client.patch('documents', id, { formData: { a: 1, resident_ssn } });
  assert.deepEqual([await seenBy(admin), await seenBy(caregiver)], ['123-45-6789', undefined]);
  // Even the admin's own save is answered without the number: it isn't part of the ordinary
  // answers.
  assert.deepEqual((await save(admin, '111223333')).formData, { a: 1 });
  // The visitor is never shown the number, so her form sends an empty field. That must not erase
  // what is stored.
  await visitor.patch('forms', id, { formData: { a: 2, resident_ssn: '' } }, link);
  const toVisitor = JSON.stringify(await visitor.get('forms', id, { ...link, ...act({ resolveFormData: true }) }));
  // Looks for the number entered by staff and for the end of the one in the resident's record.
  assert.ok(!/111223333|6789/.test(toVisitor));
  assert.equal(await seenBy(admin), '111223333');
  // A number that she types in does replace the stored one, although she can't read it.
  await visitor.patch('forms', id, { formData: { a: 2, resident_ssn: '444556666' } }, link);
  assert.equal(await seenBy(admin), '444556666');
  // For somebody who can see the number, an empty field is a deliberate change and clears it.
  await save(admin, '');
  assert.equal(await seenBy(admin), '');
  assert.ok(!JSON.stringify(caregiver.heard).includes('444556666'));

  // on paper, neither the number nor a second birthday
  const formData = { resident_birthDate: '1941-03-01T00:00:00.000Z', resident_ssn: '444556666' };
  // Answers and signature travel in one call, so the print is made from the values just sent.
  await visitor.patch('forms', id, { formData }, { ...link, ...act(signing) });
  const { url } = (await visitor.get('forms', id, link)).file;
  const text = (await textOfPdf(Buffer.from(await (await fetch(url)).arrayBuffer()))).join(' ');
  assert.match(text, /Date of Birth: Mar 1, 1941.*DOB: Mar 1, 1941/);
  // 1940 is the year in the resident's record, which the answer has replaced. The other part finds
  // the end of the number with or without a hyphen, as in 55-6666.
  assert.ok(!/1940|55-?6666/.test(text));
});

test('whoever has signed answers that were changed later is asked to sign again, and nobody else', async () => {
  let known = 0;
  /** What was sent since the last call, the newest first. */
  const emailed = async () => {
    const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
    // With 5 emails known and 7 in the outbox, the first 2 are new. This works because the newest
    // come first.
    const sent = emails.slice(0, emails.length - known);
    known = emails.length;
    return sent.map(({ to, link }) => ({ to, accessToken: link?.split('token=')[1] }));
  };
  const signed = async (documentId: string) =>
    (await admin.find('document-participants', { documentId, signedAt: { $null: false } })).data.map(
      ({ role }: any) => role,
    );
  const plan = await documentFrom('LIC 625');
  await admin.patch('documents', plan.id, { formData: { mentalPlan: 'Walks' } });
  await invite(plan.id, 'Fay', 'facilityRep');
  const lena = await invite(plan.id, 'Lena', 'residentRep');
  await visitor.patch('forms', plan.id, {}, { ...lena, ...act(signing) });
  // Skips the invitations, so that later calls return only what the changes have caused.
  await emailed();
  // a form that is only signed comes with its empty fields
  const read = { mentalPlan: 'Walks', mentalNeeds: '', typeOfPlan: null };
  // Empty fields added to the same text are no change of content: Lena's signature stays, and
  // nobody gets an email.
  await admin.patch('documents', plan.id, { formData: read });
  assert.deepEqual([await signed(plan.id), await emailed()], [['residentRep'], []]);

  const [{ id: participant }] = (
    await admin.find('document-participants', { documentId: plan.id, role: 'residentRep' })
  ).data;
  // A negative duration puts the end three weeks into the past. The renewal still sends an email,
  // so `late` holds a token that has already expired.
  const ended = { id: participant, duration: { value: -3, units: 'weeks' } };
  await admin.patch('document-participants', null, {}, act({ renewSigningToken: { participantRenewals: [ended] } }));
  const [late] = await emailed();
  await admin.patch('residents', plan.residentId, { firstName: 'Ida' });
  await admin.patch('documents', plan.id, { formData: { ...read, mentalPlan: 'Monthly fee rises by $900' } });
  const [again, ...more] = await emailed();
  // The changed answer withdraws the signature and sends exactly one email, to Lena. Fay, who was
  // invited but never signed, gets none.
  assert.deepEqual([await signed(plan.id), again!.to, more], [[], 'lena@example.org', []]);
  // The request to sign again brings a new token; the expired one isn't revived.
  await assert.rejects(visitor.find('forms', { accessToken: late!.accessToken }), isRefused(403));
  const link = { accessToken: again!.accessToken };
  const { initialFormData } = await visitor.get('forms', plan.id, { ...link, ...act({ resolveFormData: true }) });
  assert.equal(initialFormData.resident_name, 'Ida Test', 'without a signature, the form follows the records');
  await visitor.patch('forms', plan.id, {}, { ...link, ...act(signing) });
  assert.deepEqual(await signed(plan.id), ['residentRep']);

  // whoever can't be asked again keeps nobody from correcting an answer
  const { facilityUserId } = await admin.get('document-participants', participant);
  // Without an address she can't be notified. The correction must still be saved and still
  // withdraw her signature, only without an email.
  await admin.patch('facility-users', facilityUserId, { email: null });
  await admin.patch('documents', plan.id, { formData: { ...read, mentalPlan: 'Walks alone' } });
  await admin.patch('facility-users', facilityUserId, { email: 'lena@example.org' });
  assert.deepEqual([await signed(plan.id), await emailed()], [[], []]);
  // The link from the earlier email still works, so she can sign again without a new one.
  await visitor.patch('forms', plan.id, {}, { ...link, ...act(signing) });
  // After a death, a change withdraws the signature as before, but the family gets no request to
  // sign.
  await admin.patch('residents', plan.residentId, { statusId: 'deceased', deceasedAt: new Date().toISOString() });
  await admin.patch('documents', plan.id, { formData: read });
  assert.deepEqual([await signed(plan.id), await emailed()], [[], []]);

  const report = await documentFrom('LIC 602A');
  const [mia, paul] = [await invite(report.id, 'Mia', 'residentRep'), await invite(report.id, 'Paul', 'physician')];
  const fill = (formData: object, who: object, ...actions: object[]) =>
    visitor.patch('forms', report.id, { formData }, { ...who, ...act(...actions) });
  // Paul fills in and signs in the same call, so his signature covers the comment "Well".
  await fill({ comments: 'Well' }, paul, signing);
  await emailed();
  await fill({ addressOfResident: '18 Pine Street' }, mia);
  // The address is Mia's part of the form. Filling it in afterwards leaves the physician's
  // signature alone.
  assert.deepEqual(await signed(report.id), ['physician']);
  await fill({ comments: 'Ill' }, paul);
  // Paul changes his own answer: his signature goes, but he isn't emailed about his own change.
  assert.deepEqual([await signed(report.id), await emailed()], [[], []], 'who changes it knows');
  await fill({}, mia, signing);
  // Here only Mia has signed, and a change in the physician's part doesn't take her signature
  // away.
  await fill({ comments: 'Well again' }, paul);
  assert.deepEqual(await signed(report.id), ['residentRep'], 'the physician writes after the representative');
});

test('no signature stands for a scan that was added, replaced or removed later', async () => {
  const { id } = await documentFrom('LIC 602A');
  const [ivy, ray] = [await invite(id, 'Ivy', 'residentRep'), await invite(id, 'Ray', 'physician')];
  const signers = async () => {
    const signed = { documentId: id, signedAt: { $null: false } };
    return (await admin.find('document-participants', signed)).data.map(({ role }: any) => role);
  };
  const scan = { url: signatureImage, filename: 'report.png' };
  // Looks up the file when it is called, because each upload gives the document another one.
  const removal = async () => act({ removeFile: { fileId: (await admin.get('documents', id)).fileId } });
  await visitor.patch('forms', id, { formData: { comments: 'Has dementia' } }, { ...ray, ...act(signing) });
  // The description isn't part of what was signed, so this change keeps the signature.
  await admin.patch('documents', id, { description: 'From Dr. Test' });
  assert.deepEqual(await signers(), ['physician']);
  await visitor.patch('forms', id, {}, { ...ivy, ...act({ uploadDocumentFile: { ...scan, documentId: id } }) });
  assert.deepEqual(await signers(), [], 'she has added a report that he has not seen');

  // These are functions so that each change is built in its own round. The order matters: the
  // second round removes the file that the first has uploaded.
  const changes = { replaced: async () => act({ uploadAttachedFile: scan }), removed: removal };
  for (const [name, change] of Object.entries(changes)) {
    // Ray signs again in each round, since the change before has withdrawn his signature.
    await visitor.patch('forms', id, {}, { ...ray, ...act(signing) });
    assert.deepEqual(await signers(), ['physician']);
    await admin.patch('documents', id, {}, await change());
    assert.deepEqual(await signers(), [], name);
  }
  await visitor.patch('forms', id, {}, { ...ray, ...act(signing) });
  // Signing and uploading in one call would complete the form with a scan that Ray hasn't seen, so
  // the whole call is refused.
  const both = act(signing, { uploadDocumentFile: { ...scan, documentId: id } });
  await assert.rejects(
    visitor.patch('forms', id, {}, { ...ivy, ...both }),
    isRefused(409),
    'nor with the last signature',
  );
  const { id: facilityUserId, ...person } = (await admin.signIn('admin')).facilityUser;
  // The admin takes part as the representative here, to reach the same situation from the side of
  // staff.
  const create = [{ documentId: id, facilityUserId, role: 'residentRep', signerIdentity: person }];
  await admin.patch('document-participants', null, {}, act({ manageParticipants: { create } }));
  await assert.rejects(
    admin.patch('documents', id, {}, act(signing, { uploadAttachedFile: scan })),
    isRefused(409),
    'nor by staff who sign last',
  );
  // The refused calls changed nothing: Ray's signature still stands, and neither of the last
  // signers has been added.
  assert.deepEqual(await signers(), ['physician']);
});

test('a link lasts until its document is due, and brings no text that nobody could have typed', async () => {
  const { id } = await documentFrom('LIC 605A');
  // Returns the date as it was sent, so that the end of the link can be compared with it. A day
  // has 86,400,000 milliseconds.
  const untilDue = async (days: number) => {
    const dueAt = new Date(Date.now() + days * 86_400_000).toISOString();
    await admin.patch('documents', id, { dueAt });
    return dueAt;
  };
  const dueAt = await untilDue(40);
  const link = await invite(id, 'Nils', 'residentRep');
  const lastDay = async () =>
    (await admin.find('document-participants', { documentId: id })).data[0].signingTokenExpirationDate;
  // Both are ISO texts in UTC, whose alphabetical order is also their order in time.
  assert.ok((await lastDay()) >= dueAt);
  // the date is corrected afterwards: a mistyped year leaves no link that lasts for years
  assert.ok((await untilDue(4000)) <= (await lastDay()));
  // Moving the due date from 4000 days back to 90 must shorten the link again, to at most one day
  // after the due date.
  const corrected = await untilDue(90);
  const end = await lastDay();
  assert.ok(corrected <= end && Date.parse(end) - Date.parse(corrected) <= 86_400_000);
  // The long text sits inside a row of a list, so the limit has to be checked in nested answers as
  // well. 100,000 characters pass and one more is refused.
  const save = (length: number) =>
    visitor.patch('forms', id, { formData: { to: 'Dr. Marsh', rows: [{ name: 'a'.repeat(length) }] } }, link);
  await assert.rejects(save(100_001), isRefused(400));
  await save(100_000);
});

test('staff who are invited fill in and sign without the permission to change documents, and change nothing else', async () => {
  const { id } = await documentFrom('LIC 9172');
  const fill = () => caregiver.patch('documents', id, { formData: { comments: 'Well' }, status: 'data' });
  // The same call is refused now and passes after the invitation: only taking part in the document
  // makes the difference.
  await assert.rejects(fill(), isRefused(403));
  const { id: facilityUserId, ...person } = (await caregiver.signIn('caregiver')).facilityUser;
  const participant = { documentId: id, facilityUserId, role: 'residentRep', signerIdentity: person };
  await admin.patch('document-participants', null, {}, act({ manageParticipants: { create: [participant] } }));
  await fill();
  // The last case mixes an allowed status with a forbidden name. The whole call is refused, not
  // just the name.
  for (const changes of [{ name: 'Mine' }, { status: 'complete' }, { status: 'data', name: 'Mine' }])
    await assert.rejects(caregiver.patch('documents', id, changes), isRefused(403), JSON.stringify(changes));
  // Once invited, staff can save answers and sign them in one call.
  await caregiver.patch('documents', id, { formData: { comments: 'Very well' } }, act(signing));
  const { status, formData } = await admin.get('documents', id);
  assert.deepEqual([status, formData.comments], ['signature', 'Very well']);
});

test('a death report goes to the agency once, as it was saved', async () => {
  const { id } = await documentFrom('LIC 624A');
  const send = (client: Client) =>
    client.patch(
      'documents',
      id,
      { formData: { placeOfDeath: 'Home' } },
      act({ submitToLicensingForDeathReport: true }),
    );
  // The refused attempt must not send anything either, because the outbox is later expected to
  // hold exactly one report.
  await assert.rejects(send(caregiver), isRefused(403));
  await send(admin);
  await assert.rejects(send(admin), isRefused(409));
  // A report that was sent can't be opened again, so it can't drift from what the agency has
  // received.
  await assert.rejects(admin.patch('documents', id, { status: 'data' }), isRefused(409));
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  const [report, ...more] = emails.filter(({ to }) => to === 'reports@example.org');
  const { fileId, status } = await admin.get('documents', id);
  // The email carries the document's own file, and sending has completed the document.
  assert.deepEqual([report.fileId, status, more], [fileId, 'complete', []]);
  assert.equal(report.subject, 'Death report: Alder House', 'without the name of the resident');
});

test('a half-filled form is saved, and neither signed nor completed', async () => {
  const { id } = await documentFrom('LIC 624A');
  const save = (formData: object, more: object = {}) => admin.patch('documents', id, { formData, ...more });
  await save({ medicalTreatmentNecessary: true });
  // Treatment is marked as necessary but not described. That can be saved but not completed; the
  // next line adds the description and completes it in one call.
  await assert.rejects(admin.patch('documents', id, { status: 'complete' }), isRefused(409));
  await save({ medicalTreatmentNecessary: true, natureOfTreatment: 'Oxygen' }, { status: 'complete' });
  const onPaper = await documentFrom('LIC 624A');
  await admin.patch('documents', onPaper.id, { formData: { medicalTreatmentNecessary: true } });
  const scan = act({ uploadAttachedFile: { url: signatureImage, filename: 'signed.png' } });
  // The same gap doesn't matter when a scan comes along, since the form was then filled in on
  // paper.
  assert.equal((await admin.patch('documents', onPaper.id, { status: 'complete' }, scan)).status, 'complete');

  const plan = await documentFrom('LIC 603');
  const link = await invite(plan.id, 'Hugo', 'residentRep');
  await assert.rejects(
    visitor.patch('forms', plan.id, { formData: { health: 'Good' } }, { ...link, ...act(signing) }),
    isRefused(409),
  );
  // The refused signature took its answers with it: "Good" was not saved.
  assert.equal((await admin.get('documents', plan.id)).formData, null);
});

test('an unsigned form follows the records, a signed one stays as it was signed', async () => {
  const { id, residentId } = await documentFrom('LIC 627C', { mortuary: 'Rest & Co.' });
  const allergy = await admin.create('allergies', { residentId, name: 'Penicillin', typeId: 'medication' });
  await admin.create('allergies', { residentId, name: 'Peanuts', typeId: 'food' });
  // Lays the saved answers over the values from the records, as somebody who opens the form would
  // see them.
  const known = async (documentId: string) => {
    const { formData, initialFormData } = await admin.get('documents', documentId, act({ resolveFormData: true }));
    const { resident_firstName: name, allergies, phone1 } = { ...initialFormData, ...formData };
    return [name, allergies, phone1];
  };
  assert.deepEqual(await known(id), ['Ada', 'Penicillin. Other allergies: Peanuts', undefined]);
  // What the form sends back after it was opened: the values filled in from the records, and a
  // phone number that somebody typed.
  const shown = {
    resident_firstName: 'Ada',
    resident_lastName: 'Test',
    allergies: 'Penicillin. Other allergies: Peanuts',
    phone1: '2135550100',
  };
  await admin.patch('documents', id, { formData: shown, status: 'data' });
  await admin.patch('residents', residentId, { firstName: 'Ida' });
  await admin.patch('allergies', allergy.id, { levelId: 'severe' });
  // Saving the filled-in values unchanged doesn't pin them: name and allergies follow the records,
  // while the typed phone number stays.
  assert.deepEqual(await known(id), ['Ida', 'Penicillin (severe). Other allergies: Peanuts', '2135550100']);

  const link = await invite(id, 'Mona', 'residentRep');
  await visitor.patch('forms', id, {}, { ...link, ...act(signing) });
  await admin.patch('residents', residentId, { firstName: 'Eda' });
  await admin.remove('allergies', allergy.id);
  // The signature has frozen the values, so neither the new name nor the removed allergy shows up.
  assert.deepEqual(await known(id), ['Ida', 'Penicillin (severe). Other allergies: Peanuts', '2135550100']);
  const next = await admin.patch('documents', id, {}, act({ renewDocument: { copyFormData: true } }));
  // The new version is unsigned and so follows the records again. Only the typed phone number is
  // copied over.
  assert.deepEqual(await known(next.id), ['Eda', 'Other allergies: Peanuts', '2135550100']);
  const { initialFormData } = await visitor.get('forms', id, { ...link, ...act({ resolveFormData: true }) });
  // The resident was created with a mortuary, but this form has no field for it, so the visitor
  // must not receive it.
  assert.ok(!('morticianName' in initialFormData), 'a form tells nothing that it does not ask');

  // what somebody has entered instead of the records counts
  await admin.patch('documents', next.id, { formData: { allergies: 'None known' } });
  await admin.create('allergies', { residentId, name: 'Sulfa', typeId: 'general' });
  assert.equal((await known(next.id))[1], 'None known');
  // a completed form that nobody has signed can be opened again
  const report = await documentFrom('LIC 624A');
  // The first round completes the report and the second opens it again. The resident is renamed
  // after each.
  for (const [firstName, status] of [
    ['Ola', 'complete'],
    ['Una', 'data'],
  ] as const) {
    await admin.patch('documents', report.id, { status, formData: { placeOfDeath: 'Home' } });
    await admin.patch('residents', report.residentId, { firstName });
  }
  const again = await admin.get('documents', report.id, act({ resolveFormData: true }));
  // Opened again, the report follows the records to "Una" and has lost its print, which would show
  // outdated values.
  assert.deepEqual([again.initialFormData.resident_name, again.fileId], ['Una Test', null]);
});
