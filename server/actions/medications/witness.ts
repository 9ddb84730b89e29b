import { Conflict } from '@feathersjs/errors';
import type { Special } from '../../records/areas.ts';

/** Counting and destroying take two people, whichever of their names is entered or changed last. */
export const checkWitness =
  (first: 'countedBy' | 'performedBy'): NonNullable<Special['rule']> =>
  (_, __, after) => {
    if (after?.['witnessedBy'] && [after[first], after['createdBy']].includes(after['witnessedBy']))
      throw new Conflict('Someone else has to witness this.');
  };
