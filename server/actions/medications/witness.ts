import { Conflict } from '@feathersjs/errors';

/** Counting and destroying take two people. The author and the first person can't be the witness. */
export function checkWitness(
  { witnessedBy, createdBy }: Record<'witnessedBy' | 'createdBy', string | null>,
  by: string | null,
) {
  if (witnessedBy && [by, createdBy].includes(witnessedBy)) throw new Conflict('Someone else has to witness this.');
}
