import { inject, Injectable, InjectionToken } from '@angular/core';
import { Later } from '../logging/later';
import { settings } from '../settings';
import type { ErrorReportClient, ReportedPlace, ReportedUser } from './clients';

export const ERROR_REPORT_CLIENT = new InjectionToken<() => Promise<ErrorReportClient>>('error report client', {
  factory: () => () => import('./sentry').then(({ connect }) => connect()),
});

/** Reports errors to the error service. Without a key in the settings, or during development, it does nothing. */
@Injectable({ providedIn: 'root' })
export class ErrorReports {
  private readonly client =
    settings.errorReportDsn && settings.environment !== 'develop' ? new Later(inject(ERROR_REPORT_CLIENT)) : undefined;

  constructor() {
    // loads the client even if there is no error, because it also measures pages
    this.client?.do(() => undefined);
  }

  capture(error: unknown) {
    this.client?.do((client) => client.capture(error));
  }

  identify(user: ReportedUser, place: ReportedPlace) {
    this.client?.do((client) => client.identify(user, place));
  }

  forget() {
    this.client?.do((client) => client.identify());
  }
}
