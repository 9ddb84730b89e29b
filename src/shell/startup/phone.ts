import type { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';

/** Earlier versions registered the offline cache on phones, too, where it hides every update. */
async function removeOfflineCache() {
  const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? [];
  await Promise.all(registrations.map((registration) => registration.unregister()));
}

/** Replaces the phone's own splash screen with ours. */
export async function startOnPhone(phone: PhoneBridge) {
  void removeOfflineCache().catch((error) => logger.warn('The offline cache was not removed', { error }));
  const { SplashScreen } = await phone.splashScreen();
  await SplashScreen.hide();
}
