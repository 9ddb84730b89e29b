/*
 * Checks the last minute before each change of shift and the first one after it.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import { partOfDay } from './part-of-day';

it.each([
  ['05:59', 'Night'],
  ['06:00', 'Morning'],
  ['13:59', 'Morning'],
  ['14:00', 'Afternoon'],
  ['21:59', 'Afternoon'],
  ['22:00', 'Night'],
])('%s at the facility: %s, whatever the clock of the device', (time, label) => {
  // This zone is 14 hours ahead of UTC: 05:59 there is 15:59 UTC, which would be Afternoon if the
  // hour were read in UTC.
  const ft = new FacilityTime('Pacific/Kiritimati');
  expect(partOfDay(ft.parseTime(time).toUTC().toISO()!, ft).label).toBe(label);
});
