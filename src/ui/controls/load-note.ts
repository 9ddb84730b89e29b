import type { Loader } from '../../data/loading/loader';
import type { Option } from './option';

const NOTES = {
  loading: 'Loading...',
  failed: 'This list could not be loaded. Please close the form and try again.',
};

/** Stands last among options that are still on their way or did not come: why there are no more to choose from. */
export function loadNote({ state }: Loader): Option<string>[] {
  const reached = state();
  return reached === 'ready' ? [] : [{ id: '', name: NOTES[reached], disabled: true }];
}
