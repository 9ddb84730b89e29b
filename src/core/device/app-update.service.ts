import { DestroyRef, inject, Injectable, Injector, signal } from '@angular/core';
import type { VersionEvent } from '@angular/service-worker';
import { logger } from '../logging/logger';
import { PhoneBridge } from './phone-bridge';
import { AppUpdateUi, UpdateAlert } from './app-update';
import { OFFLINE_CACHE } from './offline-cache';

const HALF_HOUR = 30 * 60_000;

/**
 * Offers new versions to the user. In a browser the service worker fetches them, on a phone the server or the store.
 */
@Injectable({ providedIn: 'root' })
export class AppUpdateService {
  /** An update that is ready or was postponed. The menu offers it until the app restarts. */
  readonly updateReady = signal<'web' | 'native' | null>(null);

  private readonly injector = inject(Injector);
  private readonly phone = inject(PhoneBridge);
  private readonly worker = inject(OFFLINE_CACHE);
  private alertIsDisplayed = false;
  private isReplacing = false;

  /** On a phone, this resolves after the first check, so an alert that can't be closed also blocks the start. */
  async init() {
    if (this.phone.platform !== 'web') return (await this.phoneUpdates()).start();
    if (!this.worker.isEnabled) return;
    // a tab can stay open for a whole shift, and by itself the worker looks only when a page loads
    const timer = setInterval(() => void this.checkServiceWorkerUpdate(), HALF_HOUR);
    this.injector.get(DestroyRef).onDestroy(() => clearInterval(timer));
    this.worker.versionUpdates.subscribe((event) => this.handleVersion(event));
    this.worker.unrecoverable.subscribe((event) => {
      logger.error('Service worker unrecoverable error', event);
      const message = `An error occurred that Verimo cannot recover from:\n${event.reason}\n\nPlease reload the page.`;
      const buttons = [{ text: 'Reload', handler: () => this.ui().reload() }];
      void this.presentAlert({ title: 'App error', message, buttons, allowDismiss: true });
    });
  }

  /** Checks now instead of waiting for the service worker's own check. */
  async checkServiceWorkerUpdate() {
    try {
      if (this.worker.isEnabled) await this.worker.checkForUpdate();
    } catch (error) {
      logger.error('Failed to check for updates', { error });
    }
  }

  /** The server refuses this version. The new one is fetched first: until then, a reload would bring the old one again. */
  async replaceOutdated() {
    if (this.isReplacing) return;
    this.isReplacing = true;
    const isWeb = this.phone.platform === 'web';
    // without a worker in charge of this page, a reload asks the server itself, and the check would never end
    if (isWeb && navigator.serviceWorker?.controller) await this.checkServiceWorkerUpdate();
    const how = isWeb
      ? 'Please reload the app to update to the new version.'
      : 'Please close the app, and reopen it to reload the new version.';
    await this.presentAlert({
      title: 'Update Available',
      message: `A new version of the app is available.\n\n${how}`,
      buttons: isWeb ? [{ text: 'Reload', handler: () => this.ui().reload() }] : [],
      allowDismiss: true,
    }).finally(() => (this.isReplacing = false));
  }

  /** Installs the update that the menu offers. */
  async reloadApp() {
    if (this.updateReady() === 'web') await this.ui().reload();
    if (this.updateReady() === 'native') await (await this.phoneUpdates()).updateFromStore();
  }

  /** Shows one alert at a time: while one is open, others are dropped. */
  async presentAlert({ buttons, ...alert }: UpdateAlert) {
    if (this.alertIsDisplayed) return;
    this.alertIsDisplayed = true;
    const dismiss = { text: buttons.length ? 'Later' : 'Got it!', role: 'cancel' as const };
    try {
      await this.ui().showUpdateAlert({ ...alert, buttons: alert.allowDismiss ? [...buttons, dismiss] : buttons });
    } finally {
      this.alertIsDisplayed = false;
    }
  }

  /** The user may be in the middle of a form, so nothing opens over it. */
  private handleVersion(event: VersionEvent) {
    if (event.type === 'VERSION_INSTALLATION_FAILED') logger.warn('Service worker update failed', event);
    if (event.type !== 'VERSION_READY') return;
    logger.info('Service worker update ready', event);
    if (this.updateReady() !== 'web')
      void this.ui().announce('A new version is ready. To use it, choose "Update Available" in the menu.');
    this.updateReady.set('web');
  }

  private ui() {
    return this.injector.get(AppUpdateUi);
  }

  private async phoneUpdates() {
    const { PhoneUpdates } = await import('./phone-updates');
    return this.injector.get(PhoneUpdates);
  }
}
