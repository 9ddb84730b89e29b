import { isDeepStrictEqual } from 'node:util';
import { Conflict } from '@feathersjs/errors';
import type { Request } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { utc } from '../../records/query.ts';
import type { Body } from '../../records/query-types.ts';
import type { Records } from '../../records/record-types.ts';
import { unstamped, without } from '../../records/relations.ts';
import { removeTasks } from '../../records/task-batches.ts';
import { replacementOf } from './replaced.ts';
import { dropTasks, isRecorded, planLater, planTasks, startOf, timing } from './plan.ts';

type Medication = Records['medications'];
type Schedules = readonly Body<'medicationSchedules'>[];
type Work = (
  call: Call,
  payload: true | { preflight: true },
  request: Request<Body<'medications'>>,
) => Medication | { editType: string };

const dosing = ['doseTypeId', 'doseMeasurementId', 'dose'] as const;

/** Whose a medication is, and which version, follows from what is changed. */
const prescribed = (data: Body<'medications'>) =>
  without(unstamped(data), ['residentId', 'batchId', 'version', 'parentId', 'active']) as Omit<typeof data, 'id'>;

/** The latest version. Without `true` as payload, both actions only report which doses a change would affect. */
function latest(call: Call, id: string | null) {
  const medication = call.get('medications', id);
  if (medication.active) return medication;
  throw new Conflict('This medication has changed in the meantime. Open it again to see the changes.');
}

/** The prescription changed: creates a new version, or holds, discontinues or resumes the current one. */
export const updateMedication: Work = (call, payload, { id, data }) => {
  const medication = latest(call, id);
  const { schedules, ...changes } = prescribed(data);
  const starts = schedules ? schedules.map(({ dtstart }) => dtstart) : [data.heldAt ?? data.discontinuedAt];
  const start = startOf(call, ...starts);
  if (payload === true)
    return schedules ? renewed(call, medication, changes, schedules) : moved(call, medication, changes);
  const after = { medicationBatchId: medication.batchId, scheduledFor: { $gte: start.toISO() } };
  return { editType: call.count('medicationTasks', { ...after, ...isRecorded }) ? 'DELETE_MAR_ENTRIES' : 'CLEAN' };
};

function renewed(call: Call, medication: Medication, changes: Body<'medications'>, wanted: Schedules) {
  const { id: parentId, batchId, version } = medication;
  const schedules = wanted.map(({ id, ...schedule }) =>
    id ? { ...unstamped(call.get('medicationSchedules', id, { medicationId: parentId })), ...schedule } : schedule,
  );
  const start = startOf(call, ...schedules.map(({ dtstart }) => dtstart));
  // the old version applies until the new one starts
  planTasks(call, { medicationId: parentId }, call.now(), start);
  const later = { medicationBatchId: batchId, scheduledFor: { $gte: start.toISO() } };
  removeTasks(call, 'medicationTasks', { ...later, currentState: 'created' });
  call.atEnd(`moved doses ${batchId}`, () => {
    const open = {
      medicationBatchId: batchId,
      currentState: 'created',
      scheduledFor: { $gte: call.now().toISO() },
    } as const;
    const moved = call.list('medicationTasks', open).filter((task) => replacementOf(call, task));
    removeTasks(call, 'medicationTasks', { id: { $in: moved.map(({ id }) => id) } });
  });
  return call.create('medications', {
    ...unstamped(medication),
    scriptImageFileId: null, // the picture of the new script is sent by another action
    ...changes,
    ...{ batchId, parentId, version: version + 1, active: true, schedules },
  });
}

/** What changes when a medication is active again. After a hold, it still ends when that was planned. */
export function resumed({ statusId, discontinuedAt, changeReason }: Medication) {
  const endsLater = statusId === 'hold' && !!discontinuedAt;
  return {
    statusId: 'active' as const,
    heldAt: null,
    holdTill: null,
    discontinuedAt: endsLater ? discontinuedAt : null,
    changeReason: endsLater ? changeReason : null,
  };
}

function moved(call: Call, medication: Medication, changes: Body<'medications'>) {
  const { id } = medication;
  const activateAt = call.options.$activateAt;
  if (changes.statusId === 'active') {
    const isLater = activateAt && new Date(activateAt) > new Date();
    return call.patch('medications', id, isLater ? { holdTill: activateAt } : { ...changes, ...resumed(medication) });
  }
  const { statusId, ...planned } = changes;
  const begins = statusId === 'dc' ? changes.discontinuedAt : changes.heldAt;
  // a planned change has its times and its reason, and the status follows when it begins
  if (begins && new Date(begins) > new Date()) return call.patch('medications', id, planned);
  return call.patch('medications', id, statusId === 'dc' ? { ...changes, holdTill: null } : changes);
}

/** Corrects a mistake in the current version. */
export const editMedication: Work = (call, payload, { id, data }) => {
  const medicationId = latest(call, id).id;
  const editType = rewrites(call, medicationId, data.schedules);
  if (payload !== true) return { editType };
  if (editType === 'REBUILD_ALL') dropTasks(call, { medicationId });
  const edited = call.patch('medications', medicationId, prescribed(data));
  const schedules = editType === 'REBUILD_ALL' ? call.list('medicationSchedules', { medicationId }) : [];
  if (schedules.length) planLater(call, { medicationId }, startOf(call, ...schedules.map((one) => one.dtstart)));
  return edited;
};

/** How a correction affects recorded doses. Schedules without any can change freely. */
function rewrites(call: Call, medicationId: string, wanted?: Schedules) {
  const stored = wanted ? call.list('medicationSchedules', { medicationId }) : [];
  const recorded = stored
    .filter(({ id }) => call.count('medicationTasks', { medicationScheduleId: id, ...isRecorded }))
    .map((schedule) => [schedule, wanted!.find(({ id }) => id === schedule.id)] as const);
  const changes = (names: readonly (keyof Records['medicationSchedules'])[]) =>
    recorded.some(([schedule, change]) =>
      names.some((name) => name in change! && !isDeepStrictEqual(utc(change![name]), schedule[name])),
    );
  if (recorded.some(([, change]) => !change)) return 'DELETE_SCHEDULES';
  if (changes(timing)) return 'REBUILD_ALL';
  return changes(dosing) ? 'DOSE_CHANGE' : 'CLEAN';
}
