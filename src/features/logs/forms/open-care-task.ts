import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import type { LogTypeId } from '../../../core/logs/log-types';
import { entitySelectors } from '../../../data/entities/slice';
import { CareTaskLogsSelectors } from '../../../store/logs/log-selectors';
import { CurrentFacility } from '../../../store/session/current-facility';

/**
 * The id of the care task that a new log belongs to. While its form is open, a colleague may have recorded the log of this
 * task, or taken the task off the care plan. Then the log is saved without a task.
 */
export function openCareTask(type: LogTypeId, careTask: () => { id: string } | undefined) {
  const me = inject(CurrentFacility).me;
  const store = inject(Store);
  const tasks = store.selectSignal(entitySelectors('careTasks').selectEntities);
  const logs = store.selectSignal(CareTaskLogsSelectors.selectCareTaskLogs);
  return () => {
    const { id = '' } = careTask() ?? {};
    // the user's own log may have been saved by an earlier attempt
    const isTaken = logs()[id]?.some(({ log, ...other }) => other.type === type && log.createdBy !== me());
    return tasks()[id] && !isTaken ? id : null;
  };
}
