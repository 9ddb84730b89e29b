/*
 * Takes one device through a sign-in, a corrected clock and a night's sleep. The told time lives
 * in the clock's module and would leak into later tests, so it is cleared after each.
 */
import { followServer, isUnsure, now } from './clock';

afterEach(() => {
  followServer(undefined);
  vi.useRealTimers();
});

it('goes on evenly after a sign-in, although the clock of the device corrects itself', () => {
  const HOUR = 3_600_000;
  const real = Date.parse('2026-03-10T19:00:00Z');
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: real - 7 * HOUR });
  followServer(new Date(real).toISOString());
  vi.advanceTimersByTime(60_000);
  expect([now(), isUnsure()]).toEqual([real + 60_000, false]);

  vi.setSystemTime(real + 60_000);
  expect([now(), isUnsure()]).toEqual([real + 60_000, true]);
  // One second off is within the tolerance of 20 seconds, so the time keeps its course instead of
  // jumping.
  followServer(new Date(real + 61_000).toISOString());
  expect([now(), isUnsure()]).toEqual([real + 60_000, false]);

  // it slept for a night, during which its steady clock stood still
  vi.setSystemTime(real + 9 * HOUR);
  expect(isUnsure()).toBe(true);
  followServer(new Date(real + 9 * HOUR).toISOString());
  expect(now()).toBe(real + 9 * HOUR);
});
