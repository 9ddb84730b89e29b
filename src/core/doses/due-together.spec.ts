/*
 * Checks the search for the first moment at which two schedules of a medication are both due.
 * `daily` runs from January 2 to the end of January 4 in local time and is paired with variants of
 * `next`. A match needs the same day and the same time of day.
 */
import { DateTime } from 'luxon';
import { dueTogether } from './due-together';

const today = DateTime.fromISO('2027-01-02', { zone: 'America/Los_Angeles' });
const daily = {
  name: '20 mg',
  isActive: true,
  dtstart: '2027-01-02T16:00:00.000Z',
  until: '2027-01-05T07:59:59.999Z',
  frequencyTypeId: 'daily',
  weekInterval: 1,
  dayInterval: 1,
  times: [{ time: '08:00' }, { time: '20:00' }],
};
const next = { ...daily, name: '10 mg', until: null, times: [{ time: '08:00' }] };

describe('schedules that are due together', () => {
  it.each([
    ['from the start of the later one', next, '2027-01-02T16:00:00.000Z'],
    ['never, if one ends before the other starts', { ...next, dtstart: '2027-01-05T16:00:00.000Z' }, undefined],
    ['on the last day of the first one', { ...next, dtstart: '2027-01-04T08:00:00.000Z' }, '2027-01-04T16:00:00.000Z'],
    ['never, at other times of day', { ...next, times: [{ time: '12:00' }] }, undefined],
    ['on the first day that both have', { ...next, frequencyTypeId: 'weekdays', su: true }, '2027-01-03T16:00:00.000Z'],
    ['never, on other weekdays', { ...next, frequencyTypeId: 'weekdays', fr: true }, undefined],
    [
      'never, if that is long over',
      { ...next, dtstart: '2026-01-02T16:00:00.000Z', until: '2026-02-02T16:00:00.000Z' },
      undefined,
    ],
    ['never, while one is inactive', { ...next, isActive: false }, undefined],
  ])('%s', (_, other, at) => {
    // Without a shared moment, the time and the names are both undefined, so one comparison covers
    // either outcome.
    const found = dueTogether([daily, other], today);
    expect([found?.at, found?.schedules.map(({ name }) => name)]).toEqual([at, at && ['20 mg', '10 mg']]);
  });

  it('finds the first common day of two rhythms', () => {
    const rhythm = (dayInterval: number, dtstart: string) => ({
      ...next,
      frequencyTypeId: 'interval',
      dayInterval,
      dtstart,
    });
    const every3 = rhythm(3, '2027-01-02T16:00:00.000Z');
    // Every 3 days from January 2 gives 2, 5, 8, and every 5 from January 3 gives 3, 8. Every 6
    // from January 3 gives 3, 9, 15, each a day after one of the first, so they don't meet.
    const at = (other: object) => dueTogether([every3, { ...every3, ...other }], today)?.at;
    expect(at(rhythm(5, '2027-01-03T16:00:00.000Z'))).toBe('2027-01-08T16:00:00.000Z');
    expect(at(rhythm(6, '2027-01-03T16:00:00.000Z'))).toBeUndefined();
  });
});
