import { Conflict, FeathersError } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import type { Key } from '../records/record-types.ts';

/** Refuses to remove what other records still refer to. */
const keptFor = (users: Key, by: string, message: string): Special => ({
  removal(call, { id }) {
    if (call.count(users, { [by]: id })) throw new Conflict(message);
  },
});

export default {
  records: {
    rooms: keptFor('residents', 'roomId', 'Foreign Key Violation'), // the app knows this text, and says it better
    diets: keptFor('residentDiets', 'dietId', 'Some residents are on this diet'),
    documentTemplates: keptFor('documents', 'documentTemplateId', 'There are documents made from this template'),
    behaviors: {
      removal(call, { id }) {
        if (call.options.$force) return;
        const total = call.count('behaviorLogs', { behaviorId: id });
        const message = 'This behavior has logs, which would go with it';
        if (total)
          throw new FeathersError(message, 'AssociatedRecordsError', 409, 'associated-records-error', { total });
      },
    },
  },
} satisfies Area;
