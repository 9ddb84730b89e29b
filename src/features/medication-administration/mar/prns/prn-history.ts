import type { PrnMarListFilters } from '../../../../store/shared/page-filters';
import type { PrnGraph } from '../../prn/prn';

type Filters = Pick<PrnMarListFilters, 'responses'> & { dateRange: { startDate: unknown; endDate: unknown } };

/** The doses of one prescription that match the filters, latest first. The store also holds doses of others. */
export function prnHistoryOf(medicationBatchId: string, all: readonly PrnGraph[], { responses, dateRange }: Filters) {
  const start = Number(dateRange.startDate);
  const end = Number(dateRange.endDate);
  const timeOf = ({ givenAt }: PrnGraph) => Date.parse(givenAt);
  return all
    .filter((prn) => prn.medicationBatchId === medicationBatchId && responses[prn.response ?? 'noresponse'])
    .filter((prn) => timeOf(prn) >= start && timeOf(prn) < end)
    .sort((a, b) => timeOf(b) - timeOf(a));
}
