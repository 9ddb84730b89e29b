import type { DateTime } from 'luxon';
import { pairs } from '../../../src/core/doses/replaced.ts';
import { occurrences } from '../../../src/core/time/occurrences.ts';
import { plannedAhead } from '../../../src/core/time/planned-ahead.ts';
import type { CarePlanItemSchedule, CareTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import type { Body, Found } from '../../records/query-types.ts';
import { readTime } from '../../records/read-time.ts';
import { createTasks, removeTasks } from '../../records/task-batches.ts';

const withItem = { $eager: { carePlanItem: { resident: true } } } as const;
type Schedule = Found<'carePlanItemSchedules', typeof withItem>;

const isOpen = ({ currentState }: CareTask) => currentState === 'scheduled';

/** The tasks since a day, by the series of their schedule. One that was never replaced is a series by itself. */
function tasksBySeries(call: Call, schedules: readonly Schedule[], since: DateTime) {
  const ofItems = { carePlanItemId: { $in: schedules.map(({ carePlanItemId }) => carePlanItemId) } };
  const all = call.asServer().list('carePlanItemSchedules', ofItems);
  const series = new Map(all.map(({ id, seriesId }) => [id, seriesId ?? id]));
  const tasks = call.list('careTasks', { ...ofItems, scheduledFor: { $gte: since.startOf('day').toISO()! } });
  const grouped = Map.groupBy(tasks, (task) => series.get(task.carePlanItemScheduleId));
  return ({ id }: CarePlanItemSchedule) => grouped.get(series.get(id)) ?? [];
}

/**
 * What was due at another time of the same day has moved: it isn't due twice. Takes the times of finished tasks out of the
 * missing ones, and returns the open tasks that these replace.
 */
function settle(
  missing: Set<string>,
  schedule: CarePlanItemSchedule,
  tasks: readonly CareTask[],
  zone: DateTime['zone'],
) {
  const dayOf = (time: string) => readTime(time, zone).startOf('day');
  const byDay = Map.groupBy(tasks, ({ scheduledFor }) => +dayOf(scheduledFor));
  return [...new Set([...missing].map((time) => +dayOf(time)))].flatMap((at) => {
    const ofDay = byDay.get(at) ?? [];
    if (!ofDay.length) return [];
    const day = dayOf(ofDay[0]!.scheduledFor);
    const moved = pairs(
      ofDay.map(({ scheduledFor }) => scheduledFor),
      occurrences(schedule, day, day.endOf('day')),
    );
    const replaced = ofDay.filter(({ scheduledFor }) => missing.has(moved.get(scheduledFor) ?? ''));
    for (const task of replaced) if (!isOpen(task)) missing.delete(moved.get(task.scheduledFor)!);
    return replaced.filter(isOpen);
  });
}

/**
 * Creates and removes tasks from a moment on to match the schedules. Completed and omitted tasks stay. All-day tasks are
 * still ahead while their day lasts.
 */
function plan(call: Call, schedules: Schedule[], since: DateTime) {
  const now = call.now();
  const tasksOf = tasksBySeries(call, schedules, since);
  const [unwanted, created]: [string[], Body<'careTasks'>[]] = [[], []];
  for (const { carePlanItem: item, ...schedule } of schedules) {
    const isOn = schedule.isActive && item?.isActive && item.resident?.statusId === 'active';
    const from = schedule.typeId === 'allday' ? since.startOf('day') : since;
    const missing = new Set(isOn ? occurrences(schedule, from, now.plus(plannedAhead).endOf('day')) : []);
    const tasks = tasksOf(schedule);
    for (const task of tasks) {
      if (task.carePlanItemScheduleId !== schedule.id || Date.parse(task.scheduledFor) < +from) continue;
      const wasDue = !isOn && task.scheduledFor <= now.toUTC().toISO()!; // it was due before it was deactivated
      if (!missing.delete(task.scheduledFor) && isOpen(task) && !wasDue) unwanted.push(task.id);
    }
    unwanted.push(...settle(missing, schedule, tasks, now.zone).map(({ id }) => id));
    const of = { residentId: item?.residentId, carePlanItemId: item?.id, carePlanItemScheduleId: schedule.id };
    created.push(...[...missing].map((scheduledFor) => ({ ...of, scheduledFor })));
  }
  removeTasks(call, 'careTasks', { id: { $in: unwanted } });
  createTasks(call, 'careTasks', created);
}

export const planLater = (call: Call, id: string, since: DateTime) =>
  call.planAtEnd(`care tasks ${id}`, since, (from) =>
    plan(call, call.list('carePlanItemSchedules', { id, ...withItem }), from),
  );

export function planAll(call: Call) {
  const on = { isActive: true, 'carePlanItem.isActive': true, 'carePlanItem:resident.statusId': 'active' } as const;
  plan(call, call.list('carePlanItemSchedules', { ...on, ...withItem }), call.now());
}
