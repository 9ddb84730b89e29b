import { createSelector } from '@ngrx/store';
import { RouterSelectors } from '../../../data/session/router.state';
import { selectGroups } from '../../../store/medications/indexes';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { TaskLogsSelectors } from '../../../store/logs/log-selectors';
import {
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
  MedicationTasksSelectors,
} from '../../../store/medication-administration/medication-tasks';
import { MedicationSchedulesSelectors, MedicationsSelectors } from '../../../store/medications/medications';
import { MedicationTask } from '../../../data/entities/records';
import { selectByParam, selectParam } from '../../../store/shared/route-selectors';
import { taskGraph } from './task';

/** Joins a task with what belongs to it. */
const selectJoin = createSelector(
  MedicationsSelectors.selectEntities,
  MedicationSchedulesSelectors.selectEntities,
  MedicationMarsSelectors.selectMarsByTaskId,
  MedicationTaskAmountsSelectors.selectAllByTaskId,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  TaskLogsSelectors.selectTaskLogs,
  (medications, schedules, mars, amounts, inventory, logs) => (task: MedicationTask) =>
    taskGraph(
      task,
      medications[task.medicationId],
      schedules[task.medicationScheduleId],
      mars[task.id],
      amounts[task.id],
      inventory[task.medicationBatchId],
      logs[task.id],
    ),
);

/** Only the tasks that a screen asks for are joined: a full house has 5,000 a day. */
export const MedicationTaskVMSelectors = {
  selectJoin,
  selectAllForResidentFromQuery: createSelector(
    selectGroups(MedicationTasksSelectors.selectAll, 'residentId'),
    RouterSelectors.selectQueryParams,
    selectJoin,
    (byResident, { residentId }, join) => (byResident[residentId ?? ''] ?? []).map(join),
  ),
  /** Of the resident and the prescription in the path of the address: all its versions. */
  selectAllOfMedication: createSelector(
    selectGroups(MedicationTasksSelectors.selectAll, 'medicationBatchId'),
    selectParam('medicationBatchId'),
    selectParam('residentId'),
    selectJoin,
    (byBatch, batchId, residentId, join) =>
      (byBatch[batchId ?? ''] ?? []).filter((task) => task.residentId === residentId).map(join),
  ),
  /** The one that the path names, if it is that resident's. */
  selectInAddress: createSelector(
    selectByParam(MedicationTasksSelectors.selectEntities, 'medicationTaskId'),
    selectParam('residentId'),
    selectJoin,
    (task, residentId, join) => (task?.residentId === residentId ? task && join(task) : undefined),
  ),
};
