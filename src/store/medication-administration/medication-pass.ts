/*
 * Defines the requests for giving medication and for looking through the administration records.
 * Every change of a dose, on any of these pages, uses one of two shared requests: one for a single
 * dose and one for several at once. The record of one medication is loaded with a query built from
 * the chosen filters, and the relations of the logs are collected here so that doses arrive with
 * the logs they depend on.
 */
import { logDetails } from '../../core/logs/log-types';
import { LookupId } from '../../core/lookups/lookups';
import { DateRangeFilterValue, utcTexts } from '../../core/time/date-range-filter';
import { MedicationTask, MedicationTaskAmount, OmittedAmount, OmittedMedication } from '../../data/entities/records';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { changeItem } from '../medications/inventory-pages';
import { logIds } from '../logs/log-events';
import { needsOrdering } from '../medications/medications';

/** A step of a dose, or its undo. The server records who took it, and refuses it if the dose has changed. */
export interface MedicationTaskStateChange {
  /**
   * The id of the medication task. In a request for several doses it is the only thing that tells
   * which dose a change belongs to.
   */
  id: string;
  /** The server sets the other two omitted states itself. */
  currentState: Exclude<MedicationTask['currentState'], 'popOmitted' | 'passOmitted'>;
  /** The whole list. Amounts without an id are new, missing ones are removed. */
  amounts?: readonly Partial<MedicationTaskAmount>[];
  amountNotes?: string | null;
  /**
   * Every part is optional, so a step that omits nothing can leave this out.
   */
  omission?: Partial<OmittedMedication> & {
    amounts?: readonly Partial<OmittedAmount>[];
    amountNotes?: string | null;
    shouldDestroy?: boolean;
    destructionReason?: LookupId<'medicationDestructionItemReasons'> | null;
    destructionNotes?: string | null;
  };
  /** Without these two, the signed-in user and the current time. */
  performedBy?: string;
  performedAt?: string;
}
/**
 * Shared by steps and their undos; they differ only in the currentState of the change.
 */
const step = ask.update('medicationTasks', {
  payload: paramsProps<{ id: string; changes: MedicationTaskStateChange }>(),
});
/**
 * One request for several doses. It has a failure type of its own, so that a failure of the whole
 * group can be told from that of a single dose.
 */
const steps = ask.update('medicationTasks', {
  payload: paramsProps<{ changes: readonly MedicationTaskStateChange[] }>(),
  // No single record is addressed, hence the null id. Each change carries the id of its dose.
  prepare: ({ changes, params }) => ({ id: null, changes, params }),
  failureType: '[Medication Tasks API] Update Multiple Medication Tasks Fail',
});

/** A resident's medication pass. */
export const ResidentMedicationTasksPageActions = pageEvents('Resident Medication Tasks Page', {
  'Get Medication Tasks': ask.search('medicationTasks'),
  'Get Medications': ask.search('medications'),
  'Prep Medication': step,
  'Give Medication': step,
  'Omit Medication': step,
  'Undo Prep Medication': step,
  'Undo Give Medication': step,
  'Undo Omit Medication': step,
  'Prep All Medications': steps,
  'Give All Medications': steps,
  'Omit All Medications': steps,
  'Undo Prep All Medications': steps,
  'Undo Give All Medications': steps,
  'Undo Omit All Medications': steps,
  'Flag For Ordering': needsOrdering(true),
  'Unflag For Ordering': needsOrdering(false),
  'Mark Inventory Empty': changeItem,
});

export interface RoutineMarFilters {
  /**
   * A state that is missing counts as not chosen, the same as false.
   */
  state: Partial<Record<'created' | 'pop' | 'pass' | 'omit', boolean>>;
  missedOnly: boolean;
  dateRange: Pick<DateRangeFilterValue, 'startDate' | 'endDate'>;
}
/**
 * Doses are found by batch and not by medication id, so the caller has to pass the
 * medicationBatchId.
 */
interface MarOfMedication {
  medicationBatchId: string;
  filters: RoutineMarFilters;
  /**
   * The number of doses to pass over, 0 for the first page.
   */
  $skip?: number;
  params?: RequestParams;
}

function statesOf({ state, missedOnly }: RoutineMarFilters) {
  // Takes precedence over the chosen states, which are ignored: a missed dose is one that was
  // neither given nor omitted.
  if (missedOnly) return ['created', 'pop'];
  // With created and omit set to true and pass to false, this gives created and omit, and the next
  // line adds popOmitted and passOmitted. With nothing chosen the list is empty, and the query
  // then matches no dose.
  const chosen = Object.entries(state).flatMap(([id, isChosen]) => (isChosen ? id : []));
  return state.omit ? [...chosen, 'popOmitted', 'passOmitted'] : chosen;
}

/** The relations of every log that a dose can depend on, as its card shows them. */
export const logOfTask: object = Object.assign(
  {},
  ...logIds.filter((type) => type !== 'activity').map((type) => logDetails[type].eager),
);

/** What the card of a dose shows besides the dose itself. */
export const doseRelations = {
  amounts: true,
  medication: { batchInventoryItems: { $modify: ['notEmptyOrCurrent'] } },
  schedule: true,
  resident: true,
  mars: { omittedMedication: true },
  ...logOfTask,
};

/**
 * Shared by the load and get actions of the list, so both ask for the same doses. The query is set
 * after params is spread and replaces any query given there, while other params are kept. Results
 * come latest first in pages of 100, so a $skip of 100 continues after the first page.
 */
const marOfMedication = ({ medicationBatchId, filters, $skip = 0, params }: MarOfMedication) => {
  // The first text is the lower and the second the upper bound; both ends are included.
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

/**
 * Corrects who performed a recorded step, where id is that of the administration entry and not of
 * the dose.
 */
interface PerformerChange {
  id: string;
  performedBy: string;
  params?: RequestParams;
}

/** The administration record of one medication. */
export const RoutineMarListPageActions = pageEvents('Routine Mar List Page', {
  'Load Medication Tasks': ask.load('medicationTasks', { payload: marOfMedication }),
  'Get Medication Tasks': ask.get('medicationTasks', { payload: marOfMedication }),
  'Change Current State': step,
  'Get Medication Inventory Items': ask.search('medicationInventoryItems'),
});
export const RoutineMarDetailPageActions = pageEvents('Routine Mar Detail Page', {
  'Fetch Medication Task': ask.fetch('medicationTasks'),
  'Change Current State': step,
  'Change MAR Performed By': ask.update('medicationMars', {
    // Only performedBy is sent as a change, so the state and time of the entry are left alone.
    payload: ({ id, performedBy, params }: PerformerChange) => ({
      id,
      changes: { performedBy },
      params,
    }),
  }),
});
/**
 * Uses the same single step as the medication pass, under another action name. The same goes for
 * the modal below.
 */
export const MissedMedicationTasksPageActions = pageEvents('Missed Medication Tasks Page', {
  'Load Medication Tasks': ask.load('medicationTasks'),
  'Change Medication Task State': step,
});
export const RoutineMedicationsPageActions = pageEvents('Routine Medications Page', {
  'Get Medication Tasks': ask.search('medicationTasks'),
  'Get Medications': ask.search('medications'),
  'Get Residents': ask.search('residents'),
});
export const MedicationMarsActionModalActions = pageEvents('Medication Mars Action Modal', {
  'Change Current State': step,
});
