import { createSelector } from '@ngrx/store';
import { RouterSelectors } from '../../../data/session/router.state';
import { selectGroups } from '../../../store/shared/indexes';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { TaskLogsSelectors } from '../../../store/logs/log-selectors';
import {
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
  MedicationTasksSelectors,
} from '../../../store/medication-administration/medication-tasks';
import { MedicationSchedulesSelectors, MedicationsSelectors } from '../../../store/medications/medications';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';
import { MedicationTask } from '../../../data/entities/records';
import { selectByParam, selectParam } from '../../../store/shared/route-selectors';
import { taskGraph } from './task';

/** Joins a task with its related records. */
const selectJoin = createSelector(
  MedicationsSelectors.selectEntities,
  MedicationSchedulesSelectors.selectEntities,
  MedicationMarsSelectors.selectMarsByTaskId,
  MedicationTaskAmountsSelectors.selectAllByTaskId,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  TaskLogsSelectors.selectTaskLogs,
  PrescriptionsSelectors.selectVersions,
  (medications, schedules, mars, amounts, inventory, logs, versions) => (task: MedicationTask) =>
    taskGraph(task, {
      medication: medications[task.medicationId],
      schedule: schedules[task.medicationScheduleId],
      mars: mars[task.id],
      amounts: amounts[task.id],
      inventory: inventory[task.medicationBatchId],
      log: logs[task.id],
      versions: versions[task.medicationBatchId],
    }),
);

/** Joins only the tasks that a screen needs: a full facility has 5,000 a day. */
export const MedicationTaskVMSelectors = {
  selectJoin,
  selectAllForResidentFromQuery: createSelector(
    selectGroups(MedicationTasksSelectors.selectAll, 'residentId'),
    RouterSelectors.selectQueryParams,
    selectJoin,
    (byResident, { residentId }, join) => (byResident[residentId ?? ''] ?? []).map(join),
  ),
  /** The tasks of the resident and prescription in the URL, for all its versions. */
  selectAllOfMedication: createSelector(
    selectGroups(MedicationTasksSelectors.selectAll, 'medicationBatchId'),
    selectParam('medicationBatchId'),
    selectParam('residentId'),
    selectJoin,
    (byBatch, batchId, residentId, join) =>
      (byBatch[batchId ?? ''] ?? []).filter((task) => task.residentId === residentId).map(join),
  ),
  /** The task in the URL, if it belongs to the resident there. */
  selectFromUrl: createSelector(
    selectByParam(MedicationTasksSelectors.selectEntities, 'medicationTaskId'),
    selectParam('residentId'),
    selectJoin,
    (task, residentId, join) => (task?.residentId === residentId ? task && join(task) : undefined),
  ),
};
