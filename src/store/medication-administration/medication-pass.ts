import { createActionGroup } from '@ngrx/store';
import { logDetails } from '../../core/logs/log-types';
import { LookupId } from '../../core/lookups/lookups';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { MedicationTask, MedicationTaskAmount, OmittedAmount, OmittedMedication } from '../../data/entities/records';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { ById, search } from '../shared/payloads';
import { changeItem } from '../medications/inventory-pages';
import { logIds } from '../logs/log-events';
import { needsOrdering, toChanges } from '../medications/medications';

/** A step of a dose, and back. The server writes who took it, and refuses it where the dose is not as we know it. */
export interface MedicationTaskStateChange {
  id: string;
  /** The other two omitted states are set by the server. */
  currentState: Exclude<MedicationTask['currentState'], 'popOmitted' | 'passOmitted'>;
  /** The whole list: an amount without an id is new, a missing one is removed. */
  amounts?: readonly Partial<MedicationTaskAmount>[];
  amountNotes?: string | null;
  omission?: Partial<OmittedMedication> & {
    amounts?: readonly Partial<OmittedAmount>[];
    amountNotes?: string | null;
    shouldDestroy?: boolean;
    destructionReason?: LookupId<'medicationDestructionItemReasons'> | null;
    destructionNotes?: string | null;
  };
  /** The signed-in user and now, unless told. */
  performedBy?: string;
  performedAt?: string;
}
const step = paramsProps<{ id: string; changes: MedicationTaskStateChange }>;
const steps = paramsProps<{ changes: readonly MedicationTaskStateChange[] }>;

/** A resident's medication pass. */
export const ResidentMedicationTasksPageActions = createActionGroup({
  source: 'Resident Medication Tasks Page',
  events: {
    'Get Medication Tasks': paramsProps<object>(),
    'Prep Medication': step(),
    'Give Medication': step(),
    'Omit Medication': step(),
    'Undo Prep Medication': step(),
    'Undo Give Medication': step(),
    'Undo Omit Medication': step(),
    'Prep All Medications': steps(),
    'Give All Medications': steps(),
    'Omit All Medications': steps(),
    'Undo Prep All Medications': steps(),
    'Undo Give All Medications': steps(),
    'Undo Omit All Medications': steps(),
    'Flag For Ordering': needsOrdering(true),
    'Unflag For Ordering': needsOrdering(false),
    'Mark Inventory Empty': changeItem(),
  },
});

export interface RoutineMarFilters {
  state: Partial<Record<'created' | 'pop' | 'pass' | 'omit', boolean>>;
  missedOnly: boolean;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
interface MarOfMedication {
  medicationBatchId: string;
  filters: RoutineMarFilters;
  $skip?: number;
  params?: RequestParams;
}

function statesOf({ state, missedOnly }: RoutineMarFilters) {
  if (missedOnly) return ['created', 'pop'];
  const chosen = Object.entries(state).flatMap(([id, isChosen]) => (isChosen ? id : []));
  return state.omit ? [...chosen, 'popOmitted', 'passOmitted'] : chosen;
}

/** The log that a dose followed from, with all that its card shows. */
export const logOfTask: object = Object.assign(
  {},
  ...logIds.filter((type) => type !== 'activity').map((type) => logDetails[type].eager),
);

const marOfMedication = ({ medicationBatchId, filters, $skip = 0, params }: MarOfMedication) => {
  const [$gte, $lte] = utcTexts(filters.dateRange);
  return {
    params: {
      ...params,
      query: {
        $limit: 100,
        $sort: { scheduledFor: -1 },
        $eager: {
          amounts: true,
          mars: { facilityUser: true, omittedMedication: { amounts: true } },
          schedule: true,
          medication: { $modify: 'forMarList' },
          ...logOfTask,
        },
        medicationBatchId,
        currentState: { $in: statesOf(filters) },
        scheduledFor: { $gte, $lte },
        $skip,
      },
    } as RequestParams,
  };
};

interface PerformerChange {
  id: string;
  performedBy: string;
  params?: RequestParams;
}

/** The administration record of one medication. */
export const RoutineMarListPageActions = createActionGroup({
  source: 'Routine Mar List Page',
  events: {
    'Load Medication Tasks': marOfMedication,
    'Get Medication Tasks': marOfMedication,
    'Change Current State': step(),
    'Get Medication Inventory Items': paramsProps<object>(),
  },
});
export const RoutineMarDetailPageActions = createActionGroup({
  source: 'Routine Mar Detail Page',
  events: {
    'Fetch Medication Task': paramsProps<ById>(),
    'Change Current State': step(),
    'Change MAR Performed By': ({ id, performedBy, params }: PerformerChange) => ({
      id,
      changes: { performedBy },
      params,
    }),
  },
});
export const MissedMedicationTasksPageActions = createActionGroup({
  source: 'Missed Medication Tasks Page',
  events: { 'Load Medication Tasks': paramsProps<object>(), 'Change Medication Task State': step() },
});
export const RoutineMedicationsPageActions = createActionGroup({
  source: 'Routine Medications Page',
  events: { 'Get Medication Tasks': paramsProps<object>() },
});
export const MedicationMarsActionModalActions = createActionGroup({
  source: 'Medication Mars Action Modal',
  events: { 'Change Current State': step() },
});

const pass = ResidentMedicationTasksPageActions;
export const medicationPassRequests = [
  ask(pass.getMedicationTasks).get('medicationTasks', search),
  ask(RoutineMedicationsPageActions.getMedicationTasks).get('medicationTasks', search),
  ask(RoutineMarListPageActions.loadMedicationTasks).load('medicationTasks'),
  ask(RoutineMarListPageActions.getMedicationTasks).get('medicationTasks'),
  ask(MissedMedicationTasksPageActions.loadMedicationTasks).load('medicationTasks'),
  ask(RoutineMarDetailPageActions.fetchMedicationTask).fetch('medicationTasks'),
  ...[
    ask(pass.prepMedication),
    ask(pass.giveMedication),
    ask(pass.omitMedication),
    ask(pass.undoPrepMedication),
    ask(pass.undoGiveMedication),
    ask(pass.undoOmitMedication),
    ask(RoutineMarListPageActions.changeCurrentState),
    ask(RoutineMarDetailPageActions.changeCurrentState),
    ask(MissedMedicationTasksPageActions.changeMedicationTaskState),
    ask(MedicationMarsActionModalActions.changeCurrentState),
  ].map((asked) => asked.update('medicationTasks')),
  ...[
    ask(pass.prepAllMedications),
    ask(pass.giveAllMedications),
    ask(pass.omitAllMedications),
    ask(pass.undoPrepAllMedications),
    ask(pass.undoGiveAllMedications),
    ask(pass.undoOmitAllMedications),
  ].map((asked) =>
    asked.update('medicationTasks', {
      prepare: ({ changes, params }) => ({ id: null, changes, params }),
      fail: '[Medication Tasks API] Update Multiple Medication Tasks Fail',
    }),
  ),
  ask(RoutineMarDetailPageActions.changeMARPerformedBy).update('medicationMars'),
  ask(pass.flagForOrdering).update('medications', { prepare: toChanges }),
  ask(pass.unflagForOrdering).update('medications', { prepare: toChanges }),
  ask(pass.markInventoryEmpty).update('medicationInventoryItems'),
  ask(RoutineMarListPageActions.getMedicationInventoryItems).get('medicationInventoryItems', search),
];
