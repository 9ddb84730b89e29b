import { DateTime } from 'luxon';
import { occurrences } from '../time/occurrences';
import { isEndedAt, type Pauses } from './pauses';
import { type InForce, type Version, versionAt, versionsInForce } from './versions-in-force';

type ScheduleOf<V extends Version> = V['schedules'][number];

/** What a later version of the prescription says about a dose. */
export interface Replacement<S> {
  /** When it is due now. `undefined` if it was dropped. */
  dueAt?: string;
  /** Its schedule, if the time is still the same. */
  schedule?: S;
}

/** Pairs the times of one day before and after a change, the closest first: 8 PM becomes 9 PM, and 8 AM stays. */
function pairs(before: readonly string[], after: readonly string[]) {
  const found = new Map<string, string>();
  const gap = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other));
  const all = before.flatMap((one) => after.map((other) => [one, other, gap(one, other)] as const));
  for (const [one, other] of all.sort((a, b) => a[2] - b[2]))
    if (!found.has(one) && ![...found.values()].includes(other)) found.set(one, other);
  return found;
}

/** All times of a version on one day, also those before its start: they are needed to find the pairs. */
function timesOn(day: DateTime, { isPrn, schedules }: Version, isWhole = true) {
  const whole = ({ dtstart, ...schedule }: ScheduleOf<Version>) => ({
    ...schedule,
    dtstart: DateTime.fromISO(dtstart, { zone: day.zone }).startOf('day').toISO(),
  });
  const active = isPrn ? [] : schedules.filter(({ isActive }) => isActive);
  return [...new Set(active.flatMap((one) => occurrences(isWhole ? whole(one) : one, day, day.endOf('day'))))];
}

/** When a version wants a dose. */
interface Step<V> {
  at: string;
  by: InForce<V>;
}
const isInForce = <V>({ at, by: { from, until } }: Step<V>) => from <= Date.parse(at) && Date.parse(at) < until;

/**
 * Every dose of a day, with its time under each version that is in force on it: the last one counts. A change moves the
 * doses from where the one before has left them, so several changes in one day never add a dose that none of them prescribes.
 */
function coursesOn<V extends Version>(day: DateTime, versions: readonly V[]) {
  const ofDay = versionsInForce(versions, +day, +day.endOf('day'));
  let courses: Step<V>[][] = [];
  for (const [index, by] of ofDay.entries()) {
    const steps = timesOn(day, by.version, false).map((at) => ({ at, by }));
    // one that another replaced before any of its doses was due has no effect
    if (index && index < ofDay.length - 1 && !steps.some(isInForce)) continue;
    const isAhead = ({ at }: Step<V>) => Date.parse(at) >= by.from;
    const standing = courses.filter((course) => isAhead(course.at(-1)!) || isInForce(course.at(-1)!));
    const next = pairs(
      standing.map((course) => course.at(-1)!.at),
      index ? timesOn(day, by.version) : [],
    );
    const moved = standing.flatMap((course) => {
      const last = course.at(-1)!;
      const step = steps.find((one) => isAhead(one) && one.at === next.get(last.at));
      if (step && (isAhead(last) || isInForce(step))) return [[...course, step]];
      return isAhead(last) ? [] : [course];
    });
    const paired = new Set(next.values());
    courses = [...moved, ...steps.filter((one) => isAhead(one) && !paired.has(one.at)).map((one) => [one])];
  }
  return courses;
}

/** What is due instead of a dose that was planned by one version, its `own`. The dose itself, if nothing has changed. */
function lastStepOf<V extends Version>(scheduledFor: string, own: Version, versions: readonly V[], zone: string) {
  const day = DateTime.fromISO(scheduledFor, { zone }).startOf('day');
  const courses = coursesOn(day, versions);
  const isOwn = ({ at, by }: Step<V>) => at === scheduledFor && by.version.version === own.version;
  const course = courses.find((steps) => steps.some(isOwn));
  if (course) return course.at(-1);
  // it was dropped, or its version begins later after all
  const isEarly = own.version > (versionAt(versions, scheduledFor)?.version ?? own.version);
  const others = courses.flatMap((steps) => {
    const last = steps.at(-1)!;
    return last.by.version.version > own.version || (isEarly && last.by.version.version < own.version) ? [last] : [];
  });
  const dueAt = pairs(
    timesOn(day, own),
    others.map(({ at }) => at),
  ).get(scheduledFor);
  return others.find(({ at }) => at === dueAt);
}

/** A dose that the schedules of its own version don't name, although that version is in force: only others can drop it. */
function isUnlisted(scheduledFor: string, own: Version, versions: readonly Version[], zone: string) {
  const day = DateTime.fromISO(scheduledFor, { zone }).startOf('day');
  return versionAt(versions, scheduledFor)?.version === own.version && !timesOn(day, own).includes(scheduledFor);
}

/**
 * How other versions of the prescription replace a dose that was planned by one of them, its `own`. `undefined` while the
 * dose is still due as it was planned. On the day of a change, a dose before its start is replaced as well if it was
 * moved to a time after it.
 */
export function replacementOf<V extends Version>(
  scheduledFor: string,
  own: Version,
  versions: readonly V[],
  zone: string,
): Replacement<ScheduleOf<V>> | undefined {
  const last = lastStepOf(scheduledFor, own, versions, zone);
  if (!last) return isUnlisted(scheduledFor, own, versions, zone) ? undefined : {};
  const { version } = last.by;
  const isSame = last.at === scheduledFor;
  if (isSame && version.version === own.version) return undefined;
  const at = DateTime.fromISO(scheduledFor, { zone });
  const schedules = isSame ? version.schedules.filter(({ isActive }) => isActive) : [];
  return { dueAt: last.at, schedule: schedules.find((schedule) => occurrences(schedule, at, at).length) };
}

export interface PlannedDose<V extends Version> {
  scheduledFor: string;
  version: V;
  schedule: ScheduleOf<V>;
}

/**
 * The doses of a prescription between two moments, each from the version in force, without those that were `given`: they
 * are not due again under another version on that day, even if their time has changed.
 */
export function plannedDoses<V extends Version & Pauses>(
  versions: readonly V[],
  since: DateTime,
  until: DateTime,
  given: readonly { scheduledFor: string; version: V }[] = [],
): PlannedDose<V>[] {
  const zone = since.zoneName!;
  const inForce = versionsInForce(versions, +since, +until);
  const taken = new Set(
    given.flatMap(({ scheduledFor, version }) => {
      const last = lastStepOf(scheduledFor, version, versions, zone);
      const now = last ? [`${last.by.version.version} ${last.at}`] : [];
      return [`${version.version} ${scheduledFor}`, ...now];
    }),
  );
  return inForce.flatMap(({ version, ...period }) => {
    const isDue = (scheduledFor: string) =>
      period.from <= Date.parse(scheduledFor) &&
      Date.parse(scheduledFor) < period.until &&
      !isEndedAt(version, scheduledFor) &&
      !taken.has(`${version.version} ${scheduledFor}`) &&
      (inForce.length === 1 || !replacementOf(scheduledFor, version, versions, zone));
    const active = version.isPrn ? [] : version.schedules.filter(({ isActive }) => isActive);
    return active.flatMap((schedule) =>
      occurrences(schedule, since, until)
        .filter(isDue)
        .map((scheduledFor) => ({ scheduledFor, version, schedule })),
    );
  });
}
