/*
 * Derives the status text and pill colour of a care plan item from its active flag, its schedules
 * and the present time.
 */
import { now } from '../../../core/time/clock';
import type { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import { isMoment } from '../../../core/time/occurrences';
import type { CarePlanItem, CarePlanItemSchedule } from '../../../data/entities/records';
import type { PillColor } from '../../../ui/states/pill';

/** Whether care is given now, and if not, since or from when: "Ended Jan 17, 2027". */
export function careStatusOf(
  { isActive, updatedAt }: Pick<CarePlanItem, 'isActive' | 'updatedAt'>,
  schedules: readonly Pick<CarePlanItemSchedule, 'dtstart' | 'until'>[],
  ft: FacilityTime,
): { text: string; color: PillColor } {
  const on = (moment: string) => formatDateTime(ft.convertDateTime(moment), 'DATE_MED');
  if (!isActive) return { text: `Discontinued ${updatedAt ? on(updatedAt) : ''}`.trim(), color: 'danger' };
  const isAhead = (moment: string | null) => isMoment(moment) && Date.parse(moment) > now();
  // A schedule without an end lasts. Finished ones are dropped first, so that an item between two
  // schedules reads "Starts" and not "Active".
  const lasting = schedules.filter(({ until }) => !isMoment(until) || isAhead(until));
  const starts = lasting.map(({ dtstart }) => dtstart).sort();
  // The length is checked because every is true for an empty list. Sorting as text gives the
  // earliest start as long as the moments are written in the same ISO form.
  if (starts.length && starts.every(isAhead)) return { text: `Starts ${on(starts[0]!)}`, color: 'plain' };
  const ends = schedules.flatMap(({ until }) => until ?? []).sort();
  if (ends.length && !lasting.length) return { text: `Ended ${on(ends.at(-1)!)}`, color: 'plain' };
  // An item without schedules ends up here too.
  return { text: 'Active', color: 'success' };
}
