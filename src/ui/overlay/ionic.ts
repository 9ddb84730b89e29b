import { APP_INITIALIZER, inject, makeEnvironmentProviders, provideEnvironmentInitializer } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';

/** Ionic itself does not ask what the user has set on the device. */
const likesItStill = () => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/** Ionic does so a frame too late: until then, both pages could be read out, found and tapped. */
const hideLeftPage = ({ target }: Event) => (target as Element).classList.add('ion-page-hidden');

/**
 * Ionic is half of what the sign-in page would load, and that page does without. So it starts with the first overlay or
 * the first page that needs it, and has to be started by hand: Angular runs app initialisers only with the app.
 */
export const provideIonic = () =>
  makeEnvironmentProviders([
    // without `useSetInputAPI`, signal inputs of components in modals fail
    provideIonicAngular({ mode: 'md', useSetInputAPI: true, animated: !likesItStill() }),
    provideEnvironmentInitializer(() => document.addEventListener('ionViewDidLeave', hideLeftPage, true)),
    provideEnvironmentInitializer(() => inject(APP_INITIALIZER).forEach((start) => start())),
  ]);
