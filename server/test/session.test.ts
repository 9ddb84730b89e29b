/*
 * Exercises signing in, sessions, passwords, invitations, permissions and start-up settings
 * through client connections to a running server. Most tests share one server and its data, so
 * what one leaves behind, such as the caregiver's last facility or the medication manager's
 * password, is the starting point of those after it, and several end by putting things back. Time
 * is moved by mocking Date within a single test, which works because the server reads the same
 * clock. Two tests start servers of their own because they need other settings, and the last one
 * needs no server.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import { ids } from '../demo/demo-facility.ts';
import { settingsFrom } from '../settings.ts';
import { password, startServer, type Client, type Server } from './client.ts';

let server: Server;
before(async () => {
  server = await startServer({ TEST_SWITCHES: 'on' });
});
after(() => server.stop());

const manage = (client: Client, action: object) => client.create('auth-management', {}, { $actions: [action] });
const signIn = (data: object) => server.connect().create('authentication', data);
const post = async (path: string) => (await server.fetch(path, { method: 'POST' })).text();
/** The link parameters of the newest email for this purpose. */
async function newestLink(purpose = 'signup') {
  const emails: { link: string }[] = JSON.parse(await post('/test/outbox'));
  // The first match counts as the newest, so the outbox has to list the latest email first;
  // without a match this throws. Links are bare paths such as '/signup?token=ab', which URL can't
  // parse without a base, hence the dummy host.
  return new URL(emails.find(({ link }) => link.startsWith(`/${purpose}`))!.link, 'http://x').searchParams;
}

test('every way to sign in returns the complete session', async () => {
  const client = server.connect();
  const call = client.find('residents', { $extras: { requestId: 'r1' } });
  await assert.rejects(call, { className: 'not-authenticated', code: 401, data: { requestId: 'r1' } });
  await assert.rejects(client.changeTo(ids.A), { code: 401 });
  await assert.rejects(signIn({ strategy: 'magic' }), { message: /magic/ });

  const first = await client.signIn('caregiver');
  assert.equal(first.facilityUser.facilityId, ids.A);
  assert.deepEqual(
    first.facilityList.map((one: any) => [one.id, one.geofence.radius]),
    [
      [ids.A, 200],
      [ids.B, 200],
    ],
  );
  assert.equal(first.facilitySettings.length, 25);
  assert.equal(first.authentication.accessToken, first.accessToken);
  assert.equal('password' in first.user, false);

  // The middle one of a token's three parts is base64 of the JSON claims. The four ids are taken
  // out for the pattern below, and the rest holds the times and texts that are checked after it.
  const { sub, orgId, facilityId, facilityUserId, ...rest } = JSON.parse(atob(first.accessToken.split('.')[1]));
  for (const id of [sub, orgId, facilityId, facilityUserId])
    assert.match(id, /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  assert.ok(rest.exp > rest.iat && [rest.aud, rest.iss, rest.jti].every((text) => typeof text === 'string'));

  // Changing facility returns a session with a token of its own, which leads back to B on a new
  // connection. The total of 3 shows that lists on the existing connection follow the change too.
  const there = await client.changeTo(ids.B);
  assert.equal((await client.find('residents')).total, 3);
  const again = await signIn({ strategy: 'jwt', accessToken: there.accessToken });
  assert.equal(again.facilityUser.facilityId, ids.B);
  assert.equal((await server.connect().signIn('caregiver')).facilityUser.facilityId, ids.B, 'the last one used');
  await client.changeTo(ids.A);
  await assert.rejects(signIn({ strategy: 'jwt', accessToken: there.accessToken.slice(0, -2) }), { code: 401 });

  // in all tabs, and with every token of the session
  const tab = server.connect();
  // This connection joins the first session through its token, whereas the next one signs in with
  // the password and so gets a session of its own. That difference decides who is signed out
  // below.
  await tab.create('authentication', { strategy: 'jwt', accessToken: first.accessToken });
  const other = server.connect();
  await other.signIn('caregiver');
  await client.remove('authentication', null);
  for (const left of [client, tab]) await assert.rejects(left.find('residents'), { code: 401 });
  for (const { accessToken } of [first, there])
    await assert.rejects(signIn({ strategy: 'jwt', accessToken }), { code: 401 });
  await other.find('residents');
});

test('after ten wrong passwords the next attempt waits: at most a minute on a device that the user has used', async (context) => {
  const attempt = (with_: string, deviceId: string) => {
    const data = { strategy: 'local', email: 'medications@example.org', password: with_ };
    return server.connect().create('authentication', data, { $extras: { deviceId } });
  };
  const wrong = { className: 'invalid-password-error' };
  const wait = (minutes: string) => ({ className: 'too-many-requests', message: new RegExp(`again in ${minutes}\\.`) });
  await attempt(password, 'tablet');
  for (let tries = 0; tries < 10; tries++) await assert.rejects(attempt('guess', 'stranger'), wrong);
  // From the eleventh attempt even the right password is refused, so the answer doesn't tell
  // whether a guess was right.
  for (const one of ['guess', password]) await assert.rejects(attempt(one, 'stranger'), wait('1 minute'));
  await attempt(password, 'tablet');
  // 61 seconds go just beyond the wait of one minute. Date alone is mocked, so real timers and the
  // sockets keep running.
  context.mock.timers.enable({ apis: ['Date'], now: Date.now() + 61_000 });
  // One more attempt is heard after the wait. As it is wrong, the wait grows from one minute to
  // two, which the other stranger meets below: devices unknown to the user share one count.
  await assert.rejects(attempt('guess', 'stranger'), wrong);
  await attempt(password, 'tablet'); // gives nobody more guesses elsewhere
  await assert.rejects(attempt(password, 'another stranger'), wait('2 minutes'));

  // the id of a device can be copied
  for (let tries = 0; tries < 10; tries++) await assert.rejects(attempt('guess', 'tablet'), wrong);
  // Three times over, the wait on the known device remains one minute: refused, 60 seconds later
  // heard and wrong, then refused for one minute again. Among strangers it had already grown to
  // two after the first repetition.
  for (let tries = 0; tries < 3; tries++) {
    await assert.rejects(attempt(password, 'tablet'), wait('1 minute'));
    context.mock.timers.setTime(Date.now() + 60_000);
    await assert.rejects(attempt('guess', 'tablet'), wrong);
  }
  context.mock.timers.setTime(Date.now() + 60_000);
  await attempt(password, 'tablet');
  // Four minutes have passed on the mocked clock since the strangers were told to wait two, so the
  // right password works there too.
  await attempt(password, 'stranger');
});

test('whoever finds an open session guesses its password as slowly, even on a known device', async (context) => {
  const owner = server.connect();
  const signsIn = () =>
    owner.create(
      'authentication',
      { strategy: 'local', email: 'medications@example.org', password },
      { $extras: { deviceId: 'tablet' } },
    );
  await signsIn();
  const change = (currentPassword: string) =>
    owner.create(
      'auth-management',
      {},
      { $actions: [{ passwordChange: { currentPassword, newPassword: password } }], $extras: { deviceId: 'tablet' } },
    );
  for (let tries = 0; tries < 10; tries++) await assert.rejects(change('guess'), { code: 400 });
  // Signing in with the right password still works after ten wrong changes, and doesn't clear
  // their count: the next change has to wait all the same.
  await signsIn();
  for (const one of ['guess', password])
    await assert.rejects(change(one), { className: 'too-many-requests', message: /again in 1 minute\./ });
  context.mock.timers.enable({ apis: ['Date'], now: Date.now() + 61_000 });
  await change(password);
  await assert.rejects(change('guess'), { code: 400 });
});

test('whoever logs in begins where they last were on that device, and on a new one where they last were at all', async () => {
  const begin = async (deviceId: string) => {
    const client = server.connect();
    const credentials = { strategy: 'local', email: 'caregiver@example.org', password };
    const { facilityUser } = await client.create('authentication', credentials, { $extras: { deviceId } });
    const changeTo = (facilityId: string) => client.create('authentication', { facilityId }, { $extras: { deviceId } });
    return { facilityId: facilityUser.facilityId, changeTo };
  };
  // The order matters: the phone comes second, so B is where the caregiver was last at all, while
  // the tablet stays tied to A.
  await (await begin('shared tablet')).changeTo(ids.A);
  await (await begin('own phone')).changeTo(ids.B);
  assert.equal((await begin('shared tablet')).facilityId, ids.A);
  assert.equal((await begin('own phone')).facilityId, ids.B);
  const newPhone = await begin('new phone');
  assert.equal(newPhone.facilityId, ids.B);
  await newPhone.changeTo(ids.A); // where the next tests begin
});

test('errors have the class that the app expects', async () => {
  const local = { strategy: 'local', email: 'caregiver@example.org', password };
  for (const [data, className] of [
    [{ ...local, email: 'nobody@example.org' }, 'email-not-found-error'],
    [{ ...local, email: 'noor@example.org' }, 'email-not-found-error'], // invited, no account yet
    [{ ...local, password: 'x' }, 'invalid-password-error'],
  ] as const)
    await assert.rejects(signIn(data), { className, code: 400 });

  const [caregiver, admin, manager] = await server.signedIn('caregiver', 'admin', 'medications');
  await assert.rejects(caregiver!.create('rooms', { identifier: '9' }), { className: 'forbidden', code: 403 });
  await assert.rejects(manager!.changeTo(ids.B), { code: 403 });
  const [room] = (await admin!.find('rooms')).data;
  await assert.rejects(admin!.remove('rooms', room.id), { message: 'Foreign Key Violation', code: 409 });

  const [alex] = (await caregiver!.find('facility-users', { firstName: 'Alex' })).data;
  const inHerName = { notes: 'Slept well', recordedBy: alex.id };
  await assert.rejects(caregiver!.create('shift-notes', inHerName), { code: 403 });
  const note = await manager!.create('shift-notes', inHerName);
  // The caregiver sends the whole note back, with Alex still in recordedBy. An unchanged value
  // doesn't count as writing in somebody else's name, otherwise the caregiver couldn't correct
  // such a note.
  assert.equal((await caregiver!.patch('shift-notes', note.id, { ...note, notes: 'Slept' })).recordedBy, alex.id);
});

test('what no client of ours sends is refused, and tells nothing', async () => {
  const [admin] = await server.signedIn('admin');
  const visitor = server.connect();
  // Plain JavaScript objects inherit 'constructor' and '__proto__', so a lookup by name could find
  // something there although no such service exists. The errors must carry no stack.
  for (const call of [visitor.find('constructor'), visitor.find('__proto__'), visitor.find('rooms', { $extras: null })])
    await assert.rejects(call, ({ code, stack }) => [401, 404].includes(code) && !stack);

  const [resident] = (await admin!.find('residents')).data;
  for (const firstName of [['Harold'], { $ne: null }])
    await assert.rejects(admin!.patch('residents', resident.id, { firstName }), { code: 400 });
});

test('changed permissions apply immediately to signed-in users', async () => {
  const [admin, caregiver] = await server.signedIn('admin', 'caregiver');
  const { facilityUser, facilitySettings, permissions } = await caregiver!.signIn('caregiver');
  assert.ok(permissions.includes('facility.settings.view') && !permissions.includes('facility.settings.update'));
  // Replaces the whole set of roles: names are looked up to get ids, and roles that aren't named
  // are gone afterwards.
  const setRoles = async (...names: string[]) => {
    const roles = (await admin!.find('roles', { name: { $in: names } })).data.map((role: any) => role.id);
    await admin!.patch('facility-users', facilityUser.id, {}, { $actions: [{ updateRoles: { roleIds: roles } }] });
  };
  await setRoles('On site only');
  await assert.rejects(caregiver!.create('shift-notes', { notes: 'Hello' }), { code: 403 });

  const { code, jsonValue } = facilitySettings.find((one: any) => one.code === 'general.location.geofence');
  const fence = (enabledOn: string | null) =>
    admin!.patch('facility-settings', null, { jsonValue: { enabledOn } }, { code });
  await fence(new Date().toISOString());
  const from = (latitude?: number) => {
    const location = latitude && { latitude, longitude: jsonValue.point.longitude };
    return caregiver!.get('initialization', null, { $extras: { geolocation: { location } } });
  };
  // 34.06 lies 0.009 degrees north of the accepted 34.051, which is about a kilometre.
  for (const place of [undefined, 34.06]) await assert.rejects(from(place), { className: 'geofence-violation-error' });
  await from(34.051);
  // The request after the new diet runs on the caregiver's connection, so its answer gives an
  // earlier event time to arrive without a fixed pause. It also puts the caregiver back on the
  // premises, which is why the loop below reports a bad place again before it listens.
  const hears = async (name: string) => {
    caregiver!.heard.length = 0;
    await admin!.create('diets', { name });
    await from(34.051);
    return caregiver!.events('diets').length > 0;
  };
  assert.equal(await hears('Here'), true);
  for (const place of [undefined, 34.06]) {
    await assert.rejects(from(place));
    assert.equal(await hears('Elsewhere'), false, 'no live events away from the premises');
  }
  assert.equal((await caregiver!.signIn('caregiver')).geofenceEnforced, true, 'signing in works anywhere');
  // Adding the caregiver role lifts the restriction, although 'On site only' is still there, so no
  // position is needed.
  await setRoles('On site only', 'Caregiver');
  await from(undefined);
  await fence(null);

  // Quitting takes effect on the open connection, with 401 as if nobody were signed in. The status
  // is set back because later tests sign in as the caregiver.
  await admin!.patch('facility-users', facilityUser.id, { employmentStatus: 'quit' });
  await assert.rejects(caregiver!.find('residents'), { code: 401 });
  await admin!.patch('facility-users', facilityUser.id, { employmentStatus: 'active' });
});

test('devices for push notifications are remembered, until somebody else logs in there', async () => {
  const client = server.connect();
  const { user } = await client.signIn('medications');
  const tell = (action: string, deviceId: string) =>
    client.patch('users', user.id, {}, { $actions: [{ [action]: { fcmToken: 't' } }], $extras: { deviceId } });
  // After each step the list is compared as a whole. Registering 'new' twice leaves one entry, and
  // the order is that of registering.
  for (const [action, phone, known] of [
    ['registerFcmToken', 'old', ['old']],
    ['registerFcmToken', 'new', ['old', 'new']],
    ['registerFcmToken', 'new', ['old', 'new']],
    ['unregisterFcmToken', 'old', ['new']],
  ] as const) {
    await tell(action, phone);
    const { fcmDevices } = (await client.signIn('medications')).user;
    assert.deepEqual(
      fcmDevices,
      known.map((deviceId) => ({ deviceId })),
    );
  }
  // a new password silences a lost phone, but not the one on which it was set
  await tell('registerFcmToken', 'lost');
  // Setting the same password again counts as a new one, so 'lost' goes while 'new', the device of
  // this request, stays. Later tests can still sign in.
  const query = { $actions: [{ passwordChange: { currentPassword: password, newPassword: password } }] };
  await client.create('auth-management', {}, { ...query, $extras: { deviceId: 'new' } });
  assert.deepEqual((await client.signIn('medications')).user.fcmDevices, [{ deviceId: 'new' }]);
  // a colleague uses the phone now; the session before them has expired and ended nothing
  const colleague = { strategy: 'local', email: 'caregiver@example.org', password };
  await server.connect().create('authentication', colleague, { $extras: { deviceId: 'new' } });
  assert.deepEqual((await client.signIn('medications')).user.fcmDevices, []);
});

test('only the newest link for a forgotten password works, once, and until the password changes', async (context) => {
  const client = server.connect();
  // The clock stands still unless later() moves it, so the first two requests for a link fall
  // within one minute however slow the run is.
  context.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const later = () => context.mock.timers.setTime(Date.now() + 61_000);
  await assert.rejects(manage(client, { sendResetPwd: { email: 'no@example.org' } }), { message: 'User not found.' });
  // Returns the token of the newest reset email. If the request sends no email, that is the token
  // from before, which the comparison below relies on.
  const ask = async () => {
    await manage(client, { sendResetPwd: { email: 'medications@example.org' } });
    return (await newestLink('reset-password')).get('token');
  };
  const onPhone = (password: string) => {
    const data = { strategy: 'local', email: 'medications@example.org', password };
    return client.create('authentication', data, { $extras: { deviceId: 'own phone' } });
  };
  await onPhone(password);
  // Ten wrong passwords would make the next attempt wait. Resetting the password has to lift that,
  // as the sign-in with 'Another-1' shows.
  for (let tries = 0; tries < 10; tries++) await assert.rejects(onPhone('forgotten'), { code: 400 });
  const old = await ask();
  assert.equal(await ask(), old, 'a second request within a minute sends nothing, and leaves the first link alone');
  later();
  const token = await ask();
  assert.match(token!, /^[\da-f]{8}\.[\w-]{1,100}$/);
  for (const resetToken of [old, 'nonsense', token!.slice(0, -1), null])
    await assert.rejects(manage(client, { validateResetToken: { resetToken } }), { className: 'not-found' });
  // Looking at a token doesn't use it up, nor does a new password that is refused as too simple.
  // The first successful reset does.
  await manage(client, { validateResetToken: { resetToken: token } });
  await assert.rejects(manage(client, { resetPwdLong: { token, newPassword: 'too-simple' } }), { code: 400 });
  await manage(client, { resetPwdLong: { token, newPassword: 'Another-1' } });
  const again = manage(client, { resetPwdLong: { token, newPassword: 'Another-2' } });
  await assert.rejects(again, { className: 'not-found' });

  await onPhone('Another-1'); // without a wait for the wrong ones before
  await client.create('authentication', {
    strategy: 'local',
    email: 'Medications@example.org ',
    password: 'Another-1',
  });
  // The administrator's address goes along to show that it doesn't decide whose password changes:
  // 'Another-1' is the medication manager's, and so is the account that signs in at the end.
  const change = (currentPassword: string) =>
    manage(client, { passwordChange: { currentPassword, newPassword: password, email: 'admin@example.org' } });
  await assert.rejects(change('wrong'), { code: 400 });
  later();
  const resetToken = await ask();
  await change('Another-1');
  await assert.rejects(manage(client, { validateResetToken: { resetToken } }), { className: 'not-found' });
  await client.signIn('medications');
});

test('a session ends on time, also on a connection that asks for nothing, and however often it is renewed', async () => {
  // 3 / 3600 hours are three seconds. The shared server can't be used, since its sessions last for
  // hours.
  const short = await startServer({ SESSION_HOURS: String(3 / 3600) });
  try {
    const client = short.connect();
    const { accessToken } = await client.signIn('caregiver');
    // Listening starts before the renewals, so that the disconnect can't be missed. Nothing is
    // sent while waiting: the server has to close the connection by itself.
    const closed = new Promise((resolve) => client.socket.once('disconnect', resolve));
    const renewed = await client.create('authentication', { strategy: 'jwt', accessToken });
    const { accessToken: elsewhere } = await client.changeTo(ids.B);
    await closed;
    for (const token of [accessToken, renewed.accessToken, elsewhere]) {
      const again = short.connect().create('authentication', { strategy: 'jwt', accessToken: token });
      await assert.rejects(again, { code: 401 });
    }
    await client.signIn('caregiver');
    await client.find('residents');
  } finally {
    await short.stop();
  }
});

test('an expired invitation can be sent again and accepted', async (context) => {
  const client = server.connect();
  const link = await newestLink();
  const status = (signupToken: unknown) => manage(client, { validateSignupToken: { signupToken } });
  assert.deepEqual(await status('nonsense'), { status: 'Invalid' });
  const [admin] = await server.signedIn('admin');
  const person = { firstName: 'Lee', lastName: 'Marlow', email: 'Lee@example.org' };
  const invite = { $actions: [{ sendInviteEmail: true }] };
  assert.equal((await admin!.create('facility-users', person, invite)).isPendingSignup, true);
  await assert.rejects(admin!.create('facility-users', person), { code: 409 }, 'one address, one person');
  assert.notEqual(link.get('token'), (await newestLink()).get('token'));

  const signup = await newestLink();
  const signupToken = signup.get('token');
  const facilityId = signup.get('facilityId');
  assert.deepEqual(await status(signupToken), { status: 'Valid', user: { firstName: 'Lee', lastName: 'Marlow' } });
  context.mock.timers.enable({ apis: ['Date'], now: Date.now() + 15 * 24 * 3_600_000 });
  assert.deepEqual(await status(signupToken), { status: 'Expired' });
  await manage(client, { requestNewInvitation: { signupToken, facilityId } });
  // Back to the real time. The new invitation was made on the moved clock and is accepted on this
  // one.
  context.mock.timers.reset();

  const fresh = (await newestLink()).get('token');
  // Being replaced counts for more than being old: the former token was 'Expired' a moment ago and
  // is now as invalid as nonsense.
  assert.deepEqual(await status(signupToken), { status: 'Invalid' });
  const complete = { signupToken: fresh, facilityId, firstName: 'Leonie', lastName: 'Marlow', password: 'Welcome-1' };
  await assert.rejects(manage(client, { completeSignup: { ...complete, lastName: ' ' } }), { code: 400 });
  const login = await manage(client, { completeSignup: complete });
  assert.deepEqual([login.facilityUser.firstName, login.facilityUser.isPendingSignup], ['Leonie', false]);
  assert.equal((await client.find('rooms')).total, 8, 'signed in on this connection');
});

test('after a lost connection, the client signs in with its token and receives events again', async () => {
  const client = server.connect();
  const { accessToken } = await client.signIn('admin');
  // The listener is there before the connection is cut, otherwise a quick return could be missed
  // and this would wait forever.
  const cut = async () => {
    const back = new Promise((resolve) => client.socket.once('reconnect', resolve));
    await post('/test/cut');
    await back;
  };
  await cut();
  await assert.rejects(client.find('rooms'), { code: 401 });
  await client.create('authentication', { strategy: 'jwt', accessToken });
  await client.create('diets', { name: 'Gluten free' });
  assert.equal((await client.hears('diets created')).name, 'Gluten free');

  await post('/test/expire');
  assert.ok(await client.find('rooms'), 'who is connected notices nothing');
  await cut();
  await assert.rejects(client.create('authentication', { strategy: 'jwt', accessToken }), { code: 401 });
  await client.signIn('admin');
});

test('test switches simulate slow, outdated and expired states', async () => {
  const client = server.connect();
  await client.signIn('admin');
  await post('/test/delay?ms=150&path=rooms');
  const spent = async (path: string) => {
    const from = performance.now();
    await client.find(path);
    return performance.now() - from;
  };
  const slow = await spent('rooms');
  const quick = await spent('diets');
  // A timer can end a fraction of a millisecond early on this clock, hence 149 and not 150. The
  // quick call is compared with the slow one, as a fixed limit might fail on a busy machine.
  assert.ok(slow >= 149 && quick < slow, `${slow} and ${quick} ms`);
  await post('/test/delay?ms=0');

  const updates = () => client.get('app-updates', null);
  assert.deepEqual(await updates(), { type: 'no-update' });
  await post('/test/app-updates?type=maintenance&title=Back%20soon');
  assert.deepEqual(await updates(), { type: 'maintenance', title: 'Back soon' });
  await post('/test/app-updates');

  await post('/test/outdated?on=yes');
  await assert.rejects(client.find('rooms'), { className: 'app-out-of-date-error', code: 400 });
  await post('/test/outdated?on=no');
  await client.find('rooms');
});

test('a new DEMO_PASSWORD replaces the default one in existing accounts', async () => {
  // The database gets a directory of its own, because both starts must use the same file, and
  // whatever lies beside it can then be removed with it.
  const DATABASE = join(mkdtempSync(join(tmpdir(), 'data-')), 'server.sqlite');
  await (await startServer({ DATABASE })).stop();
  const opened = await startServer({ DATABASE, DEMO_PASSWORD: 'Only-ours-1' });
  const client = opened.connect();
  await assert.rejects(client.signIn('admin'), { className: 'invalid-password-error' });
  await client.create('authentication', { strategy: 'local', email: 'admin@example.org', password: 'Only-ours-1' });
  assert.equal((await client.find('residents')).total, 12, 'everything else is as it was');
  await opened.stop();
  rmSync(dirname(DATABASE), { recursive: true });
});

test('unsafe settings are refused at the start', () => {
  assert.throws(() => settingsFrom({ HOST: '0.0.0.0' }), /DEMO_PASSWORD/);
  assert.equal(settingsFrom({ HOST: '0.0.0.0', DEMO_PASSWORD: 'Only-ours-1' }).host, '0.0.0.0');
  assert.equal(settingsFrom({}).sessionHours, 16);
  for (const SESSION_HOURS of ['0', 'forever', '1000'])
    assert.throws(() => settingsFrom({ SESSION_HOURS }), /SESSION_HOURS/);
  // A space begins a second entry in the same value, here a quoted keyword after an address. The
  // error has to name it.
  assert.throws(() => settingsFrom({ OUTSIDE: "https://ok.example.org 'unsafe-eval'" }), /unsafe-eval/);
});
