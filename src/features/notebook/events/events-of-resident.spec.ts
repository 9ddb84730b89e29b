/*
 * Checks which events listEvents keeps and in what order, with date ranges that come from a stored
 * choice or from the default. Event times are relative to today, so the cases don't depend on the
 * date of the run.
 */
import { normalizeDateRangeFilter, StoredDateRange } from '../../../core/time/date-range-filter';
import { FacilityTime } from '../../../core/time/facility-time';
import type { EventListFilters } from '../../../store/shared/page-filters';
import { DEFAULT_PRESET, listEvents } from './events-of-resident';

/**
 * This zone is 14 hours ahead of UTC, so midnight there is 10:00 UTC on the day before. Counting
 * in UTC days would move events at the edge of a range.
 */
const ft = new FacilityTime('Pacific/Kiritimati');
const at = (day: number, time = '12:00') =>
  ft
    .parseTime(time, ft.createDate().plus({ days: day }))
    .toUTC()
    .toISO()!;
/**
 * The 60 days include today, so the first one is 59 days back: "late", at 00:00 on that day, is
 * just inside and "long ago" is outside. Three events share the moment two days back to test ties.
 */
const events = {
  'incident-report': [{ id: 'fall', occurredAt: at(-2) }],
  appointment: [
    { id: 'tomorrow', startAt: at(1) },
    { id: 'dentist', startAt: at(-2) },
    { id: 'long ago', startAt: at(-60) },
  ],
  'medical-event': [
    { id: 'late', typeId: 'hospital', occurredAt: at(-59, '00:00') },
    { id: 'visit', typeId: 'visit', occurredAt: at(-2) },
  ],
} as never;

/**
 * These types are in another order than the expected ids, which shows that the order in the filter
 * doesn't matter.
 */
const everything: Omit<EventListFilters, 'dateRange'> = {
  types: ['medical-event', 'appointment', 'incident-report'],
  medicalEventTypes: ['hospital', 'emergency', 'procedure', 'accident', 'visit'],
};
it.each<[string, Partial<EventListFilters>, StoredDateRange | null, string[]]>([
  [
    'everything: what is coming up too, and kinds in their order at one time',
    {},
    null,
    ['tomorrow', 'fall', 'dentist', 'visit', 'late'],
  ],
  [
    'days that the user has chosen: these only',
    {},
    { type: 'preset', preset: 'past7Days' },
    ['fall', 'dentist', 'visit'],
  ],
  [
    'some types of medical events: all other kinds stay',
    { medicalEventTypes: ['hospital'] },
    null,
    ['tomorrow', 'fall', 'dentist', 'late'],
  ],
  ['one kind', { types: ['incident-report'] }, null, ['fall']],
])('lists %s', (_, filters, range, ids) => {
  const dateRange = normalizeDateRangeFilter(range, ft, DEFAULT_PRESET);
  expect(listEvents(events, { ...everything, ...filters, dateRange }).map(({ id }) => id)).toEqual(ids);
});
