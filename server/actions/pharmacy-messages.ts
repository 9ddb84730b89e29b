import { BadRequest, Conflict } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import { fieldsOf, only, unstamped, type Fields } from '../records/relations.ts';
import { checkPayload } from './medications/pharmacy-payload.ts';

interface Accepted {
  acceptedItems: { proposedChangeId: string; medicationInventoryItem: Fields }[];
}

export default {
  records: {
    pharmacyApiMessages: {
      defaults: { status: 'pending' },
      rule(call, before, after) {
        if (!before) checkPayload(after.payload);
        const isMoved = !!before && before.residentId !== after.residentId;
        if (isMoved && before.medicationId === after.medicationId) after.medicationId = null;
        const [medication] = call.list('medications', { id: after.medicationId });
        after.medicationBatchId = medication?.batchId ?? null;
        if (!before || before.status === after.status) return;
        if (before.status !== 'pending') throw new Conflict(`This message was ${before.status} already.`);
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
            // the body also has fields of the medication
            const fields = only(unstamped(medicationInventoryItem), [...fieldsOf('medicationInventoryItems')]);
            const of = { medicationId, medicationBatchId, isCurrent: false };
            const item = call.create('medicationInventoryItems', { ...fields, ...of });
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
      rule(call, before, after) {
        if (before) return;
        const message = call.get('pharmacyApiMessages', after.pharmacyApiMessageId);
        for (const name of ['residentId', 'medicationId', 'pharmacyId', 'medicalProfessionalId'] as const)
          after[name] ??= message[name];
      },
    },
  },
} satisfies Area;
