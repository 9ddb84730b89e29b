import { inject } from '@angular/core';
import { appInfo, loadAppInfo } from '../../core/device/app-info';
import { DeviceSettings } from '../../core/device/device-settings';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';
import { setSplashText } from './splash';

/** These pages open without a session, even if a user is signed in on this device. */
const PUBLIC_PATHS = ['/signup', '/forgot-password', '/reset-password'];

/** Loads what the app needs before the first page. In a browser this never waits. */
export async function appInitializer() {
  const device = inject(DeviceSettings);
  const bridge = inject(PhoneBridge);
  setSplashText('Initializing app...');
  logger.info(`Verimo v${appInfo.version} (${appInfo.buildNumber})`);
  if (appInfo.deviceInfo.platform !== 'web') {
    const { startOnPhone } = await import('./phone');
    const unknown = (error: unknown) => logger.error('Failed to describe this phone', { error });
    await Promise.all([device.load(), loadAppInfo().catch(unknown)]);
    await startOnPhone(bridge);
  }
  if (PUBLIC_PATHS.includes(location.pathname)) device.set('ACCESS_TOKEN', null);
  // a user who is still signed in doesn't see the sign-in page
  if (location.pathname === '/login' && device.get('ACCESS_TOKEN')) history.replaceState(null, '', '/');
}
