import { DateTime } from 'luxon';
import type { LookupId } from '../lookups/lookups';
import { logDetails } from '../logs/log-types';
import { describeSchedule } from '../time/describe-schedule';
import { formatDateTime } from '../time/formats';
import { isReadable } from '../time/occurrences';
import { type WeekdayId, WEEKDAYS } from '../time/weekdays';
import { doseBeside } from './amounts';
import { UNKNOWN_DOSE } from './dose-in-force';
import { type DoseHolder, isLogDependencyDose, type MeasuredMedication } from './dose';
import { ruleTexts } from './log-dependency';
import { isEndedAt, isHeldAt, type Pauses } from './pauses';
import { prescribedAt } from './prescribed';
import { plannedDoses } from './replaced';
import { type Version, versionsInForce } from './versions-in-force';

interface Schedule extends DoseHolder, Partial<Record<WeekdayId, boolean>> {
  id: string;
  isActive: boolean;
  dtstart: string;
  until?: string | null;
  frequencyTypeId: LookupId<'medicationScheduleTypes'>;
  dayInterval?: number | null;
  weekInterval?: number | null;
  /** Missing in some imported ones. */
  times?: readonly { time: string }[] | null;
}
interface Prescribed extends Version<Schedule>, MeasuredMedication, DoseHolder, Pauses {
  instructions?: string | null;
}

/** What a resident takes, a line for each schedule. */
export interface DoseLines {
  /** "20 mg daily at 8:00 AM until Jan 4", "500 mg as needed" */
  today: readonly string[];
  /** What is planned: "from Jan 8: 10 mg daily at 8:00 AM", "on hold from Jan 21 at 6:00 AM" */
  later: readonly string[];
}

/** "daily", "every 3 days", "every Monday, Thursday", "every 2 weeks on Monday" */
function daysOf({ frequencyTypeId, dayInterval, weekInterval, ...schedule }: Schedule) {
  const every = (count: number | null | undefined, units: string) => (count ?? 1) > 1 && `every ${count} ${units}`;
  if (frequencyTypeId !== 'weekdays') return (frequencyTypeId === 'interval' && every(dayInterval, 'days')) || 'daily';
  const weeks = every(weekInterval, 'weeks');
  const days = WEEKDAYS.flatMap(({ id, long }) => (schedule[id] ? long : []));
  return `${weeks ? `${weeks} on` : 'every'} ${days.join(', ')}`;
}

/** "5 mg", or the rules of a dose that depends on a log. `shown` has the strength that stands in the heading. */
export const wholeDose = (holder: DoseHolder, medication: MeasuredMedication, shown = medication) =>
  isLogDependencyDose(holder.dose)
    ? ruleTexts(holder.dose, (dose) => doseBeside(shown, { ...holder, dose }, medication)).join('; ')
    : doseBeside(shown, holder, medication);

/** "5 mg daily at 8:00 AM". The rules of a dose that depends on a log follow in brackets. */
function textOf(holder: DoseHolder, medication: MeasuredMedication, when: string, shown?: MeasuredMedication) {
  const { dose } = holder;
  const text = wholeDose(holder, medication, shown);
  return isLogDependencyDose(dose)
    ? `Dose by ${logDetails[dose.type].name} Log ${when} (${text})`
    : `${text || 'Unknown dose'} ${when}`;
}

/** "Jan 4", or "Jan 4 at 8:00 AM" if it concerns only a part of that day. */
function dayText(moment: DateTime, isWholeDay: boolean, now: DateTime) {
  const day = formatDateTime(moment, moment.year === now.year ? 'DATE_MONTH' : 'DATE_MED');
  return isWholeDay ? day : `${day} at ${formatDateTime(moment, 'TIME_12_WHOLE')}`;
}

/** "on hold from Jan 21 at 6:00 AM until Jan 23 at 8:00 AM", also if that is planned. Empty without a hold, or after it. */
export function holdText(medication: Pauses, now: DateTime) {
  const { heldAt, holdTill } = medication;
  const isPlanned = !!heldAt && Date.parse(heldAt) > +now;
  if (!isPlanned && !isHeldAt(medication, +now)) return '';
  const at = (moment: string) => dayText(DateTime.fromISO(moment, { zone: now.zone }), false, now);
  return `on hold${heldAt ? ` from ${at(heldAt)}` : ''}${holdTill ? ` until ${at(holdTill)}` : ''}`;
}

/**
 * The first (0) or the last (-1) dose of a schedule, counted from where it begins or ends. `undefined` if there is none:
 * a change on the same day may have moved them all.
 */
function doseAt(edge: 0 | -1, moment: DateTime, schedule: Schedule, versions: readonly Prescribed[], now: DateTime) {
  // long enough for a schedule to be due once
  const days = Math.max(schedule.dayInterval ?? 1, 7 * (schedule.weekInterval ?? 1));
  const [from, until] = edge ? [moment.minus({ days }), moment] : [moment, moment.plus({ days })];
  // whole days: a change moves doses within them
  const all = plannedDoses(versions, from.startOf('day'), until.endOf('day')).filter(
    (one) => one.schedule === schedule,
  );
  const times = all.map(({ scheduledFor }) => DateTime.fromISO(scheduledFor, { zone: now.zone }));
  const found = times.at(edge);
  if (!found) return undefined;
  const isWholeDay = times.filter((one) => one.hasSame(found, 'day')).length === schedule.times?.length;
  return { day: found.startOf('day'), isWholeDay, text: dayText(found, isWholeDay, now) };
}

/** The lines with their versions: what is taken today, and then what is planned, in the order in which it begins. */
function linesOf(versions: readonly Prescribed[], now: DateTime) {
  const today = now.startOf('day');
  const shown = prescribedAt(versions, +now)?.version;
  const at = (moment: number) => DateTime.fromMillis(moment, { zone: now.zone });

  function untilText(end: number) {
    if (end === Infinity) return '';
    const last = at(end - 1);
    const isWholeDay = +last === +last.endOf('day');
    return ` until ${dayText(isWholeDay ? last : at(end), isWholeDay, now)}`;
  }

  function scheduled(schedule: Schedule, version: Prescribed, start: number, end: number) {
    if (!isReadable(schedule) || !schedule.times?.length) return [{ day: today, text: UNKNOWN_DOSE }];
    const begins = Math.max(start, Date.parse(schedule.dtstart));
    const ends = Math.min(end - 1, Date.parse(schedule.until ?? '') || Infinity);
    const first =
      begins <= +now ? { day: today, isWholeDay: true, text: '' } : doseAt(0, at(begins), schedule, versions, now);
    const last = ends < Infinity && doseAt(-1, at(ends), schedule, versions, now);
    if (!first || last === undefined || (last && last.day < today)) return [];
    const when = `${daysOf(schedule)} ${describeSchedule({ times: [...schedule.times] })}`;
    const text = textOf(schedule, version, when, shown);
    // a change that begins later today stands beside the strength and instructions that apply until then
    const isLater = first.day > today || !first.isWholeDay || start > +now;
    const from = isLater ? `from ${first.text}: ` : '';
    return { day: first.day, text: from + text + (last ? ` until ${last.text}` : '') };
  }

  const lines = versionsInForce(versions, +now).flatMap(({ version, from, until }) => {
    const end = Math.min(until, Date.parse(version.discontinuedAt ?? '') || Infinity);
    const active = version.schedules.filter(({ isActive }) => isActive);
    const own = isEndedAt(version, Math.max(+now, from))
      ? []
      : version.isPrn
        ? [{ day: today, text: textOf(version, version, 'as needed', shown) + untilText(end) }]
        : active.flatMap((schedule) => scheduled(schedule, version, from, end));
    const held = Date.parse(version.heldAt ?? '');
    const isHeldLater = held > +now && held >= from && held < end;
    return [
      ...own.map((line) => ({ ...line, isLater: line.day > today })),
      ...(isHeldLater ? [{ day: at(held), text: holdText(version, now), isLater: true }] : []),
    ].map((line) => ({ ...line, instructions: version.instructions }));
  });
  const later = lines.filter(({ isLater }) => isLater).sort((a, b) => +a.day - +b.day);
  return [...lines.filter(({ isLater }) => !isLater), ...later];
}

/** Today's dose of a prescription, and what is planned. Takes all versions, and the time on the facility's clock. */
export function doseLines(versions: readonly Prescribed[], now: DateTime): DoseLines {
  const lines = linesOf(versions, now);
  const textsOf = (isLater: boolean) => lines.flatMap((line) => (line.isLater === isLater ? line.text : []));
  return { today: textsOf(false), later: textsOf(true) };
}

/**
 * The same lines with the instructions that belong to them: "Half a tablet" is not for the dose of tonight. `current` are those
 * that apply now, also if no dose is due any more. Without them, the lines stay together.
 */
export function dosesByInstructions(versions: readonly Prescribed[], now: DateTime, current?: string | null) {
  const lines = linesOf(versions, now);
  const textOf = (instructions: string | null | undefined) => instructions?.trim() ?? '';
  if (current === undefined || !lines.length) return [{ instructions: textOf(current), lines }];
  return [...new Set(lines.map((line) => textOf(line.instructions)))].map((instructions) => ({
    instructions,
    lines: lines.filter((line) => textOf(line.instructions) === instructions),
  }));
}
