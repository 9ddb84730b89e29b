/*
 * Checks recurring schedules from three sides: the occurrences before and after a moment, the
 * rules that a record is turned into, and the description in words. One table lists expected
 * occurrences and is run on several device zones, because schedules and moments are read on the
 * facility's clock. Another test compares the shortened search with the full rule.
 */
import { Settings } from 'luxon';
import { describeSchedule } from './describe-schedule';
import { FacilityTime } from './facility-time';
import { lastOccurrenceBefore, nextOccurrenceAfter, scheduleToRules } from './recurrence';
import { RecurrenceSchedule } from './recurrence-schedule';

const ft = new FacilityTime('America/Los_Angeles');
const at = (...times: string[]) => times.map((time) => ({ time }));
const daily = { dtstart: '2024-01-01', times: at('08:00') };

afterEach(() => (Settings.defaultZone = 'system'));

// Both searches are strict: an occurrence exactly at the moment is neither. On the night without a
// 2:30 AM, the engine still lists 2:30, which becomes 3:30 and so follows 3:15; it is only found
// because the search begins a day earlier. In the row that ended on January 3, the shortened
// search for June 5 starts on May 26, after the end, so the full rule has to be searched as well.
it.each<[string, Partial<RecurrenceSchedule>, string, string | undefined, string | undefined]>([
  // schedule, moment, previous occurrence, next occurrence
  ['evening, already tomorrow in UTC', daily, '2024-01-05T20:00', '2024-01-05T08:00-08:00', '2024-01-06T08:00-08:00'],
  ['exactly at one', daily, '2024-01-05T08:00', '2024-01-04T08:00-08:00', '2024-01-06T08:00-08:00'],
  ['clocks go forward', daily, '2024-03-10T00:30', '2024-03-09T08:00-08:00', '2024-03-10T08:00-07:00'],
  ['clocks go back', daily, '2024-11-03T00:30', '2024-11-02T08:00-07:00', '2024-11-03T08:00-08:00'],
  [
    'a time that is left out',
    { ...daily, times: at('02:30') },
    '2024-03-10T03:15',
    '2024-03-09T02:30-08:00',
    '2024-03-10T03:30-07:00',
  ],
  [
    'a time that comes twice is given once',
    { ...daily, times: at('01:30') },
    '2024-11-03T01:15-08:00',
    '2024-11-03T01:30-07:00',
    '2024-11-04T01:30-08:00',
  ],
  [
    'several times',
    { ...daily, times: at('20:00', '08:00') },
    '2024-01-05T12:00',
    '2024-01-05T08:00-08:00',
    '2024-01-05T20:00-08:00',
  ],
  [
    'started after the first time',
    { ...daily, dtstart: '2024-01-05T09:00' },
    '2024-01-05T10:00',
    undefined,
    '2024-01-06T08:00-08:00',
  ],
  ['ended', { ...daily, until: '2024-01-03T08:00' }, '2024-06-05T10:00', '2024-01-03T08:00-08:00', undefined],
  ['three times in all', { ...daily, count: 3 }, '2024-06-05T10:00', '2024-01-03T08:00-08:00', undefined],
  ['the last of three', { ...daily, count: 3 }, '2024-01-03T07:59', '2024-01-02T08:00-08:00', '2024-01-03T08:00-08:00'],
  [
    'every third day, for years',
    { ...daily, interval: 3 },
    '2031-05-01T12:00',
    '2031-04-30T08:00-07:00',
    '2031-05-03T08:00-07:00',
  ],
  [
    'every other week',
    { ...daily, freq: 'weekly', interval: 2, byWeekday: { su: true, we: true }, wkst: 'su' },
    '2031-05-01T12:00',
    '2031-04-30T08:00-07:00',
    '2031-05-11T08:00-07:00',
  ],
  [
    'only in January',
    { ...daily, byMonth: { jan: true } },
    '2031-06-01T12:00',
    '2031-01-31T08:00-08:00',
    '2032-01-01T08:00-08:00',
  ],
  [
    'renewed each quarter, four times',
    { freq: 'monthly', interval: 3, count: 4, dtstart: '2024-03-01', times: at('00:00') },
    '2024-12-31T12:00',
    '2024-12-01T00:00-08:00',
    undefined,
  ],
  ['without a start', { times: at('08:00') }, '2024-01-05T10:00', undefined, undefined],
  ['without times', { dtstart: '2024-01-01' }, '2024-01-05T10:00', undefined, undefined],
])('finds the occurrences around a moment: %s', (_, schedule, moment, last, next) => {
  const iso = { suppressSeconds: true, suppressMilliseconds: true };
  for (const zone of ['America/Los_Angeles', 'Asia/Tokyo', 'Pacific/Honolulu', 'Europe/Berlin']) {
    Settings.defaultZone = zone;
    // With no occurrence left, luxon's `min` and `max` get no arguments and return undefined,
    // hence the `?.`.
    expect(lastOccurrenceBefore(schedule, ft, moment)?.toISO(iso), `before, ${zone}`).toBe(last);
    expect(nextOccurrenceAfter(schedule, ft, moment)?.toISO(iso), `after, ${zone}`).toBe(next);
  }
});

it('finds the same from close by as from the start', () => {
  // In UTC the engine's clock time is the real instant, so its own `before` and `after` can be
  // compared directly.
  const utc = new FacilityTime('UTC');
  const moment = new Date('2024-05-29T12:00Z');
  // The shortened search must jump by whole intervals, or it would land in a wrong week. Seven
  // start days put the start on each weekday, for both week starts. Every fifth day is a Friday
  // only once in 35 days, still within the 50 days that the jump leaves before the moment.
  for (const freq of ['daily', 'weekly'] as const)
    for (const interval of [1, 2, 5])
      for (const wkst of ['su', 'we'] as const)
        for (let day = 1; day <= 7; day++) {
          const schedule = {
            freq,
            interval,
            wkst,
            dtstart: `2020-01-0${day}`,
            times: at('08:00'),
            byWeekday: { fr: true },
          };
          const [rule] = scheduleToRules(schedule, utc);
          const found = [lastOccurrenceBefore(schedule, utc, moment), nextOccurrenceAfter(schedule, utc, moment)];
          expect(found.map((one) => one?.toJSDate())).toEqual([rule!.before(moment), rule!.after(moment)]);
        }
});

it('makes one rule for each time of day, of a full or a bare record', () => {
  const flags = { byMonth: { mar: true, jan: true }, byWeekday: { su: true, mo: true } };
  const rules = scheduleToRules(new RecurrenceSchedule({ ...daily, ...flags, times: at('8:05', '20:00:30') }), ft);
  expect(rules.map(({ options }) => [options.byhour, options.byminute, options.bysecond])).toEqual([
    [[8], [5], [0]],
    [[20], [0], [0]],
  ]);
  // Months and weekdays come out in table order, not in that of the flags: January is 1, Monday 0
  // and Sunday 6.
  expect(rules[0]!.options).toMatchObject({ bymonth: [1, 3], byweekday: [0, 6], interval: 1 });
});

// Only a missing field gets a default; a value that can't be read throws. `24:00` has the right
// form but fails on the range, as hours end at 23.
it.each([
  [{ times: at('8') }, 'Invalid time: 8'],
  [{ times: at('24:00') }, 'Invalid time: 24:00'],
  [{ freq: 'hourly' }, 'Unrecognized frequency: hourly'],
  [{ wkst: 'xx' }, 'Unrecognized weekday: xx'],
])('refuses %o', (fields, message) => {
  expect(() => scheduleToRules({ ...daily, ...(fields as object) }, ft)).toThrow(message);
});

// Flags that are false, as for February, leave no trace in the text, and a time that can't be
// read, such as `noon`, appears as written.
it.each<[Partial<RecurrenceSchedule>, string]>([
  [{ freq: 'daily' }, 'Daily'],
  [new RecurrenceSchedule({ byWeekNo: 3 }), 'Custom schedule'],
  [
    new RecurrenceSchedule({
      freq: 'weekly',
      interval: 2,
      byWeekday: { mo: true, we: true },
      times: at('08:00', '20:30'),
    }),
    'Weekly every 2 weeks Mo, We at 8:00\u00a0AM, 8:30\u00a0PM',
  ],
  [
    { freq: 'monthly', byMonth: { jan: true, feb: false, mar: true }, byMonthDay: [1, 15], times: at('noon') },
    'Monthly during Jan, Mar on the days of the month: 1, 15 at noon',
  ],
])('describes a schedule in words', (schedule, text) => {
  expect(describeSchedule(schedule)).toBe(text);
});
