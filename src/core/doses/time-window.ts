import { DateTime } from 'luxon';

const MINUTE = 60_000;

/** A facility's setting for preparing or giving doses. */
export interface TimeRestriction {
  enabled?: boolean;
  minutesBefore?: number | null;
  minutesAfter?: number | null;
  /** From the start of the day on, in place of `minutesBefore`, and only on that day. */
  startOfDay?: boolean;
}

/** From when and until when a dose may be prepared or given, in the facility's time zone. `undefined` if at any time. */
export function timeWindow(scheduledFor: string, restriction: TimeRestriction, zone: string) {
  const { enabled, minutesBefore, minutesAfter, startOfDay } = restriction;
  if (!enabled) return undefined;
  const due = Date.parse(scheduledFor);
  const until = due + (minutesAfter ?? 0) * MINUTE;
  if (!startOfDay) return { from: due - (minutesBefore ?? 0) * MINUTE, until };
  const day = DateTime.fromMillis(due, { zone });
  return { from: +day.startOf('day'), until: Math.min(until, +day.endOf('day')) };
}

export const isInWindow = (now: number, window: ReturnType<typeof timeWindow>) =>
  !window || (now >= window.from && now <= window.until);
