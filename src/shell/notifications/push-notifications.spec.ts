/*
 * Runs the push service against a fake phone, router and login, with a real user reducer and a
 * fake server. The start function builds them, signs a user in if asked, and only then lets the
 * service listen. Tests then tap a message, call the service or log in again, and compare the
 * navigation and the requests that follow.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { appInfo } from '../../core/device/app-info';
import { DeviceSettings } from '../../core/device/device-settings';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { AuthenticationService } from '../../data/session/authentication.service';
import { AuthenticationActions, LoginData, userFeature } from '../../data/session/user.state';
import { selectUserProfile } from '../../store/session/user-profile';
import { PushNotifications } from './push-notifications';

/** A phone with a signed-in user at facility "here", or without one. */
async function start({ isSignedIn = true, receive = 'granted', user = {} } = {}) {
  const steps: string[] = [];
  const listeners: Record<string, (event: unknown) => void> = {};
  const push = {
    // Keeps one listener for each event name, so that a test can play the phone and fire the event
    // itself.
    addListener: async (event: string, listener: () => void) => void (listeners[event] = listener),
    checkPermissions: async () => ({ receive }),
    requestPermissions: async () => ({ receive: 'granted' }),
    // Answers at once through the registration listener, so the service must be listening before
    // anything registers.
    register: async () => listeners['registration']!({ value: 'token' }),
  };
  // The list must exist from the start, because the service searches and filters it without a
  // check. No token is kept yet, so unregistering would send nothing.
  const kept = new Map<string, unknown>([['PUSH_DECLINED_BY', []]]);
  const providers: [object, object][] = [
    [PhoneBridge, { platform: 'ios', pushNotifications: async () => ({ PushNotifications: push }) }],
    [
      DeviceSettings,
      { get: (name: string) => kept.get(name), set: (name: string, value: unknown) => kept.set(name, value) },
    ],
    [Router, { navigateByUrl: async (url: string) => void steps.push(`go to ${url}`) }],
    [
      AuthenticationService,
      {
        resume: async () => isSignedIn,
        // Resolves to undefined, like the fake router. The service takes only false for a page
        // that did not open, so both lead to a read request.
        switchToFacility: async (to: { facilityId: string; url: string }) =>
          void steps.push(`switch to ${to.facilityId}, ${to.url}`),
      },
    ],
  ];
  // TestBed refuses overrides once something has been injected, so this has to come before the
  // store starts.
  for (const [token, useValue] of providers) TestBed.overrideProvider(token, { useValue });
  const { read, server, store } = startStore();
  store.addReducer('user', userFeature.reducer);
  const logIn = (more: object) => {
    const loginData = { user: { id: 'u1', ...more }, facilityUser: { id: 'f1', facilityId: 'here' }, permissions: [] };
    store.dispatch(AuthenticationActions.loginSuccess({ loginData: loginData as unknown as LoginData }));
    // Runs the effects that wait for the new user, among them the one that registers a missed
    // phone.
    TestBed.tick();
    return settled();
  };
  // Not awaited, but the login is dispatched before the first pause, so the service finds the user
  // when it is created.
  if (isSignedIn) void logIn(user);
  const service = TestBed.inject(PushNotifications);
  await service.listen();
  const tap = async (data: object) => {
    listeners['pushNotificationActionPerformed']!({ notification: { data } });
    await settled();
    // Navigation is listed ahead of requests, whichever came first. Absent parts of a request are
    // left out, which keeps the expected lists short.
    return [...steps, ...server.calls.map(({ method, path, id, data }) => [method, path, id, data].filter(Boolean))];
  };
  return { kept, logIn, read, server, service, tap };
}

const read = ['patch', 'notifications', 'n1', { status: 'read' }];
// The user here has not asked for push messages, so no registration request gets into the lists.
// In the last case the empty url replaces "/care", and the service stops before it navigates or
// marks anything as read.
it.each([
  ['of this facility', {}, { facilityId: 'here' }, ['go to /care', read]],
  ['of another facility', {}, { facilityId: 'there' }, ['switch to there, /care', read]],
  ['while nobody is signed in', { isSignedIn: false }, { facilityId: 'here' }, ['go to /login']],
  ['that leads nowhere', {}, { facilityId: 'here', url: '' }, []],
])('a tapped message %s', async (_, phone, data, steps) => {
  const { tap } = await start(phone);
  expect(await tap({ id: 'n1', url: '/care', ...data })).toEqual(steps);
});

it('a phone asks for the permission once, tells the server its token, and takes it back', async () => {
  const { kept, read, server, service } = await start({ receive: 'prompt' });
  const devices = () => read(selectUserProfile)!.fcmDevices?.map(({ deviceId }) => deviceId);
  // The order matters: the second step can only take back the token that the first one left on the
  // phone.
  for (const [step, action, held, registered] of [
    ['register', 'registerFcmToken', 'token', [appInfo.deviceId]],
    ['unregister', 'unregisterFcmToken', null, []],
  ] as const) {
    // Unregistering ends only after the answer given below, so waiting for it here would never
    // finish.
    void service[step]();
    await settled();
    expect(server.last).toMatchObject({
      path: 'users',
      id: 'u1',
      params: { query: { $actions: [{ [action]: { fcmToken: 'token' } }] } },
    });
    // The reply is empty, so the changed list of devices can only come from the service itself.
    await server.last.answer({});
    expect([kept.get('FCM_TOKEN'), devices()]).toEqual([held, registered]);
  }
});

it('a login turns messages on again for who wants them on this phone', async () => {
  const { logIn, server, service } = await start();
  const wanted = { receivePushNotifications: true, fcmDevices: [] };
  // The calls add up over the three logins: the first user wants no messages, the second already
  // has this phone in the list, and only the third leads to a request.
  for (const [user, calls] of [
    [{ ...wanted, receivePushNotifications: false }, 0],
    [{ ...wanted, fcmDevices: [{ deviceId: appInfo.deviceId }] }, 0],
    [wanted, 1],
  ] as const) {
    await logIn(user);
    expect(server.calls).toHaveLength(calls);
  }
  await server.last.answer({});
  // This is the second request, and it also notes on the phone that this user declined.
  const declined = service.unregister();
  await server.last.answer({});
  await declined;
  await logIn({ id: 'colleague' });
  // The profile again asks for messages and lists no phone, but the noted refusal keeps the count
  // at 2.
  await logIn(wanted);
  expect(server.calls).toHaveLength(2);
});
