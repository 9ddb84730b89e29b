/*
 * Counts records on the server for the overview, and keeps the numbers and the reasons of failed
 * counts in one slice. A page event carries a query; its request sends one or more finds and turns
 * the replies into a partial `Metrics`, which the success action merges into the state. If a find
 * fails, the fail action names the counts concerned, and their old numbers stay beside the reason.
 * Choosing another date range drops the counts that depend on it, so the range has to be chosen
 * before they are requested.
 */
import { createActionGroup, createFeature, createReducer, on, props } from '@ngrx/store';
import { EntityKey } from '../../data/entities/entities';
import { pathOf } from '../../data/entities/names';
import { failureReason } from '../../data/loading/failure-reason';
import { ask, pageEvents, paramsProps } from '../../data/requests/page-events';
import { CallParams, Page, Query, ServiceClient } from '../../data/server/service';

/** How much of a day is done, and how much of what is due by now. */
export interface Progress {
  done: number;
  all: number;
  doneOfDue: number;
  due: number;
}
interface Counts {
  countDiscrepancies: number;
  incidentReports: number;
  missedCareTasks: number;
  missedMedicationTasks: number;
  missedPrns: number;
  missedBowelMovements: number;
  expiredMedicationInventoryItems: number;
  expiringMedicationInventoryItems: number;
  lowMedication: number;
  completeDocuments: number;
  urgentDocuments: number;
  upcomingDocuments: number;
  /**
   * Read from the reply, not added up from the three counts above.
   */
  documentsTotal: number;
  medicationTasks: Progress;
  careTasks: Progress;
}
export type Count = keyof Counts;
/** Missing values were not counted yet. */
export type Metrics = Partial<Counts>;
/** Why the latest attempt to count something failed. */
export type MetricFailures = Partial<Record<Count, string>>;

/**
 * The requests below send these when their finds are done. A failure carries the raw error, and
 * the reducer turns it into text.
 */
export const MetricsApiActions = createActionGroup({
  source: 'Metrics API',
  events: {
    'Get Metrics Success': props<{ metrics: Metrics }>(),
    'Get Metrics Fail': props<{ counts: readonly Count[]; error: unknown }>(),
  },
});

interface MetricsState {
  metrics: Metrics;
  failures: MetricFailures;
  /** The date range of the counts that depend on one, as in the overview's URL. */
  range: string;
}
const initialState: MetricsState = { metrics: {}, failures: {}, range: '' };

/**
 * Returns a copy without the given names. Names that the object doesn't have are ignored, so
 * callers can pass all that might be there.
 */
const without = <Values extends object>(values: Values, names: readonly string[]) =>
  Object.fromEntries(Object.entries(values).filter(([name]) => !names.includes(name))) as Partial<Values>;

/** Reads counts from replies. */
interface Counting {
  counts: readonly Count[];
  /**
   * `find` searches the record type given to `answered`, unless `of` names another. A success
   * clears the failures only of the names in its result, so a name in `counts` that the result
   * leaves out would keep its old failure.
   */
  count(find: (query: Query, of?: EntityKey) => Promise<any>, query: Query, event: any): Promise<Metrics>;
}

/**
 * If counting fails, the last number is kept and the overview says so. The load state of the record type isn't
 * affected.
 */
const answered = ({ counts, count }: Counting, entity: EntityKey) => ({
  detached: true as const,
  // A rejected count resolves to the fail action, so both outcomes reach the reducer as ordinary
  // actions.
  call: (client: ServiceClient, event: any, sent: CallParams) => {
    // Each find keeps the other parameters of the call and replaces only `query`, so one event can
    // send several finds with different conditions.
    const find = (query: Query, of = entity) => client.service(pathOf(of)).find({ ...sent, query });
    return count(find, event.params.query, event).then(
      (metrics) => MetricsApiActions.getMetricsSuccess({ metrics }),
      (error: unknown) => MetricsApiActions.getMetricsFail({ counts, error }),
    );
  },
  // `call` has already made the action, so it is passed on as it is.
  replyActions: (counted: any) => counted,
});

/**
 * `name` is both the key of the result and the only entry in `counts`, so success and failure
 * concern the same number. A reply with `total: 4` for 'missedPrns' gives `{ missedPrns: 4 }`.
 */
const total = (entity: EntityKey, name: Count) =>
  ask.get(
    entity,
    answered({ counts: [name], count: (find, query) => find(query).then((page) => ({ [name]: page.total })) }, entity),
  );

/** `query` selects the day. */
export interface DayInParts {
  /** Selects what is due by now. */
  due: Query;
  /** Selects what is not done. */
  open: Query;
}
const progress = (entity: EntityKey, name: 'medicationTasks' | 'careTasks') =>
  ask.get(entity, {
    payload: paramsProps<DayInParts>(),
    ...answered(
      {
        counts: [name],
        // What is done is never asked for, but computed as all minus open. If the four totals are
        // 10, 4, 6 and 1, then 6 of 10 are done, and 5 of the 6 that are due.
        async count(find, day, { due, open }: DayInParts) {
          // `$joinRelation` belongs at the top level of the query, while the other conditions go
          // into `$and`, so the two are separated first.
          const { $joinRelation, ...isDue } = due;
          // Only the totals are read, so no records are requested.
          const isOfDay = { ...day, $limit: 0 };
          const isDueToday = { ...isOfDay, ...($joinRelation && { $joinRelation }) };
          // The conditions stand in `$and` instead of being spread, so one on a field that the
          // day's query also uses adds to it and doesn't overwrite it. The order has to match the
          // names below.
          const parts = [
            find(isOfDay),
            find({ ...isOfDay, $and: [open] }),
            find({ ...isDueToday, $and: [isDue] }),
            find({ ...isDueToday, $and: [isDue, open] }),
          ];
          // `Promise.all` keeps the order of `parts`, whichever reply comes first. If one find
          // fails, the whole progress fails, so numbers from an incomplete set are not stored.
          const [all, left, ofDue, leftOfDue] = (await Promise.all(parts)).map((page: Page<unknown>) => page.total);
          return { [name]: { all, done: all! - left!, due: ofDue, doneOfDue: ofDue! - leftOfDue! } };
        },
      },
      entity,
    ),
  });

/**
 * One reply brings all four, so one failure is recorded under each of these names.
 */
const documentCounts = ['completeDocuments', 'urgentDocuments', 'upcomingDocuments', 'documentsTotal'] as const;

/** The overview: today's appointments and counts of what needs attention. */
export const DashboardOverviewPageActions = pageEvents('Dashboard Overview Page', {
  /** Removes the counts for the previous date range. */
  'Range Chosen': props<{ range: string }>(),
  'Get Appointments': ask.search('appointments'),
  'Get Medication Tasks': progress('medicationTasks', 'medicationTasks'),
  'Get Care Tasks': progress('careTasks', 'careTasks'),
  'Get Count Discrepancies': total('medicationInventoryItemCounts', 'countDiscrepancies'),
  'Get Incident Reports': total('incidentReports', 'incidentReports'),
  'Get Missed Care Tasks': total('careTasks', 'missedCareTasks'),
  'Get Missed Medication Tasks': total('medicationTasks', 'missedMedicationTasks'),
  'Get Missed Prns': total('prns', 'missedPrns'),
  'Get Missed Bowel Movements': ask.get('bmLogs', {
    payload: paramsProps<{ never: Query }>(),
    ...answered(
      {
        counts: ['missedBowelMovements'],
        // Adds the totals of two record types: 3 from `bmLogs` and 2 from `residents` give 5. If
        // either find fails, there is no new number. Inside this method, `without` is a page and
        // hides the helper of that name.
        async count(find, query, { never }: { never: Query }) {
          const [late, without] = await Promise.all([find(query), find(never, 'residents')]);
          return { missedBowelMovements: late.total + without.total };
        },
      },
      'bmLogs',
    ),
  }),
  'Get Expired Medications': total('medicationInventoryItems', 'expiredMedicationInventoryItems'),
  'Get Expiring Medications': total('medicationInventoryItems', 'expiringMedicationInventoryItems'),
  'Get Low Medications': total('medications', 'lowMedication'),
  'Get Documents': ask.get(
    'documents',
    answered(
      {
        counts: documentCounts,
        // This reply has its numbers as strings in `data` and not as a `total`, so '12' has to
        // become 12 before it is stored.
        count: async (find, query) => {
          const { data } = await find(query);
          return {
            completeDocuments: parseInt(data.completeCount),
            urgentDocuments: parseInt(data.urgentCount),
            upcomingDocuments: parseInt(data.upcomingCount),
            documentsTotal: parseInt(data.total),
          };
        },
      },
      'documents',
    ),
  ),
});

export const metricsFeature = createFeature({
  name: 'metrics',
  reducer: createReducer(
    initialState,
    on(DashboardOverviewPageActions.rangeChosen, (state, { range }) => {
      // A count that starts to depend on the range has to be added here, or its number for the old
      // range would stay on screen.
      const ofRange = ['missedMedicationTasks', 'missedCareTasks'];
      // Returning the same object keeps the counts and spares the selectors a new computation when
      // the same range is chosen again.
      if (range === state.range) return state;
      return { metrics: without(state.metrics, ofRange), failures: without(state.failures, ofRange), range };
    }),
    on(MetricsApiActions.getMetricsSuccess, (state, { metrics }) => ({
      ...state,
      metrics: { ...state.metrics, ...metrics },
      failures: without(state.failures, Object.keys(metrics)),
    })),
    on(MetricsApiActions.getMetricsFail, (state, { counts, error }) => ({
      ...state,
      failures: { ...state.failures, ...Object.fromEntries(counts.map((name) => [name, failureReason(error)])) },
    })),
  ),
});
