/*
 * Checks the version text and the build time that `describeBuild` returns. Each case lays its own
 * values over `staging`, so only the properties it names differ.
 */
import { describeBuild } from './version-marker';

const staging = { version: '4.2.0', buildNumber: '412', platform: 'web', environment: 'staging', production: false };

it.each([
  [{}, 'Verimo v4.2.0 (412, web, staging)'],
  [{ platform: undefined }, 'Verimo v4.2.0 (412, staging)'],
  [{ platform: 'ios', environment: 'production', production: true }, 'Verimo v4.2.0 (412, ios)'],
])('names the build %j', (build, text) => expect(describeBuild({ ...staging, ...build }).versionString).toBe(text));

it('tells when it was built, but not to those who use the finished version', () => {
  const buildTimestamp = '2026-03-12T08:14:09.000Z';
  // The text depends on locale and time zone, so only year and minutes are matched: 08:14 UTC
  // becomes 09:14 one hour further east.
  expect(describeBuild({ ...staging, buildTimestamp }).buildTimestamp).toMatch(/26.*:14/);
  expect(describeBuild({ ...staging, buildTimestamp, production: true }).buildTimestamp).toBe('');
});
