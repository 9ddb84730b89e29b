import { sortByEach } from '../../../core/helpers/sorting';
import type { Resident } from '../../../data/entities/records';
import { groupBy } from '../../../store/shared/selector-helpers';
import type { PrnGraph } from '../prn/prn';

/** A resident's as-needed doses, newest first. */
export interface PrnGroup {
  id: string;
  /** `undefined` while the resident of a colleague's new dose is loading. */
  resident?: Resident;
  prns: readonly PrnGraph[];
}

/** Doses with a response stay visible this long. */
const SHOWN_FOR = { days: 2 };
const MILLISECONDS = SHOWN_FOR.days * 86_400_000;
export const answeredSince = (now: number) => new Date(now - MILLISECONDS).toISOString();

const byName = sortByEach('firstName', 'lastName');
const timeOf = (moment: string | null) => (moment ? Date.parse(moment) : 0);

/** Doses that need a response, and those that got one within two days, grouped by resident and sorted by name. */
export function prnGroups(prns: readonly PrnGraph[], now: number): readonly PrnGroup[] {
  const since = now - MILLISECONDS;
  const listed = prns.filter(({ response, responseAt }) => !response || timeOf(responseAt) >= since);
  return Object.entries(groupBy(listed, ({ residentId }) => residentId))
    .map(([id, ofResident = []]) => ({
      id,
      resident: ofResident[0]!.resident,
      prns: ofResident.toSorted((a, b) => timeOf(b.givenAt) - timeOf(a.givenAt)),
    }))
    .sort(({ resident: a = {} }, { resident: b = {} }) => byName(a, b));
}
