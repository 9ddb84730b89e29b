/*
 * Checks the two pure functions behind the violation page with tables of inputs, without Angular
 * or a device.
 */
import { violationMessage, violationState } from './geofence-violation';

// A blocked permission outranks the position: the second row has a successful position and still
// expects 'location-disabled'.
it.each([
  ['disabled', 'error', false, 'location-denied'],
  ['disabled', 'success', true, 'location-disabled'],
  ['denied', 'success', true, 'location-denied'],
  ['granted', 'success', false, 'outside-geofence'],
  ['prompt', 'loading', false, 'location-error'],
  ['granted', 'error', true, 'location-error'],
] as const)('location services "%s", position "%s", on a phone: %s → %s', (services, position, onPhone, state) =>
  expect(violationState(services, position, onPhone)).toBe(state),
);

// The Android row has Chrome in its user agent but expects the app's own button, because onPhone
// is checked before the browser.
it.each([
  ['Mozilla/5.0 (X11) Gecko/20100101 Firefox/140.0', false, 'Click the address bar'],
  ['Mozilla/5.0 Chrome/140.0 Safari/537.36 Edge/140.0', false, 'Go to Settings > Privacy'],
  ['Mozilla/5.0 (Macintosh) Version/18.0 Safari/605.1', false, 'Go to Safari'],
  ['something else', false, 'Please check your browser settings'],
  ['Mozilla/5.0 (Linux; Android 16) Chrome/140.0', true, 'Click "App Settings" below'],
])('%s (on a phone: %s) reads "%s …"', (userAgent, onPhone, start) =>
  expect(violationMessage('location-denied', onPhone, userAgent).secondary).toContain(start),
);
