import { Injectable } from '@angular/core';
import { appInfo } from './app-info';

/**
 * Loads the phone's native functions when they are first needed. Each function returns the whole module, never the
 * plugin itself: a plugin answers to every name, including `then`, so `await` on it would never end.
 */
@Injectable({ providedIn: 'root' })
export class PhoneBridge {
  readonly platform = appInfo.platform;
  readonly app = () => import('@capacitor/app');
  readonly appUpdate = () => import('@capawesome/capacitor-app-update');
  readonly camera = () => import('@capacitor/camera');
  readonly fileOpener = () => import('@capacitor-community/file-opener');
  readonly filesystem = () => import('@capacitor/filesystem');
  readonly geolocation = () => import('@capacitor/geolocation');
  readonly liveUpdate = () => import('@capawesome/capacitor-live-update');
  readonly nativeSettings = () => import('capacitor-native-settings');
  readonly preferences = () => import('@capacitor/preferences');
  readonly pushNotifications = () => import('@capacitor/push-notifications');
  readonly share = () => import('@capacitor/share');
  readonly splashScreen = () => import('@capacitor/splash-screen');
}
