/*
 * Turns a typed name or a person record into the same four fields, with null for what is missing
 * and initials filled in.
 */
import { capitalized } from '../../core/helpers/capitalized';

export interface PersonName {
  firstName: string | null;
  middleName: string | null;
  lastName: string | null;
  initials: string | null;
}
type Person = { readonly [Part in keyof PersonName]?: string | null };

/** "MS" for Mary Smith, unless the person has custom initials. */
const personInitials = ({ firstName, lastName, initials }: Person) =>
  initials || `${firstName?.charAt(0) ?? ''}${lastName?.charAt(0) ?? ''}` || null;

const withInitials = <T extends Person>(person: T) => ({ ...person, initials: personInitials(person) });

const inLetters = (word: string) => capitalized(word.toLowerCase());
const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean).map(inLetters);

/** Accepts "Mary Ann Smith" and "Smith, Mary Ann". */
export function parsePersonName(name: string | Person): PersonName {
  // Records keep their spelling and custom initials; only typed names are split and recapitalized.
  if (typeof name !== 'string') {
    const { firstName = null, middleName = null, lastName = null } = name;
    return { firstName, middleName, lastName, initials: personInitials(name) };
  }
  const pieces = name.split(',').filter(Boolean);
  const isLastFirst = pieces.length === 2;
  const words = wordsOf(isLastFirst ? pieces[1]! : name);
  // `pop` takes the last name out of `words`, so this has to run before the rest is divided into
  // first and middle names. A single word stays the first name: "McDonald" gives "Mcdonald" and no
  // last name.
  const lastName = isLastFirst ? inLetters(pieces[0]!.trim()) : words.length > 1 ? words.pop()! : null;
  const [firstName = null, ...middle] = words;
  return withInitials({ firstName, middleName: middle.join(' ') || null, lastName, initials: null });
}
