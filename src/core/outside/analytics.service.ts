import { inject, Injectable, InjectionToken } from '@angular/core';
import { v4 as uuid } from 'uuid';
import { appInfo } from '../device/app-info';
import { Later } from '../logging/later';
import { logger } from '../logging/logger';
import { settings } from '../settings';
import type { AnalyticsClient, Properties } from './clients';
import { outline } from './outline';

interface AnalyticsUser {
  id: string;
}

export const ANALYTICS_CLIENT = new InjectionToken<() => Promise<AnalyticsClient>>('analytics client', {
  factory: () => () => import('./mixpanel').then(({ connect }) => connect()),
});

/** Texts that properties may have. All others could name a resident, a medication or a note, and are masked. */
const WORDS = new Set([
  'all',
  'time',
  'resident',
  'No query',
  'Dashboard Routine Medications',
  'Resident Medication Tasks',
]);
const DATE_OR_TIME = /^(\d{4}-\d\d-\d\d)?T?(\d\d?:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d| [AP]M)?)?$/;
/** Properties that describe the app itself: URLs lose what was searched for, errors what they quote. */
const OWN = new Map([
  ...['route', 'source', 'title', 'url'].map((name) => [name, 'url'] as const),
  ...['error', 'errorStack'].map((name) => [name, 'stack'] as const),
]);

function contentOf(name: string, value: unknown) {
  if (typeof value === 'string')
    return WORDS.has(value) || DATE_OR_TIME.test(value) ? value : outline(value, OWN.get(name));
  return value && typeof value === 'object' ? outline(value) : value;
}
const contentsOf = (properties: Properties): Properties =>
  Object.fromEntries(Object.entries(properties).map(([name, value]) => [name, contentOf(name, value)]));

/** Reports to the analytics service which parts of the app are used. Without a key in the settings it does nothing. */
@Injectable({ providedIn: 'root' })
export class AnalyticsService {
  private readonly client = settings.analyticsToken ? new Later(inject(ANALYTICS_CLIENT)) : undefined;

  identify({ id }: AnalyticsUser) {
    this.client?.do((client) => client.identify(id));
  }

  /** Adds properties to every later event. */
  registerSuperProperties(properties: Properties) {
    const plain = logger.transform(contentsOf(properties)) as Properties;
    this.client?.do((client) => client.registerSuperProperties(plain));
  }

  track(eventName: string, properties: Properties = {}) {
    if (!this.client) return;
    const own = { eventName, eventId: uuid(), appInfo };
    const event = logger.transform({ ...contentsOf(properties), ...own }) as Properties;
    logger.debug(`Analytics event: ${eventName}`, event, { noConsole: true });
    this.client.do((client) => client.track(eventName, event));
  }

  /** Forgets the user and the properties of all events. */
  reset() {
    this.client?.do((client) => client.reset());
  }
}
