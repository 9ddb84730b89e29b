import { inject } from '@angular/core';
import { appInfo, loadAppInfo } from '../../core/device/app-info';
import { DeviceSettings } from '../../core/device/device-settings';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';
import { setSplashText } from './splash';

/** Links to these pages open without a session, even on a device where somebody is signed in. */
const PUBLIC_PATHS = ['/signup', '/forgot-password', '/reset-password'];

/** What has to be known before the first page. In a browser nothing here waits for anything. */
export async function appInitializer() {
  const device = inject(DeviceSettings);
  const bridge = inject(PhoneBridge);
  setSplashText('Initializing app...');
  logger.info(`Verimo v${appInfo.version} (${appInfo.buildNumber})`);
  if (appInfo.deviceInfo.platform !== 'web') {
    const { startOnPhone } = await import('./phone');
    await Promise.all([device.load(), loadAppInfo()]);
    await startOnPhone(bridge);
  }
  if (PUBLIC_PATHS.includes(location.pathname)) device.set('ACCESS_TOKEN', null);
  // who is still signed in on this device is not asked for a password again
  if (location.pathname === '/login' && device.get('ACCESS_TOKEN')) history.replaceState(null, '', '/');
}
