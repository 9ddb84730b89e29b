import {
  APP_INITIALIZER,
  createEnvironmentInjector,
  EnvironmentInjector,
  inject,
  InjectionToken,
  isDevMode,
} from '@angular/core';
import { provideServiceWorker, SwUpdate } from '@angular/service-worker';
import { appInfo } from './app-info';

/**
 * Keeps the app in the browser, and fetches new versions. Loaded after the first page, which doesn't need it. Angular runs
 * app initializers only when the app starts, so this one is started by hand. Tests replace it.
 */
export const OFFLINE_CACHE = new InjectionToken('offline cache', {
  factory: () => {
    const worker = provideServiceWorker('offline-cache.js', {
      // the phone app has its files on the device: a cache would go on showing those of an earlier version
      enabled: !isDevMode() && appInfo.platform === 'web',
      // it downloads the whole app, which would make the first sign-in wait
      registrationStrategy: 'registerWithDelay:30000',
    });
    const injector = createEnvironmentInjector([worker], inject(EnvironmentInjector));
    injector.runInContext(() => inject(APP_INITIALIZER).forEach((start) => start()));
    return injector.get(SwUpdate);
  },
});
