import { merged } from '../../../core/helpers/merged';
import { lookups } from '../../../core/lookups/lookups';
import type { FacilityTime } from '../../../core/time/facility-time';
import { restartOf } from '../../../core/time/restart';
import { withLeadingZeros } from '../../../core/time/recurrence-schedule';
import { WeekdayId, WEEKDAYS } from '../../../core/time/weekdays';
import type { CarePlanItemSchedule } from '../../../data/entities/records';
import { checkboxes, choice, facilityDate, fields, hidden, note, number, rows, time } from '../../../ui/forms/fields';

/** All-day tasks have no time: they are told apart by the minutes after midnight. */
export const MAX_ALL_DAY_TASKS = 59;

const COPIED = ['frequencyTypeId', 'interval', 'byMonthDay', 'typeId', 'dtstart', 'until'] as const;

/** A schedule as the form asks for it: days as a list, all-day tasks as a number. */
export type ScheduleDraft = Pick<CarePlanItemSchedule, (typeof COPIED)[number] | 'times'> & {
  id: string | null;
  days: WeekdayId[];
  allDayTaskCount: number;
  /** The start follows the day, until the user chooses one. */
  startsToday?: boolean | null;
};

const UNITS = {
  daily: { unit: 'day(s)', max: 365 },
  weekdays: { unit: 'week(s)', max: 52 },
  monthly: { unit: 'month(s)', max: 12 },
};
const isWeekly = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'weekdays';
const isMonthly = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'monthly';
const isAllDay = ({ typeId }: ScheduleDraft) => typeId === 'allday';
const isSpecific = (schedule: ScheduleDraft) => !isAllDay(schedule);
const MORNING = { time: '08:00' };

interface Options {
  newRow(): ScheduleDraft;
  confirmRemove(schedule: ScheduleDraft): boolean | Promise<boolean>;
}
export const scheduleRows = <R>(options: Options) =>
  rows<ScheduleDraft, R>(
    'Schedule',
    fields<ScheduleDraft>(
      {
        frequencyTypeId: choice('Frequency', lookups.careTaskFrequencyTypes, { required: true }),
        days: checkboxes('Days', WEEKDAYS, {
          visibleWhen: isWeekly,
          required: true,
          requiredMessage: 'One or more days required',
          inline: true,
        }),
        byMonthDay: number('Day Of the Month', {
          visibleWhen: isMonthly,
          required: true,
          requiredMessage: 'required for monthly schedules',
          hint: 'In shorter months, the 31st is the last day.',
          min: 1,
          max: 31,
          integer: true,
        }),
        interval: number('Repeats', {
          required: true,
          min: 1,
          max: ({ frequencyTypeId }) => UNITS[frequencyTypeId].max,
          unit: ({ frequencyTypeId }) => UNITS[frequencyTypeId].unit,
          integer: true,
        }),
        startsToday: hidden(),
        dtstart: facilityDate('Start Date', {
          required: true,
          hint: 'When should this schedule start?',
          half: true,
          onChange: (): Partial<ScheduleDraft> => ({ startsToday: false }),
        }),
        until: facilityDate('End Date', {
          endOfDay: true,
          hint: 'When should this schedule end?',
          half: true,
        }),
        typeId: choice(
          'Type',
          [
            { id: 'specific', name: 'Specific' },
            { id: 'allday', name: 'All Day' },
          ] as const,
          { required: true, onChange: (schedule) => ({ times: isAllDay(schedule) ? [] : [MORNING] }) },
        ),
        times: rows(
          'Time',
          { time: time('Time', { required: true }) },
          { visibleWhen: isSpecific, minLength: 1, uniqueBy: 'time', newRow: () => ({ time: '' }) },
        ),
        allDayTaskCount: number('# of tasks', {
          visibleWhen: isAllDay,
          required: true,
          min: 1,
          max: MAX_ALL_DAY_TASKS,
          integer: true,
          unit: 'task(s)',
          hint: 'How many all-day tasks should Verimo create?',
        }),
      },
      note('Notifications will not be sent for all day tasks, because no time is associated with them.', {
        visibleWhen: isAllDay,
        tone: 'warning',
      }),
    ),
    options,
  );

/** Every day at 8:00 AM, starting today. */
export const newSchedule = (ft: FacilityTime): ScheduleDraft => ({
  id: null,
  frequencyTypeId: 'daily',
  days: [],
  interval: 1,
  byMonthDay: null,
  dtstart: ft.createDate().toUTC().toISO(),
  startsToday: true,
  until: null,
  typeId: 'specific',
  times: [MORNING],
  allDayTaskCount: 1,
});

export function scheduleDraftOf(schedule: CarePlanItemSchedule): ScheduleDraft {
  const { id, typeId } = schedule;
  const times = schedule.times ?? [];
  return {
    ...(Object.fromEntries(COPIED.map((key) => [key, schedule[key]])) as Pick<ScheduleDraft, (typeof COPIED)[number]>),
    id,
    days: WEEKDAYS.flatMap((day) => (schedule[day.id] ? day.id : [])),
    times: typeId === 'allday' ? [] : times.map(({ time }) => ({ time: withLeadingZeros(time) })),
    allDayTaskCount: (typeId === 'allday' && times.length) || 1,
  };
}

/**
 * With which day a schedule goes on that began on an earlier one: see `core/time/restart.ts`. All-day tasks are still ahead
 * while their day lasts.
 */
export function restartOfDraft(draft: ScheduleDraft, ft: FacilityTime) {
  const today = ft.createDate();
  const schedule = scheduleOf(draft, ft);
  return restartOf(schedule, isAllDay(draft) ? today : ft.createDateTime(), today);
}

/** A schedule as it is saved: whole days of the facility, sorted and unique times. */
export function scheduleOf(draft: ScheduleDraft, ft: FacilityTime): Partial<CarePlanItemSchedule> {
  const { id, days, times, until, allDayTaskCount } = draft;
  const start = draft.startsToday ? ft.createDateTime() : ft.createDateTime(draft.dtstart);
  const allDay = Array.from({ length: allDayTaskCount }, (_, index) => withLeadingZeros(`0:${index + 1}`));
  const ofDay = isAllDay(draft) ? allDay : [...new Set(times.map(({ time }) => time))].sort();
  return {
    ...(id && { id }),
    ...Object.fromEntries(COPIED.map((key) => [key, draft[key]])),
    ...Object.fromEntries(WEEKDAYS.map((day) => [day.id, isWeekly(draft) && days.includes(day.id)])),
    dtstart: start.startOf('day').toUTC().toISO(),
    until: until && ft.createDateTime(until).endOf('day').toUTC().toISO(),
    times: ofDay.map((time) => ({ time })),
  };
}

/** Schedules as they are saved. What the user has not changed stays as it was stored, also if it was written differently. */
export const schedulesOf = (
  drafts: readonly ScheduleDraft[],
  stored: readonly CarePlanItemSchedule[],
  ft: FacilityTime,
) =>
  drafts.map((draft) => {
    const schedule = scheduleOf(draft, ft) as CarePlanItemSchedule;
    const before = stored.find(({ id }) => id === draft.id);
    if (!before) return schedule;
    const known = Object.fromEntries(Object.entries(before).filter(([name]) => name in schedule));
    return merged(scheduleOf(scheduleDraftOf(before), ft), schedule, known);
  });
