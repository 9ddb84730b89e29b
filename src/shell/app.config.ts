import {
  ApplicationConfig,
  ErrorHandler,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import {
  provideRouter,
  RouteReuseStrategy,
  withComponentInputBinding,
  withNavigationErrorHandler,
  withRouterConfig,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { AppUpdateServer, AppUpdateUi } from '../core/device/app-update';
import { GlobalErrorHandler } from '../core/logging/error-handler';
import { RequestUi } from '../data/requests/request-ui';
import { provideRootStore } from '../data/root-store';
import { ApiClientService } from '../data/server/api-client.service';
import { ServiceClient } from '../data/server/service';
import { OverlayService } from '../ui/overlay/overlay.service';
import { APP_ROUTES } from './app.routes';
import { AppUpdateAlerts, AppUpdateRequests } from './startup/app-updates';
import { appInitializer } from './startup/app-initializer';

/** Only what the first page needs. Providers for the pages behind the sign-in belong to their own routes. */
export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: GlobalErrorHandler },
    provideRouter(
      APP_ROUTES,
      withComponentInputBinding(),
      // whoever stays after "Back" finds the pages before this one in their places
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
      withNavigationErrorHandler(({ error }) => void inject(OverlayService).notOpened(error)),
    ),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideRootStore(),
    { provide: ServiceClient, useExisting: ApiClientService },
    { provide: RequestUi, useExisting: OverlayService },
    { provide: AppUpdateUi, useExisting: AppUpdateAlerts },
    { provide: AppUpdateServer, useExisting: AppUpdateRequests },
    provideAppInitializer(appInitializer),
  ],
};
