import { BadRequest, Conflict, NotFound } from '@feathersjs/errors';
import { logDetails, type LogTypeId } from '../../src/core/logs/log-types.ts';
import type { ActivityLog } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { sentence } from '../records/outdated.ts';
import type { Body } from '../records/query-types.ts';
import { isChanged, only } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { askIfRenamed } from './logs/renamed.ts';
import { checkReading } from './logs/reading-of-dose.ts';
import { checkPresence } from './medications/in-force.ts';

export const logKeys = Object.values(logDetails).map(({ table }): Key => table);

type Log = Pick<ActivityLog, 'recordAt' | 'recordedBy' | 'editedBy' | 'notes'> & {
  residentId: string | null;
  careTaskId?: string | null;
  medicationTaskId?: string | null;
  prnId?: string | null;
  batchId?: string | null;
};
/** Logs that can be about the whole facility, or about several residents. */
const general: readonly Key[] = ['shiftNotes', 'activityLogs'];

/** A reading under somebody else's care task or dose would be taken for theirs. */
function checkTask(call: Call, { residentId, careTaskId, medicationTaskId, prnId }: Log) {
  if (!residentId) return;
  const isTheirs = (key: 'careTasks' | 'medicationTasks' | 'prns', id?: string | null) =>
    !id || call.get(key, id).residentId === residentId;
  if (!isTheirs('careTasks', careTaskId)) throw new BadRequest('This care task belongs to another resident.');
  if (!isTheirs('medicationTasks', medicationTaskId) || !isTheirs('prns', prnId))
    throw new BadRequest('This dose belongs to another resident.');
}

/** A dose follows from one log: with a second one, removing it would bring back the first and its dose. */
function checkDose(call: Call, key: Key, { medicationTaskId }: Log) {
  const [earlier] = (medicationTaskId ? call.list(key, { medicationTaskId } as object) : []) as Log[];
  if (!earlier) return;
  const name = Object.values(logDetails)
    .find(({ table }) => table === key)!
    .name.toLowerCase();
  throw new Conflict(
    sentence(call, earlier.recordedBy, `already recorded the ${name} for this dose`, earlier.recordAt),
  );
}

/** The logs of this type that a care task has. Activities that were recorded together count as one. */
const logsOfTask = (call: Call, key: Key, { careTaskId, batchId = null }: Log) =>
  (careTaskId ? call.list(key, { careTaskId } as object) : []).filter(
    (log) => !batchId || (log as Log).batchId !== batchId,
  );

/** A task that needs a log is open again without it. */
function reopenTask(call: Call, key: Key, log: Log & { id: string }) {
  const [task] = log.careTaskId ? call.list('careTasks', { id: log.careTaskId, $eager: { carePlanItem: true } }) : [];
  const type = task?.currentState === 'completed' && task.carePlanItem?.logDependency;
  if (!type || logDetails[type].table !== key) return;
  if (call.list(key, { careTaskId: task.id, id: { $ne: log.id } } as object).length) return;
  call.asServer().patch('careTasks', task.id, { currentState: 'scheduled' });
}

/** Somebody may have hidden this type of log for a resident. What a dose or a care task depends on has to be in sight. */
function showType(call: Call, key: Key, before: Log | null, after: Log) {
  const links = ['careTaskId', 'medicationTaskId', 'prnId'] as const;
  if (!links.some((link) => after[link] && isChanged(before, after, link))) return;
  const [logTypeId] = Object.entries(logDetails).find(([, { table }]) => table === key)!;
  const residentId = after.residentId ?? ownerOf(call, after);
  if (residentId) call.asServer().create('residentLogTypes', { residentId, logTypeId: logTypeId as LogTypeId });
}

/** Every log needs a resident, a time and an author. */
const anyLog = (key: Key) => ({
  past: ['recordAt'] as const,
  fixed: ['careTaskId', 'medicationTaskId'] as const,
  rule(call: Call, before: Log | null, after: Log) {
    if (!after.residentId && !general.includes(key)) throw new BadRequest('Choose a resident');
    if (isChanged(before, after, 'residentId', 'careTaskId', 'medicationTaskId', 'prnId')) checkTask(call, after);
    if (!before) checkDose(call, key, after);
    // a colleague was faster, and their reading stays the one of the task
    if (!before && logsOfTask(call, key, after).length) after.careTaskId = null;
    after.recordAt ??= before?.recordAt ?? new Date().toISOString();
    after.recordedBy ??= before?.recordedBy ?? call.author;
    if (!call.session.isServer) showType(call, key, before, after);
    if (before && !call.session.isServer)
      checkReading(call, before, before.prnId && before.prnId !== after.prnId ? undefined : after);
    // who was found, who was called: notes about a death or a discharge are written after it
    if (key !== 'shiftNotes' && after.residentId && isChanged(before, after, 'residentId', 'recordAt'))
      checkPresence(call, after.residentId, after.recordAt);
  },
  removal(call: Call, log: Log & { id: string }) {
    if (!call.session.isServer) checkReading(call, log);
    reopenTask(call, key, log);
  },
});

/** Fields that all logs of a batch share. Each log has one activity, with the same residents and time. */
const shared = ['startAt', 'endAt', 'notes', 'recordAt', 'recordedBy'];

interface BatchChanges {
  /** `null` for an old log that was recorded alone. */
  batchId: string | null;
  addedActivities: string[];
  removedActivities: string[];
  addedActivityResidents: string[];
  removedActivityResidents: string[];
}

/** Changes a whole batch or, with its id, one log that has none. */
function changeBatch(call: Call, changes: BatchChanges, id: string | null, fields: Body<'activityLogs'>) {
  const { batchId } = changes;
  // without either, every log that has no batch would change
  if (!batchId && !id) throw new BadRequest('Enter which activities to change');
  const which = batchId ? { batchId } : { id };
  const logs = call.list('activityLogs', { ...which, $eager: { activityResidents: true } });
  if (!logs[0]) throw new NotFound('These activities have been deleted');
  const there = new Set(logs.flatMap((log) => log.activityResidents.map((one) => one.residentId)));
  const residents = there.union(new Set(changes.addedActivityResidents));
  for (const id of changes.removedActivityResidents) residents.delete(id);

  const gone = logs.filter((log) => changes.removedActivities.includes(log.activityId!));
  const kept = logs.filter((log) => !gone.includes(log));
  // the first log is changed with the user's permissions; the server then copies it to the others
  const together = batchId ?? crypto.randomUUID();
  const first = call.patch('activityLogs', logs[0].id, { ...only(fields, shared), batchId: together });
  const server = call.as({ ...call.session, isServer: true });
  const same = only(first, ['batchId', 'careTaskId', 'editedBy', ...shared]);
  const { addedActivities, removedActivities, addedActivityResidents, removedActivityResidents } = changes;
  const moved = [addedActivities, removedActivities, addedActivityResidents, removedActivityResidents].flat();
  // who did what is a part of what its author has recorded
  if (moved.length && first.recordedBy !== call.author) same['editedBy'] = call.author;
  if (changes.removedActivityResidents.includes(ownerOf(call, first)!)) {
    for (const { id } of logs.slice(1)) server.patch('activityLogs', id, { careTaskId: null });
    reopenTask(call, 'activityLogs', first);
    same['careTaskId'] = null;
  }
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

/** Whose care task an activity was recorded for. They have to take part. */
const ownerOf = (call: Call, { careTaskId }: Pick<Log, 'careTaskId'>) =>
  careTaskId ? call.list('careTasks', { id: careTaskId })[0]?.residentId : undefined;

function takePart(call: Call, activityLogId: string, residentIds: string[]) {
  for (const residentId of residentIds) call.create('activityResidents', { activityLogId, residentId });
}

export default {
  records: {
    ...Object.fromEntries(logKeys.map((key) => [key, anyLog(key)])),
    shiftNotes: { ...anyLog('shiftNotes'), past: [] }, // may be written ahead, for a later shift
    behaviorLogs: { ...anyLog('behaviorLogs'), nests: ['behavior'] },
    behaviors: {
      /** On another scale, the ratings of earlier logs would say something else. */
      rule(call, before, after) {
        const logs = () => call.count('behaviorLogs', { behaviorId: after.id });
        askIfRenamed(call, [before, after], 'behavior', logs, 'archive this one');
        if (!before || !isChanged(before, after, 'requiredSeverityRatingScale')) return;
        if (call.count('behaviorLogs', { behaviorId: after.id, severityRating: { $ne: null } }))
          throw new Conflict('Logs have ratings on this scale. For another one, create a new behavior.');
      },
    },
    activityLogs: {
      ...anyLog('activityLogs'),
      past: ['recordAt', 'startAt', 'endAt'],
      fixed: ['batchId', 'careTaskId'],
      actions: {
        createActivityResidents(call, log, { residentIds }: { residentIds: string[] }) {
          const owner = ownerOf(call, log);
          if (owner && !residentIds.includes(owner))
            throw new BadRequest('This care task belongs to a resident who did not take part.');
          takePart(call, log.id, residentIds);
        },
      },
      instead: {
        handleLogChanges: (call, changes: BatchChanges, { id, data }) => changeBatch(call, changes, id ?? null, data),
      },
    },
    activities: {
      rule(call, before, after) {
        const logs = () => call.count('activityLogs', { activityId: after.id });
        askIfRenamed(call, [before, after], 'activity', logs, 'keep this one');
      },
      /** What residents did stays in their notebooks, with its name. */
      removal(call, { id, name }) {
        const server = call.as({ ...call.session, isServer: true });
        for (const log of call.list('activityLogs', { activityId: id }))
          server.patch('activityLogs', log.id, { otherValue: name });
      },
    },
    activityResidents: { unique: ['activityLogId', 'residentId'] },
    symptoms: {
      rule(call, before, after) {
        const logs = () => call.count('seizureLogSymptoms', { symptomId: after.id });
        askIfRenamed(call, [before, after], 'symptom', logs, 'keep this one');
      },
    },
  },
} satisfies Area;
