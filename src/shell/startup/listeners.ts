import { Injector } from '@angular/core';
import { Router } from '@angular/router';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { AppUpdateService } from '../../core/device/app-update.service';
import { logger } from '../../core/logging/logger';
import { GeolocationService } from '../location/geolocation.service';
import { pathOfLink } from './app-links';

/** Listeners for the whole app, whichever page is open. */
export async function listen(injector: Injector) {
  injector.get(GeolocationService).initialize();
  void injector.get(AppUpdateService).init();

  const phone = injector.get(PhoneBridge);
  if (phone.platform === 'web') return;
  const { App } = await phone.app();
  await App.addListener('appUrlOpen', ({ url }) => {
    const path = pathOfLink(url);
    logger.info('Opened by a link', { leadsTo: path });
    if (path) void injector.get(Router).navigateByUrl(path);
  });
  const { PushNotifications } = await import('../notifications/push-notifications');
  await injector.get(PushNotifications).listen();
}
