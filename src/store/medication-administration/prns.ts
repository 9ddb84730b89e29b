import { Action, createAction, createActionGroup, createSelector, on, props } from '@ngrx/store';
import { LookupId, lookupIds } from '../../core/lookups/lookups';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { toActions } from '../../data/entities/normaliser';
import { PrnAmount } from '../../data/entities/records';
import { entitySelectors, entitySlice } from '../../data/entities/slice';
import { texts } from '../../data/entities/texts';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { ById, Change, New, search } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';
import { withQuery } from '../shared/payloads';

interface PrnChildren {
  amounts?: readonly Partial<PrnAmount>[];
}
const change = paramsProps<Change<'prns', PrnChildren>>;

export const GivePrnFormActions = createActionGroup({
  source: 'Give PRN Form',
  events: {
    'Get Residents And Prns': paramsProps<object>(),
    /**
     * By batch: a dose of an earlier version of the prescription counts as well. That version says in what its amounts
     * are measured.
     */
    'Get Previous Prns': ({ medicationBatchId, params }: { medicationBatchId: string; params?: RequestParams }) => ({
      params: withQuery(
        {
          medicationBatchId,
          $limit: 10,
          $sort: { givenAt: -1 },
          $eager: { amounts: true, giver: true, medication: true },
        },
        params,
      ),
    }),
    'Load Facility Users': paramsProps<object>(),
  },
});
export const DashboardPrnMedicationsPageActions = createActionGroup({
  source: 'Dashboard PRN Medications Page',
  events: {
    'Get Dashboard Prn Medications Page Info': paramsProps<object>(),
    'Create Prn': paramsProps<New<'prns', PrnChildren>>(),
    'Update Prn': change(),
    'Clear Prn Response': change(),
    'Delete Prn': paramsProps<ById>(),
  },
});

export interface PrnMarFilters {
  responses: Partial<Record<LookupId<'prnResponses'> | 'noresponse', boolean>>;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
interface PrnsOfMedication {
  medicationBatchId: string;
  filters: PrnMarFilters;
  $skip?: number;
  params?: RequestParams;
}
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
export const PrnMarListPageActions = createActionGroup({
  source: 'Prn Mar List Page',
  events: { 'Load Prns': prnsOfMedication, 'Get Prns': prnsOfMedication, 'Update Prn': change() },
});
export const PrnMarDetailPageActions = createActionGroup({
  source: 'Prn Mar Detail Page',
  events: { 'Fetch Prn': paramsProps<ById>(), 'Update PRN': change(), 'Delete PRN': paramsProps<ById>() },
});
export const PrnFormPageActions = createActionGroup({
  source: 'Prn Form Page',
  events: { 'Get Residents and PRNs': paramsProps<object>() },
});
export const PrnResponseFormActions = createActionGroup({
  source: 'PRN Response Form',
  events: { 'Load Facility Users': paramsProps<object>() },
});

const previousPrnsKnown = createAction('[Prns API] Get Previous Prns Success', props<{ medicationBatchId: string }>());
const batchOf = ({ params }: { params: RequestParams }) => params.query!['medicationBatchId'] as string;

const form = GivePrnFormActions;
const dashboard = DashboardPrnMedicationsPageActions;

export const prnRequests = [
  ask(form.getPreviousPrns).get('prns', {
    ...search,
    each: true,
    answer: (reply, event) => [
      ...toActions('prns', 'getSuccess', reply),
      previousPrnsKnown({ medicationBatchId: batchOf(event) }),
    ],
  }),
  ask(form.getResidentsAndPrns).get('residents', search),
  ask(PrnFormPageActions.getResidentsAndPRNs).get('residents', search),
  ask(form.loadFacilityUsers).load('facilityUsers'),
  ask(PrnResponseFormActions.loadFacilityUsers).load('facilityUsers'),
  ask(dashboard.getDashboardPrnMedicationsPageInfo).get('prns', search),
  ask(PrnMarListPageActions.loadPrns).load('prns'),
  ask(PrnMarListPageActions.getPrns).get('prns', search),
  ask(PrnMarDetailPageActions.fetchPrn).fetch('prns'),
  ask(dashboard.createPrn).create('prns'),
  ask(dashboard.updatePrn).update('prns'),
  ask(dashboard.clearPrnResponse).update('prns'),
  ask(PrnMarListPageActions.updatePrn).update('prns'),
  ask(PrnMarDetailPageActions.updatePRN).update('prns'),
  ask(dashboard.deletePrn).delete('prns'),
  ask(PrnMarDetailPageActions.deletePRN).delete('prns'),
];

const regular = entitySlice(
  'prns',
  { known: {} as Readonly<Record<string, boolean>> },
  on(form.getPreviousPrns, (state, event) => ({ ...state, known: { ...state.known, [batchOf(event)]: false } })),
  on(previousPrnsKnown, (state, { medicationBatchId }) => ({
    ...state,
    known: { ...state.known, [medicationBatchId]: true },
  })),
);
/** Beside the doses, this slice keeps of which prescriptions all of them are here. */
export const prnSlice = {
  key: regular.key,
  reducer(state: ReturnType<typeof regular.reducer> | undefined, action: Action) {
    const next = regular.reducer(state, action);
    return action.type === texts.prns.loadSuccess ? { ...next, known: {} } : next;
  },
};

const prns = regular.selectors;
const amounts = entitySelectors('prnAmounts');
const selectByBatch = selectGroups(prns.selectAll, 'medicationBatchId');

export const PrnsSelectors = {
  ...prns,
  /**
   * What was given of a prescription before, newest first. Nothing as long as the server has not answered: then nobody
   * may say that there was no earlier dose.
   */
  selectPreviousPrns: (medicationBatchId: string) =>
    createSelector(prns.selectState, selectByBatch, ({ known }, byBatch) =>
      known[medicationBatchId] ? (byBatch[medicationBatchId] ?? []).toReversed() : undefined,
    ),
};
export const PrnAmountsSelectors = {
  ...amounts,
  selectAmountsByPrn: selectGroups(amounts.selectAll, 'prnId'),
  selectAllByInventoryId: selectGroups(amounts.selectAll, 'medicationInventoryItemId'),
};
