/*
 * Guards the removal of records that others still use. `keptFor` builds the plain case, a count of
 * the users and a refusal with a message; rooms and behaviors have rules of their own.
 */
import { Conflict, FeathersError } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import type { Key } from '../records/record-types.ts';

/** Refuses to remove a record that others refer to. */
const keptFor = (users: Key | readonly Key[], by: string, message: string): Special => ({
  removal(call, { id }) {
    // `users` may be one key or several; the first with a match is enough to refuse.
    if ([users].flat().some((key) => call.count(key, { [by]: id }))) throw new Conflict(message);
  },
});

const used = {
  records: {
    rooms: {
      removal(call, { id: roomId }) {
        // the app recognizes this text and shows its own
        if (call.count('residents', { roomId, statusId: 'active' })) throw new Conflict('Foreign Key Violation');
        // Runs after the check, so nobody active loses a room here.
        call.asServer().patchAll('residents', { roomId }, { roomId: null }); // of those who have left
      },
    },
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
        // With `$force` the caller accepts that the logs go too.
        if (call.options.$force) return;
        // The number goes along in the error's data, so that a client can say how many logs there
        // are.
        const total = call.count('behaviorLogs', { behaviorId: id });
        const message = 'This behavior has logs, which would also be deleted';
        if (total)
          throw new FeathersError(message, 'AssociatedRecordsError', 409, 'associated-records-error', { total });
      },
    },
  },
} satisfies Area;

const preferred = {
  records: {
    pharmacies: keptFor(
      'residents',
      'preferredPharmacyId',
      'Some residents prefer this pharmacy. Merge it into another one instead.',
    ),
  },
} satisfies Area;

/**
 * Both areas have an entry for `pharmacies`. In a single object the later one would replace the
 * earlier, and one of the checks would be lost.
 */
export default [used, preferred];
