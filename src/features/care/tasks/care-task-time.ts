import { dueOf } from '../../../core/time/due';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { CareTaskGraph } from '../../../store/care/care';

/** "8:00 AM", "All Day", or "All Day, Task 2" if there are several that day. */
export function timeOf({ isAllDay, scheduledFor, schedule }: CareTaskGraph, ft: FacilityTime) {
  if (!isAllDay) return dueOf(scheduledFor, ft).time;
  // the tasks of a day without a time are due one minute after the other
  const several = (schedule?.times?.length ?? 0) > 1;
  return several ? `All Day, Task ${ft.createDateTime(scheduledFor).minute}` : 'All Day';
}
