/*
 * Describes as data what the overview counts: how each thing is named, who may see it, how it is
 * requested and which page is behind it. The rows in ISSUES stand for things to look after, those
 * in PROGRESS for the share of today's work that is done. Asking only builds an action from the
 * given times; dispatching it is left to the user of the rows. The order of each array is the
 * order in which its users meet the rows.
 */
import type { PermissionId } from '../../core/permissions/permissions';
import type { PageEvent } from '../../data/requests/requests';
import type { Query } from '../../data/server/service';
import { attention, AttentionTimes, careTasksDue } from '../../store/overview/attention';
import { Count, DashboardOverviewPageActions as events, Metrics } from '../../store/overview/metrics';
import type { IconName } from '../../ui/components/icon-names';

/** Something that the overview counts. */
interface CountRow {
  /** A request that counts several things has several names. */
  counts: readonly Count[];
  /** Named in messages, too. */
  label: string;
  icon: IconName;
  /** Without all of them, it is neither requested nor shown. */
  permissions: readonly PermissionId[];
  /**
   * Must stay free of side effects, as it only returns the action. The weeks matter to the row of
   * documents alone; the others ignore them.
   */
  ask(times: AttentionTimes, weeksAhead: number): PageEvent;
  /** The page behind it. */
  url: string;
}
/**
 * While counts names everything that the request answers, count picks the single figure for the
 * card, so it should be one of them.
 */
interface IssueRow extends CountRow {
  /** A card shows this one. */
  count: Exclude<keyof Metrics, 'medicationTasks' | 'careTasks'>;
  /** It counts the chosen days only. */
  isOfRange?: boolean;
}
interface ProgressRow extends CountRow {
  progress: 'medicationTasks' | 'careTasks';
  noneText: string;
}

/**
 * A limit of 0 asks how many records match without fetching them. It is spread last, so it wins
 * over a limit in the given query.
 */
const totalOf = (query: Query) => ({ params: { query: { ...query, $limit: 0 } } });
const OVERVIEW = '/dashboard/overview';
/**
 * For rows that count one thing. The list is derived from the single name, so the two cannot drift
 * apart: count 'missedPrns' gives counts ['missedPrns'].
 */
const issue = ({ count, ...row }: Omit<IssueRow, 'counts'>): IssueRow => ({ counts: [count], count, ...row });

/** Each is a card while there are any. */
export const ISSUES: readonly IssueRow[] = [
  issue({
    count: 'missedMedicationTasks',
    label: 'Missed Med Tasks',
    icon: 'pill-x',
    permissions: ['medication.tasks.view'],
    ask: (times) => events.getMissedMedicationTasks(totalOf(attention.missedDoses(times))),
    url: `${OVERVIEW}/missed-medications`,
    isOfRange: true,
  }),
  issue({
    count: 'missedPrns',
    label: 'PRNs Without Response',
    icon: 'pill',
    permissions: ['medication.prn.view'],
    // Has no time limit, so a PRN without a response counts however old it is.
    ask: () => events.getMissedPrns(totalOf({ response: { $null: true } })),
    url: '/dashboard/medications/prn',
  }),
  issue({
    count: 'lowMedication',
    label: 'Medications to Order',
    icon: 'cart',
    permissions: ['medication.medications.view', 'resident.residents.view'],
    // The condition on the resident's status needs the join; without it, the query would refer to
    // a relation that is not part of it. Medications with the status 'dc' are left out even if
    // they need ordering.
    ask: () =>
      events.getLowMedications(
        totalOf({
          active: true,
          needsOrdering: true,
          statusId: { $ne: 'dc' },
          'resident.statusId': 'active',
          $joinRelation: { resident: true },
        }),
      ),
    url: '/dashboard/ordering/to-order',
  }),
  issue({
    count: 'countDiscrepancies',
    label: 'Count Discrepancy',
    icon: 'numeric-off',
    permissions: ['medication.narcotic.view', 'medication.medications.view'],
    ask: () => events.getCountDiscrepancies(totalOf(attention.countDiscrepancies())),
    url: '/dashboard/medications/narcotics',
  }),
  {
    counts: ['urgentDocuments', 'upcomingDocuments', 'completeDocuments', 'documentsTotal'],
    count: 'urgentDocuments',
    label: 'Urgent Documents',
    icon: 'file-alert',
    permissions: ['document.documents.view', 'resident.residents.view'],
    // One request answers all four counts, so this row is written out instead of using issue().
    // The number of weeks goes to the modifier as its argument, and there is no limit of 0 as in
    // totalOf.
    ask: (_, weeks) => events.getDocuments({ params: { query: { $modify: { dashboardMetrics: [weeks] } } } }),
    url: '/documents/overview',
  },
  issue({
    count: 'missedCareTasks',
    label: 'Missed Care Tasks',
    icon: 'healing-x',
    permissions: ['care.tasks.view'],
    ask: (times) => events.getMissedCareTasks(totalOf(attention.missedCareTasks(times))),
    url: `${OVERVIEW}/missed-care-tasks`,
    isOfRange: true,
  }),
  issue({
    count: 'incidentReports',
    label: 'Open Incident Reports',
    icon: 'alert-outline',
    permissions: ['document.incidentReports.view'],
    ask: () => events.getIncidentReports(totalOf(attention.openIncidentReports())),
    url: `${OVERVIEW}/open-incident-reports`,
  }),
  issue({
    count: 'missedBowelMovements',
    label: 'Residents Without BM',
    icon: 'emoticon-poop',
    permissions: ['notebook.logs.view', 'resident.residents.view'],
    // Two queries travel in one action, because a resident for whom nothing was logged has no last
    // log that the first could find. The second stands beside params, not in it.
    ask: (times) =>
      events.getMissedBowelMovements({
        params: { query: attention.lastBowelMovements(times) },
        never: attention.noBowelMovements(times),
      }),
    url: `${OVERVIEW}/missed-bowel-movements`,
  }),
  issue({
    count: 'expiringMedicationInventoryItems',
    label: 'Expiring Medications',
    icon: 'pill',
    permissions: ['medication.medications.view', 'resident.residents.view'],
    ask: (times) => events.getExpiringMedications(totalOf(attention.expiringItems(times))),
    url: `${OVERVIEW}/expiring-inventory-items`,
  }),
  issue({
    count: 'expiredMedicationInventoryItems',
    label: 'Expired Medications',
    icon: 'pill',
    permissions: ['medication.medications.view', 'resident.residents.view'],
    ask: (times) => events.getExpiredMedications(totalOf(attention.expiredItems(times))),
    url: `${OVERVIEW}/expired-inventory-items`,
  }),
];

/**
 * The part that both progress rows share: everything scheduled today, with both ends of the day
 * included.
 */
const dayOf = ({ today: [$gte, $lte] }: AttentionTimes) => ({ params: { query: { scheduledFor: { $gte, $lte } } } });

/** How far today's work is. */
export const PROGRESS: readonly ProgressRow[] = [
  {
    counts: ['medicationTasks'],
    progress: 'medicationTasks',
    label: 'Medication Tasks',
    icon: 'pill-check',
    permissions: ['medication.tasks.view'],
    // Besides the query for the whole day, the action carries two conditions: which tasks are due
    // and which are still open. Due means strictly before now: at 09:00, a task for 08:45 is due
    // and one for 09:00 is not.
    ask: (times) =>
      events.getMedicationTasks({
        ...dayOf(times),
        due: { scheduledFor: { $lt: times.now } },
        open: { currentState: { $in: ['created', 'pop'] } },
      }),
    url: '/dashboard/medications',
    noneText: 'There are no med tasks for today',
  },
  {
    counts: ['careTasks'],
    progress: 'careTasks',
    label: 'Care Tasks',
    icon: 'healing-check',
    permissions: ['care.tasks.view'],
    // Built like the request above, but careTasksDue decides what is due, as a plain comparison
    // with the time does not cover it here. There is a single open state.
    ask: (times) =>
      events.getCareTasks({
        ...dayOf(times),
        due: careTasksDue(times.now, times),
        open: { currentState: 'scheduled' },
      }),
    url: '/dashboard/care',
    noneText: 'There are no care tasks for today',
  },
];
