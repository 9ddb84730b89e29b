import { merged } from '../../../core/helpers/merged';
import { lookups } from '../../../core/lookups/lookups';
import type { FacilityTime } from '../../../core/time/facility-time';
import { occurrences } from '../../../core/time/occurrences';
import { firstTimeOf, nextTimeOf, restartOf } from '../../../core/time/restart';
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
  /** Whether it was stored when the form took it over: a colleague may have removed it since. */
  isStored?: boolean | null;
  days: WeekdayId[];
  allDayTaskCount: number;
  /** When the start of a new schedule was proposed: the day of its first task since then. Empty once the user chooses one. */
  startsAfter?: string | null;
  /** Since when tasks are due, if the user wants those of today that have passed. */
  startsAt?: string | null;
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

const hasDays = ({ frequencyTypeId, days, byMonthDay, times, typeId }: ScheduleDraft) =>
  (frequencyTypeId !== 'weekdays' || days.length > 0) &&
  (frequencyTypeId !== 'monthly' || !!byMonthDay) &&
  (typeId === 'allday' || (times.length > 0 && times.every(({ time }) => time)));

/** All-day tasks are still ahead while their day lasts. */
const stillAhead = (draft: ScheduleDraft, ft: FacilityTime) =>
  isAllDay(draft) ? ft.createDate() : ft.createDateTime();

/** Until the user chooses a start, it is the day of the first task that is still ahead. */
export function proposedStart(draft: ScheduleDraft, ft: FacilityTime): Partial<ScheduleDraft> | undefined {
  if (!draft.startsAfter || !hasDays(draft)) return undefined;
  const dtstart = firstTimeOf(scheduleOf(draft, ft), stillAhead(draft, ft));
  return dtstart ? { dtstart, startsAfter: ft.createDateTime().toUTC().toISO() } : undefined;
}

interface Options {
  newRow(): ScheduleDraft;
  proposedStart(draft: ScheduleDraft): Partial<ScheduleDraft> | undefined;
  confirmRemove(schedule: ScheduleDraft): boolean | Promise<boolean>;
}
export const scheduleRows = <R>({ proposedStart: onChange, ...options }: Options) =>
  rows<ScheduleDraft, R>(
    'Schedule',
    fields<ScheduleDraft>(
      {
        frequencyTypeId: choice('Frequency', lookups.careTaskFrequencyTypes, { required: true, onChange }),
        days: checkboxes('Days', WEEKDAYS, {
          visibleWhen: isWeekly,
          required: true,
          requiredMessage: 'One or more days required',
          inline: true,
          onChange,
        }),
        byMonthDay: number('Day Of the Month', {
          visibleWhen: isMonthly,
          required: true,
          requiredMessage: 'required for monthly schedules',
          hint: 'In shorter months, the 31st is the last day.',
          min: 1,
          max: 31,
          integer: true,
          onChange,
        }),
        interval: number('Repeats', {
          required: true,
          min: 1,
          max: ({ frequencyTypeId }) => UNITS[frequencyTypeId].max,
          unit: ({ frequencyTypeId }) => UNITS[frequencyTypeId].unit,
          integer: true,
        }),
        isStored: hidden(),
        startsAfter: hidden(),
        startsAt: hidden(),
        dtstart: facilityDate('Start Date', {
          required: true,
          hint: 'When should this schedule start?',
          half: true,
          onChange: (): Partial<ScheduleDraft> => ({ startsAfter: null, startsAt: null }),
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
          {
            required: true,
            onChange: (schedule) => {
              // whoever tapped "All Day" by mistake goes back to the times that were there
              const times = isAllDay(schedule) || schedule.times.length ? schedule.times : [MORNING];
              return { times, ...onChange({ ...schedule, times }) };
            },
          },
        ),
        times: rows(
          'Time',
          { time: time('Time', { required: true }) },
          { visibleWhen: isSpecific, minLength: 1, uniqueBy: 'time', newRow: () => ({ time: '' }), onChange },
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

/** Every day at 8:00 AM, starting with the next task. */
export function newSchedule(ft: FacilityTime): ScheduleDraft {
  const now = ft.createDateTime().toUTC().toISO();
  const daily: ScheduleDraft = {
    id: null,
    frequencyTypeId: 'daily',
    days: [],
    interval: 1,
    byMonthDay: null,
    dtstart: now,
    startsAfter: now,
    until: null,
    typeId: 'specific',
    times: [MORNING],
    allDayTaskCount: 1,
  };
  return { ...daily, ...proposedStart(daily, ft) };
}

export function scheduleDraftOf(schedule: CarePlanItemSchedule): ScheduleDraft {
  const { id, typeId } = schedule;
  const times = schedule.times ?? [];
  return {
    ...(Object.fromEntries(COPIED.map((key) => [key, schedule[key]])) as Pick<ScheduleDraft, (typeof COPIED)[number]>),
    id,
    isStored: true,
    days: WEEKDAYS.flatMap((day) => (schedule[day.id] ? day.id : [])),
    times: typeId === 'allday' ? [] : times.map(({ time }) => ({ time: withLeadingZeros(time) })),
    allDayTaskCount: (typeId === 'allday' && times.length) || 1,
  };
}

/**
 * The first of today's tasks that have passed, though the form says that the schedule begins today. Nobody misses it if others
 * are left, unless it was still ahead when the start was proposed.
 */
export function passedToday(draft: ScheduleDraft, ft: FacilityTime): string | undefined {
  const [today, now] = [ft.createDate(), stillAhead(draft, ft)];
  const schedule = scheduleOf(draft, ft);
  if (draft.startsAt || schedule.dtstart !== today.toUTC().toISO()) return undefined;
  const since = draft.startsAfter ? ft.createDateTime(draft.startsAfter) : today;
  const isLeft = !draft.startsAfter && occurrences(schedule, now, today.endOf('day')).length > 0;
  return isLeft ? undefined : occurrences(schedule, since, now.minus(1)).sort()[0];
}

/**
 * With which day a schedule goes on whose first tasks have passed: see `core/time/restart.ts`. Tasks of earlier days count, and
 * those of today that somebody may miss.
 */
export function restartOfDraft(draft: ScheduleDraft, ft: FacilityTime) {
  const [schedule, now] = [scheduleOf(draft, ft), stillAhead(draft, ft)];
  return passedToday(draft, ft) ? nextTimeOf(schedule, now) : restartOf(schedule, now, ft.createDate());
}

/** Whether none of its days lies between its start and its end: Mondays, from a Tuesday to a Friday. */
export function isNeverDue(draft: ScheduleDraft, ft: FacilityTime) {
  const schedule = scheduleOf(draft, ft);
  return !nextTimeOf(schedule, ft.createDateTime(schedule.dtstart));
}

/** A schedule as it is saved: whole days of the facility, sorted and unique times. */
export function scheduleOf(draft: ScheduleDraft, ft: FacilityTime): Partial<CarePlanItemSchedule> {
  const { id, days, times, until, allDayTaskCount } = draft;
  const allDay = Array.from({ length: allDayTaskCount }, (_, index) => withLeadingZeros(`0:${index + 1}`));
  const ofDay = isAllDay(draft) ? allDay : [...new Set(times.map(({ time }) => time))].sort();
  return {
    ...(id && { id }),
    ...Object.fromEntries(COPIED.map((key) => [key, draft[key]])),
    ...Object.fromEntries(WEEKDAYS.map((day) => [day.id, isWeekly(draft) && days.includes(day.id)])),
    dtstart: draft.startsAt ?? ft.createDateTime(draft.dtstart).startOf('day').toUTC().toISO(),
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
