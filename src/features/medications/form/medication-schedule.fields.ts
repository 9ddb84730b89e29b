import { DateTime } from 'luxon';
import { MeasuredMedication } from '../../../core/doses/dose';
import { wholeDose } from '../../../core/doses/dose-lines';
import { dosedIn } from '../../../core/doses/pieces';
import { merged } from '../../../core/helpers/merged';
import { lookups } from '../../../core/lookups/lookups';
import { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import { isMoment } from '../../../core/time/occurrences';
import { firstTimeOf } from '../../../core/time/restart';
import { withLeadingZeros } from '../../../core/time/recurrence-schedule';
import { WeekdayId, WEEKDAYS } from '../../../core/time/weekdays';
import { MedicationSchedule } from '../../../data/entities/records';
import {
  choice,
  checkboxes,
  fields,
  hidden,
  dateTime,
  note,
  number,
  custom,
  rows,
  section,
  select,
  time,
} from '../../../ui/forms/fields';
import { checkDose, emptyDose } from '../dose/dose-validation';
import { otherDoseType } from '../dose/other-dose';
import { measurementOptions } from '../dose/measurements';
import { instructionsNote } from './instructions-note';

const COPIED = [
  'isActive',
  'frequencyTypeId',
  'weekInterval',
  'dayInterval',
  'doseTypeId',
  'doseMeasurementId',
  'dose',
] as const satisfies readonly (keyof MedicationSchedule)[];

/** The form values of a schedule: days as a list, and no start until the user enters it. */
export type ScheduleDraft = Pick<MedicationSchedule, (typeof COPIED)[number] | 'times' | 'until'> & {
  id: string | null;
  dtstart: string | null;
  days: WeekdayId[];
  /** The start of a new schedule is its first dose after this moment, until the user edits it. */
  startsAfter?: string | null;
};

const timesOf = ({ times }: ScheduleDraft) => times.map(({ time }) => time);
const hasTimes = ({ times }: ScheduleDraft) => times.length > 0 && times.every(({ time }) => time);
const isWeekly = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'weekdays';
const isInterval = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'interval';

type FirstDays = Pick<ScheduleDraft, 'frequencyTypeId' | 'days' | 'times'>;

/** The first dose after a moment. `undefined` until the days are chosen. */
export function firstDoseAfter(
  after: string,
  { frequencyTypeId, days, times }: FirstDays,
  ft: FacilityTime,
): string | undefined {
  if (frequencyTypeId === 'weekdays' && !days.length) return undefined;
  const chosen = Object.fromEntries(days.map((day) => [day, true]));
  return firstTimeOf({ frequencyTypeId, ...chosen, times }, ft.createDateTime(after)) ?? undefined;
}

/**
 * The start as it is meant by whoever changes only the day of the one that was proposed: with all doses of that day. The
 * proposed time may be that of this evening.
 */
export function startOn(start: string, proposed: string, times: readonly string[], ft: FacilityTime): string {
  const [day, before] = [ft.createDateTime(start), ft.createDateTime(proposed)];
  const isSameTime = formatDateTime(day, 'TIME_24') === formatDateTime(before, 'TIME_24');
  if (!isSameTime || day.hasSame(before, 'day')) return start;
  return DateTime.min(...times.map((time) => ft.parseTime(time, day)))!
    .toUTC()
    .toISO()!;
}

/**
 * A schedule that hasn't begun starts with one of its doses. If that gets another time, so does the start: otherwise the dose
 * would be left out on the first day.
 */
export function startWith(
  start: string,
  before: readonly string[],
  times: readonly string[],
  ft: FacilityTime,
): string {
  const day = ft.createDateTime(start);
  const place = before.indexOf(formatDateTime(day, 'TIME_24'));
  if (day <= ft.createDateTime() || place < 0) return start;
  const isFirst = before.every((time) => time >= before[place]!);
  const time = isFirst ? times.toSorted()[0] : times.length === before.length ? times[place] : undefined;
  return time ? ft.parseTime(time, day).toUTC().toISO()! : start;
}

/** What the fields of a schedule need to know. */
export interface ScheduleSurroundings {
  newSchedule(): ScheduleDraft;
  /** The medication as the form says. `undefined` until it is drawn. */
  medication(): (MeasuredMedication & { instructions: string | null }) | undefined;
  firstDoseAfter(after: string, draft: ScheduleDraft): string | undefined;
  startOn(start: string, proposed: string, times: readonly string[]): string;
  startWith(start: string, before: readonly string[], times: readonly string[]): string;
}

/** The times before one of them was emptied to be typed anew. Symbols are copied along with the values, and never saved. */
const COMPLETE = Symbol('complete times');
type Typed = ScheduleDraft & { [COMPLETE]?: readonly string[] };

/**
 * Until the user edits the start, the schedule begins with the next dose: the resident may have had today's earlier ones
 * elsewhere. Nothing changes while a time is being typed.
 */
const startFor = (draft: ScheduleDraft, { firstDoseAfter }: ScheduleSurroundings) => {
  const dtstart = draft.startsAfter && hasTimes(draft) && firstDoseAfter(draft.startsAfter, draft);
  return dtstart ? { dtstart } : undefined;
};

const startForTimes = (draft: Typed, before: Typed, surroundings: ScheduleSurroundings): Partial<Typed> => {
  const known = before[COMPLETE] ?? timesOf(before);
  if (!hasTimes(draft)) return { [COMPLETE]: known };
  const { startsAfter, dtstart } = draft;
  return {
    [COMPLETE]: undefined,
    ...(startsAfter
      ? startFor(draft, surroundings)
      : dtstart && { dtstart: surroundings.startWith(dtstart, known, timesOf(draft)) }),
  };
};

/** The fields for days, times and dose. */
export const scheduleRows = <R>(surroundings: ScheduleSurroundings) =>
  rows<ScheduleDraft, R>(
    'Schedule',
    fields<ScheduleDraft>(
      {
        isActive: hidden(true),
        startsAfter: { ...hidden(), onChange: (draft: ScheduleDraft) => startFor(draft, surroundings) },
      },
      section('Dose'),
      note('How much of this medication should be taken at one time?'),
      {
        doseMeasurementId: select('Dose Measurement', measurementOptions, {
          required: true,
          half: true,
          detailed: true,
        }),
        doseTypeId: select('Dose Type', lookups.doseTypes, {
          required: true,
          half: true,
          detailed: true,
          onChange: (now, before) => otherDoseType(now, before, surroundings.medication()),
        }),
        dose: custom('Dose', {
          schema: checkDose(surroundings.medication),
          format: (_, schedule) => wholeDose(schedule, surroundings.medication()!),
        }),
      },
      instructionsNote(surroundings.medication),
      section('Times of Day'),
      note('How many times during the day should this medication be taken?'),
      {
        times: rows(
          'Time',
          { time: time('Time', { required: true }) },
          {
            minLength: 1,
            uniqueBy: 'time',
            newRow: () => ({ time: '' }),
            onChange: (draft, before) => startForTimes(draft, before, surroundings),
          },
        ),
      },
      section('Days'),
      note('Which days should this medication be taken?'),
      {
        frequencyTypeId: choice('', lookups.medicationScheduleTypes, {
          required: true,
          onChange: (draft) => startFor(draft, surroundings),
        }),
        days: checkboxes('', WEEKDAYS, {
          visibleWhen: isWeekly,
          required: true,
          requiredMessage: 'One or more days required',
          inline: true,
          onChange: (draft) => startFor(draft, surroundings),
        }),
        weekInterval: number('Every', {
          visibleWhen: isWeekly,
          min: 1,
          integer: true,
          unit: 'week(s)',
        }),
        dayInterval: number('Every', {
          visibleWhen: isInterval,
          min: 1,
          integer: true,
          unit: 'day(s)',
        }),
      },
      section('Schedule Beginning and End'),
      note('When should this schedule start?'),
      {
        dtstart: dateTime<ScheduleDraft>('Start', {
          required: true,
          autoSetTime: (draft) => timesOf(draft).filter(Boolean).toSorted()[0] ?? 'startOfDay',
          onChange: (draft, { startsAfter, dtstart }): Partial<ScheduleDraft> => {
            if (!startsAfter || !hasTimes(draft)) return { startsAfter: null };
            const proposed = dtstart ?? surroundings.firstDoseAfter(startsAfter, draft);
            // half typed, or as far as it was proposed
            if (!draft.dtstart || minute(draft.dtstart) === minute(proposed)) return {};
            const start = proposed && surroundings.startOn(draft.dtstart, proposed, timesOf(draft));
            return { startsAfter: null, ...(start && { dtstart: start }) };
          },
        }),
      },
      note('When should this schedule end? (optional)'),
      { until: dateTime('End', { autoSetTime: 'endOfDay' }) },
    ),
    { newRow: () => surroundings.newSchedule() },
  );

/**
 * Every day at 8:00 AM, starting with the next dose. Where the schedules above end, it continues them: for doses that are
 * lowered step by step.
 */
export function newSchedule(
  { measurementId, formId, schedules }: MeasuredMedication & { schedules: readonly Pick<ScheduleDraft, 'until'>[] },
  ft: FacilityTime,
): ScheduleDraft {
  const ends = schedules.flatMap(({ until }) => until ?? []).map((until) => ft.createDateTime(until));
  const startsAfter = DateTime.max(ft.createDateTime(), ...ends)
    .toUTC()
    .toISO()!;
  const daily: FirstDays = { frequencyTypeId: 'daily', days: [], times: [{ time: '08:00' }] };
  return {
    id: null,
    isActive: true,
    startsAfter,
    dtstart: firstDoseAfter(startsAfter, daily, ft) ?? null,
    until: null,
    ...daily,
    weekInterval: 1,
    dayInterval: 1,
    doseTypeId: 'value',
    doseMeasurementId: dosedIn(measurementId, formId) ?? null,
    dose: emptyDose('value'),
  };
}

/** What an imported schedule lacks is empty in the form, for the user to enter. */
export const scheduleDraftOf = (schedule: MedicationSchedule): ScheduleDraft => ({
  ...schedule,
  dtstart: isMoment(schedule.dtstart) ? schedule.dtstart : null,
  until: isMoment(schedule.until) ? schedule.until : null,
  // copied, because Angular marks the rows of a form, and records in the store are frozen
  dose: structuredClone(schedule.dose),
  days: WEEKDAYS.flatMap(({ id }) => (schedule[id] ? id : [])),
  times: (schedule.times ?? []).map(({ time }) => ({ time: withLeadingZeros(time) })),
});

const minute = (moment: string | null | undefined) => (moment ? Math.floor(Date.parse(moment) / 60_000) : null);
const startOfMinute = (moment: string) => new Date(minute(moment)! * 60_000).toISOString();
/** The end includes its whole minute. */
const endOfMinute = (moment: string) => new Date((minute(moment)! + 1) * 60_000 - 1).toISOString();

/** A schedule as it is saved, with sorted times. */
export function scheduleOf(draft: ScheduleDraft): Partial<MedicationSchedule> {
  const { id, dtstart, until, days, times } = draft;
  const sorted = times.map(({ time }) => time).sort();
  return {
    ...(id && { id }),
    ...Object.fromEntries(COPIED.map((key) => [key, draft[key]])),
    weekInterval: draft.weekInterval ?? 1,
    dayInterval: draft.dayInterval ?? 1,
    ...Object.fromEntries(WEEKDAYS.map((day) => [day.id, days.includes(day.id)])),
    dtstart: startOfMinute(dtstart!),
    until: until && endOfMinute(until),
    times: sorted.map((time) => ({ time })),
  };
}

/** Schedules as they are saved. What the user has not changed stays as it was stored, also if it was written differently. */
export const schedulesOf = (drafts: readonly ScheduleDraft[], stored: readonly MedicationSchedule[]) =>
  drafts.map((draft): Partial<MedicationSchedule> => {
    const schedule = scheduleOf(draft);
    const before = stored.find(({ id }) => id === draft.id);
    if (!before) return schedule;
    const known = Object.fromEntries(Object.entries(before).filter(([name]) => name in schedule));
    return merged(scheduleOf(scheduleDraftOf(before)), schedule, known);
  });
