import { DateTime } from 'luxon';
import { isSame } from '../helpers/merged';
import { isReadable, occurrences } from '../time/occurrences';
import { isEndedAt, type Pauses } from './pauses';
import {
  compareVersions,
  type InForce,
  schedulesOf,
  type Version,
  versionAt,
  versionsInForce,
} from './versions-in-force';

type ScheduleOf<V extends Version> = V['schedules'][number];

/** What a later version of the prescription says about a dose. */
export interface Replacement<S> {
  /** When it is due now. `undefined` if it was dropped. */
  dueAt?: string;
  /** Its schedule, if the time is still the same. */
  schedule?: S;
}

/** Pairs the times of one day before and after a change, the closest first: 8 PM becomes 9 PM, and 8 AM stays. */
export function pairs(before: readonly string[], after: readonly string[]) {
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
  const active = isPrn ? [] : schedules.filter((one) => one.isActive && isReadable(one));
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
 * `extra` is a dose that was given, although its version doesn't name it any more.
 */
function coursesOn<V extends Version>(day: DateTime, versions: readonly V[], extra?: Planned<Version>) {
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
    const own = extra && isSameVersion(by.version, extra.version) ? [{ at: extra.scheduledFor, by }] : [];
    const added = [...steps.filter((one) => !paired.has(one.at)), ...own].filter(isAhead);
    courses = [...moved, ...added.map((one) => [one])];
  }
  return courses;
}

/** A dose as one version planned it. */
interface Planned<V> {
  scheduledFor: string;
  version: V;
}
/** Without a schedule, it stands for all doses of its version at that moment. */
interface Given<V> extends Planned<V> {
  scheduleId?: string | null;
}

const isSameVersion = (one: Version, other: Version) => compareVersions(one, other) === 0;
const courseOf = <V extends Version>(courses: Step<V>[][], { scheduledFor, version }: Planned<Version>) =>
  courses.find((steps) => steps.some(({ at, by }) => at === scheduledFor && isSameVersion(by.version, version)));

/** What has become of a dose through later versions, from step to step. */
function followed<V extends Version>(
  dose: Planned<Version>,
  versions: readonly V[],
  day: DateTime,
  extra?: Planned<Version>,
) {
  const courses = coursesOn(day, versions, extra);
  const course = courseOf(courses, dose);
  if (course) return course.at(-1);
  // its version never came into force, but it was planned in place of an earlier one's dose, and still stands for that
  const known = versions.filter((version) => compareVersions(version, dose.version) <= 0);
  for (const { at, by } of courseOf(coursesOn(day, known), dose)?.toReversed() ?? []) {
    const same = courseOf(courses, { scheduledFor: at, version: by.version });
    if (same) return same.at(-1);
  }
  return undefined;
}

const isListed = ({ scheduledFor, version }: Planned<Version>, day: DateTime) =>
  timesOn(day, version, false).includes(scheduledFor);

/**
 * The closest dose instead of one that was dropped, or whose version begins later after all. If another given one stands
 * for that already, it is the next one. A dose that its version doesn't name any more stands for none of a later one, unless it
 * has become that.
 */
function closest<V extends Version>(
  dose: Planned<Version>,
  versions: readonly V[],
  day: DateTime,
  isTaken: (step: Step<V>) => boolean = () => false,
) {
  const { scheduledFor, version: own } = dose;
  const isEarly = compareVersions(own, versionAt(versions, scheduledFor) ?? own) > 0;
  const isKnown = isListed(dose, day);
  const goesOn = !isKnown && !!followed(dose, versions, day, dose);
  const others = coursesOn(day, versions).flatMap((steps) => {
    const last = steps.at(-1)!;
    const order = compareVersions(last.by.version, own);
    return (order > 0 && !goesOn) || (order < 0 && (isEarly || !isKnown)) ? [last] : [];
  });
  const closestTo = (times: readonly string[], among: Step<V>[]) => {
    const dueAt = pairs(
      times,
      among.map(({ at }) => at),
    ).get(scheduledFor);
    return among.find(({ at }) => at === dueAt);
  };
  const step = closestTo([...new Set([...timesOn(day, own), scheduledFor])], others);
  if (!step || !isTaken(step)) return step;
  return closestTo(
    [scheduledFor],
    others.filter((one) => !isTaken(one)),
  );
}

const nameOf = ({ scheduledFor, version }: Planned<Version>) =>
  `${version.version} ${version.createdAt} ${scheduledFor}`;
const stepName = ({ at, by }: Step<Version>) => nameOf({ scheduledFor: at, version: by.version });
const dayOf = ({ scheduledFor }: Planned<Version>, zone: string) =>
  DateTime.fromISO(scheduledFor, { zone }).startOf('day');

/** `Map.groupBy`, which older browsers lack. */
function groupBy<T>(all: readonly T[], keyOf: (one: T) => string) {
  const groups = new Map<string, T[]>();
  for (const one of all) groups.set(keyOf(one), [...(groups.get(keyOf(one)) ?? []), one]);
  return groups;
}

interface Dosed {
  id?: string;
  dose?: unknown;
  doseMeasurementId?: unknown;
}
const isSameDose = (one: Dosed, other: Dosed) =>
  isSame([one.dose, one.doseMeasurementId], [other.dose, other.doseMeasurementId]);

const dosesAt = <V extends Version>({ scheduledFor, version }: Planned<V>, zone: string) => {
  const at = DateTime.fromISO(scheduledFor, { zone });
  const due = schedulesOf(version).filter((schedule) => occurrences(schedule, at, at).length);
  return due as (ScheduleOf<V> & Dosed)[];
};

/** For doses of a later version, those that they stand for: with the same amount, or else in their order. */
function origins<S extends Dosed>(before: readonly Dosed[], later: readonly S[]) {
  const found = new Map<S, Dosed>();
  for (const fits of [isSameDose, () => true])
    for (const one of before.filter((dose) => ![...found.values()].includes(dose))) {
      const next = later.find((other) => !found.has(other) && fits(one, other));
      if (next) found.set(next, one);
    }
  return found;
}

/** Of several doses at one moment, some are `settled`. Tells whether the dose of a later version stands for one of the others. */
function goesOnFrom(settled: readonly Given<Version>[], later: Given<Version>, zone: string) {
  const isOpen = ({ id }: Dosed) => settled.every(({ scheduleId }) => scheduleId && scheduleId !== id);
  const before = dosesAt(settled[0]!, zone);
  const settledFirst = [...before.filter((one) => !isOpen(one)), ...before.filter(isOpen)];
  return [...origins(settledFirst, dosesAt(later, zone))].some(
    ([{ id }, origin]) => id === later.scheduleId && isOpen(origin),
  );
}

/**
 * The doses that those which were given stand for, by `nameOf`. Each of these stands for another one: for that of its own hour
 * if there is one, or else for what has become of it.
 */
function standIns<V extends Version>(given: readonly Given<V>[], versions: readonly V[], zone: string) {
  const found = new Map<string, Step<V>>();
  const settled = new Set(given.map(nameOf));
  const isTaken = (step: Step<Version>) => settled.has(stepName(step));
  const parts = groupBy(given, nameOf);
  /** Whether one of two doses that were due together was given before a change, the other one after it. */
  const areTogether = (...doses: (readonly Given<V>[])[]) => {
    const [first, then] = doses.sort(([a], [b]) => compareVersions(a!.version, b!.version));
    return then!.every((dose) => goesOnFrom(first!, dose, zone));
  };
  const isTakenFrom = (dose: Planned<V>) => (step: Step<V>) =>
    isTaken(step) &&
    ![...parts].some(([name, others]) => {
      const standsFor = found.get(name);
      const isHere = [name, standsFor && stepName(standsFor)].includes(stepName(step));
      return isHere && areTogether(parts.get(nameOf(dose))!, others);
    });
  const became = (dose: Planned<V>, day: DateTime) => {
    const step = followed(dose, versions, day, isListed(dose, day) ? undefined : dose);
    return step && stepName(step) !== nameOf(dose) ? step : undefined;
  };
  const ways: ((dose: Planned<V>, day: DateTime) => Step<V> | undefined)[] = [
    ({ scheduledFor }, day) =>
      coursesOn(day, versions)
        .find((steps) => steps.at(-1)!.at === scheduledFor)
        ?.at(-1),
    (dose, day) => [became(dose, day)].find((step) => step && !isTakenFrom(dose)(step)),
    (dose, day) => closest(dose, versions, day, isTakenFrom(dose)),
    // another given dose stands for what has become of this one, which then counts for any that is left of the day
    (dose, day) => {
      if (!became(dose, day)) return undefined;
      const { scheduledFor } = dose;
      const free = coursesOn(day, versions).flatMap((steps) => steps.slice(-1).filter((step) => !isTaken(step)));
      const at = pairs(
        [scheduledFor],
        free.map((step) => step.at),
      ).get(scheduledFor);
      return free.find((step) => step.at === at);
    },
  ];
  const moments = new Map(given.map((dose) => [nameOf(dose), dose]));
  let left = [...moments.values()].sort((a, b) => Date.parse(a.scheduledFor) - Date.parse(b.scheduledFor));
  for (const way of ways)
    left = left.filter((dose) => {
      const step = way(dose, dayOf(dose, zone));
      if (!step) return true;
      settled.add(stepName(step));
      found.set(nameOf(dose), step);
      return false;
    });
  return found;
}

/** When the dose is due that a given one stands for, if there is one. */
export function countsFor<V extends Version>(given: readonly Given<V>[], versions: readonly V[], zone: string) {
  const found = standIns(given, versions, zone);
  return (dose: Planned<V>) => found.get(nameOf(dose))?.at;
}

/**
 * Tells which doses aren't due any more because of those that were given. Of several schedules at one moment, a given dose
 * counts only for its own.
 */
function settledBy<V extends Version>(given: readonly Given<V>[], versions: readonly V[], zone: string) {
  const parts = groupBy(given, nameOf);
  const others = [...standIns(given, versions, zone)].filter(([name, step]) => name !== stepName(step));
  const moved = groupBy(others, ([, step]) => stepName(step));
  return ({ schedule, ...dose }: PlannedDose<V>) => {
    const { id: scheduleId } = schedule as Dosed;
    const isGiven = parts.get(nameOf(dose))?.some((one) => !one.scheduleId || one.scheduleId === scheduleId);
    return (
      isGiven || moved.get(nameOf(dose))?.some(([name]) => !goesOnFrom(parts.get(name)!, { ...dose, scheduleId }, zone))
    );
  };
}

/**
 * Whether nobody can tell if a dose is still due: the schedules of its version, which is in force, don't name it, but one of them
 * can't be read, or they haven't loaded yet. Otherwise a correction has dropped it.
 */
function isUncertain({ scheduledFor, version: own }: Planned<Version>, versions: readonly Version[], day: DateTime) {
  if (own.schedules.length && own.schedules.every(isReadable)) return false;
  const current = versionAt(versions, scheduledFor);
  return !!current && isSameVersion(current, own) && !timesOn(day, own).includes(scheduledFor);
}

/**
 * How other versions of the prescription replace a dose that was planned by one of them, its `own`. `undefined` while the
 * dose is still due as it was planned. On the day of a change, a dose before its start is replaced as well if it was
 * moved to a time after it. `scheduleId` tells it from others of the same moment.
 */
export function replacementOf<V extends Version>(
  scheduledFor: string,
  own: Version,
  versions: readonly V[],
  zone: string,
  scheduleId?: string | null,
): Replacement<ScheduleOf<V>> | undefined {
  const dose = { scheduledFor, version: own };
  const day = dayOf(dose, zone);
  const kept = followed(dose, versions, day);
  if (!kept && isUncertain(dose, versions, day)) return undefined;
  const last = kept ?? closest(dose, versions, day);
  if (!last) return {};
  const { version } = last.by;
  const isSame = last.at === scheduledFor;
  if (isSame && isSameVersion(version, own)) return undefined;
  if (!isSame) return { dueAt: last.at };
  const schedules = dosesAt({ scheduledFor, version }, zone);
  const [schedule] =
    [...origins(dosesAt(dose, zone), schedules)].find(([, origin]) => origin.id === scheduleId) ?? schedules;
  return { dueAt: last.at, schedule };
}

export interface PlannedDose<V extends Version> extends Planned<V> {
  schedule: ScheduleOf<V>;
}

interface Task {
  medicationId: string;
  medicationScheduleId?: string | null;
  scheduledFor: string;
  /** Only of this facility. Others name only what they gave. */
  currentState?: string;
}

/** Recorded doses with their versions. */
export const recordsOf = <V extends { id: string }>(versions: readonly V[], tasks: readonly Task[]) =>
  tasks.flatMap(({ scheduledFor, medicationId, medicationScheduleId: scheduleId }) => {
    const version = versions.find(({ id }) => id === medicationId);
    return version ? [{ scheduledFor, version, scheduleId }] : [];
  });

/** The doses that were given, here or in another facility, with their versions. */
export const givenOf = <V extends { id: string }>(versions: readonly V[], tasks: readonly Task[]) =>
  recordsOf(
    versions,
    tasks.filter(({ currentState = 'pass' }) => currentState === 'pass'),
  );

/** Whether one of the `records` of its moment, which are from other versions, too, stands for a dose. */
export const isRecordedBefore = <V extends Version>(
  records: readonly Given<V>[],
  { schedule, ...dose }: PlannedDose<V>,
  zone: string,
) =>
  [...groupBy(records, nameOf).values()].some(
    (parts) =>
      !isSameVersion(parts[0]!.version, dose.version) &&
      !goesOnFrom(parts, { ...dose, scheduleId: (schedule as Dosed).id }, zone),
  );

/**
 * The doses of a prescription between two moments, each from the version in force, without those that were `given`: they
 * are not due again under another version on that day, even if their time has changed.
 */
export function plannedDoses<V extends Version & Pauses>(
  versions: readonly V[],
  since: DateTime,
  until: DateTime,
  given: readonly Given<V>[] = [],
): PlannedDose<V>[] {
  const zone = since.zoneName!;
  const inForce = versionsInForce(versions, +since, +until);
  const isSettled = settledBy(given, versions, zone);
  return inForce.flatMap(({ version, ...period }) => {
    const isDue = ({ scheduledFor, schedule }: PlannedDose<V>) =>
      period.from <= Date.parse(scheduledFor) &&
      Date.parse(scheduledFor) < period.until &&
      !isEndedAt(version, scheduledFor) &&
      !isSettled({ scheduledFor, version, schedule }) &&
      (inForce.length === 1 || !replacementOf(scheduledFor, version, versions, zone));
    const active = version.isPrn ? [] : version.schedules.filter(({ isActive }) => isActive);
    return active.flatMap((schedule) =>
      occurrences(schedule, since, until)
        .map((scheduledFor) => ({ scheduledFor, version, schedule }))
        .filter(isDue),
    );
  });
}
