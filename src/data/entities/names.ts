import { capitalized } from '../../core/helpers/capitalized';
/** `residents` → `resident`: the name of a single record in replies, relations and actions. Also works as a type. */
export type Singular<Key extends string> = Key extends 'diagnoses'
  ? 'diagnosis'
  : Key extends `${infer Stem}ies`
    ? `${Stem}y`
    : Key extends `${infer Stem}s`
      ? Stem
      : Key;

export function singular<Key extends string>(key: Key): Singular<Key> {
  const single =
    key === 'diagnoses' ? 'diagnosis' : key.endsWith('ies') ? `${key.slice(0, -3)}y` : key.replace(/s$/, '');
  return single as Singular<Key>;
}

/** `medicationTasks` → `Medication Tasks`, as in action types. */
export const titleOf = (key: string) => capitalized(key.replace(/(?!^)([A-Z])/g, ' $1'));

/** `medicationTasks` → `medication-tasks`, the path of the service that serves these records. */
export const pathOf = (key: string) => key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
