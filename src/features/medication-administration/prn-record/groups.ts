import { sortByFields } from '../../../core/helpers/sorting';
import type { Resident } from '../../../data/entities/records';
import { groupBy } from '../../../store/shared/selector-helpers';
import type { PrnGraph } from '../prn/prn';

/** What a resident was given as needed, newest first. */
export interface PrnGroup {
  id: string;
  /** Not there yet, when somebody else has just given the dose. */
  resident?: Resident;
  prns: readonly PrnGraph[];
}

/** So long an answered dose stays in sight. */
const SHOWN_FOR = { days: 2 };
const MILLISECONDS = SHOWN_FOR.days * 86_400_000;
export const answeredSince = (now: number) => new Date(now - MILLISECONDS).toISOString();

const byFirstName = sortByFields('firstName');
const byLastName = sortByFields('lastName');
const timeOf = (moment: string | null) => (moment ? Date.parse(moment) : 0);

/** Doses that wait for a response, and those that got one within two days: by resident, in the order of their names. */
export function prnGroups(prns: readonly PrnGraph[], now: number): readonly PrnGroup[] {
  const since = now - MILLISECONDS;
  const listed = prns.filter(({ response, responseAt }) => !response || timeOf(responseAt) >= since);
  return Object.entries(groupBy(listed, ({ residentId }) => residentId))
    .map(([id, ofResident = []]) => ({
      id,
      resident: ofResident[0]!.resident,
      prns: ofResident.toSorted((a, b) => timeOf(b.givenAt) - timeOf(a.givenAt)),
    }))
    .sort(({ resident: a = {} }, { resident: b = {} }) => byFirstName(a, b) || byLastName(a, b));
}
