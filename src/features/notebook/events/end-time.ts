import type { FacilityTime } from '../../../core/time/facility-time';

const TIME = 'HH:mm';
const LAST = '23:59';

/** `14:30`, on the facility's clock. */
export const timeOf = (moment: string, ft: FacilityTime) => ft.convertDateTime(moment).toFormat(TIME);

/**
 * When an appointment ends: as chosen, or an hour after its start if that would be too early. It ends on the day on which
 * it starts.
 */
export function endTimeFor(startAt: string, chosen: string | null | undefined, ft: FacilityTime) {
  const start = ft.convertDateTime(startAt);
  if (chosen && chosen >= start.toFormat(TIME)) return chosen;
  const end = start.plus({ hours: 1 });
  return end.hasSame(start, 'day') ? end.toFormat(TIME) : LAST;
}
