import { DateTime } from 'luxon';
import { occurrences } from '../time/occurrences';
import { isEndedAt, type Pauses } from './pauses';
import { type Version, versionsInForce } from './versions-in-force';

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
function timesOn(day: DateTime, { isPrn, schedules }: Version) {
  const whole = ({ dtstart, ...schedule }: ScheduleOf<Version>) => ({
    ...schedule,
    dtstart: DateTime.fromISO(dtstart, { zone: day.zone }).startOf('day').toISO(),
  });
  const active = isPrn ? [] : schedules.filter(({ isActive }) => isActive);
  return [...new Set(active.flatMap((one) => occurrences(whole(one), day, day.endOf('day'))))];
}

/** When the other versions that are in force on the day of a dose are due instead of it. */
function movesOf<V extends Version>(scheduledFor: string, own: Version, versions: readonly V[], zone: string) {
  const day = DateTime.fromISO(scheduledFor, { zone }).startOf('day');
  const at = Date.parse(scheduledFor);
  const ofDay = versionsInForce(versions, +day, +day.endOf('day'));
  const isInForce = ofDay.some((one) => one.version.version === own.version && one.from <= at && at < one.until);
  if (isInForce && ofDay.length === 1) return { isInForce, moves: [] };
  // a dose that is due as planned replaces those before it, not the other way around
  const others = ofDay.filter(
    ({ version: { version } }) => version > own.version || (!isInForce && version < own.version),
  );
  const moves = others.flatMap(({ version, from, until }) => {
    const dueAt = pairs(timesOn(day, own), timesOn(day, version)).get(scheduledFor);
    return dueAt && from <= Date.parse(dueAt) && Date.parse(dueAt) < until ? [{ dueAt, version }] : [];
  });
  return { isInForce, moves };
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
  const { isInForce, moves } = movesOf(scheduledFor, own, versions, zone);
  const last = moves.at(-1);
  if (!last) return isInForce ? undefined : {};
  const at = DateTime.fromISO(scheduledFor, { zone });
  const isSame = last.dueAt === scheduledFor;
  const schedules = isSame ? last.version.schedules.filter(({ isActive }) => isActive) : [];
  return { dueAt: last.dueAt, schedule: schedules.find((schedule) => occurrences(schedule, at, at).length) };
}

export interface PlannedDose<V extends Version> {
  scheduledFor: string;
  version: V;
  schedule: ScheduleOf<V>;
}

/**
 * The doses of a prescription between two moments, each from the version in force. One that was `given` under another
 * version is not due again on that day, even if its time has changed.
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
    given.flatMap(({ scheduledFor, version }) =>
      movesOf(scheduledFor, version, versions, zone).moves.map(({ dueAt, version: by }) => `${by.version} ${dueAt}`),
    ),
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
