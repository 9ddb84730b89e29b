import { DateTime } from 'luxon';
import { givenOf, isRecordedBefore, plannedDoses, recordsOf } from '../../../src/core/doses/replaced.ts';
import { isMoment } from '../../../src/core/time/occurrences.ts';
import { plannedAhead } from '../../../src/core/time/planned-ahead.ts';
import type { Call } from '../../records/call.ts';
import type { Body, Conditions } from '../../records/query-types.ts';
import { createTasks, removeTasks } from '../../records/task-batches.ts';

/** A schedule that started in the past gets tasks since then. A start longer ago is probably a typo. */
const back = { years: 1 };

/** A dose that someone prepared, gave or omitted. */
export const isRecorded = { currentState: { $ne: 'created' } };
/** Fields of a schedule that say when it is due. */
export const timing = [
  ...(['dtstart', 'frequencyTypeId', 'su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'] as const),
  ...(['weekInterval', 'dayInterval', 'times'] as const),
];

/** Tells when residents were away: nothing is due then. */
function absences(call: Call, residentIds: readonly string[]) {
  const $in = [...new Set(residentIds)];
  const left = call.list('residents', { id: { $in }, statusId: { $ne: 'active' } }).map((one) => ({
    residentId: one.id,
    leftAt: one.dischargedAt ?? one.deceasedAt ?? '',
    returnedAt: '9999',
  }));
  const byResident = Map.groupBy(
    [...call.list('residentAbsences', { residentId: { $in } }), ...left],
    ({ residentId }) => residentId,
  );
  return (residentId: string, moment: string) =>
    !!byResident.get(residentId)?.some(({ leftAt, returnedAt }) => leftAt < moment && moment < returnedAt);
}

/**
 * Creates and removes open tasks to match the prescriptions, from the day of a moment on: each time has the dose of the
 * version in force. Documented tasks stay, and a dose that was given is not due again under another version. Medications on
 * hold keep their tasks, shown as on hold.
 */
export function planDoses(call: Call, which: Conditions<'medications'>, since: DateTime) {
  const day = since.startOf('day');
  const until = call.now().plus(plannedAhead).endOf('day');
  const batchIds = [...new Set(call.list('medications', which).map(({ batchId }) => batchId))];
  const versions = call.list('medications', { batchId: { $in: batchIds }, $eager: { schedules: true } });
  const isAway = absences(
    call,
    versions.map(({ residentId }) => residentId),
  );
  const planned = { medicationBatchId: { $in: batchIds }, scheduledFor: { $gte: day.toISO() } };
  const tasks = Map.groupBy(call.list('medicationTasks', planned), ({ medicationBatchId }) => medicationBatchId);

  const elsewhere = Map.groupBy(call.list('dosesElsewhere', planned), ({ medicationBatchId }) => medicationBatchId);

  const [unwanted, missing]: [string[], Body<'medicationTasks'>[]] = [[], []];
  for (const [medicationBatchId, ofBatch] of Map.groupBy(versions, ({ batchId }) => batchId)) {
    const known = tasks.get(medicationBatchId) ?? [];
    const given = givenOf(ofBatch, [...known, ...(elsewhere.get(medicationBatchId) ?? [])]);
    const recorded = Map.groupBy(
      recordsOf(
        ofBatch,
        known.filter(({ currentState }) => currentState !== 'created'),
      ),
      ({ scheduledFor }) => scheduledFor,
    );
    const due = plannedDoses(ofBatch, day, until, given).filter(
      (dose) =>
        !isAway(dose.version.residentId, dose.scheduledFor) &&
        !isRecordedBefore(recorded.get(dose.scheduledFor) ?? [], dose, day.zoneName!),
    );
    const wanted = new Map(due.map((dose) => [`${dose.schedule.id} ${dose.scheduledFor}`, dose]));
    for (const { id, medicationScheduleId, scheduledFor, currentState } of known)
      if (!wanted.delete(`${medicationScheduleId} ${scheduledFor}`) && currentState === 'created') unwanted.push(id);
    for (const { scheduledFor, schedule, version } of wanted.values()) {
      const { id: medicationId, residentId } = version;
      missing.push({ residentId, medicationId, medicationBatchId, medicationScheduleId: schedule.id, scheduledFor });
    }
  }
  if (unwanted.length) removeTasks(call, 'medicationTasks', { id: { $in: unwanted } });
  createTasks(call, 'medicationTasks', missing);
}

/**
 * Plans the doses of a prescription at the end of the call, from the earliest moment that was asked for. `null` cancels
 * what was asked before.
 */
export const planLater = (call: Call, medicationId: string, since: DateTime | null) =>
  call.planAtEnd(`doses ${medicationId}`, since, (from) => planDoses(call, { id: medicationId }, from));

/** Start of tasks for schedules that begin at these times. Now, if there are none. */
export function startOf(call: Call, ...starts: (string | null | undefined)[]) {
  const now = call.now();
  const known = starts.filter(isMoment).map((start) => DateTime.fromISO(start, { zone: now.zone }));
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
