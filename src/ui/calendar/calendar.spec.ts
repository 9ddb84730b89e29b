/*
 * Renders the calendar for a facility in Los Angeles while Luxon's default zone, which plays the
 * device, is set elsewhere. start() feeds one fixed list of UTC instants into the component and
 * returns readers that turn the rendered page into short strings, so a test compares text rather
 * than elements. The readers query the DOM anew at each call, so the same ones serve before and
 * after a press. Luxon's default zone is global and is reset after each test.
 */
import { TestBed } from '@angular/core/testing';
import { DateTime, Settings } from 'luxon';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { startStore } from '../../data/testing/store';
import { VrmCalendarComponent } from './calendar';

afterEach(() => (Settings.defaultZone = 'system'));

/**
 * Dates are UTC instants, eight hours ahead of Los Angeles in winter and seven in summer:
 * 2024-03-11T06:30Z is still 11:30 PM on March 10 there.
 */
const record = (label: string, date: string) => ({ label, date, id: label });
/** Records around the two clock changes and at the edges of a month. */
const records = [
  record('last of Feb', '2024-03-01T07:59:59.000Z'),
  record('first of March', '2024-03-01T08:00:00.000Z'),
  record('before spring', '2024-03-10T09:59:00.000Z'),
  record('after spring', '2024-03-10T10:00:00.000Z'),
  record('late that day', '2024-03-11T06:30:00.000Z'),
  record('first 1:30', '2024-11-03T08:30:00.000Z'),
  record('second 1:30', '2024-11-03T09:30:00.000Z'),
  record('after autumn', '2024-11-03T10:00:00.000Z'),
  record('25th hour', '2024-11-04T07:30:00.000Z'),
];

async function start(date: string, calendarType: 'month' | 'week' | 'day') {
  startStore();
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  const fixture = TestBed.createComponent(VrmCalendarComponent);
  fixture.componentRef.setInput('records', records);
  // Must be set before the first render, because the calendar keeps the first view it computes and
  // later filters change only the date.
  fixture.componentRef.setInput('filters', { calendarType, date });
  const element: HTMLElement = fixture.nativeElement;
  const press = async (name: string) => {
    const buttons = [...element.querySelectorAll('button')];
    // An aria-label wins over the text, so arrows without words can be found too. A name that
    // matches no button throws here.
    buttons.find((one) => (one.ariaLabel ?? one.textContent.trim()) === name)!.click();
    await fixture.whenStable();
  };
  await fixture.whenStable();
  const clean = (text: string | null | undefined) => text?.replace(/\s+/g, ' ').trim() ?? '';
  return {
    press,
    title: () => clean(element.querySelector('label')?.textContent),
    /** "10: before spring, after spring" for each day with records. */
    days: () =>
      [...element.querySelectorAll('vrm-month-calendar button')].flatMap((cell) => {
        const labels = [...cell.querySelectorAll('.chip, .more')].map((chip) => clean(chip.textContent));
        // flatMap drops the empty list, so a day without records leaves no entry at all.
        return labels.length ? `${clean(cell.querySelector('.number')?.textContent)}: ${labels.join(', ')}` : [];
      }),
    cells: () => element.querySelectorAll('vrm-month-calendar button').length,
    firstColumn: () => clean(element.querySelector('.weekday .wide')?.textContent),
    /** "1 AM, column 7: …" for each hour with records. */
    hours: () =>
      [...element.querySelectorAll('tbody tr')].flatMap((row) =>
        [...row.querySelectorAll('td')].flatMap((cell, column) => {
          // Only `td` cells are counted, so the hour label takes no column and column 7 of a week
          // is Sunday.
          const labels = [...cell.querySelectorAll('button')].map((chip) => clean(chip.textContent));
          return labels.length
            ? `${clean(row.querySelector('th')?.textContent)} ${column + 1}: ${labels.join(', ')}`
            : [];
        }),
      ),
    marked: () => element.querySelectorAll('tbody .now').length,
    rows: () => element.querySelectorAll('tbody tr').length,
  };
}

// Neither zone is the facility's, so a date placed by the device's clock would land on another
// hour and often on another day.
describe.each(['Asia/Tokyo', 'America/New_York'])(
  'on a device in %s the calendar of a facility in Los Angeles',
  (zone) => {
    beforeEach(() => (Settings.defaultZone = zone));

    it('places records on the days and hours of the facility, where the clock changes too', async () => {
      const { cells, days, firstColumn, hours, press, rows, title } = await start('2024-03-10', 'month');
      expect([title(), cells(), firstColumn()]).toEqual(['March, 2024', 31, 'Fri']);
      expect(days()).toEqual(['1: first of March', '10: before spring, after spring, late that day']);

      await press('Week');
      expect([title(), rows()]).toEqual(['March, 2024', 24]);
      // 09:59Z is 1:59 AM, and one minute later the clock reads 3 AM, so the 2 AM row exists but
      // stays empty.
      expect(hours()).toEqual(['1 AM 7: before spring', '3 AM 7: after spring', '11 PM 7: late that day']);
      await press('Day');
      expect([title(), rows()]).toEqual(['Sunday, March 10, 2024', 24]);
      expect(hours()).toEqual(['1 AM 1: before spring', '3 AM 1: after spring', '11 PM 1: late that day']);
      await press('Next day');
      expect([title(), hours()]).toEqual(['Monday, March 11, 2024', []]);
    });

    it('shows the hour that an autumn night has twice as one', async () => {
      const { days, hours, press, rows, title } = await start('2024-11-03', 'month');
      // The day has four records and a cell shows three, so '25th hour' is only counted.
      expect(days()).toEqual(['3: first 1:30, second 1:30, after autumn, 1 more']);
      await press('Day');
      expect(rows()).toBe(24);
      // 08:30Z and 09:30Z are both 1:30 AM, before and after the clock goes back, and share a row.
      expect(hours()).toEqual(['1 AM 1: first 1:30, second 1:30', '2 AM 1: after autumn', '11 PM 1: 25th hour']);
      await press('Week');
      expect(hours()).toEqual(['1 AM 7: first 1:30, second 1:30', '2 AM 7: after autumn', '11 PM 7: 25th hour']);
      await press('Next week');
      expect([title(), hours()]).toEqual(['November, 2024', []]);
      await press('Previous week');
      // Three rows with records, not three records: the 1 AM row holds two.
      expect(hours()).toHaveLength(3);
    });

    // February 2023 starts on a Wednesday. Its 28 cells fill exactly four rows of seven because
    // the 1st takes the first column; rows starting on Monday would need five.
    it('has four rows for a February of 28 days', async () => {
      const { cells, days } = await start('2023-02-14', 'month');
      expect([cells(), days()]).toEqual([28, []]);
    });
  },
);

// The day a week ago has the same weekday and hours as today, so it shows that the whole date is
// compared.
it('marks the current hour today only', async () => {
  const today = DateTime.now().setZone('America/Los_Angeles');
  for (const [days, marks] of [
    [0, 1],
    [1, 0],
    [-7, 0],
  ] as const) {
    const { marked } = await start(today.plus({ days }).toISODate()!, 'day');
    expect(marked()).toBe(marks);
    // Destroys this round's component and gives the next call of start() a fresh injector.
    TestBed.resetTestingModule();
  }
});
