import { createSelector } from '@ngrx/store';
import type { LookupId } from '../../../core/lookups/lookups';
import type { ActivityLog, ResidentLog } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { ActivitiesSelectors, ActivityLogsSelectors, ActivityResidentsSelectors } from '../../../store/logs/activities';

type Common = Pick<ResidentLog, 'notes' | 'recordAt' | 'recordedBy'> & Pick<ActivityLog, 'startAt' | 'endAt'>;

/** Activities that were recorded together: all of them have the same residents, times and notes. */
export interface Batch extends Common {
  id: string;
  /** Missing in old logs, which belong to no batch. */
  batchId: string | null;
  type: LookupId<'activityTypes'>;
  activities: string[];
  residents: string[];
  /** Names of its activities by id, because the facility may have deleted some since. */
  names: Readonly<Record<string, string>>;
}

const DELETED = 'Deleted activity';
const COMMON: readonly string[] = ['notes', 'recordAt', 'recordedBy', 'startAt', 'endAt'] satisfies (keyof Common)[];
const commonOf = <T extends Partial<Common>>(from: T) =>
  Object.fromEntries(Object.entries(from).filter(([field]) => COMMON.includes(field))) as Pick<T, keyof Common>;

const selectBatchOf = createSelector(
  ActivityLogsSelectors.selectAllGroupedByBatchId,
  ActivityLogsSelectors.selectEntities,
  ActivityResidentsSelectors.selectAllGroupedByActivityLogId,
  ActivitiesSelectors.selectEntities,
  (batches, logs, attendances, activities) =>
    (log: ActivityLog): Batch => {
      const together = (log.batchId && batches[log.batchId]) || [logs[log.id] ?? log];
      const ids = together.flatMap(({ activityId }) => activityId ?? []);
      const residents = together.flatMap(({ id }) => attendances[id]?.map(({ residentId }) => residentId) ?? []);
      const names = together.map(({ activityId, otherValue }) => [
        activityId,
        activities[activityId ?? '']?.name ?? otherValue ?? DELETED,
      ]);
      return {
        ...commonOf(together[0]!),
        id: log.id,
        batchId: log.batchId || null,
        type: ids.map((id) => activities[id]?.type).find(Boolean) ?? 'activity',
        activities: [...new Set(ids)],
        residents: [...new Set(residents)],
        names: Object.fromEntries(names),
      };
    },
);
export const batchSelectors = { selectBatchOf };

/** A log for each activity. */
export const logsOf = (batch: Batch, links: Pick<ActivityLog, 'batchId' | 'careTaskId'>): Partial<ActivityLog>[] =>
  batch.activities.map((activityId) => ({ ...commonOf(batch), activityId, ...links }));

/** The ids that the other list lacks. */
const missingIn = (others: readonly string[], ids: readonly string[]) => ids.filter((id) => !others.includes(id));

/**
 * Sends what was added and removed instead of the result, so that a colleague's changes to the same batch are kept. A log
 * without a batch is changed alone.
 */
export function changesOf(stored: Batch, changes: Partial<Batch>, params: RequestParams) {
  const { activities = stored.activities, residents = stored.residents } = changes;
  const { id, batchId } = stored;
  const handleLogChanges = {
    batchId,
    addedActivities: missingIn(stored.activities, activities),
    removedActivities: missingIn(activities, stored.activities),
    existingActivities: activities.filter((one) => stored.activities.includes(one)),
    addedActivityResidents: missingIn(stored.residents, residents),
    removedActivityResidents: missingIn(residents, stored.residents),
    existingActivitiesResidents: residents.filter((one) => stored.residents.includes(one)),
    originalForm: commonOf(stored),
  };
  const query = { ...params.query, ...(batchId && { batchId }), $actions: [{ handleLogChanges }] };
  return { id: batchId ? null : id, changes: commonOf(changes), params: { ...params, query } };
}
