/*
 * Runs the client against a local server and checks that sessions, writes and live events survive
 * a bad connection. The tests cut the line or slow a path down through the server's /test/ routes,
 * or move the device's clocks, and then look at the client's signals and at what the server has
 * saved. A second user from colleague() makes changes or tries a token from outside the app. Each
 * test starts a server and an app of its own and resets TestBed at the end, which destroys the
 * client and closes its socket.
 */
import { TestBed } from '@angular/core/testing';
import { DeviceSettings } from '../../core/device/device-settings';
import { entitySelectors } from '../entities/slice';
import { AuthenticationService } from '../session/authentication.service';
import { AppActions } from '../session/user.state';
import { colleague, startApp, startLocalServer } from '../testing/local-server';
import { ApiClientService } from './api-client.service';

it('a change of facility that meets a broken line, or is refused, signs nobody out', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'caregiver@example.org');
  const client = TestBed.inject(ApiClientService);
  const rooms = () => client.service('rooms').find() as Promise<{ data: { facilityId: string }[] }>;
  const facilities = (await client.service('facilities').find()) as { data?: { id: string }[] };
  const [{ facilityId: here }] = (await rooms()).data as [{ facilityId: string }];
  const other = facilities.data!.find(({ id }) => id !== here)!.id;
  // These credentials have neither a strategy nor a token. So the call waits until the session has
  // been resumed on the new connection, and its failure leaves the stored token alone.
  const switchTo = (facilityId: string) =>
    client.authenticate({ description: 'authenticateFacilityChange', facilityId });

  await fetch(`${server.address}/test/cut`, { method: 'POST' });
  await expect.poll(() => client.online()).toBe(false);
  // Sent while the line is down, it has 4 seconds to find a connection before it fails with code
  // 503.
  expect((await switchTo(other)).facilityUser.facilityId).toBe(other);

  await expect(switchTo('00000000-0000-4000-8000-000000000000')).rejects.toMatchObject({ code: 403 });
  expect(client.signedIn()).toBe(true);
  // The refused change must leave the server at the facility that was entered before it, not only
  // keep the user signed in.
  expect((await rooms()).data[0]!.facilityId).toBe(other);
  TestBed.resetTestingModule();
}, 60_000);

it('logging out ends the session on the server, wherever its token was kept', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'caregiver@example.org');
  const accessToken = TestBed.inject(DeviceSettings).get('ACCESS_TOKEN');
  const other = await colleague(server.address, 'admin@example.org');
  const resume = () => other.call('create', 'authentication', { strategy: 'jwt', accessToken });
  // The token has to work before the logout, or the 401 below would prove nothing.
  await resume();
  await TestBed.inject(AuthenticationService).logout({ stay: true });
  await expect(resume()).rejects.toMatchObject({ code: 401 });
  other.leave();
  TestBed.resetTestingModule();
}, 60_000);

it('a device that has slept with nobody signed in connects anew once', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'caregiver@example.org');
  const client = TestBed.inject(ApiClientService);
  await client.leave();
  const wakeUp = () => document.dispatchEvent(new Event('visibilitychange'));
  // The path is one of those that need no session, so this is answered with nobody signed in. Its
  // reply also shows that the line is ready, and checkClock() ignores a line that isn't.
  const isReady = () => client.service('app-updates').get(null);
  await isReady();
  // Only Date jumps, by one hour. performance.now() and the timers go on as usual, so the pause
  // between two checks looks short and isUnsure() has to notice the jump.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  onTestFinished(() => void vi.useRealTimers());
  wakeUp();
  expect(client.online()).toBe(false);
  await expect.poll(() => client.online()).toBe(true);
  await isReady();
  // If the clock were still in doubt after the new connection, this would take the line down
  // again, and so would each later check.
  wakeUp();
  expect(client.online()).toBe(true);

  // signing in doesn't wait for the next check
  vi.setSystemTime(Date.now() + 3_600_000);
  const signedIn = client.authenticate({ strategy: 'local', email: 'admin@example.org', password: 'Verimo-demo-1' });
  // authenticate() checks the clock before its first await, so the line is already given up when
  // it returns its promise.
  expect(client.online()).toBe(false);
  await signedIn;
  TestBed.resetTestingModule();
}, 60_000);

it('what the last session still heard at the sign-in page is not there for the next user', async () => {
  const server = await startLocalServer();
  const { store, read } = await startApp(server.address, 'medications@example.org');
  store.dispatch(AppActions.clearStore()); // as that page does
  const other = await colleague(server.address, 'admin@example.org');
  await other.call('create', 'diets', { name: 'Low sodium' });
  const diets = () => read(entitySelectors('diets').selectTotal);
  // The event has to arrive first. Otherwise the zero below could also mean that it was never
  // heard.
  await expect.poll(diets).toBe(1);

  const enter = TestBed.inject(AuthenticationService).login('caregiver@example.org', 'Verimo-demo-1');
  await expect(enter).rejects.toThrow('Cannot match any routes'); // signed in, and no page here to go to
  expect(diets()).toBe(0);
  other.leave();
  TestBed.resetTestingModule();
}, 60_000);

it('what colleagues do while a refused user gets their permissions anew is not missed', async () => {
  const server = await startLocalServer();
  const { read } = await startApp(server.address, 'medications@example.org');
  const other = await colleague(server.address, 'admin@example.org');
  const post = (path: string) => fetch(`${server.address}/test/${path}`, { method: 'POST' });
  // Keeps the renewal of the session in progress while the colleague writes.
  await post('delay?ms=10000&path=authentication');
  // The 403 makes the client renew the session before it passes the refusal on, so this promise
  // stays open until the renewal has ended.
  const refused = TestBed.inject(ApiClientService).service('roles').create({ name: 'Everything' });
  await new Promise((over) => setTimeout(over, 500));
  await other.call('create', 'diets', { name: 'Low sodium' });
  // A renewal with a token doesn't raise `entering`, so live events still reach their listeners
  // meanwhile.
  await expect.poll(() => read(entitySelectors('diets').selectTotal)).toBe(1);
  await post('delay?ms=0');
  await expect(refused).rejects.toMatchObject({ code: 403 });
  other.leave();
  TestBed.resetTestingModule();
}, 60_000);

it.each([
  ['stood still', [Date]],
  ['went on', [Date, performance]],
])(
  'a device that wakes up connects anew and asks for the time, if its steady clock %s',
  async (_, clocks) => {
    const server = await startLocalServer();
    await startApp(server.address, 'caregiver@example.org');
    const client = TestBed.inject(ApiClientService);
    // This path needs the session, so a reply means that it has been established.
    await client.service('rooms').find(); // the connection is ready
    document.dispatchEvent(new Event('visibilitychange'));
    // A check without a jump must change nothing, or the reconnect counted below could come from
    // this one.
    expect([client.online(), client.reconnects()]).toEqual([true, 0]);
    // With Date alone, isUnsure() has to find the jump. With both clocks, the pause between two
    // checks is 32,400,000 ms, far beyond the 90,000 allowed.
    for (const clock of clocks) {
      const morning = clock.now() + 9 * 3_600_000;
      vi.spyOn(clock, 'now').mockImplementation(() => morning);
    }
    onTestFinished(() => void vi.restoreAllMocks());
    document.dispatchEvent(new Event('visibilitychange'));
    // Counts only connections on which an existing session was resumed, so the user was not signed
    // out on the way.
    await expect.poll(() => client.reconnects()).toBe(1); // pages load again
    expect(client.renewal()).toBeDefined();
    TestBed.resetTestingModule();
  },
  60_000,
);

it('whatever is written is saved once, although its response was lost with the connection', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'admin@example.org');
  const diets = TestBed.inject(ApiClientService).service('diets');
  const post = (path: string) => fetch(`${server.address}/test/${path}`, { method: 'POST' });
  const withoutReply = async <Reply>(write: () => Promise<unknown>) => {
    await post('delay?ms=1000&path=diets');
    const saved = write() as Promise<Reply>;
    await new Promise((over) => setTimeout(over, 500));
    await post('cut');
    await post('delay?ms=0');
    return saved;
  };
  const { id } = await withoutReply<{ id: string }>(() => diets.create({ name: 'No grapefruit' }));
  // One record with the same id shows that the repeated call was answered with the first result
  // instead of creating a second diet.
  expect(await diets.find({ query: { name: 'No grapefruit' } })).toMatchObject({ total: 1, data: [{ id }] });
  expect(await withoutReply(() => diets.patch(id, { name: 'No citrus' }))).toMatchObject({ id, name: 'No citrus' });
  // a second removal would be refused: the record is gone
  expect(await withoutReply(() => diets.remove(id))).toMatchObject({ id });
  TestBed.resetTestingModule();
}, 60_000);

it('each permission that is withdrawn during a shift is gone from the app after the next refusal', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'caregiver@example.org');
  const client = TestBed.inject(ApiClientService);
  const admin = await colleague(server.address, 'admin@example.org');
  // Two rounds are needed because a 403 renews the session only while `wasRenewed` is false. The
  // removal of a role permission has to reset it, or the second refusal would leave the old
  // permissions in place.
  for (const [permissionId, path] of [
    ['resident.groups.view', 'resident-groups'],
    ['resident.appointments.view', 'appointments'],
  ] as const) {
    const query = { permissionId, 'role.name': 'Caregiver' };
    const { data } = (await client.service('role-permissions').find({ query })) as { data: [{ id: string }] };
    await admin.call('remove', 'role-permissions', data[0].id);
    await expect(client.service(path).find()).rejects.toMatchObject({ code: 403 });
    // No polling is needed: the refusal is passed on only after the renewal has ended.
    expect(client.renewal()?.permissions).not.toContain(permissionId);
  }
  admin.leave();
  TestBed.resetTestingModule();
}, 60_000);

it('a canceled file ends, and whether it was saved is known; other calls go on over the next connection', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'admin@example.org');
  const client = TestBed.inject(ApiClientService);
  const post = (path: string) => fetch(`${server.address}/test/${path}`, { method: 'POST' });
  const diets = client.service('diets');
  const canceled = (name: string, after: number) => {
    const cancel = new AbortController();
    // With 0 the signal is aborted before the call is made, so the call is settled without being
    // sent. Otherwise it is aborted while the server is still busy with it.
    if (after) setTimeout(() => cancel.abort(), after);
    else cancel.abort();
    return diets.create({ name }, { signal: cancel.signal, requestId: crypto.randomUUID() });
  };
  await expect(canceled('Never sent', 0)).rejects.toMatchObject({ className: 'canceled' });
  expect(await diets.find({ query: { name: 'Never sent' } })).toMatchObject({ total: 0 });

  await post('delay?ms=3000&path=diets');
  // Is on its way when the other write is canceled, so it loses its connection too and has to be
  // sent again.
  const other = diets.create({ name: 'No citrus' });
  // Canceling came too late here: the server reports the diet as saved, so the promise resolves
  // with the record instead of being rejected.
  const { id } = (await canceled('No walnuts', 500)) as { id: string };
  await post('delay?ms=0');
  await other;
  // Canceling replaces the connection without calling lost(), so the app doesn't appear offline.
  expect(client.online()).toBe(true);
  // A total of 2 means that the repeated write was saved once, and the id that the canceled one
  // returned belongs to a real record.
  expect(await diets.find({ query: { name: { $in: ['No walnuts', 'No citrus'] } } })).toMatchObject({
    total: 2,
    data: expect.arrayContaining([expect.objectContaining({ id })]),
  });
  TestBed.resetTestingModule();
}, 60_000);
