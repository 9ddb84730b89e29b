import { Conflict, Forbidden } from '@feathersjs/errors';
import type { PermissionId } from '../../../src/core/permissions/permissions.ts';
import type { Call } from '../../records/call.ts';

type Signed = Record<'witnessedBy', string | null>;

/** Nobody can be named for a step that takes a signature, not even by those who may record for others. */
export function checkOwnStep(call: Call, before: string | null | undefined, after: string | null) {
  if (after && after !== before && after !== call.author && !call.session.isServer)
    throw new Forbidden('The person who did this must log in and confirm it.');
}

/** Counting and destroying take two people. The witness confirms it with their own account and permission. */
export function checkWitness(
  call: Call,
  before: Signed | null,
  after: Signed,
  { by, permission }: { by: readonly (string | null)[]; permission: PermissionId },
) {
  const { witnessedBy } = after;
  if (witnessedBy && by.includes(witnessedBy)) throw new Conflict('Someone else has to witness this.');
  checkOwnStep(call, before?.witnessedBy, witnessedBy);
  if (witnessedBy && witnessedBy !== before?.witnessedBy && !call.may(permission))
    throw new Forbidden("You don't have permission to witness this");
}
