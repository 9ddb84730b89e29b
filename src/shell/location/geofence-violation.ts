/*
 * Decides why a location was not accepted and words it for the user. violationState comes first
 * and reduces permission, position and device kind to one state; violationMessage and settingsPath
 * then turn that state into texts. Nothing here keeps state or touches the device, so the results
 * depend on the arguments alone.
 */
import type { Geolocation } from '../../data/session/geolocation.state';
import type { LocationServicesState } from './geolocation.service';

export type GeofenceViolationState = 'outside-geofence' | 'location-error' | 'location-disabled' | 'location-denied';

/** Explains the server's refusal, considering the device's location settings. */
export function violationState(services: LocationServicesState, position: Geolocation['status'], onPhone: boolean) {
  // The 'location-disabled' text refers to a button that the page offers only on phones, so in a
  // browser 'disabled' is treated as 'denied' and leads to the browser instructions.
  const blocked = { disabled: onPhone ? 'location-disabled' : 'location-denied', denied: 'location-denied' } as const;
  if (services in blocked) return blocked[services as keyof typeof blocked];
  // Reached for 'granted' and 'prompt'. A position that is still 'loading' counts as an error
  // here, not as being outside.
  return position === 'success' ? 'outside-geofence' : 'location-error';
}

const needsToKnow = 'Verimo needs to know your location for certain security features to work';

export function violationMessage(state: GeofenceViolationState, onPhone: boolean, userAgent: string) {
  // The Record type makes a new state fail to compile until it has a text.
  const messages: Record<GeofenceViolationState, { primary: string; secondary: string }> = {
    'outside-geofence': {
      primary: 'You are too far from your care community.',
      secondary: 'Return to your care community and then try again.',
    },
    'location-error': {
      primary: 'Something went wrong while determining your location.',
      secondary: 'Please try again or contact Verimo support if the problem persists',
    },
    'location-disabled': {
      primary: needsToKnow,
      secondary: 'Click "Location Settings" below to enable location services on your device.',
    },
    'location-denied': {
      primary: needsToKnow,
      secondary: onPhone
        ? 'Click "App Settings" below to grant permission for Verimo to access your location.'
        : browserInstructions(userAgent),
    },
  };
  return messages[state];
}

/** The first match counts, because browsers contain each other's names in their user agents. */
const BROWSERS = {
  Firefox: 'Click the address bar (site identity button) > Permission > Location and set to Allow.',
  Chrome:
    'Go to Settings > Privacy and security > Site Settings > Permissions > Location and allow location access for this site.',
  Safari: 'Go to Safari > Preferences > Websites > Location and allow location access for this site.',
  Edge: 'Click the lock icon next to the URL in the address bar > Permissions > Location and set to Allow.',
};

/**
 * Object.entries keeps the order in which the keys are written, so moving an entry in BROWSERS can
 * change the answer: "Chrome/140.0 Safari/537.36" gets the Chrome text because Chrome stands
 * before Safari. The search is case-sensitive.
 */
const browserInstructions = (userAgent: string) =>
  Object.entries(BROWSERS).find(([name]) => userAgent.includes(name))?.[1] ??
  'Please check your browser settings to allow location access for this site.';

/** Where users find by hand what "Location Settings" and "App Settings" open. */
export function settingsPath(state: GeofenceViolationState, platform: string) {
  const isDenied = state === 'location-denied';
  // Platforms other than 'ios' get the Android wording below. On an iPhone, 'location-denied'
  // gives "Settings > Privacy & Security > Location Services > Verimo", and other states stop one
  // step earlier.
  if (platform === 'ios') return `Settings > Privacy & Security > Location Services${isDenied ? ' > Verimo' : ''}`;
  return isDenied ? 'Settings > Apps > Verimo > Permissions > Location' : 'Settings > Location';
}
