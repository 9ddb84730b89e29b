import { inject, Injectable, Injector, signal } from '@angular/core';
import { SwUpdate, VersionEvent } from '@angular/service-worker';
import { logger } from '../logging/logger';
import { PhoneBridge } from './phone-bridge';
import { RELOAD_PAGE } from './reload-page';
import { AppUpdateUi, UpdateAlert } from './app-update';

/**
 * Offers new versions to the user. In a browser the service worker fetches them, on a phone the server or the store.
 */
@Injectable({ providedIn: 'root' })
export class AppUpdateService {
  /** The update that the user postponed. The menu offers it until the app restarts. */
  readonly updateReady = signal<'web' | 'native' | null>(null);

  private readonly injector = inject(Injector);
  private readonly phone = inject(PhoneBridge);
  private readonly reloadPage = inject(RELOAD_PAGE);
  private readonly worker = inject(SwUpdate, { optional: true });
  private alertIsDisplayed = false;

  /** On a phone, this resolves after the first check, so an alert that can't be closed also blocks the start. */
  async init() {
    if (this.phone.platform !== 'web') return (await this.phoneUpdates()).start();
    if (!this.worker?.isEnabled) return;
    this.worker.versionUpdates.subscribe((event) => this.handleVersion(event));
    this.worker.unrecoverable.subscribe((event) => {
      logger.error('Service worker unrecoverable error', event);
      const message = `An error occurred that Verimo cannot recover from:\n${event.reason}\n\nPlease reload the page.`;
      const buttons = [{ text: 'Reload', handler: this.reloadPage }];
      void this.presentAlert({ title: 'App error', message, buttons, allowDismiss: false });
    });
  }

  /** Checks now instead of waiting for the service worker's own check. */
  async checkServiceWorkerUpdate() {
    try {
      if (!(await this.worker?.checkForUpdate())) return;
      logger.info('Service worker update checked and found update');
      await this.handleServiceWorkerUpdate();
    } catch (error) {
      logger.error('Failed to check for updates', { error });
    }
  }

  /** Installs the update that was postponed. */
  async reloadApp() {
    if (this.updateReady() === 'web') this.reloadPage();
    if (this.updateReady() === 'native') await (await this.phoneUpdates()).updateFromStore();
  }

  /** Shows one alert at a time: while one is open, others are dropped. */
  async presentAlert({ buttons, ...alert }: UpdateAlert) {
    if (this.alertIsDisplayed) return;
    this.alertIsDisplayed = true;
    const dismiss = { text: buttons.length ? 'Later' : 'Got it!', role: 'cancel' as const };
    try {
      await this.injector
        .get(AppUpdateUi)
        .showUpdateAlert({ ...alert, buttons: alert.allowDismiss ? [...buttons, dismiss] : buttons });
    } finally {
      this.alertIsDisplayed = false;
    }
  }

  private handleVersion(event: VersionEvent) {
    if (event.type === 'VERSION_INSTALLATION_FAILED') logger.warn('Service worker update failed', event);
    if (event.type !== 'VERSION_DETECTED' && event.type !== 'VERSION_READY') return;
    logger.info('Service worker update detected', event);
    if (event.type === 'VERSION_READY') void this.handleServiceWorkerUpdate();
    else
      void this.injector.get(AppUpdateUi).showUpdateAlert({
        title: 'Downloading Update',
        message: "A new version of the app is being downloaded. We'll let you know when it's ready to install.",
        buttons: [{ text: 'Ok', role: 'cancel' }],
        allowDismiss: true,
      });
  }

  private handleServiceWorkerUpdate() {
    return this.presentAlert({
      title: 'Update available',
      message: 'A new version of the app was downloaded. Reload the app to apply the update.',
      buttons: [
        { text: 'Reload', handler: this.reloadPage },
        { text: 'Later', role: 'cancel', handler: () => this.updateReady.set('web') },
      ],
      allowDismiss: false,
    });
  }

  private async phoneUpdates() {
    const { PhoneUpdates } = await import('./phone-updates');
    return this.injector.get(PhoneUpdates);
  }
}
