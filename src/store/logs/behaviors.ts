/*
 * Declares the behavior requests and the slice that holds behaviors together with their metrics. A
 * metrics request asks for one resident and a range of days. Its reply is converted to numbers,
 * goes out as `behaviorMetricsLoaded`, and replaces the previous metrics in the slice. The
 * behaviors themselves are loaded separately, so a screen joins the two by behavior id.
 */
import { createAction, createSelector, on, props } from '@ngrx/store';
import { utcTexts } from '../../core/time/date-range-filter';
import { entitySlice } from '../../data/entities/slice';
import { selectAllByParam } from '../shared/route-selectors';
import { selectGroups } from '../shared/indexes';
import { LogsOfDays } from '../shared/payloads';
import { ask, pageEvents } from '../../data/requests/page-events';

export const BehaviorModalActions = pageEvents('Behavior Modal', {
  'Create Behavior': ask.create('behaviors'),
  'Update Behavior': ask.update('behaviors'),
  'Get Rated Log': ask.get('behaviorLogs'),
});
export const ResidentBehaviorsPageActions = pageEvents('Resident Behaviors Page', {
  getBehaviors: ask.search('behaviors'),
  getBehaviorMetrics: ask.get('behaviors', {
    // The list has a fixed order: resident, start, end. The two times are sent as UTC texts.
    payload: ({ residentId, dateRange }: LogsOfDays) => ({
      params: { query: { $modify: { metrics: [residentId, ...utcTexts(dateRange)] } }, errorMessages: { skip: true } },
    }),
    detached: true,
    // `behaviorMetricsLoaded` and `metricsOf` are constants declared further down. That works
    // because this function runs only once a reply is there.
    replyActions: (rows: readonly Row[]) => behaviorMetricsLoaded({ metrics: metricsOf(rows) }),
    failureType: '[Behaviors API] Get Behavior Metrics Fail',
  }),
  archiveBehavior: ask.update('behaviors'),
  unarchiveBehavior: ask.update('behaviors'),
  deleteBehavior: ask.delete('behaviors'),
});
export const ResidentBehaviorLogPageActions = pageEvents('Resident Behavior Log Page', {
  'Get Behaviors': ask.search('behaviors'),
});

export interface BehaviorMetrics {
  count: number;
  occurrences: number;
  /** `null` if no log of these days has one. */
  averageDuration: number | null;
  averageSeverityRating: number | null;
}
/** The server sends numbers as texts, or leaves them out. */
type Row = { id: string } & { [Field in keyof BehaviorMetrics]?: number | string | null };
const behaviorMetricsLoaded = createAction(
  '[Behaviors API] Get Behavior Metrics Success',
  props<{ metrics: Readonly<Record<string, BehaviorMetrics>> }>(),
);
/**
 * The check has to come before the conversion, as `Number(null)` is 0 and would look like a real
 * average. '12.5' becomes 12.5, and a missing value becomes `null`.
 */
const numberIn = (value: number | string | null | undefined) => (value == null ? null : Number(value));
/**
 * Keyed by behavior id. Missing counts become 0, but missing averages stay `null`. A behavior
 * without a row gets no entry, so readers must expect `undefined`.
 */
const metricsOf = (rows: readonly Row[]) =>
  Object.fromEntries(
    rows.map(({ id, count, occurrences, averageDuration, averageSeverityRating }) => [
      id,
      {
        count: Number(count ?? 0),
        occurrences: Number(occurrences ?? 0),
        averageDuration: numberIn(averageDuration),
        averageSeverityRating: numberIn(averageSeverityRating),
      },
    ]),
  );

/** This slice also has the numbers for the resident and the days on the page. */
export const behaviorSlice = entitySlice(
  'behaviors',
  { metrics: {} as Readonly<Record<string, BehaviorMetrics>> },
  on(behaviorMetricsLoaded, (state, { metrics }) => ({ ...state, metrics })),
);
const behaviors = behaviorSlice.selectors;

export const BehaviorsSelectors = {
  ...behaviors,
  selectMetrics: createSelector(behaviors.selectState, ({ metrics }) => metrics),
  selectResidentBehaviors: selectAllByParam(behaviors.selectAll, 'residentId'),
  selectBehaviorsByResident: selectGroups(behaviors.selectAll, 'residentId'),
};
