import { BadRequest } from '@feathersjs/errors';
import { DateTime, type Zone } from 'luxon';

/** Parses a time that a client sent, or refuses the call. */
export function readTime(text: unknown, zone?: Zone, refusal = `Invalid time: ${text}`): DateTime<true> {
  try {
    return DateTime.fromISO(String(text), { zone }) as DateTime<true>;
  } catch {
    throw new BadRequest(refusal);
  }
}

/** As schedules have it: "08:00" */
export const isTimeOfDay = /^([01]\d|2[0-3]):[0-5]\d$/;
