/*
 * Builds the selectors that read logs from the store, one set for each type of log. Types that are
 * shown with related records get a joined list in place of the stored one; the other types use the
 * stored list as it is. From that list each set derives its lookups by resident, medication task,
 * care task and PRN, and the exports at the end combine the lookups of several types. Activities
 * need extra care: their list repeats a log for each participant, so code that wants each log once
 * has to remove the repeats by id.
 */
import { createSelector, Selector } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../core/logs/log-types';
import {
  Activity,
  ActivityLog,
  ActivityResident,
  Behavior,
  BehaviorLog,
  BodyCheckLog,
  BodyCheckObservation,
  RecordOf,
  ResidentLog,
  SeizureLog,
  SeizureLogSymptom,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { selectAllByParam } from '../shared/route-selectors';
import { viewOf } from '../shared/selector-helpers';
import { ActivitiesSelectors, ActivityLogsSelectors, ActivityResidentsSelectors } from './activities';
import { BehaviorsSelectors } from './behaviors';
import { Index, indexedBy, selectFirst, selectGroups } from '../shared/indexes';
import { SeizureLogSymptomsSelectors } from './symptoms';
import { forEveryLog, LogId, logIds, TableOf } from './log-events';

/** Related records that are shown with some types of logs. */
interface Joined {
  /** An activity appears once for each participant. */
  activity: { residentId?: string; activity?: Activity; participants: readonly ActivityResident[] };
  behavior: { behavior?: Behavior };
  bodyCheck: { observations: readonly BodyCheckObservation[] };
  seizure: { symptoms: readonly SeizureLogSymptom[] };
}
/**
 * The stored record of the type's table plus its joined fields. For a type that is not in Joined
 * the second half is unknown, which adds nothing to the intersection.
 */
export type LogVM<Type extends LogTypeId> = RecordOf<TableOf<Type>> &
  (Type extends keyof Joined ? Joined[Type] : unknown);

const observations = entitySelectors('bodyCheckObservations');
const selectObservations = selectGroups(observations.selectAll, 'bodyCheckLogId');
export const BodyCheckObservationsSelectors = { ...observations, selectAllByBodyCheckLogId: selectObservations };

/**
 * The residentId is set after the log is spread, so each row belongs to its participant. That is
 * what lets an activity be found by resident like other logs.
 */
const attended = viewOf(({ residentId }: ActivityResident, { log }: { log: LogVM<'activity'> }) => ({
  ...log,
  residentId,
}));
/**
 * A log that nobody attended has no group in the index, so participants arrives as undefined and
 * becomes an empty list here. The joined selector reads its length right after.
 */
const withActivity = viewOf(
  (
    log: ActivityLog,
    { activity, participants = [] }: { activity?: Activity; participants?: readonly ActivityResident[] },
  ): LogVM<'activity'> => ({
    ...log,
    activity,
    participants,
  }),
);
const withBehavior = viewOf((log: BehaviorLog, { behavior }: { behavior?: Behavior }) => ({
  ...log,
  behavior,
}));
const withObservations = viewOf(
  (log: BodyCheckLog, { observations = [] }: { observations?: readonly BodyCheckObservation[] }) => ({
    ...log,
    observations,
  }),
);
const withSymptoms = viewOf((log: SeizureLog, { symptoms = [] }: { symptoms?: readonly SeizureLogSymptom[] }) => ({
  ...log,
  symptoms,
}));

/**
 * Keyed by Joined, so a type added there does not compile until it has a selector here.
 */
const joined: { readonly [Type in keyof Joined]: Selector<object, readonly LogVM<Type>[]> } = {
  activity: createSelector(
    ActivityLogsSelectors.selectAll,
    ActivityResidentsSelectors.selectAllGroupedByActivityLogId,
    ActivitiesSelectors.selectEntities,
    (all, byLog, activities) =>
      all.flatMap((one): LogVM<'activity'>[] => {
        const log = withActivity(one, { activity: activities[one.activityId ?? ''], participants: byLog[one.id] });
        // Log a1 with participants r1 and r2 becomes two rows, a1 for r1 and a1 for r2. A log
        // without participants is kept as a single row, otherwise it would vanish from the list.
        return log.participants.length ? log.participants.map((attendance) => attended(attendance, { log })) : [log];
      }),
  ),
  behavior: createSelector(
    entitySelectors('behaviorLogs').selectAll,
    BehaviorsSelectors.selectEntities,
    (all, behaviors) => all.map((log) => withBehavior(log, { behavior: behaviors[log.behaviorId] })),
  ),
  bodyCheck: createSelector(entitySelectors('bodyCheckLogs').selectAll, selectObservations, (all, byLog) =>
    all.map((log) => withObservations(log, { observations: byLog[log.id] })),
  ),
  seizure: createSelector(
    entitySelectors('seizureLogs').selectAll,
    SeizureLogSymptomsSelectors.selectSymptomsBySeizureLogId,
    (all, byLog) => all.map((log) => withSymptoms(log, { symptoms: byLog[log.id] })),
  ),
};

function selectorsOf<Type extends LogTypeId>(type: Type) {
  const logs = entitySelectors(logDetails[type].table);
  // The cast claims that every type has a joined selector, but at run time the lookup is undefined
  // for the others, and they fall back to the stored list.
  const selectAll: Selector<object, readonly any[]> = joined[type as keyof Joined] ?? logs.selectAll;
  const linked: Selector<object, readonly (LogVM<Type> & ResidentLog)[]> = selectAll;
  // The stored selectors are spread first so that selectAll below replaces the plain one. The
  // three lookups by task or PRN keep the first log for each key, which is the newest because of
  // the order of the list.
  return {
    ...logs,
    /** Newest first. */
    selectAll: linked,
    /** The logs of the resident in the URL. */
    selectResidentLogs: selectAllByParam(linked, 'residentId'),
    selectLogsByMedicationTask: selectFirst(linked, 'medicationTaskId'),
    selectLogsByCareTask: selectFirst(linked, 'careTaskId'),
    selectLogsByPrn: selectFirst(linked, 'prnId'),
  };
}
type LogSelectors<Type extends LogTypeId> = ReturnType<typeof selectorsOf<Type>>;

/** `logSelectors.bp.selectResidentLogs` */
export const logSelectors = {
  ...forEveryLog<{ [Type in LogId]: LogSelectors<Type> }>(selectorsOf),
  note: selectorsOf('note'),
};

type Link = 'selectLogsByMedicationTask' | 'selectLogsByCareTask' | 'selectLogsByPrn';
type AnyLog = LogVM<LogTypeId>;

/** One log for each task or dose, of any type. Doses never depend on activities or showers. */
const merged = (link: Link, types: readonly LogTypeId[]) =>
  createSelector(
    types.map((type) => logSelectors[type][link]) as Selector<object, Index<AnyLog>>[],
    (...maps: Index<AnyLog>[]): Index<AnyLog> => Object.assign({}, ...maps),
  );
/**
 * Used for the medication task and PRN lookups only. Care tasks take every type, see ofCareTasks.
 */
const ofDoses = logIds.filter((type) => type !== 'activity' && type !== 'shower');

/**
 * The indexes are copied over each other in the order of ofDoses, so if two types have a log for
 * the same task, the later type wins, whichever log is newer.
 */
export const TaskLogsSelectors = { selectTaskLogs: merged('selectLogsByMedicationTask', ofDoses) };
export const PrnLogsSelectors = { selectPrnLogs: merged('selectLogsByPrn', ofDoses) };

/** A log with its type, because the care plan item of its task may ask for another type by now. */
export interface TypedLog {
  /**
   * Repeated from the log so that the typed logs can be indexed by it again.
   */
  careTaskId: string | null;
  type: LogTypeId;
  log: AnyLog & ResidentLog;
}
/** Activities are recorded several at a time, with a log for each. */
const together = (logs: readonly LogVM<'activity'>[]) => {
  // Relies on a group with at least one log, newest first. The cast only tells the compiler so.
  const [{ id: newest, batchId }] = logs as [LogVM<'activity'>];
  // With old in batch b1 and the newer yoga and cards in b2, yoga and cards stay and old is
  // dropped. If the newest log has no batch, only its own rows stay.
  const own = logs.filter((log) => log.id === newest || (batchId && log.batchId === batchId));
  // Yoga and cards with two participants each are four rows here. The map by id reduces them to
  // two logs.
  return [...new Map(own.map((log) => [log.id, log])).values()];
};
/**
 * Holds a list for each care task, while the indexes of the other types hold a single log. The
 * flat() below evens this out.
 */
const selectActivitiesByCareTask = createSelector(
  logSelectors.activity.selectAll,
  indexedBy<LogVM<'activity'>, readonly LogVM<'activity'>[]>('careTaskId', together),
);
const typed = viewOf((log: TypedLog['log'], { type }: { type: LogTypeId }): TypedLog => ({
  careTaskId: log.careTaskId,
  type,
  log,
}));
/**
 * The position in this list is the only link between an index and its type: the maps arrive in
 * this order, and ofCareTasks[at] names the type of each.
 */
const ofCareTasks = [...logIds, 'note'] as const;

/**
 * Works in two steps: the inner selector flattens the indexes of all types into one list of typed
 * logs, and the outer one groups that list by care task, keeping the whole group.
 */
export const CareTaskLogsSelectors = {
  /** All types of logs, by the care task that they were recorded for. */
  selectCareTaskLogs: createSelector(
    createSelector(
      ofCareTasks.map((type) =>
        type === 'activity' ? selectActivitiesByCareTask : logSelectors[type].selectLogsByCareTask,
      ) as Selector<object, Index<TypedLog['log'] | readonly TypedLog['log'][]>>[],
      (...maps: Index<TypedLog['log'] | readonly TypedLog['log'][]>[]) =>
        maps.flatMap((logs, at) =>
          Object.values(logs)
            .flat()
            .map((log) => typed(log as TypedLog['log'], { type: ofCareTasks[at]! })),
        ),
    ),
    indexedBy<TypedLog, readonly TypedLog[]>('careTaskId', (logs) => logs),
  ),
};
