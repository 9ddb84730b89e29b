import type { AppUpdateInfo } from '@capawesome/capacitor-app-update';
import { inject, Injectable } from '@angular/core';
import { logger } from '../logging/logger';
import { PhoneBridge } from './phone-bridge';
import { AppUpdate, AppUpdateServer, AppUpdateUi, UpdateAlert } from './app-update';
import { AppUpdateService } from './app-update.service';

/** The plugin's own values, copied so that its module need not be loaded for them. */
const UPDATE_AVAILABLE = 2;
const PAUSE = 60_000;

/** Compares versions such as `1.10.2`, or plain build numbers. */
export function isNewer(version: string, than: string) {
  const [a, b] = [version, than].map((text) => text.split('.').map(Number)) as [number[], number[]];
  if ([...a, ...b].some(isNaN)) throw new Error(`Cannot compare the versions "${version}" and "${than}"`);
  const differs = [0, 1, 2].find((place) => (a[place] ?? 0) !== (b[place] ?? 0));
  return differs !== undefined && (a[differs] ?? 0) > (b[differs] ?? 0);
}

/** Looks for new versions of the phone app at its start and whenever it comes to the front. */
@Injectable({ providedIn: 'root' })
export class PhoneUpdates {
  private readonly phone = inject(PhoneBridge);
  private readonly server = inject(AppUpdateServer);
  private readonly ui = inject(AppUpdateUi);
  private readonly app = inject(AppUpdateService);
  private lastCheck = 0;
  private endMaintenance?: () => void;
  private storeInfo?: AppUpdateInfo;

  async start() {
    // before any check, because the plugin must know that this bundle works before it gets another
    await this.reportStart().catch((error) => logError('Error while reporting the start', error));
    const { App } = await this.phone.app();
    // before the first check, because some alerts never close
    await App.addListener('appStateChange', ({ isActive }) => {
      if (isActive) void this.checkForUpdates();
    });
    await this.checkForUpdates();
  }

  async checkForUpdates() {
    if (Date.now() < this.lastCheck + PAUSE) return;
    this.lastCheck = Date.now();
    const [fromServer, fromStore] = await Promise.all([
      this.checkServerUpdates().catch((error) => logError('Error while checking for server app updates', error)),
      this.checkAppStore().catch((error) => logError('Error while checking for app store updates', error)),
    ]);
    if (this.endMaintenance) return void setTimeout(() => void this.checkForUpdates(), PAUSE);
    const alert = fromServer ?? fromStore;
    if (alert) await this.app.presentAlert(alert);
  }

  /** Android can update in place if the store allows it. Everywhere else the user updates in the store. */
  async updateFromStore() {
    const { AppUpdate } = await this.phone.appUpdate();
    const inPlace = this.phone.platform === 'android' && this.storeInfo?.immediateUpdateAllowed;
    await (inPlace ? AppUpdate.performImmediateUpdate() : AppUpdate.openAppStore());
  }

  /** Without this call, the plugin takes a new bundle for broken and returns to the one of the installed app. */
  private async reportStart() {
    const { LiveUpdate } = await this.phone.liveUpdate();
    await LiveUpdate.ready();
  }

  private async checkServerUpdates(): Promise<UpdateAlert | undefined> {
    const update = await this.server.check();
    const { title = '', message = '' } = update;
    if (update.type === 'maintenance') {
      this.endMaintenance ??= this.ui.block(title, message);
      return undefined;
    }
    this.endMaintenance?.();
    this.endMaintenance = undefined;
    if (update.type === 'live-update') await this.applyLiveUpdate(update);
    if (update.type !== 'native') return undefined;
    return { title, message, buttons: [this.updateButton(() => this.openStore())], allowDismiss: false };
  }

  /** It starts with the next start of the app: a restart now would discard what the user is doing. */
  private async applyLiveUpdate({ version, url }: AppUpdate) {
    if (!version || !url) return;
    const { LiveUpdate } = await this.phone.liveUpdate();
    if ((await LiveUpdate.getBlockedBundles()).bundleIds.includes(version)) return;
    const { bundleIds } = await LiveUpdate.getDownloadedBundles();
    // fails unless the update was signed for this app: see `publicKey` in capacitor.config.ts
    if (!bundleIds.includes(version)) await LiveUpdate.downloadBundle({ bundleId: version, url });
    // even if it runs already: a later one may be waiting that the server has taken back
    await LiveUpdate.setNextBundle({ bundleId: version });
  }

  private async checkAppStore(): Promise<UpdateAlert | undefined> {
    const { AppUpdate } = await this.phone.appUpdate();
    const info = await AppUpdate.getAppUpdateInfo();
    this.storeInfo = info;
    if (info.updateAvailability !== UPDATE_AVAILABLE) return undefined;
    const isIos = this.phone.platform === 'ios';
    const [available = '', current] = isIos
      ? [info.availableVersionName, info.currentVersionName]
      : [info.availableVersionCode, info.currentVersionCode];
    if (!isNewer(available, current)) {
      logger.warn('AppUpdate found update but version is not newer', info);
      return undefined;
    }
    return {
      title: 'Update available',
      message: `A new version of the app is available from the ${isIos ? 'App Store' : 'Play Store'}.`,
      buttons: [
        this.updateButton(() => this.updateFromStore()),
        { text: 'Later', role: 'cancel', handler: () => this.app.updateReady.set('native') },
      ],
      allowDismiss: false,
    };
  }

  private async openStore() {
    const { AppUpdate } = await this.phone.appUpdate();
    await AppUpdate.openAppStore();
  }

  /** The alert stays open behind the store, in case the user returns without updating. */
  private updateButton(open: () => Promise<void>) {
    const handler = () => {
      void open().catch((error) => logError('Error while opening the app store', error));
      return false;
    };
    return { text: 'Update', handler };
  }
}

/** A phone without a store and a slow server are no faults of the app, so they are not logged as errors. */
function logError(message: string, error: { message?: string; className?: string }) {
  if ((error.message ?? error) === 'Failed to bind to the service') return;
  logger[error.className === 'timeout' ? 'warn' : 'error'](message, { error });
}
