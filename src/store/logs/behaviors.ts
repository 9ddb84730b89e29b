import { createAction, createActionGroup, createSelector, on, props } from '@ngrx/store';
import { utcTexts } from '../../core/time/date-range-filter';
import { entitySlice } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New, search } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';
import { LogsOfDays } from '../shared/payloads';

const changeBehavior = paramsProps<Change<'behaviors'>>;

export const BehaviorModalActions = createActionGroup({
  source: 'Behavior Modal',
  events: { 'Create Behavior': paramsProps<New<'behaviors'>>(), 'Update Behavior': changeBehavior() },
});
export const ResidentBehaviorsPageActions = createActionGroup({
  source: 'Resident Behaviors Page',
  events: {
    getBehaviors: paramsProps<object>(),
    getBehaviorMetrics: ({ residentId, dateRange }: LogsOfDays) => ({
      params: { query: { $modify: { metrics: [residentId, ...utcTexts(dateRange)] } }, errorMessages: { skip: true } },
    }),
    archiveBehavior: changeBehavior(),
    unarchiveBehavior: changeBehavior(),
    deleteBehavior: paramsProps<ById>(),
  },
});
export const ResidentBehaviorLogPageActions = createActionGroup({
  source: 'Resident Behavior Log Page',
  events: { 'Get Behaviors': paramsProps<object>() },
});

export interface BehaviorMetrics {
  count: number;
  occurrences: number;
  averageDuration: number;
  averageSeverityRating: number;
}
/** The server writes its numbers as texts, or leaves them out. */
type Row = { id: string } & { [Field in keyof BehaviorMetrics]?: number | string | null };
const behaviorMetricsLoaded = createAction(
  '[Behaviors API] Get Behavior Metrics Success',
  props<{ metrics: Readonly<Record<string, BehaviorMetrics>> }>(),
);
const metricsOf = (rows: readonly Row[]) =>
  Object.fromEntries(
    rows.map(({ id, count, occurrences, averageDuration, averageSeverityRating }) => [
      id,
      {
        count: Number(count ?? 0),
        occurrences: Number(occurrences ?? 0),
        averageDuration: Number(averageDuration ?? 0),
        averageSeverityRating: Number(averageSeverityRating ?? 0),
      },
    ]),
  );

export const behaviorRequests = [
  ask(ResidentBehaviorsPageActions.getBehaviors).get('behaviors', search),
  ask(ResidentBehaviorLogPageActions.getBehaviors).get('behaviors', search),
  ask(ResidentBehaviorsPageActions.getBehaviorMetrics).get('behaviors', {
    answer: (rows: readonly Row[]) => behaviorMetricsLoaded({ metrics: metricsOf(rows) }),
    fail: '[Behaviors API] Get Behavior Metrics Fail',
  }),
  ask(BehaviorModalActions.createBehavior).create('behaviors'),
  ask(BehaviorModalActions.updateBehavior).update('behaviors'),
  ask(ResidentBehaviorsPageActions.archiveBehavior).update('behaviors'),
  ask(ResidentBehaviorsPageActions.unarchiveBehavior).update('behaviors'),
  ask(ResidentBehaviorsPageActions.deleteBehavior).delete('behaviors'),
];

/** Beside the behaviors, their slice keeps the numbers of the resident and the days that the page shows. */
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
