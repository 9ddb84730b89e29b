import type { DateTime } from 'luxon';
import { counted } from '../helpers/plural';
import { now } from './clock';
import type { FacilityTimeService } from './facility-time.service';
import { formatDateTime } from './formats';

const HOUR = 3_600_000;

interface Ahead {
  at: DateTime;
  /** "in 21 hours, on Monday, January 4, at 9:00 PM" */
  when: string;
  title: string;
}

/**
 * The first of these times that looks like another day's: shortly before midnight, tomorrow's looks like today's, and after
 * midnight, this evening's looks like last night's. What is due then is only recorded after a question. Where something comes
 * several times a day, fewer hours tell one from the next.
 */
export function farAhead(times: readonly string[], ft: FacilityTimeService, hours = 12): Ahead | undefined {
  const isLater = (time: DateTime) => time.toISODate()! > ft.today();
  const ahead = times
    .map((time) => ft.createDateTime(time))
    .find((time) => isLater(time) || +time - now() > hours * HOUR);
  return (
    ahead && {
      at: ahead,
      when: `${howFar(+ahead - now())}, on ${formatDateTime(ahead, 'DAY_LONG_DATE_TIME')}`,
      title: isLater(ahead) ? 'Due on a Later Day' : 'Due Later Today',
    }
  );
}

function howFar(time: number) {
  const minutes = Math.round(time / 60_000);
  const hours = Math.round(minutes / 60);
  if (minutes < 90) return `in ${counted(minutes, 'minute')}`;
  return `in ${hours < 48 ? counted(hours, 'hour') : counted(Math.round(hours / 24), 'day')}`;
}
