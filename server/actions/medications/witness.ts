import { Conflict } from '@feathersjs/errors';

/** Counting and destroying take two people: those who did it can't be the witness. */
export function checkWitness({ witnessedBy }: { witnessedBy: string | null }, ...by: (string | null)[]) {
  if (witnessedBy && by.includes(witnessedBy)) throw new Conflict('Someone else has to witness this.');
}
