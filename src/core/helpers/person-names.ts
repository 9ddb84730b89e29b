/** Parts of a name, as the records of residents, staff and contacts have them. */
export interface Named {
  firstName?: string | null;
  middleName?: string | null;
  lastName?: string | null;
}

const MIDDLE = {
  none: () => '',
  full: (name: string) => name,
  initial: (name: string) => `${name.charAt(0)}.`,
};

/** First and last name, or whichever is known. They stay as they were typed: "Ludwig van Beethoven". */
export const fullName = (person: Named | null | undefined, middle: keyof typeof MIDDLE = 'none') =>
  [person?.firstName, person?.middleName && MIDDLE[middle](person.middleName), person?.lastName]
    .map((name) => name?.trim())
    .filter(Boolean)
    .join(' ');

/** Whether two people have one name, however it was typed. */
export const isSameName = (one: Named, other: Named) => fullName(one).toLowerCase() === fullName(other).toLowerCase();

/** The name that colleagues use. */
export const staffName = (person: Named & { displayName?: string | null }) => person.displayName || fullName(person);
