import { createActionGroup, createFeature, createReducer, on, props } from '@ngrx/store';
import { EntityKey } from '../../data/entities/entities';
import { pathOf } from '../../data/entities/names';
import { ask, pageEvents } from '../../data/requests/page-events';
import { Page } from '../../data/server/service';

const nothingCounted = {
  countDiscrepancies: 0,
  incidentReports: 0,
  missedCareTasks: 0,
  missedMedicationTasks: 0,
  missedPrns: 0,
  missedBowelMovements: 0,
  expiredMedicationInventoryItems: 0,
  expiringMedicationInventoryItems: 0,
  lowMedication: 0,
  completeDocuments: 0,
  urgentDocuments: 0,
  upcomingDocuments: 0,
};
type Count = keyof typeof nothingCounted;
/** How many documents there are, nobody knows before the first answer. */
export type Metrics = Record<Count, number> & { documentsTotal?: number };

export const MetricsApiActions = createActionGroup({
  source: 'Metrics API',
  events: {
    'Get Metrics Success': props<{ metrics: Partial<Metrics> }>(),
    'Get Metrics Fail': props<{ error: unknown }>(),
  },
});

export const metricsFeature = createFeature({
  name: 'metrics',
  reducer: createReducer(
    { metrics: nothingCounted as Metrics, loaded: false },
    on(MetricsApiActions.getMetricsSuccess, (state, { metrics }) => ({
      metrics: { ...state.metrics, ...metrics },
      loaded: true,
    })),
  ),
});

/**
 * The counts are asked for every half minute. One that fails keeps its last number, and nobody hears of it: neither the
 * user nor the lists of the same records.
 */
const count = (entity: EntityKey, read: (reply: any) => Partial<Metrics>) =>
  ask.get(entity, {
    detached: true,
    call: (client, { params: { query } }, userAction) =>
      client
        .service(pathOf(entity))
        .find({ query, userAction })
        .then(
          (reply) => MetricsApiActions.getMetricsSuccess({ metrics: read(reply) }),
          (error: unknown) => MetricsApiActions.getMetricsFail({ error }),
        ),
    replyActions: (counted) => counted,
  });
const totalOf =
  (name: Count) =>
  ({ total }: Page<unknown>) => ({ [name]: total });

/** What the overview shows: the lists of today, and how much waits to be dealt with. */
export const DashboardOverviewPageActions = pageEvents('Dashboard Overview Page', {
  'Get Appointments': ask.search('appointments'),
  'Get Medication Tasks': ask.search('medicationTasks'),
  'Get Care Tasks': ask.search('careTasks'),
  'Get Count Discrepancies': count('medicationInventoryItemCounts', totalOf('countDiscrepancies')),
  'Get Incident Reports': count('incidentReports', totalOf('incidentReports')),
  'Get Missed Care Tasks': count('careTasks', totalOf('missedCareTasks')),
  'Get Missed Medication Tasks': count('medicationTasks', totalOf('missedMedicationTasks')),
  'Get Missed Prns': count('prns', totalOf('missedPrns')),
  'Get Missed Bowel Movements': count('bmLogs', totalOf('missedBowelMovements')),
  'Get Expired Medications': count('medicationInventoryItems', totalOf('expiredMedicationInventoryItems')),
  'Get Expiring Medications': count('medicationInventoryItems', totalOf('expiringMedicationInventoryItems')),
  'Get Low Medications': count('medications', totalOf('lowMedication')),
  'Get Documents': count('documents', ({ data }: { data: Record<string, string> }) => ({
    completeDocuments: parseInt(data['completeCount']!),
    urgentDocuments: parseInt(data['urgentCount']!),
    upcomingDocuments: parseInt(data['upcomingCount']!),
    documentsTotal: parseInt(data['total']!),
  })),
});
