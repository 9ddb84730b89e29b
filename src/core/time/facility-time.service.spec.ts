/*
 * Checks that the service changes its day at the facility's midnight, after the device has slept
 * and when the zone changes. The computed values stand for what is on screen: they are worked out
 * again only if a signal they read has changed.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { logger } from '../logging/logger';
import { FacilityTimeService } from './facility-time.service';

describe('the day of the facility', () => {
  const start = (now: string) => {
    // The clock is faked before the service is created, so timers it starts then are fake too.
    vi.useFakeTimers({ now: new Date(now) });
    const ft = TestBed.inject(FacilityTimeService);
    ft.setTimezone('America/Los_Angeles');
    return ft;
  };
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // The clock changes on March 10 and November 3, so those days have 23 and 25 hours. Their
  // midnights fall at 07:00 and 08:00 UTC, and a timer of 24 hours would miss them.
  it.each([
    ['2024-03-10T07:59:00Z', '2024-03-09', '2024-03-10'],
    ['2024-03-11T06:59:00Z', '2024-03-10', '2024-03-11'],
    ['2024-11-04T07:59:00Z', '2024-11-03', '2024-11-04'],
  ])('ends at its own midnight: one minute after %s', (now, before, after) => {
    const ft = start(now);
    const shown = computed(() => ft.createDate().toISODate());
    vi.advanceTimersByTime(59_999);
    expect([ft.today(), shown()]).toEqual([before, before]);
    vi.advanceTimersByTime(1);
    expect([ft.today(), shown()]).toEqual([after, after]);
  });

  it('is right again after the device has slept', () => {
    const ft = start('2024-03-09T20:00:00Z');
    // Moves the clock without running any timers, as sleep does.
    vi.setSystemTime(new Date('2024-03-12T15:00:00Z'));
    document.dispatchEvent(new Event('visibilitychange'));
    expect(ft.today()).toBe('2024-03-12');
    vi.setSystemTime(new Date('2024-03-14T15:00:00Z'));
    // This time no event tells of the jump; a minute of running timers has to be enough.
    vi.advanceTimersByTime(60_000);
    expect(ft.today()).toBe('2024-03-14');
  });

  it('follows the facility, and what shows it follows too', () => {
    // 9:30 PM on March 9 in Los Angeles is already 12:30 AM on March 10 in New York.
    const ft = start('2024-03-10T05:30:00Z');
    const shown = computed(() => ft.createDateTime('2024-03-10T05:30:00Z').toFormat('h:mm a'));
    expect([ft.today(), shown()]).toEqual(['2024-03-09', '9:30 PM']);
    ft.setTimezone('America/New_York');
    expect([ft.today(), shown()]).toEqual(['2024-03-10', '12:30 AM']);
    const log = vi.spyOn(logger, 'error').mockReturnValue();
    // An unknown zone is logged, and dates can still be created afterwards.
    ft.setTimezone('Mars/Olympus');
    expect(log).toHaveBeenCalled();
    expect(() => ft.createDate()).not.toThrow();
  });
});
