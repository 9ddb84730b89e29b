import type { PhoneBridge } from '../../core/device/phone-bridge';

/** The picture that the phone shows while it opens the app makes room for our own. */
export async function startOnPhone(phone: PhoneBridge) {
  const { SplashScreen } = await phone.splashScreen();
  await SplashScreen.hide();
}
