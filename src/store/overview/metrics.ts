import { createActionGroup, createFeature, createReducer, on, props } from '@ngrx/store';
import { EntityKey } from '../../data/entities/entities';
import { pathOf } from '../../data/entities/names';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { Page } from '../../data/server/service';
import { EventWith, search } from '../shared/payloads';

/** What the overview shows: the lists of today, and how much waits to be dealt with. */
export const DashboardOverviewPageActions = createActionGroup({
  source: 'Dashboard Overview Page',
  events: {
    'Get Appointments': paramsProps<object>(),
    'Get Medication Tasks': paramsProps<object>(),
    'Get Care Tasks': paramsProps<object>(),
    'Get Count Discrepancies': paramsProps<object>(),
    'Get Incident Reports': paramsProps<object>(),
    'Get Missed Care Tasks': paramsProps<object>(),
    'Get Missed Medication Tasks': paramsProps<object>(),
    'Get Missed Prns': paramsProps<object>(),
    'Get Missed Bowel Movements': paramsProps<object>(),
    'Get Expired Medications': paramsProps<object>(),
    'Get Expiring Medications': paramsProps<object>(),
    'Get Low Medications': paramsProps<object>(),
    'Get Documents': paramsProps<object>(),
  },
});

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
const count = (
  event: EventWith<{ params: RequestParams }>,
  entity: EntityKey,
  read: (reply: any) => Partial<Metrics>,
) =>
  ask(event).get(entity, {
    aside: true,
    call: (client, { params: { query } }, userAction) =>
      client
        .service(pathOf(entity))
        .find({ query, userAction })
        .then(
          (reply) => MetricsApiActions.getMetricsSuccess({ metrics: read(reply) }),
          (error: unknown) => MetricsApiActions.getMetricsFail({ error }),
        ),
    answer: (counted) => counted,
  });
const totalOf =
  (name: Count) =>
  ({ total }: Page<unknown>) => ({ [name]: total });

const page = DashboardOverviewPageActions;
export const metricsRequests = [
  ask(page.getAppointments).get('appointments', search),
  ask(page.getMedicationTasks).get('medicationTasks', search),
  ask(page.getCareTasks).get('careTasks', search),
  count(page.getCountDiscrepancies, 'medicationInventoryItemCounts', totalOf('countDiscrepancies')),
  count(page.getIncidentReports, 'incidentReports', totalOf('incidentReports')),
  count(page.getMissedCareTasks, 'careTasks', totalOf('missedCareTasks')),
  count(page.getMissedMedicationTasks, 'medicationTasks', totalOf('missedMedicationTasks')),
  count(page.getMissedPrns, 'prns', totalOf('missedPrns')),
  count(page.getMissedBowelMovements, 'bmLogs', totalOf('missedBowelMovements')),
  count(page.getExpiredMedications, 'medicationInventoryItems', totalOf('expiredMedicationInventoryItems')),
  count(page.getExpiringMedications, 'medicationInventoryItems', totalOf('expiringMedicationInventoryItems')),
  count(page.getLowMedications, 'medications', totalOf('lowMedication')),
  count(page.getDocuments, 'documents', ({ data }: { data: Record<string, string> }) => ({
    completeDocuments: parseInt(data['completeCount']!),
    urgentDocuments: parseInt(data['urgentCount']!),
    upcomingDocuments: parseInt(data['upcomingCount']!),
    documentsTotal: parseInt(data['total']!),
  })),
];
