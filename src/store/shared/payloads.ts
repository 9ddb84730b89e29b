import { DateRangeFilterValue } from '../../core/time/date-range-filter';
import { EntityKey } from '../../data/entities/entities';
import { Change } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';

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
