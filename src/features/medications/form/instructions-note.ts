import { note } from '../../../ui/forms/fields';

/** Caregivers read the instructions below the dose: who changes one has to see the other. */
export function instructionsNote(medication: () => { instructions?: string | null } | undefined) {
  const instructions = () => medication()?.instructions?.trim().replace(/\.$/, '');
  return note(() => `Instructions: “${instructions()}”. If they no longer match, change them above.`, {
    tone: 'info',
    visibleWhen: instructions,
  });
}
