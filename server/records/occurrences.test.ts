/*
 * Runs `occurrences` on a table of schedules and compares the local times it finds with the
 * expected ones. A single test loops over the rows: it completes the schedule with defaults, reads
 * both ends of the range in one time zone, and joins the sorted results into a string. That zone
 * changes its clocks, so two rows can cross the spring and autumn changes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DateTime } from 'luxon';
import { occurrences } from '../../src/core/time/occurrences.ts';

const zone = 'America/Los_Angeles';
const at = (...times: string[]) => ({ times: times.map((time) => ({ time })) });
/**
 * Unticked days are `null`, but Wednesday is `false`: neither may make a schedule due.
 */
const days = (...names: string[]) => ({
  frequencyTypeId: 'weekdays',
  su: null,
  mo: null,
  tu: null,
  we: false,
  th: null,
  fr: null,
  sa: null,
  ...Object.fromEntries(names.map((name) => [name, true])),
});
const monthly = { frequencyTypeId: 'monthly', byMonthDay: 31 };

/**
 * `due` leaves out the month: `31T08:00 30T08:00 31T08:00` is March 31, April 30 and May 31. Both
 * ends of a range count. 02:30 doesn't exist on March 8 and becomes 03:30.
 */
const cases: [what: string, schedule: object, from: string, until: string, due: string][] = [
  ['clocks go forward', at('08:00', '02:30'), '2026-03-07', '2026-03-08T23:59', '07T02:30 07T08:00 08T03:30 08T08:00'],
  [
    'clocks go back: once',
    at('08:00', '01:30'),
    '2026-10-31',
    '2026-11-01T23:59',
    '31T01:30 31T08:00 01T01:30 01T08:00',
  ],
  [
    'begins and ends within days',
    at('08:00', '20:00'),
    '2026-03-05T08:00',
    '2026-03-06T08:00',
    '05T08:00 05T20:00 06T08:00',
  ],
  ['more all-day tasks than minutes', at('00:59', '00:60'), '2026-03-05', '2026-03-05T23:59', '05T00:59 05T01:00'],
  ['every third day', { interval: 3, ...at('08:00') }, '2026-03-02', '2026-03-09', '04T08:00 07T08:00'],
  [
    'a patch every third day',
    { frequencyTypeId: 'interval', dayInterval: 3, ...at('08:00') },
    '2026-03-02',
    '2026-03-09',
    '04T08:00 07T08:00',
  ],
  [
    'on some weekdays',
    { ...days('su', 'th'), ...at('08:00') },
    '2026-03-02',
    '2026-03-14',
    '05T08:00 08T08:00 12T08:00',
  ],
  [
    'every other week, from Sunday',
    { ...days('su', 'we'), weekInterval: 2, ...at('08:00') },
    '2026-03-01',
    '2026-03-20',
    '01T08:00 04T08:00 15T08:00 18T08:00',
  ],
  [
    'on the last day of shorter months',
    { ...monthly, ...at('08:00') },
    '2026-03-01',
    '2026-06-01',
    '31T08:00 30T08:00 31T08:00',
  ],
  [
    'every other month',
    { ...monthly, interval: 2, ...at('08:00') },
    '2026-03-01',
    '2026-08-01',
    '31T08:00 31T08:00 31T08:00',
  ],
  ['not before its start', at('08:00'), '2026-02-01', '2026-03-02T08:00', '01T08:00 02T08:00'],
  ['not after its end', { until: '2026-03-02T23:59:59-08:00', ...at('08:00') }, '2026-03-02', '2026-03-09', '02T08:00'],
];

test('schedules are due in the time zone of the facility', () => {
  const on = (time: string) => DateTime.fromISO(time, { zone });
  for (const [what, schedule, from, until, due] of cases) {
    // This is midnight of March 1 in `zone`, so every third day means 1, 4 and 7, and a range from
    // March 2 keeps 4 and 7. The row comes last to replace defaults.
    const start = { frequencyTypeId: 'daily', dtstart: '2026-03-01T08:00:00.000Z', ...schedule };
    const found = occurrences(start, on(from), on(until)).sort();
    assert.equal(found.map((time) => on(time).toFormat("dd'T'HH:mm")).join(' '), due, what);
  }
});
