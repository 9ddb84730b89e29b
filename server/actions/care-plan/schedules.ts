import { Conflict } from '@feathersjs/errors';
import type { CarePlanItemSchedule } from '../../../src/data/entities/records.ts';
import { hidden } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { utc } from '../../records/query.ts';
import { readTime } from '../../records/read-time.ts';
import type { Records } from '../../records/record-types.ts';
import { isChanged, unstamped, without, type Entry, type Fields } from '../../records/relations.ts';
import { mayKeepAll } from '../../session/session.ts';
import { planLater } from './plan.ts';
import { watchRhythm } from './rhythm.ts';

/*
 * A schedule that is changed from a later day on and the one for that day are a series. Each of a series applies until the
 * next one starts, so its end moves along with that start, and is its own again once no other one follows.
 */

type Stored = Records['carePlanItemSchedules'];
type Changes = Partial<Stored>;
export const NO_START = "Enter the schedule's start date";

const ownEnd = ({ seriesId, ownUntil, until }: Stored) => (seriesId ? ownUntil : until);

/** The old schedule applies until the new one starts, unless its user wants no more tasks before that. */
function changeSchedule(call: Call, before: Stored, changes: Changes, keepsTasks: boolean) {
  const now = call.now();
  const start = changes.dtstart && readTime(changes.dtstart, now.zone, NO_START);
  const hasBegun = readTime(before.dtstart) <= now;
  const until = 'until' in changes ? changes.until : ownEnd(before);
  const seriesId = before.seriesId ?? before.id;
  if (!start || !keepsTasks || start <= now || !hasBegun)
    return call.patch('carePlanItemSchedules', before.id, { ...changes, until, ownUntil: until });
  call.patch('carePlanItemSchedules', before.id, { seriesId, ownUntil: ownEnd(before) });
  return call.create('carePlanItemSchedules', { ...unstamped(before), ...changes, until, ownUntil: until, seriesId });
}

/** Ends each schedule of a series where the next one starts. `placed` are those that were just given their start. */
function endInTurn(call: Call, series: readonly Stored[], placed: ReadonlySet<string>) {
  const now = call.now();
  const server = call.asServer();
  const startOf = ({ dtstart }: Stored) => Date.parse(dtstart);
  // of several that have begun, the one that was placed last is in force, whatever its start
  const inTurn = series.toSorted(
    (a, b) =>
      Math.max(startOf(a), +now) - Math.max(startOf(b), +now) ||
      Number(placed.has(a.id)) - Number(placed.has(b.id)) ||
      startOf(a) - startOf(b),
  );
  for (const [index, schedule] of inTurn.entries()) {
    const { id, until, ownUntil, typeId } = schedule;
    const next = inTurn[index + 1];
    const start = next && readTime(next.dtstart, now.zone);
    if (start && +start <= startOf(schedule)) {
      server.patch('carePlanItemSchedules', id, { isActive: false });
      planLater(call, schedule, start);
      continue;
    }
    // a new schedule has tasks from now on, so what was due this morning is still due
    const isOfToday = start && +start === +now.startOf('day') && typeId !== 'allday';
    const last = start && (isOfToday ? now : start.minus(1)).toUTC().toISO()!;
    const end = last && !(ownUntil && ownUntil < last) ? last : ownUntil;
    if (end !== until) server.patch('carePlanItemSchedules', id, { until: end });
  }
}

const isSameSeries = (one: Stored, other: Stored) => !!one.seriesId && one.seriesId === other.seriesId;

/** What is still open today goes over to another schedule of the series, which says when it is due. */
function leaveToday(call: Call, { id }: Stored, other: Stored) {
  const today = call.now().startOf('day');
  const scheduledFor = { $gte: today.toUTC().toISO()!, $lt: today.plus({ days: 1 }).toUTC().toISO()! };
  const open = { carePlanItemScheduleId: id, currentState: 'scheduled', scheduledFor } as const;
  call.asServer().patchAll('careTasks', open, { carePlanItemScheduleId: other.id });
}

/** New times apply as `$scheduleChanges` says. Removed schedules take all their tasks along. */
export function saveSchedules(
  call: Call,
  { id: carePlanItemId }: Entry,
  schedules: readonly Partial<CarePlanItemSchedule>[],
) {
  const read = () => call.asServer().list('carePlanItemSchedules', { carePlanItemId });
  const stored = read();
  const askAboutRhythm = watchRhythm(call, carePlanItemId);
  const seen: readonly Partial<CarePlanItemSchedule>[] = call.options.$was?.schedules ?? [];
  const placed = new Set<string>();
  const secret = mayKeepAll(call.session) ? [] : hidden('carePlanItemSchedules', call.session);
  for (const { id, ...fields } of schedules) {
    const before = stored.find((schedule) => schedule.id === id);
    const sent = Object.entries(without(unstamped(fields), secret));
    const changes = Object.fromEntries(
      sent.filter(([name, value]) => !before || isChanged<Fields>(before, { [name]: utc(value) }, name)),
    );
    const isChange = Object.keys(changes).length > 0;
    if (isChange && !before?.isActive && seen.some((schedule) => schedule.id === id))
      throw new Conflict(
        'A colleague has removed a schedule that you have changed. Remove it here, too, or add a new one.',
      );
    if (!before) call.create('carePlanItemSchedules', { ...changes, carePlanItemId }, id);
    else if (isChange) {
      const keepsTasks = call.options.$scheduleChanges?.[before.id] !== 'delete';
      const changed = changeSchedule(call, before, changes, keepsTasks);
      if ('dtstart' in changes) placed.add(changed.id);
    }
  }
  const isKept = ({ id }: Stored) => schedules.some((schedule) => schedule.id === id);
  const removed = stored.filter((schedule) => !isKept(schedule));
  for (const schedule of removed) {
    const other = stored.find((one) => isKept(one) && one.isActive && isSameSeries(one, schedule));
    if (other) leaveToday(call, schedule, other);
    call.remove('carePlanItemSchedules', schedule.id);
  }

  // what has ended stays as it was, unless the schedule that ended it was removed
  const now = new Date().toISOString();
  const current = read().filter((schedule) => {
    const end = removed.some((one) => isSameSeries(one, schedule)) ? schedule.ownUntil : schedule.until;
    return schedule.seriesId && schedule.isActive && !(end && end < now);
  });
  for (const series of Map.groupBy(current, ({ seriesId }) => seriesId).values()) endInTurn(call, series, placed);
  askAboutRhythm();
}
