import { inject, Injectable } from '@angular/core';
import { logger } from '../../core/logging/logger';
import { hasLeft } from '../../core/helpers/has-left';
import { fullName } from '../../core/helpers/person-names';
import { compareByName } from '../../core/helpers/sorting';
import { LookupId } from '../../core/lookups/lookups';
import { isPage, Query, ServiceClient } from '../../data/server/service';

/** Somebody who can take part in a document. */
export interface FoundPerson {
  id: string;
  firstName: string;
  lastName: string;
  email: string;
  genderId: LookupId<'genders'> | null;
  imageFileId: string | null;
  /** Whether the person is a user of this facility already. */
  isFacilityUser: boolean;
  /** "Medical Professional", "Contact of Ines Calloway" */
  source: string;
  /** Whose contact it is. */
  residentId?: string;
}

/** Whom documents are about, by their ids. */
interface Subjects {
  staff: readonly string[];
  residents: readonly string[];
}

const SOURCES = {
  'facility-users': 'Facility User',
  'resident-contacts': 'Resident Contact',
  'medical-professionals': 'Medical Professional',
};
const MOST = 20;

/**
 * "ann lee" finds people whose first and last names begin like this. Either may consist of several words, so each place
 * between them is tried. One word also finds email addresses.
 */
function conditions(typed: string): Query {
  const words = typed.replaceAll('%', '').trim().split(/\s+/);
  const begins = (field: string, part: readonly string[]) =>
    part.length ? { [field]: { $ilike: `${part.join(' ')}%` } } : {};
  const names = [...words, 'end'].map((_, at) => ({
    ...begins('firstName', words.slice(0, at)),
    ...begins('lastName', words.slice(at)),
  }));
  return { email: { $null: false }, $or: words.length > 1 ? names : [...names, begins('email', words)] };
}

/** Finds people with an email address among staff, contacts of residents and medical professionals. */
@Injectable({ providedIn: 'root' })
export class PeopleSearch {
  private readonly client = inject(ServiceClient);

  /**
   * Contacts of the `residents` whom the documents are about come first. Former staff are found only for documents about
   * themselves, whose `staff` they are: links open no others.
   */
  async find(typed: string, { staff, residents }: Subjects): Promise<FoundPerson[]> {
    const query = { ...conditions(typed), $limit: MOST };
    const mayOpen = { $or: [{ employmentStatus: { $nin: hasLeft } }, { id: { $in: staff } }] };
    const lists = Object.entries(SOURCES).map(([path, source]) =>
      this.findIn(path, source, path === 'facility-users' ? { ...query, $and: [mayOpen] } : query),
    );
    // others with such a name could fill the list
    const ofResidents = { ...query, residentId: { $in: residents } };
    const [relatives, ...others] = await Promise.all([
      residents.length ? this.findIn('resident-contacts', SOURCES['resident-contacts'], ofResidents) : [],
      ...lists,
    ]);
    const first = new Set(relatives.map(({ id }) => id));
    const rest = others.flat().filter(({ id }) => !first.has(id));
    return this.withResidents([...relatives.sort(compareByName), ...rest.sort(compareByName)].slice(0, MOST));
  }

  /** Two residents may have a daughter of the same name, and only one of them may read the document. */
  private async withResidents(people: FoundPerson[]): Promise<FoundPerson[]> {
    const ids = [...new Set(people.flatMap(({ residentId }) => residentId ?? []))];
    if (!ids.length) return people;
    const residents = await this.findIn('residents', '', { id: { $in: ids } });
    const names = new Map(residents.map((resident) => [resident.id, fullName(resident)]));
    return people.map((person) => {
      const name = names.get(person.residentId ?? '');
      return name ? { ...person, source: `Contact of ${name}` } : person;
    });
  }

  /** If one list can't be searched, the others are still shown. */
  private async findIn(path: string, source: string, query: Query) {
    try {
      const reply = await this.client.service(path).find({ query, userAction: 'Document Participant Search' });
      const people = (isPage(reply) ? reply.data : reply) as FoundPerson[];
      return people.map((person) => ({ ...person, source, isFacilityUser: path === 'facility-users' }));
    } catch (error) {
      logger.error('Error searching participants', { path, error });
      return [];
    }
  }
}
