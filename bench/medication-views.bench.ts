import '@angular/compiler';
import { Action, combineReducers } from '@ngrx/store';
import { EntityKey, forEveryEntity } from '../src/data/entities/entities';
import { toActions } from '../src/data/entities/normaliser';
import { entitySlice } from '../src/data/entities/slice';
import { EntityEvent } from '../src/data/entities/action-types';
import { MedicationInventoryItemsSelectors } from '../src/store/medications/inventory';
import { TaskLogsSelectors } from '../src/store/logs/log-selectors';
import {
  MedicationMarsSelectors,
  MedicationTaskAmountsSelectors,
} from '../src/store/medication-administration/medication-tasks';

/** From one live event to what the medication pass reads of it, at the end of a busy day. */
const TASKS = 5000;
const list = (count: number, make: (index: number) => object) =>
  Array.from({ length: count }, (_, index) => ({ createdAt: moment(index), ...make(index) }));
const moment = (minute: number) => new Date(Date.UTC(2027, 0, 1, 0, minute % 1440)).toISOString();
const ofTask = (index: number) => ({ medicationTaskId: `t${index % TASKS}` });

const reducer = combineReducers(forEveryEntity((key) => entitySlice(key).reducer));
type State = ReturnType<typeof reducer>;
const views: readonly ((state: State) => unknown)[] = [
  MedicationMarsSelectors.selectMarsByTaskId,
  MedicationTaskAmountsSelectors.selectAllByTaskId,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  TaskLogsSelectors.selectTaskLogs,
];
function bring(state: State, key: EntityKey, event: EntityEvent, message: unknown) {
  const next = toActions(key, event, message).reduce<State>(reducer, state);
  for (const select of views) select(next);
  return next;
}

const mar = (index: number) => ({ ...ofTask(index), id: `x${index}`, performedBy: 'u1', performedAt: moment(index) });
const records: [EntityKey, object[]][] = [
  ['medicationTasks', list(TASKS, (index) => ({ id: `t${index}`, scheduledFor: moment(index) }))],
  ['medicationMars', list(TASKS, (index) => ({ ...mar(index), state: 'pop' }))],
  ['medicationTaskAmounts', list(TASKS, (index) => ({ ...ofTask(index), id: `a${index}` }))],
  ['medicationInventoryItems', list(1200, (index) => ({ id: `i${index}`, medicationBatchId: `b${index % 900}` }))],
  ['bloodPressureLogs', list(2000, (index) => ({ ...ofTask(index), id: `l${index}`, recordAt: moment(index) }))],
];
let state = reducer(undefined, { type: 'start' } as Action);
for (const [key, all] of records) state = bring(state, key, 'add', all);

for (const [key, all] of records) {
  const times = Array.from({ length: 80 }, (_, turn) => {
    const start = performance.now();
    state = bring(state, key, 'created', { ...all[turn], id: `new ${turn}`, state: 'pass' });
    return performance.now() - start;
  });
  const median = times.slice(20).sort((a, b) => a - b)[30]!;
  console.log(`One live event of ${key}: ${median.toFixed(2)} ms`);
}
