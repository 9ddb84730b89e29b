/*
 * Tests days in the time zone of Los Angeles, around both clock changes and around midnight. The
 * first test compares the day under which a dose is displayed with the day whose range loads it.
 * The second runs `dayInUrl` with a fake clock and a signal in place of the store's query.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { afterEach, expect, it, vi } from 'vitest';
import { matchesQuery } from '../../core/matcher/matches-query';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { dayInUrl, rangeOf } from './day-in-url';
import { dueOf } from '../../core/time/due';

afterEach(() => vi.useRealTimers());

function inLosAngeles() {
  const ft = TestBed.inject(FacilityTimeService);
  ft.setTimezone('America/Los_Angeles');
  return ft;
}

// the clocks go forward on March 10 and back on November 3
it.each([
  ['2024-03-10T07:59:00.000Z', '2024-03-09', '11:59 PM'],
  ['2024-03-10T08:00:00.000Z', '2024-03-10', '12:00 AM'],
  ['2024-03-11T06:59:00.000Z', '2024-03-10', '11:59 PM'],
  ['2024-03-11T07:00:00.000Z', '2024-03-11', '12:00 AM'],
  ['2024-11-03T06:59:00.000Z', '2024-11-02', '11:59 PM'],
  ['2024-11-03T07:00:00.000Z', '2024-11-03', '12:00 AM'],
  ['2024-11-04T07:59:00.000Z', '2024-11-03', '11:59 PM'],
  ['2024-11-04T08:00:00.000Z', '2024-11-04', '12:00 AM'],
])('a dose at %s stands on %s at %s, and is loaded with that day', (scheduledFor, day, time) => {
  const ft = inLosAngeles();
  expect(dueOf(scheduledFor, ft)).toEqual({ day, time });
  const isLoadedWith = (date: string) => {
    const { start, end } = rangeOf(ft.createDate(date));
    return matchesQuery({ scheduledFor: { $gte: start, $lte: end } })({ scheduledFor });
  };
  const days = ['2024-03-09', '2024-03-10', '2024-03-11', '2024-11-02', '2024-11-03', '2024-11-04'];
  // Exactly one day may match, which rules out gaps and overlaps between neighboring ranges, also
  // beside the 23 hours of March 10 and the 25 of November 3.
  expect(days.filter(isLoadedWith)).toEqual([day]);
});

it('stays on the day on which it was opened, unless the address names another', () => {
  // This is 11:59:30 PM on March 10 in Los Angeles, so the minute added below crosses midnight.
  vi.useFakeTimers({ now: new Date('2024-03-11T06:59:30Z') });
  const query = signal<object>({});
  // Has to come before `inLosAngeles`, whose `inject` creates the test module; providers can't be
  // configured after that.
  TestBed.configureTestingModule({ providers: [{ provide: Store, useValue: { selectSignal: () => query } }] });
  inLosAngeles();
  const day = TestBed.runInInjectionContext(dayInUrl);
  expect(day().toISODate()).toBe('2024-03-10');
  vi.advanceTimersByTime(60_000);
  expect(day().toISODate()).toBe('2024-03-10');
  query.set({ date: '2024-03-11' });
  expect(day().toISODate()).toBe('2024-03-11');
});
