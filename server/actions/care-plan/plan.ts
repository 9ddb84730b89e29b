import { DateTime } from 'luxon';
import { pairs } from '../../../src/core/doses/replaced.ts';
import { occurrences } from '../../../src/core/time/occurrences.ts';
import { plannedAhead } from '../../../src/core/time/planned-ahead.ts';
import type { CareTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import type { Body, Conditions, Found } from '../../records/query-types.ts';
import { readTime } from '../../records/read-time.ts';
import { createTasks, removeTasks } from '../../records/task-batches.ts';

const withItem = { $eager: { carePlanItem: { resident: true } } } as const;
type Schedule = Found<'carePlanItemSchedules', typeof withItem>;

const isOpen = ({ currentState }: CareTask) => currentState === 'scheduled';
const isOn = ({ carePlanItem: item }: Schedule) => !!item?.isActive && item.resident?.statusId === 'active';
const textOf = (moment: DateTime) => moment.toUTC().toISO()!;

/** The days from one moment to another, as texts that times of tasks can be compared with. */
function daysBetween(since: DateTime, until: DateTime) {
  const days = [];
  for (let day = since.startOf('day'); day <= until; day = day.plus({ days: 1 }))
    days.push({ start: textOf(day), firstHour: textOf(day.plus({ hours: 1 })), end: textOf(day.endOf('day')) });
  return days;
}
type Day = ReturnType<typeof daysBetween>[number];

/**
 * Which time of a day each task stands for. All-day tasks, which are due one minute after the other from midnight on, have no
 * hour of their own: when they get times, finished ones count for the first, and when there are fewer of them, open ones go.
 */
function timesFor(tasks: readonly CareTask[], times: readonly string[], { start, firstHour }: Day) {
  const isAllDay = (time: string) => start < time && time < firstHour;
  const getTimes = tasks.every(({ scheduledFor }) => isAllDay(scheduledFor)) && !times.some(isAllDay);
  const due = (which: readonly CareTask[]) => which.map(({ scheduledFor }) => scheduledFor);
  if (!getTimes && !times.every(isAllDay)) return { getTimes, moved: pairs(due(tasks), times) };
  if (!getTimes) {
    const done = pairs(due(tasks.filter((task) => !isOpen(task))), times);
    const left = times.filter((time) => ![...done.values()].includes(time));
    return { getTimes, moved: new Map([...done, ...pairs(due(tasks.filter(isOpen)), left)]) };
  }
  const inTurn = tasks.toSorted((a, b) => Number(isOpen(a)) - Number(isOpen(b)));
  const sorted = times.toSorted();
  return { getTimes, moved: new Map(inTurn.map(({ scheduledFor }, index) => [scheduledFor, sorted[index]])) };
}

/**
 * Creates and removes tasks to match schedules. `changed` applies from its own moment on, the others from now on. Of a series,
 * the latest one that has started applies to a whole day: what was done at an earlier time of the day isn't due again, and
 * what is still open moves to its new time, even if that has passed. Finished tasks stay.
 */
function plan(call: Call, schedules: readonly Schedule[], changed?: { id: string; since: DateTime }) {
  const now = call.now();
  const until = now.plus(plannedAhead).endOf('day');
  const days = daysBetween(DateTime.min(now, changed?.since ?? now), until);
  const first = days[0]!.start;
  /** All-day tasks are still ahead while their day lasts, unless they have ended. */
  const fromOf = (schedule: Schedule) => {
    const from = schedule.id === changed?.id ? changed.since : now;
    return textOf(!isOn(schedule) ? now : schedule.typeId === 'allday' ? from.startOf('day') : from);
  };
  const ofItems = { carePlanItemId: { $in: [...new Set(schedules.map(({ carePlanItemId }) => carePlanItemId))] } };
  const tasks = Map.groupBy(
    call.list('careTasks', { ...ofItems, scheduledFor: { $gte: first } }),
    ({ carePlanItemScheduleId }) => carePlanItemScheduleId,
  );
  const [unwanted, created]: [string[], Body<'careTasks'>[]] = [[], []];

  for (const series of Map.groupBy(schedules, ({ id, seriesId }) => seriesId ?? id).values()) {
    const from = new Map(series.map((schedule) => [schedule.id, fromOf(schedule)]));
    const ofSeries = series.flatMap(({ id }) => tasks.get(id) ?? []);
    const inForce = series
      .filter((schedule) => schedule.isActive && isOn(schedule))
      .map((schedule) => {
        // one that has moved along with its resident starts at that hour
        const start = readTime(schedule.dtstart, now.zone).startOf('day');
        const whole = { ...schedule, dtstart: textOf(start) };
        return { schedule, start: whole.dtstart, times: occurrences(whole, readTime(first, now.zone), until) };
      })
      .sort((a, b) => a.start.localeCompare(b.start));

    for (const day of days) {
      const isOfDay = (time: string) => day.start <= time && time <= day.end;
      const ofDay = ofSeries.filter(({ scheduledFor }) => isOfDay(scheduledFor));
      const begun = inForce.filter(({ start }) => start <= day.end);
      const lasting = begun.filter(({ schedule: { until: end } }) => !end || end >= day.end);
      const { schedule, times: all = [] } = lasting.at(-1) ?? begun.at(-1) ?? {};
      const times = all.filter(isOfDay);
      const isAhead = (time: string) => time >= from.get(schedule!.id)! && time >= schedule!.dtstart;
      const { getTimes, moved } = timesFor(ofDay, times, day);
      const settled = new Set(ofDay.flatMap((task) => (isOpen(task) ? [] : (moved.get(task.scheduledFor) ?? []))));
      const missing = new Set<string>();
      for (const { id, scheduledFor, carePlanItemScheduleId } of ofDay.filter(isOpen)) {
        const paired = moved.get(scheduledFor);
        const at = paired && !settled.has(paired) ? paired : undefined;
        const stays = at === scheduledFor && carePlanItemScheduleId === schedule?.id;
        const hasTime = !(getTimes && schedule && textOf(now) <= day.end);
        const wasDue = hasTime && scheduledFor < from.get(carePlanItemScheduleId)!;
        if (!stays && wasDue && !(at && isAhead(at))) continue;
        if (at) settled.add(at);
        if (stays) continue;
        unwanted.push(id);
        if (at) missing.add(at);
      }
      for (const time of times) if (!settled.has(time) && isAhead(time)) missing.add(time);
      const of = {
        residentId: schedule?.carePlanItem?.residentId,
        carePlanItemId: schedule?.carePlanItemId,
        carePlanItemScheduleId: schedule?.id,
      };
      created.push(...[...missing].map((scheduledFor) => ({ ...of, scheduledFor })));
    }
  }
  removeTasks(call, 'careTasks', { id: { $in: unwanted } });
  createTasks(call, 'careTasks', created);
}

const read = (call: Call, which: Conditions<'carePlanItemSchedules'>) =>
  call.asServer().list('carePlanItemSchedules', { ...which, ...withItem });

/** Plans the series of a schedule at the end of the call. */
export const planLater = (
  call: Call,
  { id, carePlanItemId }: { id: string; carePlanItemId: string },
  since: DateTime,
) =>
  call.planAtEnd(`care tasks ${id}`, since, (from) => plan(call, read(call, { carePlanItemId }), { id, since: from }));

export function planAll(call: Call) {
  const on = { 'carePlanItem.isActive': true, 'carePlanItem:resident.statusId': 'active' } as const;
  plan(call, read(call, on));
}
