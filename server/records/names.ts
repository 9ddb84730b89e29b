import { capitalized } from '../../src/core/helpers/capitalized.ts';

const irregular: Record<string, string> = { diagnoses: 'diagnosis' };

/** `residents` → `resident`, `allergies` → `allergy`: the name of one record in keys and relations. */
export const singular = (key: string) =>
  irregular[key] ?? (key.endsWith('ies') ? `${key.slice(0, -3)}y` : key.replace(/s$/, ''));

const apart = (key: string, sign: string) => key.replace(/[A-Z]/g, (letter) => sign + letter.toLowerCase());
/** `medicationTasks` → `medication-tasks`, the path of the service. */
export const pathOf = (key: string) => apart(key, '-');
/** `medicationTasks` → `medication tasks`, for people to read. */
export const wordsOf = (key: string) => apart(key, ' ');
/** `mealTypeId` → `Meal type`, for people to read. */
export const labelOf = (field: string) => capitalized(wordsOf(field.replace(/Id$/, '')));
