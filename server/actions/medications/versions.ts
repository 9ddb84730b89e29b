import { isDeepStrictEqual } from 'node:util';
import { BadRequest, Conflict } from '@feathersjs/errors';
import { isEnteredTwice } from '../../../src/core/doses/entered-twice.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { versionsInForce } from '../../../src/core/doses/versions-in-force.ts';
import { isSame } from '../../../src/core/helpers/merged.ts';
import { orderError } from '../../../src/core/helpers/ordered-fields.ts';
import type { Request } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { refuseRivals, withOthers } from '../../records/merging.ts';
import type { Body } from '../../records/query-types.ts';
import type { Records } from '../../records/record-types.ts';
import { isChanged, only, unstamped, without, type Fields } from '../../records/relations.ts';
import { correctMedication, keepStrengths } from './corrections.ts';
import { watchDoses, watchPlan } from './dose-questions.ts';
import { versionsOf } from './in-force.ts';
import { isRecorded, startOf } from './plan.ts';
import { askAboutPlanned } from './planned-changes.ts';
import { handedOver, keepAllRecords, watchDays } from './recorded-doses.ts';

type Medication = Records['medications'];
type Schedules = readonly Body<'medicationSchedules'>[];
type Work = (
  call: Call,
  payload: true | { preflight: true },
  request: Request<Body<'medications'>>,
) => Medication | { editType: string };

const dosing = ['doseTypeId', 'doseMeasurementId', 'dose'] as const;

/** Whose a medication is, which version, and where it comes from follow from what is changed. */
const own = [
  ...['residentId', 'batchId', 'version', 'parentId', 'active', 'givenElsewhere', 'movedFrom'],
  ...['changedBy', 'changedAt', 'heldBy', 'holdReason'],
];
/** Who last changed a prescription: `updatedBy` is also whoever flags it for ordering. Only the server knows. */
const signed = (call: Call) => ({ changedBy: call.author, changedAt: new Date().toISOString() });
const prescribed = (data: Body<'medications'>) => without(unstamped(data), own) as Omit<typeof data, 'id'>;

/** Numbers with their units, which both can be changed alone. */
const measured = [
  { value: 'dose', units: ['doseTypeId', 'doseMeasurementId'] },
  { value: 'maxDose', units: ['doseMeasurementId'] },
  { value: 'strength', units: ['measurementId'] },
];

/** A number means something else in another unit: if one has changed the number and the other its unit, both must be seen. */
function checkUnits(call: Call, medication: Medication, data: Body<'medications'>) {
  const was: Body<'medications'> = call.options.$was ?? {};
  const idOf = (one: object) => (one as { id?: string }).id;
  const schedules = call.list('medicationSchedules', { medicationId: medication.id }).map((stored) => {
    const [sent, before] = [data, was].map((one) => one.schedules?.find((schedule) => idOf(schedule) === stored.id));
    return [before, sent, stored] as const;
  });
  for (const [before, sent, stored] of [[was, data, medication] as const, ...schedules]) {
    if (!before || !sent) continue;
    const differs = (one: Fields, ...names: string[]) =>
      names.some((name) => name in before && name in one && !isSame(one[name], (before as Fields)[name]));
    for (const { value, units } of measured) {
      if (isSame(only(sent, [value, ...units]), only(stored, [value, ...units]))) continue;
      if ((differs(sent, ...units) && differs(stored, value)) || (differs(sent, value) && differs(stored, ...units)))
        refuseRivals(call, 'medications', medication);
    }
  }
}

/** The change with what colleagues have changed since its form was opened. */
function withOthersIn(call: Call, medication: Medication, data: Body<'medications'>) {
  checkUnits(call, medication, data);
  const { schedules }: Body<'medications'> = call.options.$was ?? {};
  const stored = call.list('medicationSchedules', { medicationId: medication.id });
  // each has to see the other's
  if (schedules && data.schedules && isEnteredTwice(schedules, data.schedules, stored))
    refuseRivals(call, 'medications', medication);
  return withOthers(call, 'medications', medication, prescribed(data)) as ReturnType<typeof prescribed>;
}

const changed = () => new Conflict('This medication has changed in the meantime. Open it again to see the changes.');

/**
 * The version that a form has shown: the one in force, or a planned one. Those that others have replaced can't change any
 * more. Without `true` as payload, both actions only report which doses a change would affect.
 */
function inForce(call: Call, id: string | null) {
  const medication = call.get('medications', id);
  const standing = versionsInForce(versionsOf(call, medication.batchId), +call.now());
  if (standing.some(({ version }) => version.id === id)) return medication;
  throw changed();
}

/** The prescription changed: creates a new version, or holds, discontinues or resumes all of it. */
export const updateMedication: Work = (call, payload, { id, data }) => {
  const medication = inForce(call, id);
  const { schedules, ...changes } = withOthersIn(call, medication, data);
  // nobody would be given a dose of the new version, and its user doesn't know
  if (schedules && medication.statusId === 'dc' && changes.statusId !== 'active') throw changed();
  const starts = schedules ? schedules.map(({ dtstart }) => dtstart) : [data.heldAt ?? data.discontinuedAt];
  const start = startOf(call, ...starts);
  if (payload === true)
    return schedules ? renewed(call, medication, changes, schedules) : moved(call, medication, changes);
  const after = { medicationBatchId: medication.batchId, scheduledFor: { $gte: start.toISO() } };
  return { editType: call.count('medicationTasks', { ...after, ...isRecorded }) ? 'DELETE_MAR_ENTRIES' : 'CLEAN' };
};

function renewed(call: Call, medication: Medication, changes: Body<'medications'>, wanted: Schedules) {
  const { id: parentId, batchId } = medication;
  const newest = Math.max(...call.list('medications', { batchId }).map(({ version }) => version));
  const stored = call.list('medicationSchedules', { medicationId: parentId });
  const schedules = wanted.map(({ id, ...schedule }) => {
    const before = stored.find((one) => one.id === id);
    return { ...(before && unstamped(before)), ...schedule };
  });
  keepStrengths(call, batchId);
  const askAboutDoses = watchDoses(call, medication);
  const isHeld = (medication.statusId === 'hold' || !!medication.heldAt) && changes.heldAt !== null;
  const version = call.create('medications', {
    ...unstamped(medication),
    scriptImageFileId: null, // the picture of the new script is sent by another action
    ...changes,
    changedBy: null,
    changedAt: null,
    ...(!isHeld && { heldBy: null, holdReason: null }),
    // the planned end has gone, and its reason with it
    ...(changes.discontinuedAt === null && { changeReason: isHeld ? holdReasonOf(medication) : null }),
    batchId,
    parentId,
    version: newest + 1,
    active: true,
    schedules,
  });
  askAboutDoses(version);
  return version;
}

/** What changes when a medication is active again. It still ends when that was planned. */
const resumed = ({ discontinuedAt, changeReason }: Medication) => ({
  ...({ statusId: 'active', heldAt: null, holdTill: null, heldBy: null, holdReason: null } as const),
  changeReason: discontinuedAt ? changeReason : null,
});

/** The versions that a hold or an end applies to, whether they are in force now, later or no longer. */
const running = (call: Call, { batchId }: Medication) => call.list('medications', { batchId, statusId: { $ne: 'dc' } });

/** The reason of a hold. A planned end has its own in `changeReason`. */
const holdReasonOf = ({ holdReason, changeReason }: Medication) => holdReason ?? changeReason;

/** Who begins a hold, and why. Whoever writes another reason answers for it. A planned end keeps its own. */
function beginsHold(call: Call, medication: Medication, holdReason: string | null = null) {
  const { heldAt, heldBy, discontinuedAt, changeReason } = medication;
  const isSame = !!heldAt && !!heldBy && medication.holdReason === holdReason;
  return { holdReason, heldBy: isSame ? heldBy : call.author, ...(discontinuedAt && { changeReason }) };
}

/**
 * Doses that were due during a hold stay held when it or the medication ends, with its reason. Otherwise they could be given
 * afterwards, or nobody would know why they weren't.
 */
export function withhold(call: Call, medication: Medication, until: string) {
  if (medication.statusId !== 'hold') return;
  const { batchId: medicationBatchId, heldAt, heldBy, updatedBy } = medication;
  const notes = holdReasonOf(medication);
  const performedBy = heldBy ?? call.author ?? updatedBy;
  const scheduledFor = { $gte: heldAt ?? '', $lt: until };
  const open = { medicationBatchId, currentState: { $in: ['created', 'pop'] }, scheduledFor } as const;
  for (const task of call.list('medicationTasks', open)) {
    const omission = { reasonId: 'held', notes, performedBy } as const;
    call.asServer().patch('medicationTasks', task.id, { currentState: 'omit', omission });
  }
}

/** Ends the hold of a medication, with all its versions. */
export function resume(call: Call, medication: Medication, at: string) {
  withhold(call, medication, at);
  for (const version of running(call, medication)) call.patch('medications', version.id, resumed(version));
}

const isoOf = (time?: string | null) => (time ? new Date(time).toISOString() : undefined);

/** The time or the reason of an end was wrong. Doses that were due until the right one are due after all. */
function movedEnd(call: Call, { id, batchId, discontinuedAt }: Medication, changes: Body<'medications'>) {
  const isAhead = Date.parse(changes.discontinuedAt ?? discontinuedAt!) > Date.now();
  for (const version of call.list('medications', { batchId, discontinuedAt }))
    call.patch('medications', version.id, { ...changes, ...signed(call), ...(isAhead && { statusId: 'active' }) });
  return call.get('medications', id);
}

function moved(call: Call, medication: Medication, changes: Body<'medications'>) {
  const { id } = medication;
  const { statusId, ...others } = changes;
  if (!statusId) return call.patch('medications', id, { ...changes, ...signed(call) });
  const isCorrected =
    statusId === 'dc' && isoOf(call.options.$was?.discontinuedAt) === isoOf(medication.discontinuedAt);
  if (medication.statusId === 'dc' && isCorrected) return movedEnd(call, medication, others);
  // a colleague may have ended what a form still shows as active or on hold, and then its doses must not come back
  if (medication.statusId === 'dc')
    throw new Conflict(
      `${medicationName(medication)} was discontinued in the meantime. Only a new prescription resumes it.`,
    );
  // whoever corrects a hold must not begin another one
  if (statusId === 'hold' && call.options.$was?.heldBy && !medication.heldAt)
    throw new Conflict(
      `${medicationName(medication)} was resumed in the meantime. To hold it again, go back, and tap "Hold".`,
    );
  const now = new Date().toISOString();
  const patchAll = (data: Body<'medications'>) => {
    for (const version of running(call, medication))
      call.patch('medications', version.id, { ...data, ...signed(call) });
    return call.get('medications', id);
  };
  // it isn't on hold for its user, and a hold that began in the meantime stays
  if (statusId === 'active' && changes.discontinuedAt === null)
    return patchAll({ discontinuedAt: null, changeReason: medication.heldAt ? holdReasonOf(medication) : null });
  if (statusId === 'active') {
    const activateAt = isoOf(call.options.$activateAt) ?? now;
    if (activateAt > now) return patchAll({ holdTill: activateAt });
    // doses of the hold would count as missed
    const hold = { heldAt: medication.statusId === 'hold' ? medication.heldAt : null, holdTill: activateAt };
    const error = orderError('holdTill', hold, call.now().zone);
    if (error) throw new BadRequest(error);
    resume(call, medication, activateAt);
    return patchAll({});
  }
  const begins = isoOf(statusId === 'dc' ? changes.discontinuedAt : changes.heldAt) ?? now;
  const hold = statusId === 'hold' && beginsHold(call, medication, changes.changeReason);
  // a planned change has its times and its reason, and the status follows when it begins
  if (begins > now) return patchAll({ ...others, ...(hold && { ...hold, statusId: 'active' }) });
  if (statusId === 'hold') return patchAll({ ...changes, ...hold });
  withhold(call, medication, begins);
  return patchAll(changes);
}

/** Corrects a mistake in the version in force, or in a planned one. */
export const editMedication: Work = (call, payload, { id, data }) => {
  const medication = inForce(call, id);
  const { id: medicationId, batchId } = medication;
  const changes = withOthersIn(call, medication, data);
  const before = call.list('medicationSchedules', { medicationId });
  if (payload !== true) return { editType: changes.schedules ? effectOf(call, before, changes.schedules) : 'CLEAN' };
  keepStrengths(call, batchId);
  const [askAboutDoses, keepDays] = [watchDoses(call, medication), watchDays(call, medication)];
  const askAboutPlan = watchPlan(call, medication);
  const edited = call.patch('medications', medicationId, { ...changes, ...signed(call) });
  keepAllRecords(call, before, call.list('medicationSchedules', { medicationId }));
  keepDays();
  // what concerns today comes first
  askAboutDoses(edited);
  askAboutPlan();
  correctMedication(call, medication, edited);
  call.atEnd(`planned changes of ${batchId}`, () =>
    askAboutPlanned(call, { ...medication, schedules: before }, Object.keys(changes)),
  );
  return edited;
};

/** How a correction affects recorded doses. They all stay, unless their whole schedule is removed. */
function effectOf(call: Call, stored: Records['medicationSchedules'][], wanted: Schedules) {
  const recorded = stored
    .filter(({ id }) => call.count('medicationTasks', { medicationScheduleId: id, ...isRecorded }))
    .map((schedule) => ({ schedule, change: wanted.find(({ id }) => id === schedule.id) }));
  if (recorded.some(({ change }) => !change)) return 'DELETE_SCHEDULES';
  const isOtherDose = recorded.some(({ schedule, change }) =>
    dosing.some((name) => name in change! && !isDeepStrictEqual(change![name], schedule[name])),
  );
  const corrected = wanted.map(
    (change) =>
      ({ isActive: true, ...stored.find(({ id }) => id === change.id), ...change }) as (typeof stored)[number],
  );
  const isOther = ({ task, schedule }: ReturnType<typeof handedOver>[number]) => {
    const own = stored.find(({ id }) => id === task.medicationScheduleId)!;
    return isChanged(own, schedule, ...dosing);
  };
  return isOtherDose || handedOver(call, stored, corrected).some(isOther) ? 'DOSE_CHANGE' : 'CLEAN';
}
