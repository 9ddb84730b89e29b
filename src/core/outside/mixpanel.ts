// without the session recorder that the full package contains
import mixpanel from 'mixpanel-browser/dist/mixpanel-core.cjs';
import { settings } from '../settings';
import type { AnalyticsClient } from './clients';

export function connect(): AnalyticsClient {
  mixpanel.init(settings.analyticsToken, {
    persistence: 'localStorage',
    // these would be sent unmasked, with the tokens of reset and sign-up links
    property_blacklist: ['$current_url', '$referrer'],
    save_referrer: false,
  });
  return {
    identify: (id) => void mixpanel.identify(id),
    registerSuperProperties: (properties) => mixpanel.register(properties),
    // the service takes `time` for the moment of the event, which it knows itself
    track: (eventName, { time, ...others }) => void mixpanel.track(eventName, { ...others, timeOfDay: time }),
    reset: () => mixpanel.reset(),
  };
}
