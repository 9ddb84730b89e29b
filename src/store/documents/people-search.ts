import { inject, Injectable } from '@angular/core';
import { logger } from '../../core/logging/logger';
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
  /** "Resident Contact" */
  source: string;
}

const SOURCES = {
  'facility-users': 'Facility User',
  'resident-contacts': 'Resident Contact',
  'medical-professionals': 'Medical Professional',
};
const MOST = 20;

/** "ann lee" finds people whose first and last names begin like this. One word also finds email addresses. */
function conditions(typed: string): Query {
  const begins = (text: string) => ({ $ilike: `${text.replaceAll('%', '')}%` });
  const [first = '', last] = typed.trim().split(/\s+/);
  const email = { email: { $null: false } };
  if (last) return { ...email, firstName: begins(first), lastName: begins(last) };
  return { ...email, $or: ['firstName', 'lastName', 'email'].map((field) => ({ [field]: begins(first) })) };
}

/** Finds people with an email address among staff, contacts of residents and medical professionals. */
@Injectable({ providedIn: 'root' })
export class PeopleSearch {
  private readonly client = inject(ServiceClient);

  async find(typed: string): Promise<FoundPerson[]> {
    const query = { ...conditions(typed), $limit: MOST };
    const lists = Object.entries(SOURCES).map(([path, source]) => this.findIn(path, source, query));
    return (await Promise.all(lists)).flat().sort(compareByName).slice(0, MOST);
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
