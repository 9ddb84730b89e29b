import { MeasuredMedication } from '../../../core/doses/dose';
import { dosedIn } from '../../../core/doses/pieces';
import { isEqual } from '../../../core/helpers/is-equal';
import { lookups } from '../../../core/lookups/lookups';
import { FacilityTime } from '../../../core/time/facility-time';
import { timeOfDay } from '../../../core/time/recurrence-schedule';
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
import { validDateRange } from '../../../ui/forms/rules';
import { checkDose, emptyDose } from '../dose/dose-validation';
import { measurementOptions } from '../dose/measurements';

const WEEKDAYS = [
  { id: 'su', name: 'Su' },
  { id: 'mo', name: 'Mo' },
  { id: 'tu', name: 'Tu' },
  { id: 'we', name: 'We' },
  { id: 'th', name: 'Th' },
  { id: 'fr', name: 'Fr' },
  { id: 'sa', name: 'Sa' },
] as const;
type Weekday = (typeof WEEKDAYS)[number]['id'];

const COPIED = [
  'isActive',
  'frequencyTypeId',
  'weekInterval',
  'dayInterval',
  'doseTypeId',
  'doseMeasurementId',
  'dose',
] as const satisfies readonly (keyof MedicationSchedule)[];

/** A schedule as the form holds it: days as a list, and no start while the user still has to give one. */
export type ScheduleDraft = Pick<MedicationSchedule, (typeof COPIED)[number] | 'times' | 'until'> & {
  id: string | null;
  dtstart: string | null;
  days: Weekday[];
};

const isWeekly = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'weekdays';
const isInterval = ({ frequencyTypeId }: ScheduleDraft) => frequencyTypeId === 'interval';

/** On which days and at what times how much is given. `fresh` makes a new one. */
export const scheduleRows = <R>(newRow: () => ScheduleDraft) =>
  rows<ScheduleDraft, R>(
    'Schedule',
    fields<ScheduleDraft>(
      { id: hidden(), isActive: hidden(true) },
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
          onChange: ({ doseTypeId }) => ({ dose: emptyDose(doseTypeId) }),
        }),
        dose: custom('Dose', { schema: checkDose }),
      },
      section('Times of Day'),
      note('How many times during the day should this medication be taken?'),
      {
        times: rows(
          'Time',
          { time: time('Time', { required: true }) },
          { minLength: 1, newRow: () => ({ time: '08:00' }) },
        ),
      },
      section('Days'),
      note('Which days should this medication be taken?'),
      {
        frequencyTypeId: choice('', lookups.medicationScheduleTypes, { required: true }),
        days: checkboxes('', WEEKDAYS, {
          visibleWhen: isWeekly,
          required: true,
          requiredMessage: 'One or more days required',
          inline: true,
        }),
        weekInterval: number('Every', { visibleWhen: isWeekly, min: 1, integer: true, unit: 'week(s)' }),
        dayInterval: number('Every', { visibleWhen: isInterval, min: 1, integer: true, unit: 'day(s)' }),
      },
      section('Schedule Beginning and End'),
      note('When should this schedule start?'),
      { dtstart: dateTime('Start', { required: true, autoSetTime: ({ times }) => times[0]?.time || 'startOfDay' }) },
      note('When should this schedule end? (optional)'),
      { until: dateTime('End', { autoSetTime: 'endOfDay', rule: validDateRange('dtstart') }) },
    ),
    { newRow },
  );

/** From this morning on, every day at eight. */
export const newSchedule = ({ measurementId, formId }: MeasuredMedication, ft: FacilityTime): ScheduleDraft => ({
  id: null,
  isActive: true,
  dtstart: ft.parseTime('08:00').toUTC().toISO(),
  until: null,
  frequencyTypeId: 'daily',
  days: [],
  weekInterval: 1,
  dayInterval: 1,
  doseTypeId: 'value',
  doseMeasurementId: dosedIn(measurementId, formId) ?? null,
  dose: emptyDose('value'),
  times: [{ time: '08:00' }],
});

const padded = (time: string) => {
  const { hour = 0, minute = 0 } = timeOfDay(time) ?? {};
  return [hour, minute].map((part) => String(part).padStart(2, '0')).join(':');
};

export const scheduleDraftOf = (schedule: MedicationSchedule): ScheduleDraft => ({
  ...schedule,
  dose: structuredClone(schedule.dose), // Angular marks the rows of a form, and what the store holds is frozen
  days: WEEKDAYS.flatMap(({ id }) => (schedule[id] ? id : [])),
  times: schedule.times.map(({ time }) => ({ time: padded(time) })),
});

const minute = (moment: string | null | undefined) => (moment ? Math.floor(Date.parse(moment) / 60_000) : null);
const startOfMinute = (moment: string) => new Date(minute(moment)! * 60_000).toISOString();
/** An end takes in its whole minute. */
const endOfMinute = (moment: string) => new Date((minute(moment)! + 1) * 60_000 - 1).toISOString();

/** A schedule as it is saved: times in their order, each only once. */
export function scheduleOf(draft: ScheduleDraft): Partial<MedicationSchedule> {
  const { id, dtstart, until, days, times } = draft;
  const sorted = [...new Set(times.map(({ time }) => time))].sort();
  return {
    ...(id && { id }),
    ...Object.fromEntries(COPIED.map((key) => [key, draft[key]])),
    ...Object.fromEntries(WEEKDAYS.map((day) => [day.id, days.includes(day.id)])),
    dtstart: startOfMinute(dtstart!),
    until: until && endOfMinute(until),
    times: sorted.map((time) => ({ time })),
  };
}

/**
 * What is sent for a medication that exists: new schedules whole, of the others what differs. One that is missing is
 * removed by the server. A new version begins with its schedules, so there every start is told.
 */
export const scheduleChangesOf = (
  drafts: readonly ScheduleDraft[],
  stored: Readonly<Record<string, MedicationSchedule>>,
  { isNewVersion }: { isNewVersion: boolean },
) =>
  drafts.map((draft): Partial<MedicationSchedule> => {
    const schedule = scheduleOf(draft);
    const before = stored[draft.id ?? ''];
    if (!before) return schedule;
    // the same as it would be saved now, so that only what the user has changed differs
    const was = scheduleOf(scheduleDraftOf(before)) as Record<string, unknown>;
    const isTold = (key: string) => key === 'id' || (isNewVersion && key === 'dtstart');
    return Object.fromEntries(
      Object.entries(schedule).filter(([key, value]) => isTold(key) || !isEqual(value, was[key])),
    );
  });
