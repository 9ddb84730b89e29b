import { inject, Injectable, InjectionToken } from '@angular/core';
import { v4 as uuid } from 'uuid';
import { appInfo } from '../device/app-info';
import { Later } from '../logging/later';
import { logger } from '../logging/logger';
import { settings } from '../settings';
import { outline } from './outline';

type Properties = Record<string, unknown>;

interface AnalyticsUser {
  id: string;
}

export interface AnalyticsClient {
  identify(id: string): void;
  registerSuperProperties(properties: Properties): void;
  track(eventName: string, properties: Properties): void;
  reset(): void;
}

export const ANALYTICS_CLIENT = new InjectionToken<() => Promise<AnalyticsClient>>('analytics client', {
  factory: () => () => import('./mixpanel').then(({ connect }) => connect()),
});

/** Properties are the caller's own words. Whatever is nested in them comes from records, forms and searches. */
const contentsOf = (value: unknown) =>
  typeof value === 'object' || /^[[{/]/.test(String(value)) ? outline(value, 'url') : value;

/** Reports to the analytics service which parts of the app are used. Without a key in the settings it does nothing. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly client = settings.analyticsToken ? new Later(inject(ANALYTICS_CLIENT)) : undefined;

  identify({ id }: AnalyticsUser) {
    this.client?.do((client) => client.identify(id));
  }

  /** Adds properties to every later event. */
  registerSuperProperties(properties: Properties) {
    const plain = logger.transform(properties) as Properties;
    this.client?.do((client) => client.registerSuperProperties(plain));
  }

  track(eventName: string, properties: Properties = {}) {
    if (!this.client) return;
    const told = Object.entries(properties).map(([name, value]) => [name, contentsOf(value)]);
    const event = logger.transform({
      ...{ ...Object.fromEntries(told), eventName, eventId: uuid(), appInfo },
    }) as Properties;
    logger.debug(`Analytics event: ${eventName}`, event, { noConsole: true });
    this.client.do((client) => client.track(eventName, event));
  }

  /** Forgets the user and the properties of all events. */
  reset() {
    this.client?.do((client) => client.reset());
  }
}
