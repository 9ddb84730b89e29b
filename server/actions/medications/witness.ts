import { Conflict } from '@feathersjs/errors';

/** Counting and destroying take two people, whichever of their names is entered or changed last. */
export function checkWitness(
  { witnessedBy, createdBy }: Record<'witnessedBy' | 'createdBy', string | null>,
  by: string | null,
) {
  if (witnessedBy && [by, createdBy].includes(witnessedBy)) throw new Conflict('Someone else has to witness this.');
}
