/*
 * Tests incident reports through a running server: who may write, approve, send and see them, what
 * the agency is told, and how the printed document follows the report. The last test is about the
 * times of medical events and appointments. Every test starts a server of its own and stops it at
 * the end, and its steps build on the records that earlier steps left, so they can't be reordered
 * freely.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { everywhere } from '../records/access.ts';
import { startServer, type Client } from '../test/client.ts';
import { printedAt } from '../test/pdf-text.ts';

/**
 * The wording matters: "Fall" and "Third fall" must not occur in the description, because a test
 * looks for them to find out whether summary or notes have leaked into the email.
 */
const report = { summary: 'Fall', description: 'In the hall', notes: 'Third fall this month' };

test('an incident report keeps its residents and is emailed to the agency', async (context) => {
  // The tests that read the outbox start the server with this switch; the others do without it.
  const server = await startServer({ TEST_SWITCHES: 'on' });
  context.after(() => server.stop());
  const [admin, manager] = (await server.signedIn('admin', 'medications')) as [Client, Client];
  const [a, b, c] = (await admin.find('residents')).data.map(({ id }: any) => id);
  // Creates a report if `id` is null and changes it otherwise. `residents` is the complete list
  // that the report should have afterwards.
  const save = (id: string | null, residents: string[], isSent: boolean, client = admin) => {
    const query = { $relations: { residents }, $actions: [{ submitToLicensing: isSent }] };
    return id ? client.patch('incident-reports', id, report, query) : client.create('incident-reports', report, query);
  };
  const { id, status, recordedBy, occurredAt, submittedAt } = await save(null, [a, b], false);
  // The report names neither author nor time, so the server must have filled in both.
  assert.deepEqual([status, !!recordedBy, !!occurredAt, submittedAt], ['new', true, true, null]);
  // Goes from [a, b] to [c, b]: the link to a has to disappear, the one to c is new, and b stays.
  assert.ok((await save(id, [c, b], true)).submittedAt);
  const { data: links } = await admin.find('incident-report-residents', { incidentReportId: id });
  assert.deepEqual(
    links.map(({ residentId }: any) => residentId),
    [b, c],
  );
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  // Two saves but one email, since the first was not to be sent.
  const [email, ...others] = emails.filter(({ to }) => to === 'incidents@example.org');
  assert.deepEqual(others, []);
  assert.match(email.text, /In the hall/);
  // Licence number, address and the residents' birthdays have to be in the text, because the
  // agency can't look them up.
  assert.match(
    email.text,
    /License number: \S+\nAddress: .+, CA, \d{5}\n.*\nResidents involved: .+, born \w+ \d+, \d{4}, /,
  );
  assert.doesNotMatch(email.subject + email.text, /Third fall|Fall/, 'summary and notes are internal');

  // authors complete their own reports without the permission to change others
  const [caregiver] = (await server.signedIn('caregiver')) as [Client];
  const own = await save(null, [a], false, caregiver);
  assert.equal((await caregiver.patch('incident-reports', own.id, { status: 'complete' })).status, 'complete');
  // The same change that was just accepted for their own report is refused for the admin's.
  await assert.rejects(caregiver.patch('incident-reports', id, { status: 'complete' }), { code: 403 });
  // what somebody else has approved stays as they have read it
  const { id: approvedBy } = (await admin.signIn('admin')).facilityUser;
  // The approval is what makes the difference: the caregiver could still change this report a
  // moment ago.
  await admin.patch('incident-reports', own.id, { approvedBy });
  await assert.rejects(caregiver.patch('incident-reports', own.id, { description: 'Nothing' }), { code: 403 });

  // A report has to involve at least one resident.
  await assert.rejects(save(id, [], false), { code: 400 });
  const [role] = (await admin.find('roles', { name: 'Medication manager' })).data;
  const right = { roleId: role.id, permissionId: 'document.settings.shareWithAgencies' };
  // Takes the right to share with agencies from the manager's role, so that the next save fails
  // because of its action.
  await admin.remove('role-permissions', null, right);
  await assert.rejects(save(id, [a], true, manager), { code: 403 });
  // The refused save would have cut the list to one resident. Two are still there, so its changes
  // were undone or never made.
  assert.equal((await admin.find('incident-report-residents', { incidentReportId: id })).total, 2, 'nothing by halves');
});

test('an approval and a submission are about the text that was read', async (context) => {
  const server = await startServer({ TEST_SWITCHES: 'on' });
  context.after(() => server.stop());
  const [admin, manager] = (await server.signedIn('admin', 'medications')) as [Client, Client];
  const me = async (client: Client, name: string) => (await client.signIn(name)).facilityUser.id;
  const [approver, other] = [await me(admin, 'admin'), await me(manager, 'medications')];
  const [role] = (await admin.find('roles', { name: 'Medication manager' })).data;
  // A failed grant is ignored, as the role may already have the permission.
  for (const permissionId of ['document.incidentReports.update', 'facilityUser.general.overrideRecordedBy'])
    await admin.create('role-permissions', { roleId: role.id, permissionId }).catch(() => {});
  const [a, b] = (await admin.find('residents')).data.map(({ id }: any) => id);
  // A fixed time in the past shows whether an approval was kept or given anew.
  const long = '2026-01-01T08:00:00.000Z';
  const approved = { ...report, occurredAt: long, approvedBy: approver, approvedAt: long };
  // Makes a report that is already approved and sent, and returns a function that changes it, as
  // the manager unless another client is given.
  const approve = async () => {
    const query = { $relations: { residents: [a] }, $actions: [{ submitToLicensing: true }] };
    const { id } = await admin.create('incident-reports', approved, query);
    return (changes: object, client = manager, more = {}) => client.patch('incident-reports', id, changes, more);
  };
  const approvalOf = ({ approvedBy, approvedAt }: any) => [approvedBy, approvedAt];

  const change = await approve();
  // Neither change ends the approval: the first leaves the description and the residents alone,
  // and the second is made by the approver.
  const kept = [
    await change({ status: 'investigating', notes: 'Call the family', summary: 'A fall', incidentTypes: [] }),
    await change({ description: 'In the hall, at night' }, admin),
  ];
  for (const one of kept) assert.deepEqual(approvalOf(one), [approver, long]);
  // Status, notes and summary aren't a correction for the agency; a new description is.
  assert.equal(kept[0].correctedAt, null);
  assert.ok(kept[1].correctedAt > kept[1].submittedAt, 'the agency has read another text');
  // Completed first, so that the next change can show that it reopens the report.
  await change({ status: 'complete' });
  const rewritten = await change({ description: 'In the garden' });
  // Somebody other than the approver has changed the description, so the approval no longer covers
  // the text.
  assert.deepEqual(approvalOf(rewritten), [null, null]);
  assert.equal(rewritten.status, 'investigating', 'found among the open reports');
  // A status sent along with the new text wins over the reopening.
  assert.equal((await change({ status: 'complete', description: 'In the yard' })).status, 'complete');
  const involved = { $relations: { residents: [a, b] } };
  // No field changes here, just the list of residents, and that ends the approval as well. The
  // inner `await` makes the report, the outer one changes it.
  assert.deepEqual(approvalOf(await (await approve())({}, manager, involved)), [null, null]);
  // Whoever changes the text and names an approver in the same step approves the new text, and the
  // server sets the time.
  const [by, time] = approvalOf(await (await approve())({ description: 'In the yard', approvedBy: other }));
  assert.ok(by === other && time > long, 'approved again, at a new time');

  // The time of submission comes from the action and can't be written directly.
  await assert.rejects(change({ submittedAt: new Date().toISOString() }), { code: 403 });

  // what was taken back is not sent
  const pushed = { ...report, incidentTypes: ['theft'], incidentTypeOther: 'Pushed by night aide' };
  const query = { $relations: { residents: [a] }, $actions: [{ submitToLicensing: true }] };
  // The free text belongs to the type "other". Here the type is "theft", so the text is a leftover
  // that must not reach the agency.
  await admin.create('incident-reports', pushed, query);
  // The counterpart: with the type "other" the text is sent, which proves that the check below
  // looks in the right place.
  await admin.create('incident-reports', { ...pushed, incidentTypes: ['other'], incidentTypeOther: 'Lost' }, query);
  const emails = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  const texts = emails.map(({ text }) => text).join();
  assert.ok(texts.includes('Lost') && !texts.includes('Pushed'));
});

test('a report has one document, which is filled in anew each time', async (context) => {
  const server = await startServer();
  context.after(() => server.stop());
  const [admin] = (await server.signedIn('admin')) as [Client];
  // Counts in the records themselves, without the limits of a signed-in user, to find prints that
  // were left behind.
  const files = () => server.work(everywhere, {}, (call) => call.count('files', { path: { $ilike: '%LIC-624.pdf' } }));
  const ofOthers = files();
  const [{ id: resident }] = (await admin.find('residents')).data;
  // Saving the report is enough to create its document; nobody has asked for a print yet.
  const { id } = await admin.create('incident-reports', report, { $relations: { residents: [resident] } });
  const documents = async () =>
    (await admin.find('document-relations', { relationId: id })).data.map(({ documentId }: any) => documentId);
  const [documentId] = await documents();
  // Asks for a fresh print and makes sure that it belongs to the same document as before.
  const print = async () => {
    const { documents } = await admin.get('incident-reports', id, { $actions: [{ generatePdf: true }] });
    assert.equal(documents[0].id, documentId);
    const { url } = await admin.get('files', documents[0].fileId, { $actions: [{ getUrl: true }] });
    return printedAt(url);
  };
  // Reads the file as it is, without asking for a print, to see whether a change alone has renewed
  // it.
  const stored = async () => {
    const { fileId } = await admin.get('documents', documentId);
    return printedAt((await admin.get('files', fileId, { $actions: [{ getUrl: true }] })).url);
  };
  assert.match(await print(), /In the hall.*Page 1 of 1 .*, DOB: /);
  const listed = async () => {
    const { name, status } = await admin.get('documents', documentId);
    return `${name}, ${status}`;
  };
  // The name ends with the resident's, and an open report has the status "data".
  assert.match(await listed(), /^Unusual Incident\/Injury Report, \w+ \d+, \d{4} \(\w+ \w+\), data$/);
  await admin.patch('incident-reports', id, { status: 'complete' });
  assert.match(await listed(), /, complete$/);
  await admin.patch('incident-reports', id, { status: 'investigating', description: 'In the garden' });
  assert.match(await listed(), /, data$/);
  assert.match(await stored(), /In the garden/);
  // While the report is open, a new name of the resident reaches both the title and the stored
  // file.
  await admin.patch('residents', resident, { firstName: 'Renamed' });
  assert.match(await listed(), /\(Renamed \w+\), data$/);
  assert.match(await stored(), /Renamed/);
  await admin.patch('incident-reports', id, { status: 'complete' });
  // After completion the title still follows the resident, but the print keeps the name it was
  // completed with, even when a print is requested.
  await admin.patch('residents', resident, { firstName: 'Later' });
  assert.match(await listed(), /\(Later \w+\), complete$/);
  assert.match(await print(), /Renamed/);
  assert.deepEqual(await documents(), [documentId]);
  // a scan stays
  const url = `data:application/pdf;base64,${btoa('%PDF-1.4 signed')}`;
  const uploaded = { $actions: [{ uploadAttachedFile: { url, filename: 'signed.pdf' } }] };
  const { fileId: printed } = await admin.get('documents', documentId);
  const { fileId } = await admin.patch('documents', documentId, {}, uploaded);
  // Asking for a print must leave the uploaded file in place, and the answer doesn't mention a
  // printed file.
  const { documents: kept } = await admin.get('incident-reports', id, { $actions: [{ generatePdf: true }] });
  assert.deepEqual([kept[0].fileId, kept[0].printedFileId], [fileId, undefined]);
  // Puts the print back, so that the removal below has one to delete.
  await admin.patch('documents', documentId, { fileId: printed });

  // After all these prints there is one file more than at the start, so each new one has replaced
  // the last.
  assert.equal(files(), ofOthers + 1);
  await admin.remove('incident-reports', id);
  // The document and its file go with the report.
  assert.equal((await admin.find('documents', { id: documentId })).total, 0);
  assert.equal(files(), ofOthers);
});

test('who may not view incident reports hears nothing about them', async (context) => {
  const server = await startServer();
  context.after(() => server.stop());
  const [admin, other] = (await server.signedIn('admin', 'medications')) as [Client, Client];
  const [role] = (await admin.find('roles', { name: 'Medication manager' })).data;
  const right = { roleId: role.id, permissionId: 'document.incidentReports.view' };
  await admin.remove('role-permissions', null, right);
  // Makes sure that the user can still list other documents; otherwise the empty results below
  // would prove nothing.
  assert.ok((await other.find('documents', { code: 'LIC 601' })).total, 'may view documents');

  const [{ id: resident }] = (await admin.find('residents')).data;
  const { id } = await admin.create('incident-reports', report, { $relations: { residents: [resident] } });
  const { documents } = await admin.get('incident-reports', id, { $actions: [{ generatePdf: true }] });
  const { fileId } = documents[0];
  await admin.patch('incident-reports', id, { status: 'complete' });
  // Sent last as a marker: once the other client hears of this note, events about the report would
  // have arrived before it, and their absence means something.
  await admin.create('shift-notes', { residentId: null, notes: 'After all of it' });
  await other.hears('shift-notes created');
  const ofReport = /^(incident|document-relations|documents|files)/;
  assert.deepEqual(
    other.heard.filter(({ event }) => ofReport.test(event)),
    [],
  );
  for (const path of ['incident-reports', 'incident-report-residents', 'document-relations'])
    await assert.rejects(other.find(path), { code: 403 }, path);
  assert.equal((await other.find('documents', { code: 'LIC 624' })).total, 0);
  // The answer is 404 and not 403, as for a file that doesn't exist.
  await assert.rejects(other.get('files', fileId, { $actions: [{ getUrl: true }] }), { code: 404 });
  const nested = { $eager: { incidentReportResidents: true, documents: true } };
  // Loading the relations through a resident may be refused or may leave the report out. Both are
  // fine, so an error becomes an object without those lists.
  const found = await other.get('residents', resident, nested).catch(({ code }: any) => ({ code }));
  assert.ok(!found.incidentReportResidents?.length && !found.documents?.some(({ code }: any) => code === 'LIC 624'));
});

test('times of events: nothing has happened yet, and nothing ends before it starts', async (context) => {
  const server = await startServer();
  context.after(() => server.stop());
  const [admin] = (await server.signedIn('admin')) as [Client];
  const [{ id: residentId }] = (await admin.find('residents')).data;
  // `later` is an hour ahead, far enough that a slow run doesn't catch up with it.
  const [now, later] = [0, 3_600_000].map((ahead) => new Date(Date.now() + ahead).toISOString());
  const event = { residentId, name: 'Fall', typeId: 'accident' };
  // Without a time the server fills one in.
  assert.ok((await admin.create('medical-events', event)).occurredAt);
  await assert.rejects(admin.create('medical-events', { ...event, occurredAt: later }), { code: 400 });
  // Unlike an event, an appointment may lie in the future.
  const appointment = { residentId, title: 'Dentist', startAt: later };
  await assert.rejects(admin.create('appointments', { ...appointment, endAt: now }), { code: 400 });
  // Ending at the very moment of the start is still allowed.
  await admin.create('appointments', { ...appointment, endAt: later });
});
