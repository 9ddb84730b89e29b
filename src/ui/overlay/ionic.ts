import { APP_INITIALIZER, inject, makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';

/** Ionic doesn't check the device's setting for reduced motion. */
const likesItStill = () => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/**
 * Provides Ionic with the first page or overlay that needs it, because it would double the size of the sign-in page. It
 * has to be started by hand: Angular runs app initializers only when the app starts.
 */
export const provideIonic = () =>
  makeEnvironmentProviders([
    // without `useSetInputAPI`, components with signal inputs fail in modals
    provideIonicAngular({ mode: 'md', useSetInputAPI: true, animated: !likesItStill() }),
    provideEnvironmentInitializer(() => inject(APP_INITIALIZER).forEach((start) => start())),
  ]);
