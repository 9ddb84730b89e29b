import { BadRequest, Conflict } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import { checkWitness } from './medications/witness.ts';

const pending = { status: 'ready-for-destruction', medicationDestructionId: null };

export default {
  records: {
    medicationDestructionItems: {
      rule(_, before, after) {
        if (!after && before!['status'] === 'destroyed') throw new Conflict('What is destroyed stays on record.');
        if (after) after['status'] ??= pending.status;
      },
    },
    medicationDestructions: {
      body: {
        items(call, { id }, items: string[]) {
          for (const itemId of items) {
            const item = call.get('medicationDestructionItems', itemId);
            if (item['medicationDestructionId'] === id) continue;
            if (item['status'] !== pending.status) throw new Conflict('One of these is on another record already.');
            const taken = { status: 'to-be-destroyed', medicationDestructionId: id };
            call.patch('medicationDestructionItems', itemId, taken);
          }
        },
      },
      rule(call, before, after, changes) {
        if (!after) {
          if (before!['status'] === 'destroyed') throw new Conflict('What is destroyed stays on record.');
          for (const { id } of call.list('medicationDestructionItems', { medicationDestructionId: before!.id }))
            call.patch('medicationDestructionItems', id, pending);
          return;
        }
        if (before?.['status'] === 'destroyed' && after['status'] !== 'destroyed')
          throw new Conflict('What is destroyed stays on record.');
        if (before?.['status'] === 'waiting-for-witness' && changes['status'] === 'waiting-for-witness')
          throw new Conflict('Somebody else has destroyed these already.');
        checkWitness('performedBy')(call, before, after, changes);
        if (after['status'] === 'destroyed' && !(after['performedBy'] && after['witnessedBy']))
          throw new BadRequest('One person destroys, another one witnesses it: both names are needed.');
      },
      actions: {
        destroyMedicationDestructionItems(call, { id, status, witnessedAt }) {
          if (status !== 'destroyed') throw new Conflict('Nobody has witnessed this destruction yet.');
          for (const item of call.list('medicationDestructionItems', { medicationDestructionId: id })) {
            call.patch('medicationDestructionItems', item.id, { status: 'destroyed' });
            const from = { id: item['emptyOnDestroy'] ? item['medicationInventoryItemId'] : null, emptyOn: null };
            for (const one of call.list('medicationInventoryItems', from))
              call.patch('medicationInventoryItems', one.id, { emptyOn: witnessedAt });
          }
        },
      },
    },
  },
} satisfies Area;
