import { APP_INITIALIZER, inject, makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';

/** Ionic doesn't check the device's setting for reduced motion. */
const likesItStill = () => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/** Ionic does so a frame too late: until then, both pages could be read out, found and tapped. */
const hideLeftPage = ({ target }: Event) => (target as Element).classList.add('ion-page-hidden');

/**
 * Provides Ionic with the first page or overlay that needs it, because it would double the size of the sign-in page. It
 * has to be started by hand: Angular runs app initializers only when the app starts.
 */
export const provideIonic = () =>
  makeEnvironmentProviders([
    // without `useSetInputAPI`, components with signal inputs fail in modals
    provideIonicAngular({ mode: 'md', useSetInputAPI: true, animated: !likesItStill() }),
    provideEnvironmentInitializer(() => document.addEventListener('ionViewDidLeave', hideLeftPage, true)),
    provideEnvironmentInitializer(() => inject(APP_INITIALIZER).forEach((start) => start())),
  ]);
