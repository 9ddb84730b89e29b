/*
 * Pins down when doses and care tasks count as missed, to the minute and on the facility's clock.
 * timesAt fixes the date, the zone, the settings and the permissions and returns the times that
 * the rules derive from them; the tests build queries from these and run them on sample records in
 * memory with matchesQuery. It configures the TestBed, so each test calls it once, before anything
 * else is injected.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { matchesQuery } from '../../core/matcher/matches-query';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { CurrentFacility } from '../session/current-facility';
import { PermissionService } from '../session/permission.service';
import { attention, AttentionRules } from './attention';

const settings = {
  'general.medication.timeConsideredMissed': { hours: 1 },
  'general.careTask.timeConsideredMissed': { hours: 2 },
  'general.log.daysSinceLastBowelMovement': { value: 3 },
};
afterEach(() => void vi.useRealTimers());

/** In Los Angeles, for the days from March 1 to `lastDay`. The clocks went forward on March 8. */
function timesAt(now: string, { lastDay = '2026-03-31', seesSchedules = true } = {}) {
  // Only Date is faked, so real timers go on running. The facility's today and the `now` passed to
  // the rules must be the same moment.
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
  // One answer serves every permission asked for: with seesSchedules false, medications are
  // withheld too.
  TestBed.configureTestingModule({
    providers: [
      { provide: CurrentFacility, useValue: { settings: signal(settings) } },
      { provide: PermissionService, useValue: { hasPermission: () => seesSchedules } },
    ],
  });
  const ft = TestBed.inject(FacilityTimeService);
  ft.setTimezone('America/Los_Angeles');
  const dateRange = { startDate: ft.createDate('2026-03-01'), endDate: ft.createDate(lastDay).endOf('day') };
  return TestBed.inject(AttentionRules).at(Date.parse(now), dateRange);
}

// At 16:00Z doses are missed up to and including 15:00Z. March 1 begins at 08:00Z, but March 10 at
// 07:00Z, after the clock change.
it.each([
  ['an hour ago', '2026-03-10T15:00:00.000Z', {}, true],
  ['less than an hour ago', '2026-03-10T15:01:00.000Z', {}, false],
  ['before the chosen days', '2026-03-01T07:59:00.000Z', {}, false],
  ['late on the last chosen day', '2026-03-10T06:30:00.000Z', { lastDay: '2026-03-09' }, true],
  ['after the chosen days', '2026-03-10T07:00:00.000Z', { lastDay: '2026-03-09' }, false],
])('a dose that was due %s', (_, scheduledFor, options, isMissed) => {
  const { $and } = attention.missedDoses(timesAt('2026-03-10T16:00:00.000Z', options));
  const isMissedDose = (currentState: string) => matchesQuery({ $and })({ currentState, scheduledFor });
  expect([isMissedDose('pop'), isMissedDose('pass')]).toEqual([isMissed, false]);
});

it.each([
  ['2026-03-10T06:59:00.000Z', false],
  ['2026-03-10T07:00:00.000Z', true],
])('what was due at 11:55 PM is missed at %s: %s', (now, isMissed) => {
  // At 07:00Z a new day starts in Los Angeles, so the limit is 06:59:59.999Z instead of 06:00Z, an
  // hour back, and 06:55Z is missed at once.
  const [times, scheduledFor] = [timesAt(now, { seesSchedules: false }), '2026-03-10T06:55:00.000Z'];
  const dose = matchesQuery(attention.missedDoses(times))({ currentState: 'created', scheduledFor });
  const task = matchesQuery(attention.missedCareTasks(times))({ currentState: 'scheduled', scheduledFor });
  expect([dose, task]).toEqual([isMissed, isMissed]);
});

it.each([
  ['allday', '2026-03-10T07:01:00.000Z', '2026-03-11T06:59:00.000Z', false],
  ['allday', '2026-03-10T07:01:00.000Z', '2026-03-11T07:00:00.000Z', true],
  ['specific', '2026-03-10T07:01:00.000Z', '2026-03-10T09:01:00.000Z', false],
  ['specific', '2026-03-10T07:01:00.000Z', '2026-03-10T09:02:00.000Z', true],
])('a care task (%s) of %s is missed at %s: %s', (typeId, scheduledFor, now, isMissed) => {
  const { $joinRelation, ...query } = attention.missedCareTasks(timesAt(now));
  expect($joinRelation).toBeDefined();
  const task = { currentState: 'scheduled', scheduledFor, carePlanItemSchedule: { typeId } };
  expect(matchesQuery(query)(task)).toBe(isMissed);
});

it('takes no care task of the whole day for missed if its schedule is withheld', () => {
  const query = attention.missedCareTasks(timesAt('2026-03-10T20:00:00.000Z', { seesSchedules: false }));
  const isMissed = (scheduledFor: string) => matchesQuery(query)({ currentState: 'scheduled', scheduledFor });
  // The day began at 07:00Z. Yesterday's task is over, 07:01Z lies in the first hour and is
  // spared, and 08:00Z is the first time treated as an ordinary one, before the limit of 18:00Z.
  const due = ['2026-03-09T07:01:00.000Z', '2026-03-10T07:01:00.000Z', '2026-03-10T08:00:00.000Z'];
  expect(due.map(isMissed)).toEqual([true, false, true]);
});

it('asks nothing about schedules and medications that the user may not view', () => {
  const times = timesAt('2026-03-10T16:00:00.000Z', { seesSchedules: false });
  expect(JSON.stringify(attention.missedCareTasks(times))).not.toContain('carePlanItemSchedule');
  expect(JSON.stringify(attention.missedDoses(times))).not.toContain('medication');
});

it('counts days on the clock of the facility', () => {
  // It is still March 9, 19:00, there. Three calendar days back is 19:00 in winter time, 03:00Z;
  // 72 hours would give 02:00Z.
  const { lastBowelMovement, nextWeek, today } = timesAt('2026-03-10T02:00:00.000Z');
  expect(today).toEqual(['2026-03-09T07:00:00.000Z', '2026-03-10T06:59:59.999Z']);
  expect(lastBowelMovement).toBe('2026-03-07T03:00:00.000Z');
  expect(nextWeek).toBe('2026-03-17T02:00:00.000Z');
});
