/*
 * Tests the suggested end of an appointment and its status on a facility's clock that is far from
 * UTC.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import { appointmentStatus } from './appointment-status';
import { endTimeFor } from './end-time';

/**
 * This zone is 14 hours ahead of UTC: 11:00 here is 21:00 UTC on the day before, so a day taken
 * from UTC would be wrong.
 */
const ft = new FacilityTime('Pacific/Kiritimati');
const at = (time: string, day = '2024-03-11') => ft.parseTime(time, day).toUTC().toISO()!;

it.each([
  ['10:00', null, '11:00'],
  ['15:00', '11:00', '16:00'],
  ['09:00', '11:00', '11:00'],
  ['11:00', '11:00', '11:00'],
  ['22:59', null, '23:59'],
  ['23:30', '10:00', '23:59'],
])('an appointment at %s that was to end at %s ends at %s', (start, chosen, end) => {
  expect(endTimeFor(at(start), chosen, ft)).toBe(end);
});

it.each([
  ['10:59', '2024-03-11', 'Past'],
  ['11:00', '2024-03-11', 'Today'],
  ['23:59', '2024-03-11', 'Today'],
  ['00:00', '2024-03-12', 'Upcoming'],
])('at 11:00 AM, an appointment at %s on %s is %s, whatever the zone of the device', (time, day, text) => {
  expect(appointmentStatus(at(time, day), ft, Date.parse(at('11:00'))).text).toBe(text);
});
