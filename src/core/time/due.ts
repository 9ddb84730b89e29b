import { DateTime } from 'luxon';
import { FacilityTime } from './facility-time';
import { formatDateTime, getDateFormat } from './formats';

/** When a dose or a care task is due, in the facility's time zone. */
export interface Due {
  /** `2024-03-10` */
  day: string;
  /** `8:00 AM`, also in URLs. */
  time: string;
}

/** A cache by zone and time: the 5,000 doses of a day share a few times. */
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

/** "8:00 AM" for today, otherwise "Mar 10 at 8:00 AM" */
export function dueText(scheduledFor: string, ft: FacilityTime) {
  const { day, time } = dueOf(scheduledFor, ft);
  const isToday = day === ft.createDate().toISODate();
  return isToday ? time : `${formatDateTime(ft.createDateTime(scheduledFor), 'DATE_MONTH')} at ${time}`;
}

const HOUR = 3_600_000;
/** " at 10:09 PM" for what was done more than an hour before or after it was due, with the day if that is another one. */
export function unlessInTime(doneAt: string | null | undefined, scheduledFor: string, zone: string) {
  if (!doneAt || Math.abs(Date.parse(doneAt) - Date.parse(scheduledFor)) <= HOUR) return '';
  const [done, due] = [doneAt, scheduledFor].map((moment) => DateTime.fromISO(moment, { zone })) as [
    DateTime,
    DateTime,
  ];
  return ` at ${done.toFormat(done.hasSame(due, 'day') ? 'h:mm a' : "h:mm a 'on' MMM d")}`;
}
