/*
 * Checks that stored texts become typed values, that changes reach the storage, and that a storage
 * which fails costs only the saving. `start` fills local storage and then creates the service,
 * because in a browser the constructor reads at once; on a phone, values can be read only after
 * `load`. Storage events made by hand play the part of another tab. Before each test, local
 * storage is emptied, the calls of `reload` are forgotten and the logger gets a new sink.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LoggerConfig } from '../logging/config';
import { Sink } from '../logging/testing/sink';
import { DeviceSettings } from './device-settings';
import { PhoneBridge } from './phone-bridge';
import { RELOAD_PAGE } from './reload-page';

/**
 * The middle part carries the claims, from which the service derives the session; the other two
 * parts are the same in every token here.
 */
const tokenOf = (claims: object) => `e30.${btoa(JSON.stringify(claims))}.c2ln`;
const reload = vi.fn();

function start(stored: Record<string, string> = {}, platform: Partial<PhoneBridge> = { platform: 'web' }) {
  // Must come before `inject`: the constructor reads local storage once, and a browser sends
  // storage events only to other tabs.
  for (const [name, text] of Object.entries(stored)) localStorage.setItem(`verimo.${name}`, text);
  TestBed.configureTestingModule({
    providers: [
      { provide: RELOAD_PAGE, useValue: reload },
      { provide: PhoneBridge, useValue: platform },
    ],
  });
  return TestBed.inject(DeviceSettings);
}

/** Browsers notify the other tabs like this. */
const changeElsewhere = (key: string | null, newValue: string | null) =>
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }));

/**
 * Copied before any test runs, so that `afterEach` can write the properties back to the shared
 * object.
 */
const saved = { ...LoggerConfig };
let sink: Sink;
beforeEach(() => {
  localStorage.clear();
  reload.mockClear();
  LoggerConfig.configure({ transports: [(sink = new Sink())] });
});
afterEach(() => void Object.assign(LoggerConfig, saved));

describe('in a browser', () => {
  it('has its defaults, and reads what was stored', () => {
    expect(start().get('DASHBOARD_PRNS_SHOWCOMPLETED')).toBe(true);
    // The service lives as long as the test module, so a second start needs a new one. The reset
    // also destroys the first instance, which removes its storage listener.
    TestBed.resetTestingModule();
    localStorage.setItem('elsewhere', 'stays');
    const device = start({
      MAIN_MENU_COLLAPSED: 'true',
      DASHBOARD_PRNS_SHOWCOMPLETED: 'false',
      LAST_USED_EMAIL: 'ann@example.org',
      EMAILS_ON_THIS_DEVICE: '["a@b.org", " a@b.org ", "c@d.org"]',
      FILTERS__MEDICATION_ORDERS_LIST_PAGE: '{broken',
      REMOVED_LAST_YEAR: '1',
    });
    expect(device.get('MAIN_MENU_COLLAPSED')).toBe(true);
    expect(device.get('DASHBOARD_PRNS_SHOWCOMPLETED')).toBe(false);
    expect(device.get('LAST_USED_EMAIL')).toBe('ann@example.org');
    // Items are trimmed before duplicates are dropped, so three entries become two.
    expect(device.get('EMAILS_ON_THIS_DEVICE')).toEqual(['a@b.org', 'c@d.org']);
    // Text that is no JSON stays a string, and a string is no object, so the filters fall back to
    // `{}`.
    expect(device.get('FILTERS__MEDICATION_ORDERS_LIST_PAGE')).toEqual({});
    expect(Object.keys(localStorage)).not.toContain('verimo.REMOVED_LAST_YEAR');
    expect(localStorage.getItem('elsewhere')).toBe('stays');
  });

  it('takes no list that is none', () => {
    // The number 7 spoils the whole list: it is refused, not filtered down to its valid item.
    expect(start({ EMAILS_ON_THIS_DEVICE: '["a@b.org", 7]' }).get('EMAILS_ON_THIS_DEVICE')).toEqual([]);
    expect(sink.entries[0]!.message).toBe('Parsed json is not an array of strings');
  });

  it('keeps what is set for the next start, and forgets what is set to null', () => {
    const device = start();
    device.set('LAST_USED_EMAIL', 'ann@example.org');
    device.set('ACCESS_TOKEN', '123');
    device.set('ACCESS_TOKEN', null);
    TestBed.resetTestingModule();
    const next = start();
    expect(next.get('LAST_USED_EMAIL')).toBe('ann@example.org');
    expect(next.get('ACCESS_TOKEN')).toBeNull();
    expect(Object.keys(localStorage)).not.toContain('verimo.ACCESS_TOKEN');
  });

  it('works with a storage that is full or forbidden', () => {
    const forbid = () => {
      throw new DOMException('no', 'SecurityError');
    };
    // `setItem` is replaced on the prototype, where `localStorage` finds it. `Object.keys` throws
    // only once, because other code needs it too.
    const spies = [
      vi.spyOn(Storage.prototype, 'setItem').mockImplementation(forbid),
      vi.spyOn(Object, 'keys').mockImplementationOnce(forbid),
    ];
    const device = start();
    device.set('MAIN_MENU_COLLAPSED', true);
    // `set` changes the signal before it tries to save, so the value holds until the app is
    // closed.
    expect(device.get('MAIN_MENU_COLLAPSED')).toBe(true);
    expect(sink.last.message).toBe('Failed to save setting value');
    spies.forEach((spy) => spy.mockRestore());
  });

  it('follows another tab', () => {
    const device = start({ MAIN_MENU_COLLAPSED: 'false' });
    const width = computed(() => (device.get('MAIN_MENU_COLLAPSED') ? 'narrow' : 'wide'));
    expect(width()).toBe('wide');
    changeElsewhere('verimo.MAIN_MENU_COLLAPSED', 'true');
    expect(width()).toBe('narrow');
    changeElsewhere('verimo.MAIN_MENU_COLLAPSED', null);
    changeElsewhere('other.MAIN_MENU_COLLAPSED', 'true');
    // Every object inherits `toString`, so a lookup that isn't limited to the table's own names
    // would take it for a setting.
    changeElsewhere('verimo.toString', 'true');
    // Browsers send a null key when another tab clears the whole storage; `follow` ignores it.
    changeElsewhere(null, null);
    expect(width()).toBe('wide');
    expect(reload).not.toHaveBeenCalled();
  });

  const ann = { sub: 'ann', facilityId: 'f1' };
  // The last column tells whether the page must reload. A different `iat` makes a new token but
  // not a new session, which consists of `sub` and `facilityId` only.
  it.each<[string, object | null, object | null, boolean]>([
    ['has signed in again', { ...ann, iat: 1 }, { ...ann, iat: 2 }, false],
    ['has signed out', ann, null, true],
    ['has switched the facility', ann, { ...ann, facilityId: 'f2' }, true],
    ['has another user', ann, { ...ann, sub: 'bob' }, true],
    ['has signed in while this one shows a public page', null, ann, false],
  ])('when another tab %s', (_what, here, there, reloads) => {
    const device = start(here ? { ACCESS_TOKEN: JSON.stringify(tokenOf(here)) } : {});
    changeElsewhere('verimo.ACCESS_TOKEN', there && JSON.stringify(tokenOf(there)));
    expect(reload).toHaveBeenCalledTimes(reloads ? 1 : 0);
    // The new token is taken in every case, even just before a reload.
    expect(device.get('ACCESS_TOKEN')).toBe(there && tokenOf(there));
  });
});

describe('on a phone', () => {
  // Shared by the tests of this block and never emptied, so the token saved by the first is still
  // there in the second.
  const stored = new Map<string, string>();
  const Preferences = {
    keys: async () => ({ keys: [...stored.keys()] }),
    get: async ({ key }: { key: string }) => ({ value: stored.get(key) ?? null }),
    set: async ({ key, value }: { key: string; value: string }) => void stored.set(key, value),
    remove: async ({ key }: { key: string }) => void stored.delete(key),
  };
  const phone = { platform: 'ios', preferences: async () => ({ Preferences }) } as unknown as PhoneBridge;

  it('reads nothing before it is loaded, and saves to the preferences', async () => {
    stored.set('MAIN_MENU_COLLAPSED', 'true').set('REMOVED_LAST_YEAR', '1');
    const device = start({}, phone);
    expect(() => device.get('MAIN_MENU_COLLAPSED')).toThrow('Settings values not loaded yet.');
    await device.load();
    expect(device.get('MAIN_MENU_COLLAPSED')).toBe(true);
    device.set('ACCESS_TOKEN', 'first');
    // Neither change is awaited. Saves are chained in the order of the calls, so "second" is
    // written last.
    device.set('ACCESS_TOKEN', 'second');
    device.set('MAIN_MENU_COLLAPSED', null);
    await device.commitChanges();
    // Loading has removed the unknown key. Names have no prefix here, and texts are saved as JSON,
    // hence the inner quotes.
    expect([...stored]).toEqual([['ACCESS_TOKEN', '"second"']]);
    expect(localStorage).toHaveLength(0);
  });

  it('goes on when it can neither read nor save', async () => {
    const device = start({}, phone);
    vi.spyOn(Preferences, 'keys').mockRejectedValueOnce(new Error('locked'));
    await device.load();
    // Loading ends as ready even after an error, so `get` returns the default instead of throwing.
    expect(device.get('ACCESS_TOKEN')).toBeNull();
    vi.spyOn(Preferences, 'set').mockRejectedValueOnce(new Error('full'));
    device.set('LAST_USED_EMAIL', 'a@b.org');
    device.set('VIEWS__ROUTINE_MEDICATIONS__GROUP_BY', 'resident');
    await device.commitChanges();
    expect(device.get('LAST_USED_EMAIL')).toBe('a@b.org');
    // The failed save before this one is caught within its own step, so the chain goes on to the
    // next.
    expect(stored.get('VIEWS__ROUTINE_MEDICATIONS__GROUP_BY')).toBe('"resident"');
  });
});
