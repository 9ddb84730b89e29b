/*
 * Pins down dose spacing with UTC times on one day: the wait after the newest dose, then the
 * nearest dose around a time entered later.
 */
import { isTooSoon, nextAfter, tooCloseTo } from './as-needed-limits';

const given = (...times: string[]) => times.map((time) => ({ givenAt: `2024-03-10T${time}Z` }));
const at = (time: string) => Date.parse(`2024-03-10T${time}Z`);
const every = (doseIntervalHours: number | null) => ({ doseIntervalHours, maxDose: null, maxDosePeriodHours: null });

it.each([
  ['11:59:00', 4, true],
  ['12:00:00', 4, true],
  ['12:00:01', 4, false],
  ['08:00:01', null, false],
  ['08:00:01', 0, false],
])('after a dose at 8:00, one at %s with %s hours between is too soon: %s', (now, hours, expected) => {
  // Newest first, because nextAfter reads only the first entry; reversed, four hours would count
  // from 2:00 and end at 6:00.
  const earlier = given('08:00:00', '02:00:00');
  expect(isTooSoon(earlier, every(hours), at(now))).toBe(expected);
  expect(nextAfter(earlier, every(hours))).toBe(hours ? at('12:00:00') : undefined);
  expect(isTooSoon([], every(hours), at(now))).toBe(false);
});

it.each([
  ['soon after it', '09:00:00', '08:00:20'],
  ['before a later one', '05:30:00', '08:00:20'],
  ['a few seconds less', '12:00:00', undefined],
  ['far from all', '23:30:00', undefined],
])('finds the dose that a time typed later is too close to: %s', (_, time, expected) => {
  const earlier = given('18:00:00', '08:00:20');
  // Four hours less the tolerated minute is 3:59:00, so 12:00:00, which is 3:59:40 after 8:00:20,
  // finds nothing.
  expect(tooCloseTo(earlier, every(4), `2024-03-10T${time}Z`)?.givenAt).toBe(expected && `2024-03-10T${expected}Z`);
});
