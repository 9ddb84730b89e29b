import type { CarePlanItemSchedule } from '../../../src/data/entities/records.ts';
import { hidden } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { utc } from '../../records/query.ts';
import { readTime } from '../../records/read-time.ts';
import type { Records } from '../../records/record-types.ts';
import { isChanged, unstamped, without, type Entry, type Fields } from '../../records/relations.ts';
import { removeTasks } from '../../records/task-batches.ts';
import { mayKeepAll } from '../../session/session.ts';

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
      const replaced = {
        carePlanItemScheduleId: id,
        currentState: 'scheduled',
        scheduledFor: { $gte: next.dtstart },
      } as const;
      call.atEnd(`replaced care tasks ${id}`, () => removeTasks(call, 'careTasks', replaced));
      continue;
    }
    // a new schedule has tasks from now on, so what was due this morning is still due
    const isOfToday = start && +start === +now.startOf('day') && typeId !== 'allday';
    const last = start && (isOfToday ? now : start.minus(1)).toUTC().toISO()!;
    const end = last && !(ownUntil && ownUntil < last) ? last : ownUntil;
    if (end !== until) server.patch('carePlanItemSchedules', id, { until: end });
  }
}

/** New times apply as `$scheduleChanges` says. Removed schedules take all their tasks along. */
export function saveSchedules(
  call: Call,
  { id: carePlanItemId }: Entry,
  schedules: readonly Partial<CarePlanItemSchedule>[],
) {
  const read = () => call.asServer().list('carePlanItemSchedules', { carePlanItemId });
  const stored = read();
  const placed = new Set<string>();
  const secret = mayKeepAll(call.session) ? [] : hidden('carePlanItemSchedules', call.session);
  for (const { id, ...fields } of schedules) {
    const before = stored.find((schedule) => schedule.id === id);
    const sent = Object.entries(without(unstamped(fields), secret));
    const changes = Object.fromEntries(
      sent.filter(([name, value]) => !before || isChanged<Fields>(before, { [name]: utc(value) }, name)),
    );
    if (!before) call.create('carePlanItemSchedules', { ...changes, carePlanItemId }, id);
    else if (Object.keys(changes).length) {
      const keepsTasks = call.options.$scheduleChanges?.[before.id] !== 'delete';
      const changed = changeSchedule(call, before, changes, keepsTasks);
      if ('dtstart' in changes) placed.add(changed.id);
    }
  }
  for (const { id } of stored)
    if (!schedules.some((schedule) => schedule.id === id)) call.remove('carePlanItemSchedules', id);

  // what has ended stays as it was
  const now = new Date().toISOString();
  const current = read().filter(({ seriesId, isActive, until }) => seriesId && isActive && !(until && until < now));
  for (const series of Map.groupBy(current, ({ seriesId }) => seriesId).values()) endInTurn(call, series, placed);
}
