import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { LoggerConfig } from '../logging/config';
import { Sink } from '../logging/testing/sink';
import { AppUpdate, AppUpdateServer, AppUpdateUi, UpdateAlert } from './app-update';
import { AppUpdateService } from './app-update.service';
import { OFFLINE_CACHE } from './offline-cache';
import { PhoneBridge } from './phone-bridge';
import { isNewer } from './phone-updates';
import { RELOAD_PAGE } from './reload-page';

const reload = vi.fn();
const announce = vi.fn();
const unblock = vi.fn();
const block = vi.fn(() => unblock);
/**
 * The logger's configuration is one object for all importers. This copy of its values is written
 * back into it after each test.
 */
const saved = { ...LoggerConfig };
let sink: Sink;
let alerts: (UpdateAlert & { close(): void })[];

beforeEach(() => {
  // Only `Date` is faked. `setTimeout` stays real, or `settled` would never resolve.
  vi.useFakeTimers({ now: new Date('2024-03-05T12:00:00Z'), toFake: ['Date'] });
  reload.mockClear();
  announce.mockClear();
  alerts = [];
  sink = new Sink();
  LoggerConfig.configure({ transports: [sink] });
  TestBed.configureTestingModule({
    providers: [
      { provide: RELOAD_PAGE, useValue: reload },
      {
        provide: AppUpdateUi,
        useValue: {
          announce,
          block,
          reload,
          // The promise stays pending until `close` is called, like an alert that nobody has
          // answered. Meanwhile the service counts it as displayed and drops others.
          showUpdateAlert: (alert: UpdateAlert) => new Promise<void>((close) => alerts.push({ ...alert, close })),
        },
      },
    ],
  });
});
afterEach(() => {
  vi.useRealTimers();
  Object.assign(LoggerConfig, saved);
});

/**
 * Takes the newest alert and returns what the button's handler returns. A missing button throws;
 * one without a handler, such as the service's own `Later`, does nothing.
 */
const press = (text: string) =>
  alerts
    .at(-1)!
    .buttons.find((button) => button.text === text)!
    .handler?.();
/**
 * A timer fires after the promise callbacks already queued, so chains of mocked answers have run
 * by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

describe('in a browser', () => {
  it('offers a new version in the menu, and opens nothing over the page', async () => {
    const versionUpdates = new Subject();
    const worker = { isEnabled: true, versionUpdates, unrecoverable: new Subject() };
    TestBed.overrideProvider(OFFLINE_CACHE, { useValue: worker });
    const updates = TestBed.inject(AppUpdateService);
    await updates.init();
    // Neither event is `VERSION_READY`, so `updateReady` stays null and `reloadApp` finds nothing
    // to install.
    for (const type of ['NO_NEW_VERSION_DETECTED', 'VERSION_DETECTED']) versionUpdates.next({ type });
    await updates.reloadApp();
    expect([updates.updateReady(), announce.mock.calls.length, reload.mock.calls.length]).toEqual([null, 0, 0]);
    // The second event finds `updateReady` at `web` already, so the announcement is not repeated.
    for (const type of ['VERSION_READY', 'VERSION_READY']) versionUpdates.next({ type });
    expect([updates.updateReady(), announce.mock.calls.length, alerts]).toEqual(['web', 1, []]);
    await updates.reloadApp();
    expect(reload).toHaveBeenCalledOnce();
  });
});

it('looks for a new version every half hour while a tab stays open', async () => {
  // Now `setInterval` has to be faked too, and before `init` starts its timer.
  vi.useFakeTimers();
  const checkForUpdate = vi.fn(async () => false);
  const worker = { isEnabled: true, versionUpdates: new Subject(), unrecoverable: new Subject(), checkForUpdate };
  TestBed.overrideProvider(OFFLINE_CACHE, { useValue: worker });
  await TestBed.inject(AppUpdateService).init();
  // The timer fires after 30 and 60 minutes, and next after 90: two checks in 61 minutes.
  vi.advanceTimersByTime(61 * 60_000);
  expect(checkForUpdate).toHaveBeenCalledTimes(2);
});

it('fetches the new version before it offers a reload to a tab that the server refuses', async () => {
  // Without a controller, `replaceOutdated` would skip the check and offer the reload at once.
  vi.stubGlobal('navigator', { serviceWorker: { controller: {} } });
  let fetched = () => {};
  const checkForUpdate = vi.fn(() => new Promise<void>((resolve) => (fetched = resolve)));
  TestBed.overrideProvider(OFFLINE_CACHE, { useValue: { isEnabled: true, checkForUpdate } });
  const updates = TestBed.inject(AppUpdateService);
  // The first call sets `isReplacing` before it waits for anything, so the other two return
  // immediately.
  for (let refused = 0; refused < 3; refused++) void updates.replaceOutdated();
  await settled();
  expect(alerts).toEqual([]);
  fetched();
  await settled();
  expect(alerts.map(({ title }) => title)).toEqual(['Update Available']);
  expect(checkForUpdate).toHaveBeenCalledOnce();
  press('Reload');
  expect(reload).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});

describe('on a phone', () => {
  let answer: AppUpdate;
  let changeState: (state: { isActive: boolean }) => void;
  // Reads `answer` at each call, so a test can change the server's mind between two checks.
  const check = vi.fn(async () => answer);
  // `getAppUpdateInfo` hands out this same object. Tests set `updateAvailability` on it before
  // they start the service.
  const store = {
    updateAvailability: 1,
    currentVersionCode: '9',
    availableVersionCode: '10',
    immediateUpdateAllowed: true,
  };
  const AppUpdatePlugin = {
    getAppUpdateInfo: vi.fn(async () => store),
    openAppStore: vi.fn(async () => undefined),
    performImmediateUpdate: vi.fn(async () => undefined),
  };
  const LiveUpdate = {
    ready: vi.fn(async () => undefined),
    getBlockedBundles: vi.fn(async () => ({ bundleIds: ['1.0.9'] })),
    getDownloadedBundles: vi.fn(async () => ({ bundleIds: ['1.0.0'] })),
    downloadBundle: vi.fn(async () => undefined),
    setNextBundle: vi.fn<(next: { bundleId: string }) => Promise<void>>(async () => undefined),
    reload: vi.fn(async () => undefined),
  };
  const phone = {
    platform: 'android',
    app: async () => ({ App: { addListener: async (_: string, listener: any) => (changeState = listener) } }),
    appUpdate: async () => ({ AppUpdate: AppUpdatePlugin }),
    liveUpdate: async () => ({ LiveUpdate }),
  };

  beforeEach(() => {
    // Forgets the calls but keeps the implementations. `block` and `unblock` are cleared here
    // only.
    vi.clearAllMocks();
    answer = { type: 'no-update' };
    store.updateAvailability = 1;
    TestBed.overrideProvider(PhoneBridge, { useValue: phone });
    TestBed.overrideProvider(AppUpdateServer, { useValue: { check } });
  });

  // `init` is not awaited, because an alert that can't be closed may keep it pending. `isStarted`
  // is a function so that it tells the current state, not the one at the return.
  async function start() {
    const updates = TestBed.inject(AppUpdateService);
    let isStarted = false;
    void updates.init().then(() => (isStarted = true));
    // `init` imports the phone's code first, which may take longer than one turn of `settled`.
    await expect.poll(() => AppUpdatePlugin.getAppUpdateInfo).toHaveBeenCalled();
    await settled();
    return { updates, isStarted: () => isStarted };
  }

  it('checks when it comes to the front, at most once a minute', async () => {
    const { isStarted } = await start();
    expect(isStarted()).toBe(true);
    // The start checks once. After it the clock stands at 30, 59 and 60 seconds, and the third
    // return checks again; from there 59 is too early and 60 is enough. That makes three checks.
    for (const seconds of [30, 29, 1, 59, 1]) {
      vi.setSystemTime(Date.now() + seconds * 1000);
      changeState({ isActive: true });
      await settled();
    }
    expect(check).toHaveBeenCalledTimes(3);
    expect(alerts).toEqual([]);
  });

  it('blocks the app during a maintenance, and lets go on with what was typed after it', async () => {
    answer = { type: 'maintenance', title: 'Back soon', message: 'We are at work.' };
    await start();
    const returns = async () => {
      changeState({ isActive: false });
      vi.setSystemTime(Date.now() + 60_000);
      changeState({ isActive: true });
      await settled();
    };
    await returns();
    // A failed check doesn't tell that the maintenance is over, so the app has to stay blocked.
    check.mockRejectedValueOnce({ className: 'timeout' });
    await returns();
    // Three checks have run by now, two of them answered with the maintenance, yet the app was
    // blocked just once.
    expect(block.mock.calls).toEqual([['Back soon', 'We are at work.']]);
    expect(unblock).not.toHaveBeenCalled();
    answer = { type: 'no-update' };
    await returns();
    expect(unblock).toHaveBeenCalledOnce();
    expect(reload).not.toHaveBeenCalled();
  });

  it("shows the server's alert before that of the store", async () => {
    answer = { type: 'native', title: 'Too old', message: 'Please update.' };
    // Now both the store and the server have something to say, and only the server's alert may be
    // in the list.
    store.updateAvailability = 2;
    await start();
    expect(alerts).toMatchObject([{ title: 'Too old', allowDismiss: false }]);
    expect(press('Update')).toBe(false);
    await settled();
    expect(AppUpdatePlugin.openAppStore).toHaveBeenCalledOnce();
  });

  it('updates in place where the store allows it, now or later', async () => {
    store.updateAvailability = 2;
    const { updates } = await start();
    expect(alerts[0]!.message).toBe('A new version of the app is available from the Play Store.');
    press('Later');
    expect(updates.updateReady()).toBe('native');
    // `updateReady` is `native`, so this goes to `updateFromStore`. The store's answer allows an
    // immediate update, which is expected here.
    await updates.reloadApp();
    expect(AppUpdatePlugin.performImmediateUpdate).toHaveBeenCalledOnce();
  });

  it('installs new scripts for the next start, returns to earlier ones, and skips those that failed to start', async () => {
    answer = { type: 'live-update', version: '1.1.0', url: 'https://example.org/1.1.0.zip' };
    await start();
    expect(LiveUpdate.downloadBundle).toHaveBeenCalledWith({ bundleId: '1.1.0', url: answer.url });
    expect(LiveUpdate.setNextBundle).toHaveBeenCalledWith({ bundleId: '1.1.0' });
    // Vitest numbers the calls of all mocks in one sequence, so the two orders can be compared.
    expect(LiveUpdate.ready.mock.invocationCallOrder[0]).toBeLessThan(check.mock.invocationCallOrder[0]!);
    // `1.0.0` is among the downloaded bundles and is set without a download. `1.0.9` is among the
    // blocked ones and is passed over, so `1.0.0` remains the last one set.
    for (const version of ['1.0.0', '1.0.9']) {
      answer = { type: 'live-update', version, url: `https://example.org/${version}.zip` };
      vi.setSystemTime(Date.now() + 60_000);
      changeState({ isActive: true });
      await settled();
    }
    expect(check).toHaveBeenCalledTimes(3);
    expect(LiveUpdate.downloadBundle).toHaveBeenCalledOnce();
    expect(LiveUpdate.setNextBundle.mock.lastCall).toEqual([{ bundleId: '1.0.0' }]);
    expect(LiveUpdate.reload).not.toHaveBeenCalled();
    expect(alerts).toEqual([]);
  });

  // The second value is the level of the first log entry; undefined means that nothing was logged.
  it.each([
    [{ message: 'Failed to bind to the service' }, undefined],
    [{ className: 'timeout' }, 'warn'],
    [new Error('broken'), 'error'],
  ])('goes on after the failure %o', async (failure, level) => {
    check.mockRejectedValueOnce(failure);
    const { isStarted } = await start();
    expect(isStarted()).toBe(true);
    expect(sink.entries[0]?.level).toBe(level);
  });
});

// Parts compare as numbers, from the left: 10 beats 9, though as text `1.10.0` sorts before
// `1.9.9`. A missing part counts as 0, so `1.2` equals `1.2.0` and is not newer.
it.each([
  ['1.10.0', '1.9.9', true],
  ['1.2', '1.2.0', false],
  ['45', '44', true],
  ['1.2.3', '2.0.0', false],
])('%s is newer than %s: %s', (version, than, expected) => expect(isNewer(version, than)).toBe(expected));
