import { FacilityUser } from '../../data/entities/records';

/** The name that colleagues use. */
export const staffName = ({
  displayName,
  firstName,
  lastName,
}: Pick<FacilityUser, 'displayName' | 'firstName' | 'lastName'>) => displayName || `${firstName} ${lastName}`;

interface Person {
  firstName?: string | null;
  lastName?: string | null;
}

/** First and last name, or whichever is known. */
export const fullName = (person: Person | null | undefined) =>
  [person?.firstName, person?.lastName].filter(Boolean).join(' ');
