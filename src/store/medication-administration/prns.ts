/*
 * Names the events with which pages ask for, change and delete prns, and offers selectors over the
 * doses and amounts that the store then holds. Each event text is paired with a kind of request,
 * and where a page gives only ids or filters, a payload function turns these into a server query.
 * The selectors at the end read the stored records by prescription batch, by dose or by package.
 */
import { createSelector } from '@ngrx/store';
import { LookupId, lookupIds } from '../../core/lookups/lookups';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { PrnAmount } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { selectGroups } from '../shared/indexes';
import { withQuery } from '../shared/payloads';

/**
 * Rows that travel with the dose they belong to. They are partial, so a row may name just some of
 * its fields.
 */
interface PrnChildren {
  amounts?: readonly Partial<PrnAmount>[];
}
const change = ask.update<'prns', PrnChildren>('prns');

export const GivePrnFormActions = pageEvents('Give PRN Form', {
  'Get Residents And Prns': ask.search('residents'),
  /**
   * The newest ones: the maximum of a period needs no more. By batch, because doses of earlier versions of the prescription
   * also count. The medication is loaded because the amounts are in the units of that version, and their packages because
   * those may be empty by now.
   */
  'Get Previous Prns': ask.get('prns', {
    // With only a batch id, the server is asked for at most 100 doses, so a longer history loses
    // its oldest ones.
    payload: ({ medicationBatchId, params }: { medicationBatchId: string; params?: RequestParams }) => ({
      params: withQuery(
        {
          medicationBatchId,
          $limit: 100,
          $sort: { givenAt: -1 },
          $eager: { amounts: { medicationInventoryItem: true }, giver: true, medication: true },
        },
        params,
      ),
    }),
    keepAllReplies: true,
  }),
  /** The newest scheduled doses that were given. */
  'Get Previous Tasks': ask.get('medicationTasks', {
    // The order follows the planned time, not the time of giving: a dose planned for 8:00 but
    // given at 11:00 comes after one planned for 9:00 and given at 9:05.
    payload: ({ medicationBatchId, params }: { medicationBatchId: string; params?: RequestParams }) => ({
      params: withQuery(
        {
          medicationBatchId,
          currentState: 'pass',
          $limit: 5,
          $sort: { scheduledFor: -1 },
          $eager: { mars: true, amounts: true },
        },
        params,
      ),
    }),
  }),
  'Load Facility Users': ask.load('facilityUsers'),
});
/**
 * Updating a dose and clearing its response are the same request under two texts; what is cleared
 * depends on the changes that the page sends.
 */
export const DashboardPrnMedicationsPageActions = pageEvents('Dashboard PRN Medications Page', {
  'Get Dashboard Prn Medications Page Info': ask.search('prns'),
  'Create Prn': ask.create<'prns', PrnChildren>('prns'),
  'Update Prn': change,
  'Clear Prn Response': change,
  'Delete Prn': ask.delete('prns'),
});

export interface PrnMarFilters {
  /**
   * A missing key counts as not chosen. `noresponse` stands beside the lookup ids because it is
   * asked for as a null response.
   */
  responses: Partial<Record<LookupId<'prnResponses'> | 'noresponse', boolean>>;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
interface PrnsOfMedication {
  medicationBatchId: string;
  filters: PrnMarFilters;
  $skip?: number;
  params?: RequestParams;
}
/**
 * The query replaces one inside `params`, whose other entries are kept. Pages hold 100 doses, so
 * the second starts at `$skip` 100. With no response chosen, `$or` still holds an empty `$in`, so
 * the restriction doesn't vanish.
 */
const prnsOfMedication = ({ medicationBatchId, filters, $skip = 0, params }: PrnsOfMedication) => {
  const { responses, dateRange } = filters;
  const [$gte, $lte] = utcTexts(dateRange);
  const given = lookupIds('prnResponses').filter((id) => responses[id]);
  return {
    params: {
      ...params,
      query: {
        $limit: 100,
        $eager: { medication: true, giver: true, responder: true },
        medicationBatchId,
        $or: [...(responses.noresponse ? [{ response: { $null: true } }] : []), { response: { $in: given } }],
        givenAt: { $gte, $lte },
        $skip,
      },
    } as RequestParams,
  };
};
export const PrnMarListPageActions = pageEvents('Prn Mar List Page', {
  'Load Prns': ask.load('prns', { payload: prnsOfMedication }),
  'Get Prns': ask.search('prns', { payload: prnsOfMedication }),
  'Update Prn': change,
});
export const PrnMarDetailPageActions = pageEvents('Prn Mar Detail Page', {
  'Fetch Prn': ask.fetch('prns'),
  'Update PRN': change,
  'Delete PRN': ask.delete('prns'),
});
export const PrnFormPageActions = pageEvents('Prn Form Page', { 'Get Residents and PRNs': ask.search('residents') });
/** Known to analytics. The form's own picker loads the staff. */
export const PrnResponseFormActions = pageEvents('PRN Response Form', {
  'Load Facility Users': ask.load('facilityUsers'),
});

const prns = entitySelectors('prns');
const amounts = entitySelectors('prnAmounts');
const selectByBatch = selectGroups(prns.selectAll, 'medicationBatchId');

/**
 * Each call of `selectPreviousPrns` makes a new selector with its own memory, so keep the result
 * instead of calling it for each read. `toReversed` copies, which leaves the shared group in its
 * order.
 */
export const PrnsSelectors = {
  ...prns,
  /** The doses of a prescription, newest first. Only a loader knows whether they are all there. */
  selectPreviousPrns: (medicationBatchId: string) =>
    createSelector(selectByBatch, (byBatch) => (byBatch[medicationBatchId] ?? []).toReversed()),
};
export const PrnAmountsSelectors = {
  ...amounts,
  selectAmountsByPrn: selectGroups(amounts.selectAll, 'prnId'),
  selectAllByInventoryId: selectGroups(amounts.selectAll, 'medicationInventoryItemId'),
};
