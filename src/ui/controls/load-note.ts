import type { EntityKey } from '../../data/entities/entities';
import type { Loader } from '../../data/loading/loader';
import type { Option } from './option';

const NOTES = {
  loading: 'Loading...',
  failed: 'This list could not be loaded. Please close the form and try again.',
};

/** In place of options that the user may not view. */
export const withheldNote = (chosen?: string | null): Option<string>[] => [
  ...(chosen ? [{ id: chosen, name: 'No permission to view', unlisted: true }] : []),
  { id: '', name: "You don't have permission to view these records", disabled: true },
];

/**
 * Stands last among options that are still on their way or did not come: why there are no more to choose from. If the user
 * may not view them, what is `chosen` already is still seen to be there. Options that came nested in other records need
 * their `type`.
 */
export function loadNote(
  { state, isForbidden, withheld }: Loader,
  chosen?: string | null,
  type?: EntityKey,
): Option<string>[] {
  if (isForbidden() || (type && withheld().includes(type))) return withheldNote(chosen);
  const reached = state();
  return reached === 'ready' ? [] : [{ id: '', name: NOTES[reached], disabled: true }];
}
