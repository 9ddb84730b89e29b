import { BadRequest, Conflict } from '@feathersjs/errors';
import { orderError } from '../../src/core/helpers/ordered-fields.ts';
import { logDetails, type LogTypeId } from '../../src/core/logs/log-types.ts';
import { yearError } from '../../src/core/time/clock.ts';
import type { Resident } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { storeFile } from '../records/files.ts';
import type { Key } from '../records/record-types.ts';
import { readTime } from '../records/read-time.ts';
import { fieldsOf, isChanged, type Fields } from '../records/relations.ts';
import { removeTasks } from '../records/task-batches.ts';
import { isDecisive } from './logs/reading-of-dose.ts';
import { bringBack, hasMoved } from './medications/as-needed.ts';
import { dropTasks, planLater } from './medications/plan.ts';
import { askIfRenamed } from './logs/renamed.ts';
import { askIfLivingElsewhere } from './residents/living-elsewhere.ts';
import { askAboutNews } from './residents/recorded-since.ts';
import { askIfSamePerson } from './residents/same-person.ts';

export const uploadProfilePicture =
  (key: 'residents' | 'facilityUsers') =>
  (call: Call, person: { id: string }, { imageUrl }: { imageUrl: string }) =>
    void call.patch(key, person.id, { imageFileId: storeFile(call, imageUrl, 'portrait').id });

/** Later records will be deleted, so an invalid time is refused, also if it was stored earlier. */
export function momentOf(text: unknown) {
  const moment = readTime(text).toUTC().toISO()!;
  const error = yearError(moment);
  if (error) throw new BadRequest(error);
  return moment;
}

/** All readings and other logs, but no notes: what was written about the end stays. */
const readings = Object.values(logDetails).flatMap(({ table }) => (table === 'shiftNotes' ? [] : table));

/** Without its log, a care task would be open again, and missed: but it was done, whatever day the resident left. */
function removeAll(call: Call, key: Key, query: Fields) {
  if (fieldsOf(key).has('careTaskId'))
    call.patchAll(key, { ...query, careTaskId: { $ne: null } }, { careTaskId: null });
  call.removeAll(key, query);
}

export function clearAfter(call: Call, residentId: string, moment: string) {
  const { admissionDate } = call.get('residents', residentId);
  const error = orderError('dischargedAt', { admissionDate, dischargedAt: moment }, call.now().zone);
  if (error) throw new BadRequest(error);
  const later = { $gt: moment };
  call.removeAll('appointments', { residentId, startAt: later });
  call.removeAll('prns', { residentId, givenAt: later });
  // the activity stays if others took part
  for (const { id, activityLogId } of call.list('activityResidents', { residentId, 'activityLog.startAt': later })) {
    call.remove('activityResidents', id);
    if (!call.count('activityResidents', { activityLogId })) removeAll(call, 'activityLogs', { id: activityLogId });
  }

  const tasks = { residentId, scheduledFor: later };
  // a dose can be given shortly before it is due
  const given = call.list('medicationMars', { residentId, state: 'pass', performedAt: { $lte: moment } });
  dropTasks(call, { ...tasks, id: { $nin: given.map(({ medicationTaskId }) => medicationTaskId) } });
  // a dose that stays keeps the reading that it followed from
  for (const key of readings) {
    const logs = call.list(key, { residentId, recordAt: later } as object).filter((log) => !isDecisive(call, log));
    removeAll(call, key, { id: { $in: logs.map(({ id }) => id) } });
  }
  removeTasks(call, 'careTasks', { ...tasks, $or: [{ completedAt: null }, { completedAt: later }] });
  // all-day tasks would have been due until midnight
  removeTasks(call, 'careTasks', {
    residentId,
    currentState: 'scheduled',
    'carePlanItemSchedule.typeId': 'allday',
    scheduledFor: { $gte: readTime(moment, call.now().zone).startOf('day').toISO()! },
  });
}

export function stopCarePlan(call: Call, residentId: string) {
  call.patchAll('carePlanItems', { residentId, isActive: true }, { isActive: false });
}

/** Doses are due again, but not those of the time before. A death that is taken back was none: all of them are due. */
function returned(call: Call, { id: residentId, dischargedAt, deceasedAt, updatedAt, createdAt }: Resident) {
  const leftAt = dischargedAt ?? deceasedAt ?? updatedAt ?? createdAt;
  if (!deceasedAt)
    call.asServer().create('residentAbsences', { residentId, leftAt, returnedAt: new Date().toISOString() });
  for (const medication of call.list('medications', { residentId, active: true })) {
    planLater(call, medication.id, deceasedAt ? call.inZone(deceasedAt) : call.now());
    bringBack(call, medication);
  }
}

/** Whoever left later than was entered at first had doses until then, and they can still be recorded. */
function stayedLonger(call: Call, before: Resident, after: Resident) {
  // who dies later somewhere else has left before
  if (before.statusId === 'discharged' && after.statusId === 'deceased') return;
  const [was, is] = [before, after].map(({ deceasedAt, dischargedAt }) => deceasedAt ?? dischargedAt);
  if (!was || !is || Date.parse(is) <= Date.parse(was)) return;
  for (const medication of call.list('medications', { residentId: after.id, active: true }))
    if (!hasMoved(call, medication)) planLater(call, medication.id, call.inZone(was));
}

export default {
  records: {
    residents: {
      defaults: { statusId: 'active' },
      past: ['birthDate', 'dischargedAt', 'deceasedAt'],
      /** Enables all types of log for a new resident. */
      rule(call, before, after) {
        // two colleagues may enter a discharge and a death at the same moment
        if (after.statusId !== 'discharged') after.dischargedAt = null;
        if (after.statusId !== 'deceased') after.deceasedAt = null;
        askIfSamePerson(call, before, after);
        // back from the hospital, the medications of today are due today
        if (before && before.statusId !== 'active' && after.statusId === 'active') {
          askIfLivingElsewhere(call, after.id);
          returned(call, before);
        }
        if (before) return stayedLonger(call, before, after);
        for (const logTypeId of Object.keys(logDetails) as LogTypeId[])
          call.create('residentLogTypes', { residentId: after.id, logTypeId });
      },
      actions: {
        uploadProfilePicture: uploadProfilePicture('residents'),
        deactivateResident(call, { id }, { deactivatedAt }: { deactivatedAt: string }) {
          const moment = momentOf(deactivatedAt);
          askAboutNews(call, id, moment);
          clearAfter(call, id, moment);
          stopCarePlan(call, id);
        },
      },
    },
    residentGroupMembers: { unique: ['residentGroupId', 'residentId'] },
    residentMedicalProfessionals: {
      unique: ['residentId', 'medicalProfessionalId'],
      rule(call, before, after) {
        if (!after.isPrimary || before?.isPrimary) return;
        const others = { residentId: after.residentId, isPrimary: true };
        call.patchAll('residentMedicalProfessionals', others, { isPrimary: false });
      },
    },
    residentLogTypes: { unique: ['residentId', 'logTypeId'] },
    diets: {
      /** What residents eat follows from its name. */
      rule(call, before, after) {
        const followed = () => call.count('residentDiets', { dietId: after.id });
        askIfRenamed(call, [before, after], 'diet', followed, 'keep this one');
      },
    },
    residentDiets: {
      /** Both could have notes of their own, so the second is refused and not just left out. */
      rule(call, before, after) {
        // two diets can be one in the facility that a resident moves to, and a move has no author
        if (!call.author || !isChanged(before, after, 'dietId')) return;
        const { id, residentId, dietId } = after;
        if (!call.count('residentDiets', { residentId, dietId, id: { $ne: id } })) return;
        throw new Conflict(`This resident already has this diet: ${call.get('diets', dietId).name}. Edit it instead.`);
      },
    },
  },
} satisfies Area;
