/*
 * Checks the two functions that move a schedule to a new starting time, against a fixed moment
 * that is passed in, so the outcome doesn't depend on the system clock. The first table covers a
 * schedule that goes on, hasn't begun or is over, the second a rhythm that starts anew.
 */
import { DateTime } from 'luxon';
import { firstTimeOf, restartOf } from './restart';

/**
 * A Sunday on which the clocks went forward at 2 AM: 08:00 is 16:00 UTC on the day before, but
 * 15:00 UTC from this day on.
 */
const now = DateTime.fromISO('2024-03-10T13:00', { zone: 'America/Los_Angeles' });
/**
 * Reads a text as local time in the zone of `now` and turns it into a UTC text, because `toBe`
 * compares the results character by character.
 */
const at = (text: string) => DateTime.fromISO(text, { zone: now.zone }).toUTC().toISO();

// 100 days lie beyond the first look ahead of 8 days, so that case needs the second, of 400. "From
// this evening on" starts at 08:00, before `now`, but its first time is 20:00, so nothing of it is
// over yet.
it.each([
  ['daily, from a year ago', { dtstart: '2023-03-10T08:00' }, '2024-03-11T08:00'],
  ['today at noon and in the evening', { dtstart: '2024-03-10T00:00', times: ['20:00', '12:00'] }, '2024-03-10T20:00'],
  ['every third day', { dtstart: '2024-03-07T08:00', frequencyTypeId: 'interval', dayInterval: 3 }, '2024-03-13T08:00'],
  [
    'every 100 days',
    { dtstart: '2024-03-10T08:00', frequencyTypeId: 'interval', dayInterval: 100 },
    '2024-06-18T08:00',
  ],
  ['from this evening on', { dtstart: '2024-03-10T08:00', times: ['20:00'] }, undefined],
  ['from tomorrow on', { dtstart: '2024-03-11T08:00' }, undefined],
  ['over', { dtstart: '2024-03-01T08:00', until: '2024-03-10T12:00' }, null],
])('a schedule goes on with its next time: %s', (_, { times = ['08:00'], until, ...more }: any, next) => {
  const schedule = { frequencyTypeId: 'daily', ...more, times: times.map((time: string) => ({ time })) };
  const found = restartOf({ ...schedule, dtstart: at(more.dtstart), until: until && at(until) }, now);
  // `undefined` and `null` pass through unconverted, which keeps "not begun" and "none left"
  // apart.
  expect(found).toBe(next && at(next));
});

// The intervals of 2 and 30 are set to 1 for the search, so the next Wednesday, Sunday or day
// counts. This Sunday's 08:00 has passed at 13:00, which leaves the 17th.
it.each([
  ['every second Wednesday', { frequencyTypeId: 'weekdays', we: true, weekInterval: 2 }, '2024-03-13T08:00'],
  ['every second Sunday, which is today', { frequencyTypeId: 'weekdays', su: true, interval: 2 }, '2024-03-17T08:00'],
  ['every 30 days', { frequencyTypeId: 'interval', dayInterval: 30 }, '2024-03-11T08:00'],
])('a new rhythm begins with its first time after a moment: %s', (_, schedule, first) =>
  expect(firstTimeOf({ ...schedule, times: [{ time: '08:00' }] }, now)).toBe(at(first)),
);
