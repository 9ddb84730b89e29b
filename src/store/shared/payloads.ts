import { DateRangeFilterValue } from '../../core/time/date-range-filter';
import { EntityKey } from '../../data/entities/entities';
import { One } from '../../data/entities/names';
import { RecordOf } from '../../data/entities/records';
import { ask, RequestParams } from '../../data/requests/requests';

/** What page events carry. `Children` are lists that travel inside a record and become records of their own. */
export type New<Key extends EntityKey, Children = unknown> = {
  [Name in One<Key>]: Partial<RecordOf<Key>> & Children;
};
export interface Change<Key extends EntityKey, Children = unknown> {
  id: string;
  changes: Partial<RecordOf<Key>> & Children;
}
export interface ById {
  id: string;
}

/** Any page event with such a payload, for lists of events that ask for the same. */
export type EventWith<Payload extends object> = Parameters<typeof ask<Payload>>[0];

/**
 * A load replaces what the store holds, so only who asks for all records of a type loads them. A search gets: it finds
 * as much, to the last page, and takes nothing away from other pages.
 */
export const search = { allPages: true } as const;

/** A change of one record or, with id null, of all that the query names. */
export type ChangeSome<Key extends EntityKey> = Omit<Change<Key>, 'id'> & { id: string | null };

/** Params with something more in their query, which counts before what the page asks for. */
export const withQuery = (query: object, params: RequestParams = {}): RequestParams => ({
  ...params,
  query: { ...params.query, ...query },
});

/** Some days of a resident, both ends included. */
export interface LogsOfDays {
  residentId: string;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
