import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { BadRequest } from '@feathersjs/errors';
import { medicationForms } from '../../src/core/lookups/medications.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile, storeFile } from '../records/files.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { dropTasks, planLater, planTasks, startOf, timing } from './medications/plan.ts';
import { editMedication, resumed, updateMedication } from './medications/versions.ts';

const asNew = ({ formId }: Fields) => ({
  batchId: randomUUID(),
  version: 1,
  active: true,
  statusId: 'active',
  doseTypeId: 'value',
  trackInventory: medicationForms[formId as keyof typeof medicationForms]?.trackInventory ?? false,
  needsOrdering: false,
  isPrn: false,
  isNarcotic: false,
  isCrush: false,
  isCycle: false,
  hasBlackBoxWarning: false,
});

/** One version of a medication counts at a time. */
function replaceOthers(call: Call, { id, batchId, residentId }: Entry) {
  for (const other of call.list('medications', { batchId, id: { $ne: id } })) {
    if (other['residentId'] !== residentId) throw new BadRequest('This medication belongs to someone else');
    if (other['active']) call.patch('medications', other.id, { active: false });
  }
}

/** With its last version a medication is gone as if it had never been. */
function removeRest(call: Call, { id, batchId, scriptImageFileId }: Entry) {
  for (const file of call.list('files', { id: scriptImageFileId })) call.remove('files', file.id);
  if (call.count('medications', { batchId, id: { $ne: id } })) return;
  for (const key of ['prns', 'omittedMedications', 'medicationOrderItems', 'medicationInventoryItems'] as const)
    for (const one of call.list(key, { medicationBatchId: batchId })) call.remove(key, one.id);
}

/** The day on which each facility's tasks were last planned, for each running server. */
const plannedOn = new WeakMap<Call['database'], Map<string | null, string | null>>();

export default {
  records: {
    medications: {
      rule(call, before, after) {
        if (!after) return removeRest(call, before!);
        if (!before) for (const [name, value] of Object.entries(asNew(after))) after[name] ??= value;
        if (after['active'] && !before?.['active']) replaceOthers(call, after);
        if (!before || ['statusId', 'isPrn'].every((name) => before[name] === after[name])) return;
        const ends = after['statusId'] === 'dc' && after['discontinuedAt'];
        planLater(call, { medicationId: after.id }, ends ? startOf(call, ends) : call.now());
      },
      instead: {
        updateMedication,
        editMedication,
        removeFile(call, { fileId }, { id }) {
          const medication = call.get('medications', id, { scriptImageFileId: fileId });
          call.remove('files', fileId);
          return call.patch('medications', medication.id, { scriptImageFileId: null });
        },
      },
      actions: {
        uploadPrescriptionPicture(call, { id }, picture: { imageUrl: string | null } | null) {
          const file = picture?.imageUrl ? storeFile(call, picture.imageUrl, 'script') : null;
          call.patch('medications', id, { scriptImageFileId: file?.id ?? null });
        },
        /** Each version has a picture of its own, so that removing one leaves the others. */
        duplicateFile(call, { id }, { fileId }: { fileId: string }) {
          const { contentType } = call.get('files', fileId);
          const copy = keepFile(call, call.database.contents(fileId)!, 'script', contentType);
          call.patch('medications', id, { scriptImageFileId: copy.id });
        },
      },
    },
    medicationSchedules: {
      rule(call, before, after) {
        if (!after) return dropTasks(call, { medicationScheduleId: before!.id });
        after['isActive'] ??= true;
        const { dtstart, times } = after;
        const odd = (times ?? []).find(({ time }: Fields) => !/^([01]\d|2[0-3]):[0-5]\d$/.test(time));
        if (odd || !dtstart) throw new BadRequest(odd ? `Not a time of day: ${odd.time}` : 'When does it start?');
        const isMoved = [...timing, 'until', 'isActive'].some(
          (name) => !isDeepStrictEqual(after[name], before?.[name]),
        );
        if (isMoved) planLater(call, { id: after.id }, startOf(call, dtstart, before?.['dtstart'] ?? dtstart));
      },
    },
  },
  everyMinute(call) {
    const now = call.now();
    const resting = { active: true, statusId: { $ne: 'active' }, holdTill: { $lte: now.toISO() } };
    for (const { id } of call.list('medications', resting)) call.patch('medications', id, resumed);

    const { facilityId } = call.session;
    const days = plannedOn.get(call.database) ?? new Map();
    if (days.get(facilityId) === now.toISODate()) return;
    plannedOn.set(call.database, days.set(facilityId, now.toISODate()));
    planTasks(call, { 'medication.active': true }, now);
  },
} satisfies Area;
