import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { DateRangePresetId } from '../../../core/time/date-ranges';

/** Months and chosen days have no phrase: their dates are named. */
const PHRASES: Partial<Record<DateRangePresetId, string>> = {
  next7Days: 'for the next 7 days',
  tomorrow: 'for tomorrow',
  today: 'from today',
  yesterday: 'from yesterday',
  thisMonth: 'from this month',
  nextMonth: 'for next month',
  past7Days: 'from the last 7 days',
  past30Days: 'from the last 30 days',
  past60Days: 'from the last 60 days',
  past90Days: 'from the last 90 days',
  q1: 'from quarter 1 of this year',
  q2: 'from quarter 2 of this year',
  q3: 'from quarter 3 of this year',
  q4: 'from quarter 4 of this year',
};

/** The question for the server, with the notes in the order of the list. */
export function summaryPrompt(name: string, notes: readonly string[], range: DateRangeFilterValue, thisYear: number) {
  const { type, preset, year, startDate, endDate } = range;
  const phrase = type === 'preset' && year === thisYear ? PHRASES[preset] : undefined;
  const days = phrase ?? `from ${startDate.toISO()} to ${endDate.toISO()}`;
  return `The notes belong to ${name}. These notes are ${days}. Notes: ${JSON.stringify(notes)}`;
}
