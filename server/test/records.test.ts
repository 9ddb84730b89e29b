/*
 * Checks what happens when records are written: who hears of it, who may do it, and what a
 * repeated, late or failing call leaves behind. Three clients share one server: an admin and a
 * caregiver in facility A, and a second caregiver client that the first hook moves to facility B.
 * A client collects the events it receives in heard; hears waits for one, and events picks those
 * whose name starts with a text. The tests run in order on the same data and partly rely on it, so
 * several of them undo their changes or empty heard before they look at it.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { anyLook, portrait } from '../demo/portraits.ts';
import { everywhere, serverIn } from '../records/access.ts';
import { areas } from '../records/areas.ts';
import { startServer, type Client, type Server } from './client.ts';

let server: Server;
let admin: Client;
let caregiver: Client;
let elsewhere: Client;
before(async () => {
  server = await startServer();
  [admin, caregiver, elsewhere] = (await server.signedIn('admin', 'caregiver', 'caregiver')) as [
    Client,
    Client,
    Client,
  ];
  // Until this switch the third client is an ordinary second session of a caregiver. The tests use
  // it as the one who must not see what happens in facility A.
  await elsewhere.changeTo(ids.B);
});
after(() => server.stop());

test('everyone in the facility receives a change, and no one elsewhere', async () => {
  const [resident] = (await admin.find('residents')).data;
  // The whole record is sent back with another facility in it. The facility comes from the session
  // and not from the body, so the record stays where it is and the rest of the change is saved.
  const body = { ...resident, facilityId: ids.B, religion: 'Quaker' };
  assert.equal((await admin.patch('residents', resident.id, body)).facilityId, ids.A, 'a body moves no one');
  assert.equal((await admin.hears('residents patched')).ssn, resident.ssn);
  const heard = await caregiver.hears('residents patched');
  // One change reaches each client in the form its permissions allow: the admin's copy holds the
  // ssn, the caregiver's lacks the key altogether.
  assert.deepEqual([heard.religion, 'ssn' in heard], ['Quaker', false]);
  // A hidden field can't be searched either, since the number of matches would give its value
  // away.
  await assert.rejects(caregiver.find('residents', { ssn: resident.ssn }), { code: 400 });

  await caregiver.create('shift-notes', [{ notes: 'One' }, { notes: 'Two' }]);
  await admin.hears('shift-notes created');
  // A list in one call still makes one event per record, in the order of the list.
  assert.deepEqual(
    admin.events('shift-notes').map(({ payload }) => payload.notes),
    ['One', 'Two'],
  );
  const [note] = (await admin.find('shift-notes')).data;
  // To another facility the note doesn't exist, so the answer is not-found and not a refusal,
  // which would confirm that there is such a note. patch takes a body before its query, hence the
  // additional argument.
  for (const reach of ['get', 'patch', 'remove'])
    await assert.rejects(elsewhere.call(reach, 'shift-notes', note.id, ...(reach === 'patch' ? [{}] : []), {}), {
      className: 'not-found',
    });
  await elsewhere.create('shift-notes', { notes: 'Ours' });
  await elsewhere.hears('shift-notes created');
  // The client's own note is awaited first. If a change from facility A had been sent to it, there
  // would be more than this one event.
  assert.equal(elsewhere.heard.length, 1);

  // Facilities are the exception to the rule above: a new name is announced beyond the facility
  // itself, though changing it is still limited to one's own.
  await admin.patch('facilities', ids.A, { displayName: 'Alder Manor' });
  const { displayName } = await elsewhere.hears('facilities patched');
  assert.equal(displayName, 'Alder Manor', 'in the menu of everyone who can switch to it');
  await assert.rejects(admin.patch('facilities', ids.B, { displayName: 'Mine' }), { code: 403 });
});

test('a new record whose response was lost is saved once, however often it is sent', async () => {
  const [{ id: residentId }] = (await admin.find('residents')).data;
  // The requestId marks a sending, not its content: a client that got no answer sends the same id
  // again.
  const send = (client: Client, name: string, requestId: string) =>
    client.create('allergies', { residentId, name, levelId: 'mild' }, { $extras: { requestId } });
  // The calls are awaited one after the other, so the second finds the first already saved and has
  // to return the very same record.
  const [first, again, colleagues] = [
    await send(admin, 'Latex', 'r1'),
    await send(admin, 'Latex', 'r1'),
    await send(elsewhere, 'Latex', 'r1').catch(({ code }) => code),
  ];
  assert.deepEqual([again, colleagues === first.id], [first, false]);
  // The same id with other content is not a plain repetition. Nothing is saved, and the 409
  // carries the record as it was stored first, so that the client can show both.
  const changed = await send(admin, 'Latex gloves', 'r1').catch((error) => error);
  assert.match(changed.message, /^This was already saved at .+, without your latest changes\.$/);
  assert.deepEqual([changed.code, changed.data.outdated], [409, [first]]);
  // Equal content under a new id is a second record on purpose. Together with the one from r1 that
  // makes the total of 2; the repetition added none.
  assert.notEqual((await send(admin, 'Latex', 'r2')).id, first.id, 'meant twice');
  assert.equal((await admin.find('allergies', { residentId, name: 'Latex' })).total, 2);

  const notes = [{ notes: 'One' }, { notes: 'Two' }];
  const list = () => caregiver.create('shift-notes', notes, { $extras: { requestId: 'r3' } });
  // A list is remembered as a whole: the second call returns the same two records with the same
  // ids.
  assert.deepEqual(await list(), await list());

  // Once the record is gone, its requestId no longer leads to it, and sending it again creates a
  // new one instead of returning what was removed.
  await admin.remove('allergies', first.id);
  const anew = await send(admin, 'Latex', 'r1');
  assert.notEqual(anew.id, first.id, 'turned on, off and on again');
});

test('any other write whose response was lost happens once, too', async () => {
  const extras = { $extras: { requestId: 'other' } };
  const [{ id: residentId }] = (await admin.find('residents')).data;
  const report = await admin.create(
    'incident-reports',
    { description: 'A fall' },
    { $relations: { residents: [residentId] } },
  );
  // Without an id, the setting is chosen by its code in the query. It holds the recipient of the
  // report, which the test counts emails by.
  await admin.patch(
    'facility-settings',
    null,
    { jsonValue: { value: 'agency@example.org' } },
    {
      code: 'general.communication.incidentReportSubmissionEmail',
    },
  );
  // Unlike a plain change, this one has an effect outside the record, an email. Doing it twice
  // would send two.
  const submit = (description: string) =>
    admin.patch('incident-reports', report.id, { description }, { ...extras, $actions: [{ submitToLicensing: true }] });
  // The outbox can't be read with a client, so this looks from inside the server and across all
  // facilities.
  const emails = () => server.work(everywhere, {}, (call) => call.list('outbox', { to: 'agency@example.org' })).length;
  const { submittedAt } = await submit('A fall in the hall');
  // A change between the two sendings shows what a repetition returns: the record as it is now,
  // with the new summary, and not a stored copy of the first answer. submittedAt and the number of
  // emails stay the same.
  await admin.patch('incident-reports', report.id, { summary: 'By the window' });
  const again = await submit('A fall in the hall');
  assert.deepEqual([again.submittedAt, again.summary, emails()], [submittedAt, 'By the window', 1]);
  // Other content under the used id is refused before the action runs, so there is still one
  // email.
  await assert.rejects(submit('A fall outside'), { code: 409, message: /without your latest changes/ });
  assert.equal(emails(), 1);

  const rename = (summary: string) =>
    admin.patch('incident-reports', report.id, { summary }, { $extras: { requestId: 'plain' } });
  // A patch without actions takes effect even if its requestId was used before. If the third were
  // taken for a repetition of the first, the summary would stay Off.
  for (const summary of ['On', 'Off', 'On'])
    assert.equal((await rename(summary)).summary, summary, 'plain changes go on');
  const remove = () => admin.remove('incident-reports', report.id, { $extras: { requestId: 'gone' } });
  // The second call finds the record already removed and still has to answer with it instead of
  // not-found.
  assert.equal((await remove()).id, (await remove()).id);
});

test('whoever was faster days ago is named with the date', async (context) => {
  const { id } = await admin.create('diets', { name: 'Soft' });
  await admin.patch('diets', id, { name: 'Soft food' });
  // $seen tells the server what the client had on its screen. It says Soft while the record says
  // Soft food, so saving would overwrite a change the user hasn't seen.
  const late = () => admin.patch('diets', id, { name: 'Softer' }, { $seen: { [id]: { name: 'Soft' } } });
  await assert.rejects(late(), { message: /^Robin Vega changed this at \d+:\d\d [AP]M\.$/ });
  // Moves just the clock two days on; real timers go on working, which the requests may need. The
  // message then adds the date, because a time alone would be taken for today's. The mock ends
  // with the test.
  context.mock.timers.enable({ apis: ['Date'], now: Date.now() + 2 * 24 * 3_600_000 });
  await assert.rejects(late(), {
    message: /^Robin Vega changed this at \d+:\d\d [AP]M on [A-Z][a-z]{2} \d+, \d{4}\.$/,
  });
});

test('each change of a record is later than the one before, even if the clock was set back', async (context) => {
  const { id, createdAt } = await admin.create('diets', { name: 'Soft' });
  // The clock stands still one hour before the record was created. Two changes read the same time
  // from it, so each has to be placed after the last one stored and not at what the clock says.
  context.mock.method(Date, 'now', () => Date.parse(createdAt) - 3_600_000);
  const changes: string[] = [];
  for (const name of ['Softer', 'Softest']) changes.push((await admin.patch('diets', id, { name })).updatedAt);
  // Texts of this one format sort in the order of their times, so comparing them as strings is
  // enough.
  assert.ok(createdAt < changes[0]! && changes[0]! < changes[1]!, [createdAt, ...changes].join());
});

test('a list in a body is stored as records, which are removed with their owner', async () => {
  const nested = { $eager: { phones: true } };
  const phones = [{ number: '2135550171' }, { number: '2135550172' }];
  const [{ id: residentId }] = (await admin.find('residents')).data;
  const contact = await admin.create('resident-contacts', { residentId, firstName: 'Kim', phones }, nested);
  // The list replaces the former one. An entry with an id changes that phone and keeps what it
  // doesn't mention, here the number; an entry without one is new; the second phone isn't listed
  // and is removed.
  const changed = [{ id: contact.phones[0].id, label: 'Night' }, { number: '2135550173' }];
  const now = await admin.patch('resident-contacts', contact.id, { phones: changed }, nested);
  assert.deepEqual(
    now.phones.map((one: any) => [one.number, one.label]),
    [
      ['2135550171', 'Night'],
      ['2135550173', null],
    ],
  );
  await admin.remove('resident-contacts', contact.id);
  await admin.hears('resident-contacts removed');
  // Cutting off the common start leaves -phones for the phones and s for the contacts, so the
  // whole sequence can be compared as one line.
  const events = admin.events('resident-contact').map(({ event }) => event.replace('resident-contact', ''));
  // The phones come before their contact in all three calls. Whoever hears of a contact has thus
  // already received its phones, and when it is removed none is left behind. Changing the order of
  // the writes changes this sequence.
  assert.deepEqual(
    events.join(' '),
    `-phones created -phones created s created -phones patched -phones created -phones removed s patched
    -phones removed -phones removed s removed`.replace(/\s+/g, ' '),
  );

  const [stiff, staring] = (await admin.find('symptoms')).data.map((one: any) => one.id);
  // Here the list holds ids of existing symptoms, not new records, and what is stored are links to
  // them. The nested symptoms are those links, each with its own id and its symptom one level
  // deeper.
  const log = await admin.create(
    'seizure-logs',
    { residentId, symptoms: [stiff, staring] },
    { $eager: { symptoms: true } },
  );
  const query = { $eager: { symptoms: { symptom: true } } };
  // Naming a symptom again must not replace its link by a new one: one link is removed, the other
  // keeps its id.
  const { symptoms } = await admin.patch('seizure-logs', log.id, { symptoms: [staring] }, query);
  assert.deepEqual([symptoms.length, symptoms[0].id], [1, log.symptoms[1].id], 'a link that stays is the same one');
  assert.equal(symptoms[0].symptom.name, 'Staring');
});

test('a call that fails halfway saves nothing', async () => {
  const before = admin.heard.length;
  // The first phone is valid and the second has an unknown field, so the call fails after part of
  // it could have been written.
  const phones = [{ number: '2135550174' }, { colour: 'red' }];
  const [{ id: residentId }] = (await admin.find('residents')).data;
  const half = { residentId, firstName: 'Half', phones };
  await assert.rejects(admin.create('resident-contacts', half), { message: /colour/ });
  assert.equal((await admin.find('resident-contact-phones', { number: '2135550174' })).total, 0);
  // Events must not go out for writes that are taken back, or clients would show records that
  // don't exist.
  assert.equal(admin.heard.length, before);
});

test("users can't gain access by changing their own records", async () => {
  const { user } = await caregiver.signIn('caregiver');
  const takeOver = (email: string) => caregiver.patch('users', user.id, { email, password: 'x', lastName: 'Whitlock' });
  // The address differs from the admin's in its capital letter and still counts as taken, as
  // addresses are compared without regard to case.
  await assert.rejects(takeOver('Admin@example.org'), { className: 'conflict' });
  // it would make them operator staff, or give them the roles of whoever is invited by it
  await assert.rejects(takeOver('dana@operator.example.org'), { code: 403 });
  // Sending one's own address is no change of it and goes through, and signing in has to work as
  // before.
  await takeOver('caregiver@example.org');
  await caregiver.signIn('caregiver');

  const [manager] = await server.signedIn('medications');
  const [role] = (await admin.find('roles', { name: 'Medication manager' })).data;
  const grant = (client: Client | undefined, permissionId: string) =>
    client!.create('role-permissions', { roleId: role.id, permissionId });
  // The order of these grants matters. With the permission to create alone, the manager can't hand
  // out the permission to change lists; once the admin has added facility.roles.update, the same
  // call succeeds.
  await grant(admin, 'facility.roles.create');
  await assert.rejects(grant(manager, 'verimo.admin.adminPage'), { code: 403 });
  // A permission that doesn't exist is an invalid request, 400, and not a missing right, 403.
  await assert.rejects(grant(manager, 'verimo.everything'), { code: 400 });
  await assert.rejects(grant(manager, 'facility.lists.update'), { code: 403 });
  await grant(admin, 'facility.roles.update');
  await grant(manager, 'facility.lists.update');

  // permission to edit staff does not include ownership or operator roles
  await grant(admin, 'facilityUser.facilityUsers.update');
  const [owner] = (await admin.find('facility-users', { isOwner: true })).data;
  const { user: self, facilityUser } = await manager!.signIn('medications');
  // The call succeeds, but the userId in it is ignored: the owner's place stays linked to the same
  // user.
  assert.equal((await manager!.patch('facility-users', owner.id, { userId: self.id })).userId, owner.userId);
  // This role is made inside the server because it contains the permission that was refused to the
  // manager above.
  const highest = server.work(serverIn(ids.organization, ids.A), {}, (call) => {
    const operator = call.create('roles', { name: 'Operator' });
    call.create('rolePermissions', { roleId: operator.id, permissionId: 'verimo.admin.adminPage' });
    return operator;
  });
  // One of the two roles would be acceptable. The one that isn't makes the whole action fail.
  const updateRoles = { roleIds: [role.id, highest.id] };
  const promoted = manager!.patch('facility-users', facilityUser.id, {}, { $actions: [{ updateRoles }] });
  await assert.rejects(promoted, { code: 403 });
});

test('unique pairs are stored once, and removing a role removes its members', async () => {
  const [role] = (await admin.find('roles', { name: 'On site only', $eager: { rolePermissions: true } })).data;
  const [held] = role.rolePermissions;
  // The role already has this permission, so instead of a duplicate or an error the existing
  // record comes back.
  const again = await admin.create('role-permissions', { roleId: role.id, permissionId: held.permissionId });
  assert.equal(again.id, held.id);
  await admin.remove('roles', role.id);
  await admin.hears('role-permissions removed');
  assert.equal((await admin.find('role-permissions', { roleId: role.id })).total, 0);
});

test('a behavior with logs is only removed with $force', async () => {
  const [{ id: residentId }] = (await admin.find('residents')).data;
  const behavior = await admin.create('behaviors', { residentId, name: 'Pacing' });
  const log = await admin.create('behavior-logs', { residentId, behaviorId: behavior.id, occurrences: 1 });
  const error = await admin.remove('behaviors', behavior.id).catch((error) => error);
  // The error tells how many records depend on the behavior, so that a client can ask before it
  // repeats the call with $force. The log then goes as well.
  assert.deepEqual([error.className, error.code, error.data.total], ['associated-records-error', 409, 1]);
  await admin.remove('behaviors', behavior.id, { $force: true });
  await assert.rejects(admin.get('behavior-logs', log.id), { code: 404 });
});

test('clients receive the acknowledgements before their announcement', async () => {
  // Switching to the facility returns the caregiver's record as a member of it. Recipients are
  // named by the id of that record, not of the user.
  const { facilityUser } = await caregiver.changeTo(ids.A);
  const recipients = [{ type: 'user', id: facilityUser.id }];
  const { id } = await admin.create('announcements', { subject: 'Soup', body: 'At noon', recipients });
  const { totalAcknowledgements, readAcknowledgements } = await caregiver.hears('announcements created');
  assert.deepEqual([totalAcknowledgements, readAcknowledgements], [1, 0]);
  // A client that shows the announcement needs its own acknowledgement to confirm it, so that one
  // has to arrive first.
  assert.deepEqual(
    caregiver.heard.slice(-2).map(({ event }) => event),
    ['acknowledgements created', 'announcements created'],
  );
  const waiting = async () =>
    (await caregiver.get('initialization', null)).announcements.map((one: any) => one.subject);
  assert.deepEqual(await waiting(), ['Fire drill on Friday', 'Soup']);
  const [waits] = (await admin.find('acknowledgements', { announcementId: id })).data;
  // Confirming for somebody else is refused even to an admin, because the record is to show that
  // the recipient has read it.
  await assert.rejects(admin.patch('acknowledgements', waits.id, { isRead: true }), { code: 403 });
  await caregiver.patch('acknowledgements', null, { isRead: true }, { announcementId: id });
  // The event brings the announcement along with its new count, so that the sender's view is
  // updated without another request.
  const { announcement } = await admin.hears('acknowledgements patched');
  assert.deepEqual([announcement.subject, announcement.readAcknowledgements], ['Soup', 1]);
  assert.deepEqual(await waiting(), ['Fire drill on Friday']);
  const [counted] = (await admin.find('announcements', { id, $modify: ['acknowledgementCount'] })).data;
  assert.deepEqual([counted.totalAcknowledgements, counted.readAcknowledgements], [1, 1]);

  const thanks = await caregiver.create('announcement-replies', { announcementId: id, body: 'Thanks' });
  const [manager] = (await server.signedIn('medications')) as [Client];
  // The manager isn't the author of the reply and can't change it. Removing the announcement below
  // takes its replies along and tells the clients so.
  await assert.rejects(manager.patch('announcement-replies', thanks.id, { body: 'No thanks' }), { code: 403 });
  await admin.remove('announcements', id);
  await caregiver.hears('announcement-replies removed');
});

test('a corrected announcement has to be confirmed anew, and a late confirmation of its earlier text counts for nothing', async () => {
  const { facilityUser } = await caregiver.changeTo(ids.A);
  const leaver = await admin.create('facility-users', { firstName: 'Lee', lastName: 'Moss' });
  const recipients = [facilityUser, leaver].map(({ id }) => ({ type: 'user', id }));
  const { id } = await admin.create('announcements', { subject: 'Nuts', body: 'Harold may eat nuts', recipients });
  const asked = async () => (await admin.find('acknowledgements', { announcementId: id })).data;
  const confirm = (query: object = {}) =>
    caregiver.patch('acknowledgements', null, { isRead: true }, { announcementId: id, ...query });
  const [earlier] = await confirm();
  await admin.patch('facility-users', leaver.id, { employmentStatus: 'quit' });
  // The subject is sent unchanged, so the confirmation given above stays valid and both
  // acknowledgements remain, even that of the colleague who has left.
  await admin.patch('announcements', id, { subject: 'Nuts' });
  assert.equal((await asked()).length, 2, 'nothing was corrected');

  // Emptied so that the last two events below belong to the correction and not to what came
  // before.
  caregiver.heard.length = 0;
  await admin.patch('announcements', id, { body: 'Harold may NOT eat nuts' });
  await caregiver.hears('announcements patched');
  assert.equal(caregiver.heard.at(-2)?.event, 'acknowledgements created');
  // The acknowledgement of the earlier text no longer exists. Confirming it by its id changes
  // nothing and is no error, so a late click can't pass for having read the corrected text.
  assert.deepEqual(await confirm({ id: earlier.id }), []);
  const [again, ...more] = await asked();
  // Somebody who has quit isn't asked again, so one open acknowledgement is left of the two.
  assert.deepEqual([again.facilityUserId, again.isRead, more], [facilityUser.id, false, []]);
  assert.equal((await confirm({ id: again.id })).length, 1);
  await admin.remove('announcements', id);
});

test('every recipient hears of an announcement at once, and can confirm it', async () => {
  const { facilityUser } = await caregiver.changeTo(ids.A);
  const [{ id: roleId }] = (await admin.find('roles', { name: 'Caregiver' })).data;
  // The right to view announcements is taken from the role for this test. Changing to the facility
  // again lets the client start anew with its present rights, which the refused search confirms.
  const right = { roleId, permissionId: 'communication.announcements.view' };
  await admin.remove('role-permissions', (await admin.find('role-permissions', right)).data[0].id);
  await caregiver.changeTo(ids.A);
  await assert.rejects(caregiver.find('announcements'), { code: 403 });
  const recipients = [{ type: 'user', id: facilityUser.id }];
  caregiver.heard.length = 0;
  // An announcement without recipients may be saved. The client must not hear of it, so the
  // comparison below contains just the second one.
  await admin.create('announcements', { subject: 'Not for her', body: 'At five', recipients: [] });
  const { id } = await admin.create('announcements', { subject: 'Tea', body: 'At four', recipients });
  await caregiver.hears('announcements created');
  assert.deepEqual(
    [...caregiver.events('acknowledgements'), ...caregiver.events('announcements')].map(({ event, payload }) => [
      event,
      payload.announcementId ?? payload.id,
    ]),
    [
      ['acknowledgements created', id],
      ['announcements created', id],
    ],
  );
  const [confirmed] = await caregiver.patch('acknowledgements', null, { isRead: true }, { announcementId: id });
  assert.equal(confirmed.isRead, true);
  // The group is removed before it is used. A recipient that resolves to nobody is refused, unlike
  // an empty list, since the sender believes that somebody will read it.
  const group = await admin.create('facility-user-groups', { name: 'Kitchen', description: '' });
  await admin.remove('facility-user-groups', group.id);
  const toNobody = { subject: 'Menu', body: 'New', recipients: [{ type: 'group', id: group.id }] };
  await assert.rejects(admin.create('announcements', toNobody), { code: 409, message: /reach nobody/ });
  // Gives the role its right back for the tests that follow.
  await admin.create('role-permissions', right);
  await caregiver.changeTo(ids.A);
});

test('the app starts without notifications that are older than 90 days', async () => {
  const { facilityUser } = await caregiver.changeTo(ids.A);
  const [known] = (await caregiver.find('notifications')).data;
  // 864e5 milliseconds are one day. With 91 and 89 days the two notifications lie on either side
  // of the limit.
  const ago = (days: number) => new Date(Date.now() - days * 864e5).toISOString();
  const more = { eventName: known.eventName, data: known.data, status: 'unread', facilityUserId: facilityUser.id };
  // Stored by server.put so that createdAt can lie in the past.
  const [old, recent] = [91, 89].map((days) => server.put('notifications', { ...more, createdAt: ago(days) }));
  const loaded = (await caregiver.get('initialization', null)).notifications.map(({ id }: { id: string }) => id);
  assert.deepEqual([loaded.includes(old.id), loaded.includes(recent.id)], [false, true]);
  // The next test expects exactly three unread notifications, so these two are put away.
  for (const { id } of [old, recent]) await caregiver.patch('notifications', id, { status: 'archived' });
});

test('marking all notifications as read affects only one’s own, with one event', async () => {
  const own = await caregiver.find('notifications', { status: 'unread' });
  assert.equal(own.total, 3);
  const others = await admin.find('notifications', { status: 'unread', $limit: 0 });
  const read = await caregiver.patch('notifications', null, { status: 'read' }, { status: 'unread' });
  // Three records change, but there is one event with all of them in bulkRecords instead of three
  // events.
  assert.deepEqual([read.length, (await caregiver.hears('notifications readAll')).bulkRecords.length], [3, 3]);
  await caregiver.patch('notifications', null, { status: 'archived' });
  await caregiver.hears('notifications archivedAll');
  assert.equal((await admin.find('notifications', { status: 'unread', $limit: 0 })).total, others.total);
  // Looks at everything the admin has heard since the start, so an earlier test that causes such
  // an event for the admin would break this.
  assert.deepEqual(admin.events('notifications'), []);
});

test('a new colleague gets roles, phones and an invitation in one call', async () => {
  const roles = (await admin.find('roles', { name: { $in: ['Caregiver', 'Medication manager'] } })).data;
  const person = { firstName: 'Lee', lastName: 'Marlow', email: 'lee@example.org' };
  const actions = { createPhones: { phones: [{ number: '2135550175' }] }, sendInviteEmail: true };
  // Actions may be spread over several entries, and an empty entry does no harm.
  const $actions = [{ updateRoles: { roleIds: [roles[0].id] }, ...actions }, {}];
  const $eager = { roles: true, facilityUserPhones: true };
  const member = await admin.create('facility-users', person, { $actions, $eager });
  assert.deepEqual([member.isPendingSignup, member.roles.length, member.facilityUserPhones.length], [true, 1, 1]);
  const updateRoles = (roleIds: string[]) =>
    admin.patch('facility-users', member.id, {}, { $actions: [{ updateRoles: { roleIds } }] });
  // The list replaces the roles: the first isn't in it and is removed, which the event shows.
  await updateRoles([roles[1].id]);
  assert.equal((await admin.hears('facility-user-roles removed')).roleId, roles[0].id);
  // This is the id of a facility. It is looked up among the roles and not found.
  await assert.rejects(updateRoles([ids.B]), { className: 'not-found' });
  const found = await admin.find('users', { $actions: [{ findByEmail: { email: 'Lee@example.org' } }] });
  assert.deepEqual([found.length, found[0].facilityUsers.length, 'password' in found[0]], [1, 1, false]);
  const [self] = (await admin.find('facility-users', { email: 'admin@example.org' })).data;
  await assert.rejects(admin.patch('facility-users', self.id, { isOwner: false }), { code: 403 });
});

test('only users with access get the URL of a picture', async () => {
  const [resident] = (await admin.find('residents')).data;
  const drawn = portrait(anyLook(7, false, 'old'));
  const upload = (imageUrl: string | null) =>
    admin.patch('residents', resident.id, {}, { $actions: [{ uploadProfilePicture: { imageUrl } }] });
  const { imageFileId } = await upload(`data:image/svg+xml;base64,${btoa(drawn)}`);
  const { url, expiresAt } = await admin.get('files', imageFileId, { $actions: [{ getUrl: true }] });
  assert.ok(new Date(expiresAt) > new Date());
  // An ordinary fetch without a session: whoever has the URL gets the picture until it expires, so
  // the server gives it just to clients that may see the file.
  const answer = await fetch(url);
  assert.equal(await answer.text(), drawn);
  const header = (name: string) => answer.headers.get(name);
  assert.deepEqual([header('content-type'), header('x-content-type-options')], ['image/svg+xml', 'nosniff']);
  // An SVG can contain scripts. These headers keep a browser from running them, or from loading
  // anything else, when the picture is opened as a page.
  assert.match(header('content-security-policy')!, /default-src 'none'.*sandbox/);
  // Changes the first character after the path. The URL has to start with e there, or nothing
  // would be replaced and the picture would still load.
  assert.equal((await fetch(url.replace('/files/e', '/files/f'))).status, 404);
  const { accessToken } = await admin.signIn('admin');
  assert.equal((await server.fetch(`/files/${accessToken}/portrait`)).status, 404, 'a session is no picture');
  // A web address, data of a type that is no picture, and no image at all are refused in the same
  // way.
  for (const refused of ['http://example.org/me.png', `data:text/html;base64,${btoa('<script>')}`, null])
    await assert.rejects(upload(refused), { className: 'bad-request' });
});

test('drugs are found by words and by code', async () => {
  // The words may be shortened, and all have to fit. With group: true the strengths of a drug are
  // collected in one entry, so a single entry is expected.
  const [group, ...others] = await admin.find('drugs', { search: 'metf tab', group: true });
  assert.deepEqual([group.strengths[0].strength, others], ['500 mg', []]);
  const drug = await admin.get('drugs', group.strengths[0].rxcui, { idType: 'rxcui' });
  assert.deepEqual([drug.genericName, drug.strength, drug.form.id], ['Metformin', '500', 'tablet']);
  assert.deepEqual(await admin.get('drugs', drug.ndc11, { idType: 'ndc' }), drug);
  // A code nobody knows is answered with null and not with an error, unlike the ids of other
  // records.
  assert.equal(await admin.get('drugs', '1', { idType: 'ndc' }), null);
});

test('timed work runs in each facility by itself', async () => {
  const seen: string[] = [];
  // Has to be added before the server starts, because the work is run during the start. The list
  // is shared with the running server, so the entry is taken out again afterwards.
  areas.push({ everyMinute: (call) => void seen.push(`${call.now().zoneName} ${call.count('rooms')}`) });
  const other = await startServer();
  await other.stop();
  areas.pop();
  // One entry per facility, each with its own time zone and its own number of rooms. Work across
  // facilities would give the same sum three times.
  assert.deepEqual(seen, ['America/Los_Angeles 8', 'America/Chicago 3', 'America/Los_Angeles 0']);
  const count = (facilityId: string) =>
    server.work(serverIn(ids.organization, facilityId), {}, (call) => call.count('residents'));
  assert.deepEqual([count(ids.A), count(ids.B)], [12, 3]);
  // The function given to server.work has to finish without waiting. One that returns a promise is
  // refused with an error thrown at once, which is why this is throws and not rejects.
  assert.throws(() => server.work(serverIn(ids.organization, ids.A), {}, async () => {}), /may not wait/);
});
