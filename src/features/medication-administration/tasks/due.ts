import { FacilityTime } from '../../../core/time/facility-time';
import { getDateFormat } from '../../../core/time/formats';

/** When a dose is due on the facility's clock. */
export interface Due {
  /** `2024-03-10` */
  day: string;
  /** `8:00 AM`, as it stands in addresses, too. */
  time: string;
}

/** By zone and moment: the 5,000 doses of a day have a handful of times between them. */
const known = new Map<string, Due>();

export function dueOf(scheduledFor: string, ft: FacilityTime): Due {
  const key = `${ft.timezone} ${scheduledFor}`;
  const before = known.get(key);
  if (before) return before;
  const moment = ft.createDateTime(scheduledFor);
  const due = { day: moment.toISODate(), time: moment.toFormat(getDateFormat('TIME_12')) };
  known.set(key, due);
  return due;
}
