import { DateTime } from 'luxon';
import type { Call } from '../../records/call.ts';
import { occurrences } from '../../../src/core/time/occurrences.ts';
import type { Body, Conditions, Found } from '../../records/query-types.ts';
import { createTasks, removeTasks } from '../../records/task-batches.ts';
import { replacementOf } from './replaced.ts';

const ahead = { days: 14 };
/** A schedule that started in the past gets tasks since then. A start longer ago is probably a typo. */
const back = { years: 1 };

/** A dose that someone prepared, gave or omitted. */
export const isRecorded = { currentState: { $ne: 'created' } };
/** Fields of a schedule that say when it is due. */
export const timing = [
  ...(['dtstart', 'frequencyTypeId', 'su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'] as const),
  ...(['weekInterval', 'dayInterval', 'times'] as const),
];

const withMedication = { $eager: { medication: { resident: true } } } as const;
const isDue = ({ isActive, medication }: Found<'medicationSchedules', typeof withMedication>) =>
  isActive &&
  medication?.active &&
  !medication.isPrn &&
  medication.statusId !== 'dc' && // medications on hold keep their tasks, shown as on hold
  medication.resident?.statusId === 'active';

/**
 * Creates and removes open tasks from a moment on to match the schedules. Documented tasks stay, and a dose that was given
 * under an earlier version of the medication is not due again, even if its time has changed.
 */
export function planTasks(
  call: Call,
  which: Conditions<'medicationSchedules'>,
  since: DateTime,
  until = call.now().plus(ahead).endOf('day'),
) {
  const schedules = call.list('medicationSchedules', { ...which, ...withMedication });
  const versions = new Set(schedules.map(({ medicationId }) => medicationId));
  const medicationBatchId = { $in: [...new Set(schedules.map(({ medication }) => medication?.batchId))] };
  const tasks = call.list('medicationTasks', { medicationBatchId, scheduledFor: { $gte: since.toISO() } });
  const bySchedule = Map.groupBy(tasks, (task) => task.medicationScheduleId);
  const slot = (task: Body<'medicationTasks'>) => `${task.medicationBatchId} ${task.scheduledFor}`;
  const settled = new Set(
    tasks.filter((task) => task.currentState !== 'created' && !versions.has(task.medicationId)).map(slot),
  );
  const today = { currentState: 'pass', scheduledFor: { $gte: since.startOf('day').toISO() } } as const;
  for (const given of call.list('medicationTasks', { medicationBatchId, ...today }))
    if (!versions.has(given.medicationId)) {
      const scheduledFor = replacementOf(call, given)?.dueAt;
      if (scheduledFor) settled.add(slot({ ...given, scheduledFor }));
    }

  const [unwanted, missing]: [string[], Body<'medicationTasks'>[]] = [[], []];
  for (const schedule of schedules) {
    const { id: medicationId, batchId: medicationBatchId, residentId } = schedule.medication ?? {};
    const ends = schedule.medication?.discontinuedAt ?? '9999';
    const due = isDue(schedule) ? occurrences(schedule, since, until).filter((time) => time < ends) : [];
    const wanted = new Set(due.filter((scheduledFor) => !settled.has(slot({ medicationBatchId, scheduledFor }))));
    for (const { id, scheduledFor, currentState } of bySchedule.get(schedule.id) ?? [])
      if (!wanted.delete(scheduledFor) && currentState === 'created') unwanted.push(id);
    for (const scheduledFor of wanted) {
      const task = { residentId, medicationId, medicationBatchId, medicationScheduleId: schedule.id, scheduledFor };
      missing.push(task);
    }
  }
  if (unwanted.length) removeTasks(call, 'medicationTasks', { id: { $in: unwanted } });
  createTasks(call, 'medicationTasks', missing);
}

/**
 * Plans tasks at the end of the call. For the same schedules, only the last request counts. `null` plans nothing and
 * cancels an earlier request.
 */
export const planLater = (call: Call, which: Conditions<'medicationSchedules'>, since: DateTime | null) =>
  call.atEnd(`medication tasks ${JSON.stringify(which)}`, () => since && planTasks(call, which, since));

/** Start of tasks for schedules that begin at these times. Now, if there are none. */
export function startOf(call: Call, ...starts: (string | null | undefined)[]) {
  const now = call.now();
  const known = starts.filter((start) => !!start).map((start) => DateTime.fromISO(start!, { zone: now.zone }));
  const first = DateTime.min(...known) ?? now;
  return DateTime.max(first, now.minus(back));
}

/** Removes what was recorded about a dose: its administration entries, amounts and omission. */
export function clearRecord(call: Call, medicationTaskId: string) {
  for (const key of ['medicationMars', 'medicationTaskAmounts', 'omittedMedications'] as const)
    call.removeAll(key, { medicationTaskId });
}

/** Removes tasks with everything that was recorded about them. */
export function dropTasks(call: Call, query: Conditions<'medicationTasks'>) {
  for (const { id } of call.list('medicationTasks', { ...query, ...isRecorded })) clearRecord(call, id);
  removeTasks(call, 'medicationTasks', query);
}
