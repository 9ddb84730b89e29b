import { effect, Injector, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { AppUpdateService } from '../../core/device/app-update.service';
import { logger } from '../../core/logging/logger';
import { ApiClientService } from '../../data/server/api-client.service';
import { GeolocationService } from '../location/geolocation.service';
import { pathOfLink } from './app-links';

/** Listeners for the whole app, whichever page is open. */
export async function listen(injector: Injector) {
  injector.get(GeolocationService).initialize();
  const updates = injector.get(AppUpdateService);
  void updates.init();
  // a new version is often why the server was away, or its download was cut off
  const client = injector.get(ApiClientService);
  effect(() => void (client.online() && untracked(() => updates.checkServiceWorkerUpdate())), { injector });

  const phone = injector.get(PhoneBridge);
  if (phone.platform === 'web') return;
  const { App } = await phone.app();
  await App.addListener('backButton', ({ canGoBack }) => {
    // behind the sign-in, Ionic hears it, which takes this listener, too
    if (document.querySelector('ion-app')) return;
    if (canGoBack && location.pathname !== '/login') history.back();
    else void App.minimizeApp();
  });
  await App.addListener('appUrlOpen', ({ url }) => {
    const path = pathOfLink(url);
    logger.info('Opened by a link', { leadsTo: path });
    if (path) void injector.get(Router).navigateByUrl(path);
  });
  const { PushNotifications } = await import('../notifications/push-notifications');
  await injector.get(PushNotifications).listen();
}
