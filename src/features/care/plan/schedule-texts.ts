import { counted } from '../../../core/helpers/plural';
import type { CarePlanItemSchedule } from '../../../data/entities/records';
import { time12Hour } from '../../../core/time/formats';
import { WEEKDAYS } from '../../../core/time/weekdays';
import { textFormatters } from '../../../ui/pipes/formatters';

/** "Daily", "Every 2 weeks", "Every 31st day of the Month, or the last day of a shorter month" */
export function frequencyOf({ frequencyTypeId, interval, byMonthDay }: CarePlanItemSchedule) {
  const every = (unit: string) => (interval > 1 ? `Every ${interval} ${unit}` : '');
  if (frequencyTypeId === 'daily') return every('days') || 'Daily';
  if (frequencyTypeId === 'weekdays') return every('weeks');
  const day = `Every ${textFormatters.ordinal(byMonthDay ?? 1)} day of the Month`;
  const shorter = (byMonthDay ?? 1) > 28 ? ', or the last day of a shorter month' : '';
  return [day + shorter, every('months')].filter(Boolean).join('. ');
}

/** "8:00 AM", or "ALL DAY (3 tasks a day)". Imported schedules may have none. */
export function timesOf(schedule: CarePlanItemSchedule) {
  const { typeId } = schedule;
  const times = schedule.times ?? [];
  if (typeId !== 'allday') return times.map(({ time }) => time12Hour(time));
  return [`ALL DAY (${counted(times.length, 'task')} a day)`];
}

/** "Mo, We, Every 2 weeks, 8:00 AM" */
export function summaryOf(schedule: CarePlanItemSchedule) {
  const days = WEEKDAYS.filter(({ id }) => schedule[id]).map(({ name }) => name);
  return [...days, frequencyOf(schedule), ...timesOf(schedule)].filter(Boolean).join(', ');
}
