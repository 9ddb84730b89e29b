import { BadRequest, Conflict } from '@feathersjs/errors';
import type { Measurement } from '../../src/core/doses/reading.ts';
import { strengthWithUnit } from '../../src/core/doses/with-units.ts';
import type { PharmacyApiMessage } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { fieldsOf, isChanged, only, unstamped, type Fields } from '../records/relations.ts';
import { receivePackage } from './inventory.ts';
import { checkPayload } from './medications/pharmacy-payload.ts';

interface Accepted {
  acceptedItems: { proposedChangeId: string; medicationInventoryItem: Fields }[];
}

/** The link of a message to each type of record that it can propose. */
const LINKS = {
  residents: 'residentId',
  medicalProfessionals: 'medicalProfessionalId',
  medications: 'medicationId',
  pharmacies: 'pharmacyId',
} as const;

const reject = (call: Call, pharmacyApiMessageId: string, recordType: string, more: { action?: 'update' } = {}) =>
  call.patchAll(
    'proposedChanges',
    { pharmacyApiMessageId, recordType, status: 'pending', ...more },
    { status: 'rejected', rejectionReason: 'Kept original values' },
  );

/** Whoever links a message to a record has decided about what the pharmacy proposed for it. */
function settleProposals(call: Call, before: PharmacyApiMessage, after: PharmacyApiMessage) {
  for (const [recordType, link] of Object.entries(LINKS))
    if (after[link] && before[link] !== after[link]) reject(call, after.id, recordType);
  // changes of a medication that is not this resident's
  if (before.residentId !== after.residentId) reject(call, after.id, 'medications', { action: 'update' });
}

/** The unit of the package's strength: the prescription may not have it yet. */
function writtenIn(call: Call, { id: pharmacyApiMessageId, medicationId }: PharmacyApiMessage): Measurement {
  const proposed = call.list('proposedChanges', { pharmacyApiMessageId, recordType: 'medications' });
  const written = proposed.findLast(({ changes }) => changes['measurementId'])?.changes['measurementId'];
  return (written as Measurement) ?? call.get('medications', medicationId).measurementId;
}

export default {
  records: {
    pharmacyApiMessages: {
      defaults: { status: 'pending' },
      fixed: ['type', 'payload'],
      rule(call, before, after) {
        if (!before) checkPayload(after.payload);
        const isMoved = !!before && before.residentId !== after.residentId;
        if (isMoved && before.medicationId === after.medicationId) after.medicationId = null;
        const [medication] = call.list('medications', { id: after.medicationId });
        after.medicationBatchId = medication?.batchId ?? null;
        if (!before) return;
        if (before.status !== 'pending' && isChanged(before, after, 'status', 'residentId', 'medicationId'))
          throw new Conflict(`This message was already ${before.status}.`);
        settleProposals(call, before, after);
        if (after.status === 'accepted' && medication?.residentId !== after.residentId)
          throw new BadRequest('This medication belongs to another resident.');
      },
      actions: {
        acceptProposedInventoryItems(call, message, { acceptedItems }: Accepted) {
          const { id, medicationId, medicationBatchId } = message;
          for (const { proposedChangeId, medicationInventoryItem } of acceptedItems) {
            const change = call.get('proposedChanges', proposedChangeId);
            if (change.pharmacyApiMessageId !== id) continue; // of another message, accepted at the same time
            if (message.status !== 'accepted' || !medicationId || !medicationBatchId)
              throw new BadRequest('Accept the message along with its items.');
            const seen = medicationInventoryItem.medicationBatchId ?? medicationBatchId;
            if (seen !== medicationBatchId)
              throw new Conflict('The medication of this message has changed in the meantime. Check it again.');
            if (!(Number(medicationInventoryItem.amount) > 0)) throw new BadRequest('Enter an amount above 0.');
            // the body also has fields of the medication
            const fields = only(unstamped(medicationInventoryItem), [...fieldsOf('medicationInventoryItems')]);
            const strength = strengthWithUnit(fields['strength'], writtenIn(call, message));
            const of = { medicationId, medicationBatchId, isCurrent: false, strength };
            const item = receivePackage(call, { ...fields, ...of });
            call.patch('proposedChanges', proposedChangeId, {
              status: 'accepted',
              medicationInventoryItemId: item.id,
            });
          }
        },
      },
    },
    proposedChanges: {
      defaults: { status: 'pending' },
      fixed: ['pharmacyApiMessageId', 'recordType', 'action', 'changes'],
      rule(call, before, after) {
        const { pharmacyApiMessageId, recordType, createdAt, status, rejectionReason } = after;
        if (before) {
          // the newest one of its kind replaces those before it
          const earlier = {
            pharmacyApiMessageId,
            recordType,
            status: 'pending',
            createdAt: { $lt: createdAt },
          } as const;
          if (before.status !== status) call.patchAll('proposedChanges', earlier, { status, rejectionReason });
          return;
        }
        const message = call.get('pharmacyApiMessages', pharmacyApiMessageId);
        for (const name of Object.values(LINKS)) after[name] ??= message[name];
      },
    },
  },
} satisfies Area;
