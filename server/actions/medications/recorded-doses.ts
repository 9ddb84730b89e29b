import type { DateTime } from 'luxon';
import { pairs } from '../../../src/core/doses/replaced.ts';
import { schedulesOf } from '../../../src/core/doses/versions-in-force.ts';
import { occurrences } from '../../../src/core/time/occurrences.ts';
import { closerThan } from '../../../src/core/time/too-soon.ts';
import type { Medication, MedicationSchedule, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { isChanged } from '../../records/relations.ts';
import { moveTasks, removeTasks } from '../../records/task-batches.ts';
import { versionsOf } from './in-force.ts';
import { isRecorded, timing } from './plan.ts';

/**
 * What is recorded stays when the times of a schedule are corrected. Where its time is gone, it counts for the closest one of
 * that day that has no record. What was omitted only counts for a time that has passed: refused in the morning, a dose is still
 * due in the evening. `freed` is the time of a dose that was taken back.
 */
function keepRecords(caller: Call, schedule: MedicationSchedule, freed?: DateTime) {
  const call = caller.asServer();
  const { id: medicationScheduleId, medicationId } = schedule;
  const ofDay = { $gte: freed?.startOf('day').toUTC().toISO(), $lte: freed?.endOf('day').toUTC().toISO() };
  const known = { ...isRecorded, ...(freed && { scheduledFor: ofDay }) };
  const recorded = call.list('medicationTasks', { medicationScheduleId, ...known, $sort: { scheduledFor: 1 } });
  const medicationBatchId = recorded[0]?.medicationBatchId ?? null;
  const others = call.list('medicationTasks', { medicationBatchId, medicationId: { $ne: medicationId }, ...known });
  const taken = new Set([...recorded, ...others].map(({ scheduledFor }) => scheduledFor));
  const now = new Date().toISOString();
  const moves = new Map<string, string>();
  const move = (doses: readonly MedicationTask[], times: readonly string[]) => {
    const lost = doses.map(({ scheduledFor }) => scheduledFor);
    const free = times.filter((time) => !taken.has(time));
    for (const [from, to] of pairs(lost, free)) {
      moves.set(from, to);
      taken.add(to);
    }
  };
  for (const doses of Map.groupBy(recorded, ({ scheduledFor }) => call.inZone(scheduledFor).toISODate()).values()) {
    const day = call.inZone(doses[0]!.scheduledFor).startOf('day');
    // when it begins or ends on that day doesn't matter: what was given then was given
    const dtstart = call.inZone(schedule.dtstart).startOf('day').toISO();
    const times = occurrences({ ...schedule, dtstart, until: null }, day, day.endOf('day'));
    const lost = Map.groupBy(
      doses.filter(({ scheduledFor }) => !times.includes(scheduledFor)),
      ({ currentState }) => (['pop', 'pass'].includes(currentState) ? 'taken' : 'omitted'),
    );
    move(lost.get('taken') ?? [], times);
    if (freed) continue; // what was refused before doesn't settle it
    move(
      lost.get('omitted') ?? [],
      times.filter((time) => time <= now),
    );
  }
  const open = { medicationScheduleId, currentState: 'created', scheduledFor: { $in: [...moves.values()] } } as const;
  removeTasks(call, 'medicationTasks', open);
  const $in = recorded.filter(({ scheduledFor }) => moves.has(scheduledFor)).map(({ id }) => id);
  moveTasks(call, 'medicationTasks', { id: { $in } }, (scheduledFor) => moves.get(scheduledFor)!);
}

/**
 * Recorded doses that another schedule of their prescription names since a correction, in place of their own: Friday's dose is
 * 2.5 mg, not 5 mg. Each comes with that schedule and its time, the same one or, if not `isSameTime`, the closest.
 */
export function handedOver(
  call: Call,
  before: readonly MedicationSchedule[],
  after: readonly MedicationSchedule[],
  isSameTime = true,
) {
  const $in = [...before, ...after].flatMap(({ id }) => id ?? []);
  const own = { medicationScheduleId: { $in }, ...isRecorded };
  const recorded = call.list('medicationTasks', { ...own, $sort: { scheduledFor: 1 } });
  if (!recorded.length) return [];
  const [from, until] = [recorded[0]!, recorded.at(-1)!].map(({ scheduledFor }) => call.inZone(scheduledFor));
  const timesOf = (schedule?: MedicationSchedule) =>
    new Set(schedule?.isActive ? occurrences(schedule, from!.startOf('day'), until!.endOf('day')) : []);
  const nameOf = (scheduleId: string | null, time: string) => `${scheduleId} ${time}`;
  const taken = new Set(recorded.map((task) => nameOf(task.medicationScheduleId, task.scheduledFor)));
  const lost = new Set<string>();
  const added = after.flatMap((schedule) => {
    const [known, times] = [before.find(({ id }) => id === schedule.id), schedule].map(timesOf);
    for (const time of known!) if (!times!.has(time)) lost.add(nameOf(schedule.id, time));
    const free = [...times!].filter((at) => !known!.has(at) && !taken.has(nameOf(schedule.id, at)));
    return free.map((at) => ({ schedule, at }));
  });
  const dayOf = (time: string) => call.inZone(time).toISODate()!;
  const byDay = Map.groupBy(added, ({ at }) => dayOf(at));
  return recorded.flatMap((task) => {
    const { medicationScheduleId, scheduledFor, currentState } = task;
    if (!lost.has(nameOf(medicationScheduleId, scheduledFor))) return [];
    const gap = ({ at }: { at: string }) => Math.abs(Date.parse(at) - Date.parse(scheduledFor));
    const places = (byDay.get(dayOf(scheduledFor)) ?? []).filter(
      ({ schedule, at }) =>
        !taken.has(nameOf(schedule.id, at)) &&
        // refused in the morning, a dose is still due in the evening
        (['pop', 'pass'].includes(currentState) || Date.parse(at) <= Date.now()),
    );
    const [next] = places.sort((one, other) => gap(one) - gap(other));
    if (!next || (isSameTime && gap(next))) return [];
    taken.add(nameOf(next.schedule.id, next.at));
    return { task, ...next };
  });
}

/** Keeps what is recorded when schedules are corrected: no dose that was given is due again, in its own schedule or another one. */
export function keepAllRecords(
  caller: Call,
  before: readonly MedicationSchedule[],
  after: readonly MedicationSchedule[],
) {
  const call = caller.asServer();
  const handOver = (isSameTime: boolean) => {
    for (const { task, schedule, at } of handedOver(call, before, after, isSameTime)) {
      call.patch('medicationTasks', task.id, { medicationScheduleId: schedule.id, scheduledFor: at });
      // it was prepared for another schedule
      if (task.currentState === 'pop')
        call.patch('medicationSchedules', schedule.id, { correctedAt: new Date().toISOString() });
    }
  };
  handOver(true);
  for (const schedule of after) {
    const known = before.find(({ id }) => id === schedule.id);
    if (known && isChanged(known, schedule, ...timing)) keepRecords(call, schedule);
  }
  handOver(false);
}

/**
 * A dose was taken back. Another one of its day that was given, and whose own time was lost in a correction, counts for it now.
 * One that depends on a log keeps its place: it is only taken back to be recorded anew.
 */
export function fillPlace(call: Call, { medicationScheduleId, scheduledFor }: MedicationTask) {
  const [schedule] = call.list('medicationSchedules', { id: medicationScheduleId });
  if (!schedule || schedule.doseTypeId === 'log') return;
  call.atEnd(`place of ${scheduledFor} in ${schedule.id}`, () =>
    keepRecords(call, schedule, call.inZone(scheduledFor)),
  );
}

/**
 * Begins before the days of a schedule are corrected. What was given on the old ones isn't missed on the new ones: the returned
 * function takes out past doses that are new, and too soon after one that was given.
 */
export function watchDays(caller: Call, { batchId: medicationBatchId }: Medication) {
  const call = caller.asServer();
  const today = call.now().startOf('day');
  const past = { medicationBatchId, currentState: 'created', scheduledFor: { $lt: today.toISO()! } } as const;
  const nameOf = (task: MedicationTask) => `${task.medicationScheduleId} ${task.scheduledFor}`;
  const known = new Set(call.list('medicationTasks', past).map(nameOf));
  const takeOut = () => {
    const added = call.list('medicationTasks', past).filter((task) => !known.has(nameOf(task)));
    if (!added.length) return;
    const given = call
      .list('medicationTasks', { medicationBatchId, currentState: 'pass', $sort: { scheduledFor: -1 } })
      .map(({ scheduledFor }) => scheduledFor);
    const isTooSoon = new Map(
      versionsOf(call, medicationBatchId).map((version) => [version.id, closerThan(schedulesOf(version), today)]),
    );
    for (const { id, medicationId, medicationScheduleId, scheduledFor } of added) {
      const last = given.find((time) => time < scheduledFor);
      if (!last || !isTooSoon.get(medicationId)!(last, scheduledFor)) continue;
      call.create('dosesElsewhere', { medicationId, medicationBatchId, medicationScheduleId, scheduledFor });
      removeTasks(call, 'medicationTasks', { id });
    }
  };
  return () => caller.atEnd(`days of ${medicationBatchId}`, takeOut);
}
