import { note } from '../../../ui/forms/fields';
import type { Surroundings } from './medication.fields';

/** Caregivers read the instructions below the dose: who changes one has to see the other. */
export const instructionsNote = ({ medication }: Pick<Surroundings, 'medication'>) =>
  note(() => `Instructions: ${medication()?.instructions?.trim()} (Change them above if they no longer match.)`, {
    tone: 'info',
    visibleWhen: () => medication()?.instructions?.trim(),
  });
