/*
 * Tells whether an appointment is past, today or upcoming, with a color for each.
 */
import type { FacilityTime } from '../../../core/time/facility-time';
import type { PillColor } from '../../../ui/states/pill';

interface Status {
  text: 'Past' | 'Today' | 'Upcoming';
  color: PillColor;
}

/** An appointment that began earlier today is past. */
export function appointmentStatus(startAt: string, ft: FacilityTime, now: number): Status {
  // Strictly earlier: at 11:00, a start at 10:59 is past, but one at 11:00 is not.
  if (Date.parse(startAt) < now) return { text: 'Past', color: 'plain' };
  const isToday = ft.createDate(startAt).hasSame(ft.createDate(now), 'day');
  return isToday ? { text: 'Today', color: 'warning' } : { text: 'Upcoming', color: 'primary' };
}
