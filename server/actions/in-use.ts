import { Conflict, FeathersError } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import type { Key } from '../records/record-types.ts';

/** Refuses to remove a record that others refer to. */
const keptFor = (users: Key | readonly Key[], by: string, message: string): Special => ({
  removal(call, { id }) {
    if ([users].flat().some((key) => call.count(key, { [by]: id }))) throw new Conflict(message);
  },
});

export default {
  records: {
    rooms: keptFor('residents', 'roomId', 'Foreign Key Violation'), // the app recognizes this text and shows its own
    diets: keptFor('residentDiets', 'dietId', 'Some residents are on this diet'),
    pharmacies: keptFor(
      ['medicationInventoryItems', 'medications', 'medicationOrders'],
      'pharmacyId',
      'Some medications come from this pharmacy. Merge it into another one instead.',
    ),
    documentTemplates: keptFor(
      'documents',
      'documentTemplateId',
      'This template has documents. Move them to another template first.',
    ),
    behaviors: {
      removal(call, { id }) {
        if (call.options.$force) return;
        const total = call.count('behaviorLogs', { behaviorId: id });
        const message = 'This behavior has logs, which would also be deleted';
        if (total)
          throw new FeathersError(message, 'AssociatedRecordsError', 409, 'associated-records-error', { total });
      },
    },
  },
} satisfies Area;
