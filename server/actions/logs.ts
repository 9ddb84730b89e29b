import { NotFound } from '@feathersjs/errors';
import { logDetails } from '../../src/core/logs/log-types.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Body } from '../records/query-types.ts';
import { only } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';

export const logKeys = Object.values(logDetails).map(({ table }): Key => table);

/** Every log and note needs a time and an author. */
const anyLog = {
  past: ['recordAt'] as const,
  rule(call, before, after) {
    if (before) return;
    after.recordAt ??= new Date().toISOString();
    after.recordedBy ??= call.author;
  },
} satisfies Special;

/** Fields that all logs of a batch share. Each log has one activity, with the same residents and time. */
const shared = ['startAt', 'endAt', 'notes', 'recordAt', 'recordedBy'];

interface BatchChanges {
  batchId: string;
  addedActivities: string[];
  removedActivities: string[];
  addedActivityResidents: string[];
  removedActivityResidents: string[];
}

function changeBatch(call: Call, changes: BatchChanges, fields: Body<'activityLogs'>) {
  const logs = call.list('activityLogs', { batchId: changes.batchId, $eager: { activityResidents: true } });
  if (!logs[0]) throw new NotFound('These activities have been deleted');
  const there = new Set(logs.flatMap((log) => log.activityResidents.map((one) => one.residentId)));
  const residents = there.union(new Set(changes.addedActivityResidents));
  for (const id of changes.removedActivityResidents) residents.delete(id);

  const gone = logs.filter((log) => changes.removedActivities.includes(log.activityId!));
  const kept = logs.filter((log) => !gone.includes(log));
  // the first log is changed with the user's permissions; the server then copies it to the others
  const first = call.patch('activityLogs', logs[0].id, only(fields, shared));
  const server = call.as({ ...call.session, isServer: true });
  const same = only(first, ['batchId', ...shared]);
  const result = [
    ...kept.map(({ id }) => server.patch('activityLogs', id, same)),
    ...changes.addedActivities
      .filter((activityId) => !kept.some((log) => log.activityId === activityId))
      .map((activityId) => server.create('activityLogs', { ...same, activityId })),
  ];
  for (const { id } of gone) call.remove('activityLogs', id);
  for (const { id } of result) {
    call.removeAll('activityResidents', { activityLogId: id, residentId: { $nin: [...residents] } });
    takePart(call, id, [...residents]);
  }
  return result;
}

function takePart(call: Call, activityLogId: string, residentIds: string[]) {
  for (const residentId of residentIds) call.create('activityResidents', { activityLogId, residentId });
}

export default {
  records: {
    ...Object.fromEntries(logKeys.map((key) => [key, anyLog])),
    shiftNotes: anyLog,
    behaviorLogs: { ...anyLog, nests: ['behavior'] },
    activityLogs: {
      ...anyLog,
      actions: {
        createActivityResidents: (call, log, { residentIds }: { residentIds: string[] }) =>
          takePart(call, log.id, residentIds),
      },
      instead: { handleLogChanges: (call, changes: BatchChanges, { data }) => changeBatch(call, changes, data) },
    },
    activityResidents: { unique: ['activityLogId', 'residentId'] },
  },
} satisfies Area;
