/*
 * Checks how date ranges are worded in the prompt, after normalizing each stored range in one
 * fixed time zone. Some presets of the current year expect a phrase; a quarter of 2024, a month
 * and a custom day expect their exact start and end.
 */
import { normalizeDateRangeFilter, StoredDateRange } from '../../../core/time/date-range-filter';
import { FacilityTime } from '../../../core/time/facility-time';
import { summaryPrompt } from './summary-prompt';

const ft = new FacilityTime('America/Los_Angeles');
/**
 * Read from the clock, so the case for this year holds whenever the tests run.
 */
const thisYear = ft.createDate().year;

// Daylight saving time began on March 10, 2024 in this zone, so that single day starts at -08:00
// and ends at -07:00.
it.each<[StoredDateRange, string]>([
  [{ preset: 'past7Days' }, 'from the last 7 days'],
  [{ preset: 'q1', year: thisYear }, 'from quarter 1 of this year'],
  [{ preset: 'q1', year: 2024 }, 'from 2024-01-01T00:00:00.000-08:00 to 2024-03-31T23:59:59.999-07:00'],
  [{ preset: 'march', year: 2024 }, 'from 2024-03-01T00:00:00.000-08:00 to 2024-03-31T23:59:59.999-07:00'],
  [
    { type: 'custom', startDate: '2024-03-10', endDate: '2024-03-10' },
    'from 2024-03-10T00:00:00.000-08:00 to 2024-03-10T23:59:59.999-07:00',
  ],
])('%o is told to the server as "%s"', (range, days) => {
  const prompt = summaryPrompt('Ann', ['Slept "well"'], normalizeDateRangeFilter(range, ft), thisYear);
  expect(prompt).toBe(`The notes belong to Ann. These notes are ${days}. Notes: ["Slept \\"well\\""]`);
});
