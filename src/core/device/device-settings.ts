import { DestroyRef, inject, Injectable, signal, WritableSignal } from '@angular/core';
import { readJwt } from '../logging/jwt';
import { logger } from '../logging/logger';
import { PhoneBridge } from './phone-bridge';
import { RELOAD_PAGE } from './reload-page';
import { UnsavedInput } from './unsaved-input';
import { SettingName, SETTINGS, SettingValue } from './settings-table';

/** Separates our keys from those of other programs on the same origin. */
const PREFIX = 'verimo.';

const isKnown = (name: string): name is SettingName => Object.hasOwn(SETTINGS, name);

/** The session of a token. Every reconnection brings a new token for the same session. */
function sessionOf(token: string | null) {
  const claims = readJwt(token);
  return claims ? `${claims['sub']} ${claims['facilityId']}` : token;
}

/**
 * Settings that are stored on this device. In a browser they are available at once, from local storage; on a phone,
 * call `loadSettings` first. Templates and computed values follow later changes, also from other tabs.
 */
@Injectable({ providedIn: 'root' })
export class DeviceSettings {
  private readonly phone = inject(PhoneBridge);
  private readonly reloadPage = inject(RELOAD_PAGE);
  private readonly unsaved = inject(UnsavedInput);
  /**
   * Another tab now has another session, but something is still being typed here. Until that is done, this tab keeps its
   * own token, which other tabs don't see.
   */
  readonly apart = signal<false | 'user' | 'facility'>(false);
  private readonly values = Object.fromEntries(
    Object.entries(SETTINGS).map(([name, { initial }]) => [name, signal<unknown>(initial)]),
  ) as Record<SettingName, WritableSignal<unknown>>;
  private loaded = false;
  private saving = Promise.resolve();

  constructor() {
    if (this.phone.platform !== 'web') return;
    this.readBrowser();
    const follow = (event: StorageEvent) => this.follow(event);
    addEventListener('storage', follow);
    inject(DestroyRef).onDestroy(() => removeEventListener('storage', follow));
  }

  get<Name extends SettingName>(name: Name): SettingValue<Name> {
    logger.assert(this.loaded, 'Settings values not loaded yet.', { name });
    return this.values[name]() as SettingValue<Name>;
  }

  /** Applies at once and saves in the background. `null` restores the default. */
  set<Name extends SettingName>(name: Name, value: SettingValue<Name> | null) {
    this.values[name].set(value ?? SETTINGS[name].initial);
    if (name === 'ACCESS_TOKEN' && this.apart()) {
      if (!value || this.storedToken()) return;
      this.apart.set(false); // nobody else is signed in by now
    }
    const text = value === null ? null : JSON.stringify(value);
    if (this.phone.platform === 'web') this.saveInBrowser(name, text);
    else this.saving = this.saving.then(() => this.saveOnPhone(name, text));
  }

  /**
   * For a session that has expired: forgets its token in this tab only. Other tabs take a removed one for "Log Out". They hear
   * of the end from the server, and ask for the password, too.
   */
  dropToken() {
    this.values.ACCESS_TOKEN.set(null);
  }

  /** Whether a session still is the one of this device. Another tab may have ended it a moment ago. */
  isCurrent(token: string) {
    if (this.phone.platform !== 'web' || this.apart()) return sessionOf(token) === sessionOf(this.get('ACCESS_TOKEN'));
    return sessionOf(token) === sessionOf(this.storedToken());
  }

  private storedToken() {
    try {
      const text = localStorage.getItem(`${PREFIX}ACCESS_TOKEN`);
      return text === null ? null : SETTINGS.ACCESS_TOKEN.parse(text);
    } catch {
      return this.get('ACCESS_TOKEN'); // this browser keeps no settings
    }
  }

  /** Resolves when every change so far has been saved or has failed. */
  commitChanges() {
    return this.saving;
  }

  async load() {
    if (this.phone.platform === 'web') return;
    try {
      const { Preferences } = await this.phone.preferences();
      const { keys } = await Preferences.keys();
      await Promise.all(
        keys.map(async (key) => {
          if (isKnown(key)) this.take(key, (await Preferences.get({ key })).value);
          else await Preferences.remove({ key });
        }),
      );
    } catch (error) {
      logger.error('Failed to read the settings', { error });
    }
    this.ready();
  }

  private ready() {
    this.loaded = true;
    const values = Object.entries(this.values).map(([name, value]) => [name, value()]);
    logger.debug('Settings', Object.fromEntries(values));
  }

  private take(name: SettingName, text: string | null) {
    const { initial, parse } = SETTINGS[name];
    this.values[name].set(text === null ? initial : parse(text));
  }

  private readBrowser() {
    try {
      for (const key of Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))) {
        const name = key.slice(PREFIX.length);
        if (isKnown(name)) this.take(name, localStorage.getItem(key));
        else localStorage.removeItem(key);
      }
    } catch (error) {
      logger.warn('This browser keeps no settings', { error });
    }
    this.ready();
  }

  private saveInBrowser(name: SettingName, text: string | null) {
    try {
      if (text === null) localStorage.removeItem(PREFIX + name);
      else localStorage.setItem(PREFIX + name, text);
    } catch (error) {
      logger.error('Failed to save setting value', { error, name });
    }
  }

  private async saveOnPhone(key: SettingName, value: string | null) {
    try {
      const { Preferences } = await this.phone.preferences();
      await (value === null ? Preferences.remove({ key }) : Preferences.set({ key, value }));
    } catch (error) {
      logger.error('Failed to save setting value', { error, name: key });
    }
  }

  /** Follows a change that was made in another tab. */
  private follow({ key, newValue }: StorageEvent) {
    const name = key?.slice(PREFIX.length);
    if (!name || !key?.startsWith(PREFIX) || !isKnown(name)) return;
    const before = this.values.ACCESS_TOKEN() as string | null;
    const next = name === 'ACCESS_TOKEN' && newValue !== null ? SETTINGS[name].parse(newValue) : null;
    // The other tab signed out, signed in as somebody else or switched the facility, so this page is outdated. Without
    // a session there is nothing to reload, and a reload would only lose what is being typed, such as a new password.
    const isOutdated = name === 'ACCESS_TOKEN' && !!before && sessionOf(before) !== sessionOf(next);
    if (isOutdated && this.unsaved.exists())
      return this.apart.set(readJwt(before)?.['sub'] === readJwt(next)?.['sub'] ? 'facility' : 'user');
    this.take(name, newValue);
    if (isOutdated) this.reloadPage();
  }
}
