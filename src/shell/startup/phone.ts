import type { PhoneBridge } from '../../core/device/phone-bridge';

/** Replaces the phone's own splash screen with ours. */
export async function startOnPhone(phone: PhoneBridge) {
  const { SplashScreen } = await phone.splashScreen();
  await SplashScreen.hide();
}
