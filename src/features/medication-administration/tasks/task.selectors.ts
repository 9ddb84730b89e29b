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
import { FacilitySettingsSelectors } from '../../../store/facility/facilities';
import { MedicationSchedulesSelectors, MedicationsSelectors } from '../../../store/medications/medications';
import { MedicationTask } from '../../../data/entities/records';
import { selectByParam, selectParam } from '../../../store/shared/route-selectors';
import { newsOf } from './prescription-news';
import { taskGraph } from './task';

/** What a later version of its prescription says about a prepared dose. */
const selectNews = createSelector(
  selectGroups(MedicationsSelectors.selectAll, 'batchId'),
  selectGroups(MedicationSchedulesSelectors.selectAll, 'medicationId'),
  FacilitySettingsSelectors.selectCurrentFacilitySettingsMap,
  (byBatch, schedules, settings) => (task: MedicationTask) => {
    if (task.currentState !== 'pop') return undefined;
    const versions = (byBatch[task.medicationBatchId] ?? []).map((one) => ({
      ...one,
      schedules: schedules[one.id] ?? [],
    }));
    return newsOf(task, versions, settings['general.location.timezone']?.value ?? 'local');
  },
);

/** Joins a task with its related records. */
const selectJoin = createSelector(
  MedicationsSelectors.selectEntities,
  MedicationSchedulesSelectors.selectEntities,
  MedicationMarsSelectors.selectMarsByTaskId,
  MedicationTaskAmountsSelectors.selectAllByTaskId,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  TaskLogsSelectors.selectTaskLogs,
  selectNews,
  (medications, schedules, mars, amounts, inventory, logs, news) => (task: MedicationTask) =>
    taskGraph(
      task,
      medications[task.medicationId],
      schedules[task.medicationScheduleId],
      mars[task.id],
      amounts[task.id],
      inventory[task.medicationBatchId],
      logs[task.id],
      news(task),
    ),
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
