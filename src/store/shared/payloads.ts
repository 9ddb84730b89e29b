import { DateRangeFilterValue } from '../../core/time/date-range-filter';
import { EntityKey } from '../../data/entities/entities';
import { Change } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';

/** Changes one record or, with id null, all that the query selects. */
export type ChangeSome<Key extends EntityKey> = Omit<Change<Key>, 'id'> & { id: string | null };

/** Adds conditions to the query. They take precedence over those of the page. */
export const withQuery = (query: object, params: RequestParams = {}): RequestParams => ({
  ...params,
  query: { ...params.query, ...query },
});

/** A resident, and a range of days that includes both ends. */
export interface LogsOfDays {
  residentId: string;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
