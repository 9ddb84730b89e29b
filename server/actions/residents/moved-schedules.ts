import { DateTime } from 'luxon';
import { occurrences } from '../../../src/core/time/occurrences.ts';
import { without, type Entry } from '../../records/relations.ts';
import { createTasks } from '../../records/task-batches.ts';
import type { Relocation } from './relocation.ts';

/** Continues schedules from the day of the move, in the same rhythm. `copies` gets the new id of each. */
export function schedulesFrom(relocation: Relocation, schedules: Entry[], copies: Map<string, string>) {
  const { here, movedAt } = relocation;
  const moved = DateTime.fromISO(movedAt, { zone: here.now().zone });
  return schedules.flatMap((schedule) => {
    if (schedule.until && schedule.until <= movedAt) return [];
    const id = crypto.randomUUID();
    copies.set(schedule.id, id);
    const fields = { ...without(relocation.fields(schedule), ['carePlanItemId', 'medicationId']), id };
    if (schedule.dtstart > movedAt) return [{ ...fields, dtstart: relocation.sameDay(schedule.dtstart) }];
    // all-day tasks are due until midnight
    const from = 'typeId' in schedule && schedule.typeId === 'allday' ? moved.startOf('day') : moved;
    const [next] = occurrences(schedule, from, moved.plus({ years: 1 })).sort();
    const day = next && DateTime.fromISO(next, { zone: moved.zone }).startOf('day');
    const dtstart = relocation.sameDay((day && day > from ? day : from).toISO()!);
    // one whose last time has passed would begin its rhythm anew
    return [{ ...fields, dtstart, ...(!next && schedule.until && { until: dtstart }) }];
  });
}

/** The care plan, with what was done on the day of the move: it isn't due again. */
export function copyCarePlan(relocation: Relocation, residentId: string) {
  const { here, there, movedAt } = relocation;
  const day = DateTime.fromISO(movedAt, { zone: here.now().zone }).startOf('day').toUTC().toISO()!;
  const plan = { residentId, isActive: true, $eager: { carePlanItemSchedules: true } } as const;
  for (const { carePlanItemSchedules: all, ...item } of here.list('carePlanItems', plan)) {
    const copies = new Map<string, string>();
    const active = all.filter(({ isActive }) => isActive);
    const schedules = schedulesFrom(relocation, active, copies);
    relocation.copy('carePlanItems', item, { schedules });
    // what was done before a change of today counts for the schedule that replaced its own
    for (const { id, seriesId } of all) {
      const next = seriesId && active.find((one) => one.seriesId === seriesId && copies.has(one.id));
      if (next && !copies.has(id)) copies.set(id, copies.get(next.id)!);
    }
    const done = { carePlanItemId: item.id, currentState: { $ne: 'scheduled' }, scheduledFor: { $gte: day } } as const;
    const tasks = here.list('careTasks', done).flatMap((task) => {
      const carePlanItemScheduleId = copies.get(task.carePlanItemScheduleId);
      const scheduledFor = relocation.sameDay(task.scheduledFor);
      return carePlanItemScheduleId ? { ...relocation.fields(task), carePlanItemScheduleId, scheduledFor } : [];
    });
    createTasks(there.as({ ...there.session, facilityUserId: null }), 'careTasks', tasks);
  }
}
