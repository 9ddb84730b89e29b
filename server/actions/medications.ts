import { randomUUID } from 'node:crypto';
import { BadRequest } from '@feathersjs/errors';
import { isAmount } from '../../src/core/doses/checks.ts';
import { amountsIn, impossibleMaximum } from '../../src/core/doses/max-dose.ts';
import { medicationName } from '../../src/core/doses/texts.ts';
import { medicationForms } from '../../src/core/lookups/medications.ts';
import { DoseSchema } from '../../src/core/schemas/dose.schema.ts';
import { validate } from '../../src/core/schemas/validate.ts';
import type { Medication } from '../../src/data/entities/records.ts';
import { everywhere } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile, storeFile } from '../records/files.ts';
import { isTimeOfDay } from '../records/read-time.ts';
import { missing } from '../records/reader.ts';
import { isChanged } from '../records/relations.ts';
import { table } from '../records/table.ts';
import { removeTasks } from '../records/task-batches.ts';
import { removeUnused } from './documents/unused-files.ts';
import { dropTasks, planDoses, planLater, startOf, timing } from './medications/plan.ts';
import { editMedication, resume, updateMedication, withhold } from './medications/versions.ts';
import { askIfOrdered } from './orders.ts';

/** Refuses a dose that nobody could give. Medications that are only given as scheduled have none of their own. */
function checkPrescribed({ dose }: Pick<Medication, 'dose'>) {
  if (!dose) return;
  if (!validate(DoseSchema, dose, {}, () => {})) throw new BadRequest('This dose is invalid');
  if (!amountsIn(dose).every(isAmount)) throw new BadRequest('Enter a dose above 0');
}

/** Only the newest version of a medication is active. */
function replaceOthers(call: Call, { id, batchId, residentId, parentId }: Medication) {
  const others = call.list('medications', { batchId, id: { $ne: id } });
  if (others.some((other) => other.residentId !== residentId))
    throw new BadRequest('This medication belongs to another resident');
  // `updateMedication` also takes care of its doses: without that, they would be due twice
  if (others.length && !others.some((other) => other.id === parentId))
    throw new BadRequest('This resident already has this medication. Update it instead.');
  for (const other of others) if (other.active) call.patch('medications', other.id, { active: false });
}

const flagOthers = (call: Call, { batchId, needsOrdering }: Medication) =>
  call.atEnd(`to order ${batchId}`, () =>
    call.patchAll('medications', { batchId, needsOrdering: !needsOrdering }, { needsOrdering }),
  );

/** With the batch of another facility, doses given here would count as those from before a resident has moved. */
function checkBatch(call: Call, batchId: string) {
  if (call.session.isServer || call.count('medications', { batchId })) return;
  const known = call.as(everywhere).count('medications', { $or: [{ batchId }, { movedFrom: batchId }] });
  if (known) missing('medications');
}

/** Removes everything about a medication along with its last version. */
function removeRest(call: Call, { id, batchId, scriptImageFileId }: Medication) {
  removeUnused(call, scriptImageFileId);
  if (call.count('medications', { batchId, id: { $ne: id } })) return;
  for (const key of ['prns', 'omittedMedications', 'medicationOrderItems', 'medicationInventoryItems'] as const)
    call.asServer().removeAll(key, { medicationBatchId: batchId });
}

export default {
  records: {
    medications: {
      defaults: {
        version: 1,
        active: true,
        statusId: 'active',
        doseTypeId: 'value',
        needsOrdering: false,
        isPrn: false,
        isNarcotic: false,
        isCrush: false,
        isCycle: false,
        hasBlackBoxWarning: false,
      },
      // only the server knows what was given in another facility, and who changed or held a prescription
      permissions: {
        needsOrdering: 'medication.orders.flag',
        givenElsewhere: [],
        changedBy: [],
        changedAt: [],
        heldBy: [],
        holdReason: [],
      },
      refusesRivals: true,
      // a prescription changes by `updateMedication` and `editMedication`, which keep its doses right
      fixed: table.medications.fields.filter((field) => field !== 'needsOrdering'),
      rule(call, before, after) {
        if (!medicationName(after, '')) throw new BadRequest('Enter a brand or generic name');
        if (isChanged(before, after, 'dose')) checkPrescribed(after);
        const error =
          after.isPrn &&
          isChanged(before, after, 'dose', 'doseMeasurementId', 'maxDose', 'isPrn') &&
          impossibleMaximum(after);
        if (error) throw new BadRequest(error);
        after.batchId ??= randomUUID();
        if (!before) checkBatch(call, after.batchId);
        after.trackInventory ??= !!after.formId && medicationForms[after.formId].trackInventory;
        if (after.active && !before?.active) replaceOthers(call, after);
        // what has to be ordered is the medication, whichever version a screen shows
        if (isChanged(before, after, 'needsOrdering')) flagOthers(call, after);
        if (before && !before.needsOrdering && after.needsOrdering) askIfOrdered(call, after);
        if (!isChanged(before, after, 'statusId', 'isPrn', 'discontinuedAt')) return;
        // an end that was put off brings back the doses from the earlier one on
        const ends = before && after.discontinuedAt;
        planLater(call, after.id, ends ? startOf(call, ends, before.discontinuedAt) : call.now());
      },
      removal: removeRest,
      instead: {
        updateMedication,
        editMedication,
        removeFile(call, { fileId }, { id }) {
          const medication = call.get('medications', id, { scriptImageFileId: fileId });
          removeUnused(call, fileId);
          return call.patch('medications', medication.id, { scriptImageFileId: null });
        },
      },
      actions: {
        uploadPrescriptionPicture(call, { id }, picture: { imageUrl: string | null } | null) {
          const file = picture?.imageUrl ? storeFile(call, picture.imageUrl, 'script') : null;
          call.patch('medications', id, { scriptImageFileId: file?.id ?? null });
        },
        /** Each version has its own copy, so that removing one does not affect the others. */
        duplicateFile(call, { id }, { fileId }: { fileId: string }) {
          const { contentType } = call.get('files', fileId);
          const copy = keepFile(call, call.database.contents(fileId)!, 'script', contentType);
          call.patch('medications', id, { scriptImageFileId: copy.id });
        },
      },
    },
    medicationSchedules: {
      defaults: { isActive: true },
      rule(call, before, after) {
        const { dtstart, times } = after;
        const odd = times?.find(({ time }) => !isTimeOfDay.test(time));
        if (odd || !dtstart) throw new BadRequest(odd ? `Invalid time: ${odd.time}` : 'Enter a start date');
        if (isChanged(before, after, 'dose')) checkPrescribed(after);
        if (before && isChanged(before, after, 'dose', 'doseMeasurementId'))
          after.correctedAt = new Date().toISOString();
        if (isChanged(before, after, ...timing, 'until', 'isActive'))
          planLater(call, after.medicationId, startOf(call, dtstart, before?.dtstart));
        // planning doesn't reach back as far as a mistyped start
        if (before && before.dtstart < dtstart) {
          const open = { medicationScheduleId: after.id, currentState: 'created' } as const;
          removeTasks(call, 'medicationTasks', { ...open, scheduledFor: { $lt: dtstart } });
        }
      },
      removal(call, { id, medicationId, dtstart }) {
        dropTasks(call, { medicationScheduleId: id });
        planLater(call, medicationId, startOf(call, dtstart));
      },
    },
  },
  everyMinute(call) {
    const now = { $lte: call.now().toISO() };
    for (const medication of call.list('medications', { active: true, statusId: 'hold', holdTill: now }))
      resume(call, medication, medication.holdTill!);
    call.patchAll('medications', { statusId: 'active', heldAt: now }, { statusId: 'hold' });
    for (const medication of call.list('medications', { active: true, statusId: 'hold', discontinuedAt: now }))
      withhold(call, medication, medication.discontinuedAt!);
    // it keeps its hold: its end may turn out to be wrong
    call.patchAll('medications', { statusId: { $ne: 'dc' }, discontinuedAt: now }, { statusId: 'dc' });
  },
  everyDay: (call) => planDoses(call, { active: true, statusId: { $ne: 'dc' } }, call.now()),
} satisfies Area;
