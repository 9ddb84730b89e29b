/*
 * Turns the error of a failed request into a sentence for the user, and recognises refusals by
 * their code.
 */
import { classOf, ServerError } from '../server/service';

const reasons: Readonly<Record<string, string>> = {
  timeout: 'The server did not respond in time.',
  'no-connection': 'No connection to the server.',
  'not-found': 'It was deleted or belongs to another facility.',
};

export const lacksPermission = (error: unknown) => (error as Partial<ServerError> | undefined)?.code === 403;

/** Tells the user why something could not be loaded. */
export function failureReason(error: unknown) {
  if (lacksPermission(error)) return 'You don’t have permission to see this.';
  // Refusals are handled above by code; a class that has no entry gets the general sentence.
  return reasons[classOf(error) ?? ''] ?? 'Something went wrong on the server.';
}
