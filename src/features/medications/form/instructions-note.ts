import { note } from '../../../ui/forms/fields';
import type { Surroundings } from './medication.fields';

/** Caregivers read the instructions below the dose: who changes one has to see the other. */
export function instructionsNote({ medication }: Pick<Surroundings, 'medication'>) {
  const instructions = () => medication()?.instructions?.trim().replace(/\.$/, '');
  return note(() => `Instructions: “${instructions()}”. If they no longer match, change them above.`, {
    tone: 'info',
    visibleWhen: instructions,
  });
}
