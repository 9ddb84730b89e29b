/*
 * Checks both guards against repeating something early: one compares whole days, the other hours.
 * Both derive the usual gaps from the schedules given, so the cases differ mainly in their rhythm.
 */
import { isTooClose, isTooSoon } from './too-soon';

const zone = 'America/Los_Angeles';
// a Thursday
const due = (day: number, time = '08:00') =>
  new Date(`2027-06-${String(day).padStart(2, '0')}T${time}-07:00`).toISOString();
/**
 * Wraps plain times in the objects that a schedule holds.
 */
const at = (...times: string[]) => times.map((time) => ({ time }));
const from = { dtstart: due(1, '00:00'), times: at('08:00') };
const weekly = (...days: string[]) => ({
  ...from,
  frequencyTypeId: 'weekdays',
  ...Object.fromEntries(days.map((day) => [day, true])),
});
/**
 * Starts and ends on June 11, so it yields a single time and no gap to compare with.
 */
const once = { ...from, frequencyTypeId: 'daily', dtstart: due(11, '00:00'), until: due(11, '23:59') };

// From June 10 to 11 is a gap of 1 day. Weekly times lie 7 days apart, so that is too soon; two
// schedules on alternate days are taken together and leave gaps of 1, so it is not. Twice on
// Fridays gives gaps of 0 and 7, and the 0 doesn't excuse the 1. In the evening of the 10th the
// gap itself is 0, which only another 0 can match.
it.each([
  ['once a week, now on Fridays', [weekly('fr')], 11, true],
  ['a week later', [weekly('fr')], 18, false],
  ['on Mondays, Wednesdays and Fridays', [weekly('mo', 'we', 'fr')], 11, true],
  ['every day', [{ ...from, frequencyTypeId: 'daily' }], 11, false],
  ['5 mg and 2.5 mg on alternate days', [weekly('mo', 'we', 'fr', 'su'), weekly('tu', 'th', 'sa')], 11, false],
  ['twice on one day of the week', [{ ...weekly('fr'), times: at('08:00', '20:00') }], 11, true],
  ['twice a day, in the evening', [{ ...from, frequencyTypeId: 'daily', times: at('08:00', '20:00') }], 10, false],
  ['every 90 days', [{ ...from, frequencyTypeId: 'interval', dayInterval: 90, dtstart: due(29, '00:00') }], 29, true],
  ['only once', [once], 11, true],
])('done on June 10, due again %s', (_, schedules, day, expected) =>
  expect(isTooSoon(due(10), due(day, day === 10 ? '20:00' : '08:00'), schedules, zone)).toBe(expected),
);

// 6 hours pass. Once a day, a third of the gap is about 8 hours, so that is too close. With 4
// hours as the shortest gap, the limit is 1 hour 20 minutes.
it.each([
  ['once a day', [{ ...from, frequencyTypeId: 'daily' }], true],
  ['every four hours', [{ ...from, frequencyTypeId: 'daily', times: at('02:00', '06:00', '10:00') }], false],
  ['only once', [once], false],
])('done at midnight, due again at 6 AM: %s', (_, schedules, expected) =>
  expect(isTooClose(Date.parse(due(11, '00:00')), Date.parse(due(11, '06:00')), schedules, zone)).toBe(expected),
);
